import { ref } from 'vue'
import { translate } from '@/locale'
import { TIMED_OUT } from '@/platform/call'
import { consent, lacksConsent } from '@/platform/consent'
import { isOffline } from '@/platform/network'
import { takeEarly } from '@/platform/earlyAnswer'
import { meetServer } from '@/platform/phoneServices'
import { app, type RequestLogin } from './appCallbacks'
import { askTime } from './clock'
import { appEnv } from './env'
import { readJson } from './json'
import { isPlainPath, path, type ApiPath } from './path'
import { stringifyQuery } from './query'
import { isRefusal, LOGIN_OVER, readReply, SUCCESS, UNSENT, type ApiResponse } from './reply'
import { sendUpload, type FileKind, type UploadedFile, type UploadOptions } from './upload'

export { path, type ApiPath }
export { isRefusal, LOGIN_OVER, refusalText, UNSENT, type ApiResponse } from './reply'
export type { UploadOptions }

/** One page of a list, counted from 1. */
export interface PageQuery {
  page: number
  limit: number
}

export interface Paged<T> {
  data: T[]
  /** Not every server counts its lists. */
  total?: number
}

/** Rows as servers send them: with what belongs to the page around them, or bare. */
export type SentRows<Row> = Row[] | { data?: SentRows<Row>; total?: number | string } | null | undefined

const rowsOf = <Row>(sent: SentRows<Row>): Row[] => (Array.isArray(sent) ? sent : sent ? rowsOf(sent.data) : [])

/** A page of a list that is a field of its answer; `getPage` reads one that is the answer itself. */
export function readPage<Row>(sent: SentRows<Row>): Paged<Row> {
  const rows = rowsOf(sent)
  const page = Array.isArray(sent) ? {} : sent
  const count = Number(page?.total)
  return { ...page, data: rows, total: count >= rows.length ? count : undefined }
}

export interface RequestOptions {
  /** Sent in place of the member's token; the answer then never touches the login or the page. */
  authToken?: string
  /** Whose work this is a step of, or whose answer alone will do: it is asked for under no other login, and nobody else hears of it. */
  login?: RequestLogin
  /** No toast for any failure, and no reaction to an ended login or a closed site (requests only). */
  silentFailure?: boolean
  /** Milliseconds. */
  timeout?: number
  /** false keeps the server's refusal from the screen; for uploads every failure. */
  showErrorMessage?: boolean
  showSuccessMessage?: boolean
  /** What the member reads of a failure that brings no reason of its own; the empty text where the page tells it. */
  failureText?: string
  /** Whether the request changes something that can't simply be asked for again; by default all but GET do. */
  write?: boolean
  /**
   * Somebody waits for it after a tap: they read of every failure, a time-out included, and are led to the
   * login if theirs has ended. By default for all but GET.
   */
  asked?: boolean
  /** For what somebody reads who hasn't agreed to the terms yet. */
  beforeConsent?: boolean
  /** Uploads only. */
  fileKind?: FileKind
}

type Method = 'GET' | 'POST' | 'PUT' | 'DELETE'
export type Identity = RequestLogin | null

const { APP_BASE_URL, APP_BASE_HOST, REQUEST_HEADER_TOKEN_KEY, REQUEST_HEADER_CHANNEL_KEY } = appEnv
/** Time to read a message. */
const READ_MS = 2000

/** How often the server has refused what a member wanted done. What they did it to may not be what their page shows any more. */
export const refusals = ref(0)
/** For who tells refusals themselves. */
export const countRefusal = () => { refusals.value++ }

export class ApiClient {
  readonly baseUrl = readBaseUrl()
  readonly config = { header: { [REQUEST_HEADER_CHANNEL_KEY]: 'app' } }
  uploadLimitKB = 0
  uploadLimitTask: Promise<number> | null = null
  /** When the member read last what became of a write. */
  writeToldAt = 0

  get<T = unknown>(path: ApiPath, params?: object, options?: RequestOptions): Promise<ApiResponse<T | null>> {
    return this.request<T | null>('GET', path, params, options)
  }

  /** A list that comes whole; an empty one may come as nothing. */
  async getList<Row>(path: ApiPath, params?: object, options?: RequestOptions): Promise<ApiResponse<Row[]>> {
    const reply = await this.get<SentRows<Row>>(path, params, options)
    return { ...reply, data: rowsOf(reply.data) }
  }

  /** A page of a list. */
  async getPage<Row, More = unknown>(path: ApiPath, params?: object, options?: RequestOptions): Promise<ApiResponse<Paged<Row> & More>> {
    const reply = await this.get<SentRows<Row>>(path, params, options)
    return { ...reply, data: readPage(reply.data) as Paged<Row> & More }
  }

  post<T = unknown>(path: ApiPath, data?: object, options?: RequestOptions): Promise<ApiResponse<T>> {
    return this.request<T>('POST', path, data, options)
  }

  /** Makes something that the answer names. One that names nothing tells no more than a lost answer. */
  async make<T>(path: ApiPath, data?: object): Promise<ApiResponse<T>> {
    const reply = await this.post<T | null>(path, data)
    if (reply.data !== null) return reply as ApiResponse<T>
    throw this.asLost(reply)
  }

  /** What to fail with when the answer lacks what was asked for; the member reads what they read of a lost one. */
  asLost(reply: ApiResponse, write = true) {
    const failure = { errMsg: 'request:ok', data: reply }
    this.handleRequestFail(failure, write, undefined, translate('requestFail'))
    return failure
  }

  put<T = unknown>(path: ApiPath, data?: object, options?: RequestOptions): Promise<ApiResponse<T>> {
    return this.request<T>('PUT', path, data, options)
  }

  delete<T = unknown>(path: ApiPath, params?: object, options?: RequestOptions): Promise<ApiResponse<T>> {
    return this.request<T>('DELETE', path, params, options)
  }

  /**
   * What comes for a login that is over is nobody's: what was read is asked for again for who is there now, and whatever
   * else was done fails, so that no further step goes out in another name.
   */
  request<T>(method: Method, path: ApiPath, data: object = {}, options: RequestOptions = {}): Promise<ApiResponse<T>> {
    if (lacksConsent.value && !options.beforeConsent) return consent().then(() => this.request(method, path, data, options))
    const { authToken, login = app.login(), silentFailure, timeout, showErrorMessage = true, showSuccessMessage, failureText, write = method !== 'GET', asked = method !== 'GET' } = options
    if (!login.holds()) return Promise.reject(LOGIN_OVER)
    const header = this.requestInterceptors(authToken || login.token)
    const identity = this.captureIdentity(header, authToken)
    const inQuery = method === 'GET' || method === 'DELETE'

    const tellTime = askTime()
    /** Done for somebody who is gone, or has asked for something else since. */
    const isForNobody = () => !!options.login && method !== 'GET' && !login.holds()
    const askLogin = asked ? app.loginAsker() : undefined
    const unexplained = asked && showErrorMessage ? translate('requestFail') : ''
    const wasOffline = (write || method !== 'GET') && isOffline()

    return new Promise((resolve, reject) => {
      const url = this.urlOf(path, silentFailure || !showErrorMessage)
      const question: UniNamespace.RequestOptions = {
        method,
        header,
        ...(inQuery ? { url: `${url}?${stringifyQuery(data)}` } : { url, data }),
        ...(timeout ? { timeout } : {}),
        success: ({ data: body, header: told }) => {
          tellTime(told)
          meetServer(told)
          const reply = readReply<T>(body)
          if (reply?.code === 401 && !write && identity && !silentFailure) this.handleAuthError(401, identity, askLogin)
          if (isForNobody()) return reject(LOGIN_OVER)
          const isOver = !authToken && !login.holds()
          // A guest can do nothing in anybody's name: they read again whatever it was.
          if (isOver && !options.login && !write && (method === 'GET' || !app.login().token)) {
            return resolve(this.request<T>(method, path, data, { ...options, silentFailure: true }))
          }
          if (reply?.code === SUCCESS) {
            if (isOver && identity && method !== 'GET') return reject(LOGIN_OVER)
            if (showSuccessMessage) this.tellWrite(reply.msg)
            return resolve(reply)
          }
          reject(reply ?? body)
          if (silentFailure) return
          if (!isRefusal(reply)) {
            this.handleRequestFail({ errMsg: 'request:ok', data: body }, write, failureText, unexplained)
          } else if (reply?.code === 0 || reply?.code === 400) {
            if (showErrorMessage) app.message(reply.msg || failureText || '')
            if (write) countRefusal()
          } else if (!authToken) {
            this.handleAuthError(reply?.code, identity, askLogin)
          }
        },
        fail: (failure) => {
          if (isForNobody()) return reject(LOGIN_OVER)
          // Only where the network was away all the time.
          const told = wasOffline && isOffline() ? UNSENT : failure
          reject(told)
          if (!silentFailure) this.handleRequestFail(told, write, failureText, unexplained)
        },
      }
      const ask = () => uni.request(question)
      const early = method === 'GET' && !header[REQUEST_HEADER_TOKEN_KEY] ? takeEarly(question.url.slice(this.baseUrl.length)) : undefined
      if (early) early.then(answer => question.success!({ data: answer } as UniNamespace.RequestSuccessCallbackResult), ask)
      else ask()
    })
  }

  upload<T = UploadedFile>(path: ApiPath, upload: UploadOptions = {}, options: RequestOptions = {}): Promise<ApiResponse<T>> {
    return sendUpload<T>(this, path, upload, options)
  }

  /** A path that could lead elsewhere is never asked for; the server's refusal of it is said here. */
  urlOf(path: ApiPath, quiet = false) {
    if (isPlainPath(path)) return this.baseUrl + path.text
    const refusal: ApiResponse = { code: 400, msg: translate('brokenLink'), data: null }
    if (!quiet) app.message(refusal.msg)
    throw refusal
  }

  /** Kilobytes the server takes, 0 for no limit; asked once a run. */
  getUploadLimitKB(): Promise<number> {
    this.uploadLimitTask ??= this.fetchUploadLimitKB().then(limit => (this.uploadLimitKB = limit))
    return this.uploadLimitTask
  }

  fetchUploadLimitKB(): Promise<number> {
    type Config = { data?: { upload_max_filesize?: { num?: unknown } } } | null
    return new Promise(resolve => {
      uni.request({
        url: this.urlOf(path`file/config`),
        method: 'GET',
        header: this.requestInterceptors(),
        success: result => {
          const limit = Number(readJson<Config>(result.data, null)?.data?.upload_max_filesize?.num)
          resolve(limit > 0 ? limit : 0)
        },
        fail: () => resolve(0),
      })
    })
  }

  /** 401 counts for the login that sent the request only. */
  handleAuthError(code: number | undefined, identity: Identity, askLogin?: () => void) {
    if (code === 401 && this.isCurrentIdentity(identity)) {
      app.loginRefused()
      askLogin?.()
    }
    if (code === 402) app.siteClosed()
    if (code === 403) app.siteMissing()
  }

  /** What became of a write. The list that is read anew because of it doesn't take the words away. */
  tellWrite(text: string) {
    this.writeToldAt = Date.now()
    app.message(text)
  }

  /**
   * Tells about a server that can't be reached or isn't ours; any other failure by `unexplained`, if at all. After a write the member reads
   * instead that it may be done, or was never sent.
   */
  handleRequestFail(failure: { errMsg?: string; data?: unknown }, write = false, failureText?: string, unexplained = '') {
    const { errMsg = '', data } = failure
    const reason = transportFailure(errMsg, data)
    const unsent = failure === UNSENT && translate('offline')
    const text = failureText ?? (unsent || (reason ? this.serverName() + translate(reason) : unexplained))
    if (write && reason !== 'notInDomainList') {
      this.tellWrite(unsent || translate('maybeDone'))
    } else if (text && Date.now() - this.writeToldAt > READ_MS) {
      app.message(text)
    }
  }

  /** Before words about the server; beside the app's own address its path alone tells nobody anything. */
  serverName() {
    return this.baseUrl.startsWith('/') ? '' : this.baseUrl
  }

  requestInterceptors(token = app.login().token): Record<string, string> {
    return { ...this.config.header, ...(token ? { [REQUEST_HEADER_TOKEN_KEY]: token } : {}) }
  }

  /** The login that a request goes out under; none for guests and for requests with a token of their own. */
  captureIdentity(header: Record<string, string>, authToken?: string): Identity {
    return !authToken && header[REQUEST_HEADER_TOKEN_KEY] ? app.login() : null
  }

  isCurrentIdentity(identity: Identity): boolean {
    return identity?.holds() ?? false
  }
}

export const apiClient = new ApiClient()

function readBaseUrl() {
  const url = /^https?:\/\//i.test(APP_BASE_URL) ? APP_BASE_URL : APP_BASE_HOST + APP_BASE_URL
  return url.endsWith('/') ? url : `${url}/`
}

const ABORTED = /^request:fail abort\s*$/

/** Message key for a request that brought no envelope. */
function transportFailure(errMsg: string, data: unknown) {
  if (errMsg === 'request:ok') return typeof data === 'string' ? 'baseUrlError' : null
  if (errMsg.includes('url not in domain list')) return 'notInDomainList'
  return TIMED_OUT.test(errMsg) || ABORTED.test(errMsg) ? null : 'requestFail'
}
