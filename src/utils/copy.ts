/** An independent copy of a record or list, reactive ones included; files and other special objects stay what they are. */
export function deepCopy<T>(value: T): T {
  if (Array.isArray(value)) return value.map(deepCopy) as T
  if (!isPlainRecord(value)) return value
  return Object.fromEntries(Object.entries(value).map(([key, member]) => [key, deepCopy(member)])) as T
}

/** A copy whose texts have no blanks at their ends. */
export function trimTexts<T>(value: T): T {
  if (typeof value === 'string') return value.trim() as T
  if (Array.isArray(value)) return value.map(trimTexts) as T
  if (!isPlainRecord(value)) return value
  return Object.fromEntries(Object.entries(value).map(([key, member]) => [key, trimTexts(member)])) as T
}

/** A copy whose lists lack some of their items. */
export function withoutItems<T>(value: T, isOut: (item: unknown) => boolean): T {
  if (Array.isArray(value)) return value.filter(item => !isOut(item)).map(item => withoutItems(item, isOut)) as T
  if (!isPlainRecord(value)) return value
  return Object.fromEntries(Object.entries(value).map(([key, member]) => [key, withoutItems(member, isOut)])) as T
}

/** The fields that hold something: over a record of defaults, none of these is lost to a field that came empty. */
export const filledFields = <T extends object>(record: T) =>
  Object.fromEntries(Object.entries(record).filter(([, value]) => value !== undefined && value !== null)) as Partial<T>

export const cloneRecord = <T extends object>(record: T): T => deepCopy(record)

function isPlainRecord(value: unknown): value is Record<string, unknown> {
  return Object.prototype.toString.call(value) === '[object Object]'
}
