/**
 * What an answer promises, in words: `order_id goods { sku_id name } form!`. Braces hold the fields of a record, or of each
 * record in a list; without them a field comes with all that it holds. `*` stands for every other name. What ends in "!"
 * comes as it was stored, such as a page that somebody designed.
 */
export type Promised = string

/** The tables in `promised`: by the request's path, in which `*` stands for one of its parts; "POST path" where the method matters. */
export type PromisedTable = Record<string, Promised>

interface Field {
  asStored: boolean
  fields?: Fields
}
type Fields = Map<string, Field>

const tables = import.meta.glob<{ default: PromisedTable }>('./promised/*.ts', { eager: true })
const promises = Object.values(tables).flatMap(table => Object.entries(table.default)).map(([request, words]) => {
  const [path, method] = request.split(' ').reverse() as [string, string?]
  return { path: path.split('/'), method, fields: read(words) }
})

function read(words: Promised): Fields {
  const open: Fields[] = [new Map()]
  let last: Field | undefined
  for (const word of words.match(/[{}]|[^\s{}]+/g) ?? []) {
    if (word === '{') open.push(last!.fields = new Map())
    else if (word === '}') open.pop()
    else open.at(-1)!.set(word.replace('!', ''), last = { asStored: word.endsWith('!') })
  }
  return open[0]!
}

const openness = ({ path, method }: typeof promises[number]) => path.filter(part => part === '*').length * 2 + (method ? 0 : 1)

/** The most exact promise wins: `order/list` before `order/*`, and one for the method before one for all. */
function promiseFor(method: string, path: string) {
  const parts = path.split('/')
  return promises
    .filter(promise => (!promise.method || promise.method === method)
      && promise.path.length === parts.length && promise.path.every((part, index) => part === '*' || part === parts[index]))
    .sort((one, other) => openness(one) - openness(other))[0]
    ?.fields
}

const isEmpty = (value: unknown) => value === '' || value == null || (typeof value === 'object' && !Object.keys(value).length)

/** The ways to write that there is nothing. Which one a field gets hangs on its name and place: the next record has another. */
const NONE = [null, undefined, [], '', {}]

const SUM = /^-?\d{1,9}\.\d\d$/
const PHONE = /(mobile|phone)$/

/**
 * The data of an answer as the plainest server sends it: what is promised, and that in the form that is hardest to read.
 * Numbers come as text, sums and phone numbers as numbers, "none" in all its forms, and a page that promises nothing but its
 * rows as their bare list.
 */
export function plainData(method: string, path: string, data: unknown) {
  if (isEmpty(data)) return []
  const fields = promiseFor(method, path)
  const sent = plain(data, fields)
  const rows = fields?.size === 1 && fields.has('data') && (sent as { data?: unknown }).data
  return Array.isArray(rows) ? rows : sent
}

function plain(value: unknown, fields?: Fields): unknown {
  if (typeof value === 'number') return String(value)
  if (typeof value === 'string') return SUM.test(value) ? Number(value) : value
  if (typeof value !== 'object' || !value) return value
  if (Array.isArray(value)) return value.map(item => plain(item, fields))
  return Object.fromEntries(Object.entries(value).flatMap(([name, inner], place) => {
    const field = fields?.get(name) ?? fields?.get('*')
    if (fields && !field) return []
    if (field?.asStored) return [[name, inner]]
    if (isEmpty(inner)) return [[name, NONE[(name.length + place) % NONE.length]]]
    return [[name, PHONE.test(name) && Number(inner) ? Number(inner) : plain(inner, field?.fields)]]
  }))
}
