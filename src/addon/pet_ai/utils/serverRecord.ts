/** A record as the server sends it: any field may be missing, null or written in another type. */
export type ServerRecord = Record<string, unknown>

type Read<Value> = (record: ServerRecord) => Value

/** For each field of ours, how it is read from the server's record. */
export type RecordTable<Row> = { [Field in keyof Row]-?: Read<Row[Field]> }

export function readRecord<Row>(table: RecordTable<Row>, record: unknown): Row {
  const source = (record ?? {}) as ServerRecord
  return Object.fromEntries(Object.entries(table).map(([field, read]) => [field, (read as Read<unknown>)(source)])) as Row
}

/** The rows of a list answer. No answer is an empty list; anything else than a list of records is a failure. */
export function readRows<Row>(data: unknown, read: (record: ServerRecord) => Row): Row[] {
  const rows = data ?? []
  if (!Array.isArray(rows) || rows.some(row => row == null)) throw new TypeError('not a list of records')
  return rows.map(read)
}

type Names = string | string[]

/** The value under the first of these names that is there. */
const present = (record: ServerRecord, names: Names) => [names].flat().map(name => record[name]).find(value => value != null)

/** A text; `absent` stands in for a missing one only. */
export const text = (names: Names, absent = ''): Read<string> => record => String(present(record, names) ?? absent)

/** A text; `empty` also stands in for the empty text, 0 and false. */
export const textOr = (empty: string, names: Names): Read<string> => record => String(present(record, names) || empty)

export const optionalText = (name: string): Read<string | undefined> => record => String(record[name] ?? '') || undefined

const toNumber = (value: unknown) => {
  const number = value == null ? NaN : Number(value)
  return Number.isFinite(number) ? number : null
}

/** A number, or a text holding one; 0 without one. */
export const number = (names: Names): Read<number> => record => toNumber(present(record, names)) ?? 0

export const numberOrNull = (names: Names): Read<number | null> => record => toNumber(present(record, names))

/** Yes, unless it is missing, empty or 0, also where 0 comes as text. */
export const truth = (names: Names): Read<boolean> => record => isTrue(present(record, names))
export const isTrue = (value: unknown) => !!value && value !== '0'

/** One of the values that we know, written exactly so; else the last of them. */
export const oneOf = <const Values extends readonly [string, ...string[]]>(name: string, ...values: Values): Read<Values[number]> =>
  record => values.find(value => value === record[name]) ?? values[values.length - 1]

/** A list; anything else is an empty one. */
export const list = <Item>(name: string, read: (item: unknown) => Item): Read<Item[]> => ({ [name]: items }) =>
  Array.isArray(items) ? items.map(read) : []

/** A list of texts; what is missing in it is left out. */
export const texts = (name: string): Read<string[]> => record => list(name, item => String(item ?? ''))(record).filter(item => item)
