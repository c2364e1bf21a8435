/** What the server wraps every answer in. 1 is success; 0 and 400 carry a message for the member. */
export interface ApiResponse<T = unknown> {
  code: number
  msg: string
  data: T
}

export const SUCCESS = 1

/** The codes by which the server says no; with any other, nobody knows whether it was done. */
const REFUSALS = [0, 400, 401, 402, 403]

export function readReply<T>(body: unknown): ApiResponse<T> | null {
  if (typeof body !== 'object' || body === null || Array.isArray(body)) return null
  const reply = body as ApiResponse<T | null>
  if (isNothing(reply.data)) reply.data = null
  else makeSure(reply.data = asList(reply.data) as T)
  return reply as ApiResponse<T>
}

/** What is on or off, what names a record, and what is sent again as a number. Longer ids than these can't be written as numbers. */
const COUNTED = /^(is|show)_|^sub_all$|^id$|_id$|^num$|ladder$/
const WHOLE = /^(0|[1-9]\d{0,14})$/
/** Never counted, even where it is written in figures only: somebody may be called 77, live at 18, and call a post 520. */
const WRITTEN = /(^|_)(mobile|phone|telephone|no|number|address|password|title|content|remark)$|name$/

/** The ways in which servers write "none": an empty record may come as an empty list, an empty list as a text. */
const isNothing = (value: unknown) => value === null || value === '' || (typeof value === 'object' && !Object.keys(value).length)

/** Rows that a server has taken others out of come as a record with numbers for names. */
function asList(value: unknown) {
  if (typeof value !== 'object' || value === null || Array.isArray(value)) return value
  const record = value as Record<string, unknown>
  for (const name in record) if (!WHOLE.test(name) || typeof record[name] !== 'object') return value
  return Object.values(record)
}

/**
 * A field that holds nothing is undefined from here on, as one that doesn't come, so that defaults stand in for it; an answer
 * of nothing is null. Pages that a shop has designed come as a text, in which "" stays what it is.
 * Ids and switches come as numbers or as text. They are numbers from here on: they are compared, and the text "0" would count
 * as something. The numbers of phones, orders and accounts are text, and so is what people write: it is cut and checked.
 */
function makeSure(data: unknown) {
  if (typeof data !== 'object' || data === null) return
  const record = data as Record<string, unknown>
  const isList = Array.isArray(data)
  for (const key of Object.keys(record)) {
    const value = asList(record[key])
    if (isList ? value === null : isNothing(value)) record[key] = undefined
    else if (typeof value === 'object') makeSure(record[key] = value)
    else if (COUNTED.test(key)) record[key] = typeof value === 'string' && WHOLE.test(value) ? Number(value) : value
    else if (typeof value === 'number' && WRITTEN.test(key)) record[key] = String(value)
  }
}

/** Whether a failed request was refused: what it asked for was surely not done. */
export function isRefusal(failure: unknown): boolean {
  const code = (failure as Partial<ApiResponse> | null | undefined)?.code
  return code !== undefined && REFUSALS.includes(code)
}

/** What a write fails with that has never left the phone: the same may be sent again. */
export const UNSENT = { errMsg: 'request:fail offline' }

/** What a step fails with whose login has ended: it brings nobody anything, and no further step follows. */
export const LOGIN_OVER = { errMsg: 'request:fail login over' }

/** The server's own words, when it has refused to answer; its refusals about the login or the site are told elsewhere. */
export function refusalText(failure: unknown): string {
  const { code, msg } = ((failure instanceof Error ? failure.cause : failure) ?? {}) as Partial<ApiResponse>
  return (code === 0 || code === 400) && msg || ''
}
