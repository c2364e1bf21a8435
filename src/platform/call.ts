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

/** For what the phone may first ask the member about. */
export const QUESTION_WAIT = 30_000

/** Some phones stay silent where others fail: what has no answer by then counts as failed. */
export const inTime = <T>(answer: Promise<T>, ms = 10_000): Promise<T> => {
  let timer: ReturnType<typeof setTimeout>
  const late = new Promise<never>((_, reject) => { timer = setTimeout(reject, ms, new Error('手机没有回应，请重试')) })
  return Promise.race([answer, late]).finally(() => clearTimeout(timer))
}

export const failureText = (error: unknown) => {
  const { errMsg, message } = (error ?? {}) as PhoneFailure
  return String(errMsg || message || '')
}

/** The reason in a failure, without the call's name, the mark of the service and the link to its manual. */
export const failureReason = (error: unknown) =>
  failureText(error).replace(/^\w+:fail\s*/, '').replace(/^\[[^\]]*\]\s*/, '').replace(/[,，]?\s*https?:\S*$/, '')

export const failureNumber = (error: unknown) => {
  const { errno, errCode, code } = (error ?? {}) as PhoneFailure
  return Number(errno ?? errCode ?? code ?? 0)
}

/** The phone's number for an app that isn't there. */
export const NOT_INSTALLED = -8

/** Whether the member turned back in WeChat: they know it. */
export const isGivenUp = (error: unknown) => failureNumber(error) === -2 || /cancel|取消|:-2\]/i.test(failureText(error))

/** Phones add the cause to a failure, in the system's own words: "abort statusCode:0 …", "SocketTimeout", "连接超时". */
export const TIMED_OUT = /timed?\s*out|超时/i
