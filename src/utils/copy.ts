/** An independent copy of a record or list, reactive ones included; files and other special objects stay what they are. */
export function deepCopy<T>(value: T): T {
  if (Array.isArray(value)) return value.map(deepCopy) as T
  if (!isPlainRecord(value)) return value
  return Object.fromEntries(Object.entries(value).map(([key, member]) => [key, deepCopy(member)])) as T
}

export const cloneRecord = <T extends object>(record: T): T => deepCopy(record)

function isPlainRecord(value: unknown): value is Record<string, unknown> {
  return Object.prototype.toString.call(value) === '[object Object]'
}
