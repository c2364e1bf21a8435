/** What the framework's calls hand to `fail`; which fields are there depends on the device. */
export interface PhoneFailure {
  errMsg?: string
  message?: string
  errno?: number
  errCode?: number
  code?: number
}

interface Settle<T> {
  success: (result: T) => void
  fail: (error: PhoneFailure) => void
}

/** One call of the framework as a promise. A call that the device lacks fails like any other. */
export const call = <T>(run: (settle: Settle<T>) => void) =>
  new Promise<T>((resolve, reject) => run({ success: resolve, fail: reject }))

export const failureText = (error: unknown) => {
  const { errMsg, message } = (error ?? {}) as PhoneFailure
  return String(errMsg || message || '')
}

export const failureNumber = (error: unknown) => {
  const { errno, errCode, code } = (error ?? {}) as PhoneFailure
  return Number(errno ?? errCode ?? code ?? 0)
}

/** Phones add the cause to a failure, in the system's own words: "abort statusCode:0 …", "SocketTimeout", "连接超时". */
export const TIMED_OUT = /timed?\s*out|超时/i
