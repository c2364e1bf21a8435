/** What the server wraps every answer in. 1 is success; 0 and 400 carry a message for the member. */
export interface ApiResponse<T = unknown> {
  code: number
  msg: string
  data: T
}

export const SUCCESS = 1

/** The codes by which the server says no; with any other, nobody knows whether it was done. */
const REFUSALS = [0, 400, 401, 402, 403]

export const readReply = <T>(body: unknown): ApiResponse<T> | null =>
  typeof body === 'object' && body !== null && !Array.isArray(body) ? (body as ApiResponse<T>) : null

/** Whether a failed request was refused: what it asked for was surely not done. */
export function isRefusal(failure: unknown): boolean {
  const code = (failure as Partial<ApiResponse> | null | undefined)?.code
  return code !== undefined && REFUSALS.includes(code)
}

/** What a write fails with that has never left the phone: the same may be sent again. */
export const UNSENT = { errMsg: 'request:fail offline' }

/** The server's own words, when it has refused to answer; its refusals about the login or the site are told elsewhere. */
export function refusalText(failure: unknown): string {
  const { code, msg } = (failure ?? {}) as Partial<ApiResponse>
  return (code === 0 || code === 400) && msg || ''
}
