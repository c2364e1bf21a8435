import { translate, translateOr } from '@/locale'
import { call } from '@/platform/call'
import { fileSize } from '@/platform/files'
import { app, type RequestLogin } from './appCallbacks'
import { askTime } from './clock'
import { appEnv } from './env'
import { normalizeUploadImage } from './imageFormat'
import { readJson } from './json'
import { isPlainPath, path, type ApiPath } from './path'
import { stringifyQuery } from './query'

export { path, type ApiPath }

/** What the server wraps every answer in. 1 is success; 0 and 400 carry a message for the member. */
export interface ApiResponse<T = unknown> {
  code: number
  msg: string
  data: T
}

/** One page of a list, counted from 1. */
export interface PageQuery {
  page: number
  limit: number
}

export interface Paged<T> {
  data: T[]
  total: number
}

export interface RequestOptions {
  /** Sent in place of the member's token; the answer then never touches the login or the page. */
  authToken?: string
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
  /** Uploads only. */
  fileKind?: FileKind
}

export type FileKind = 'image' | 'video' | 'audio' | 'document'

export interface UploadOptions {
  filePath?: string
  /** Name of the file part, "file" everywhere. */
  name?: string
  /** In-memory files, where the device has them. */
  files?: { name: string; file: File }[]
  fileKind?: FileKind
  showErrorMessage?: boolean
  formData?: Record<string, string>
}

export interface UploadedFile {
  url: string
}

export interface UploadFailure {
  errMsg: string
  statusCode: number
  oversize?: true
  limitKB?: number
  /** The answer as it came, and as a record. */
  raw?: unknown
  payload?: unknown
}

type Method = 'GET' | 'POST' | 'PUT' | 'DELETE'
type Identity = RequestLogin | null

const { APP_BASE_URL, APP_BASE_HOST, REQUEST_HEADER_TOKEN_KEY, REQUEST_HEADER_CHANNEL_KEY } = appEnv
const SUCCESS = 1
/** Time to read a message. */
const READ_MS = 2000
/** The codes by which the server says no; with any other, nobody knows whether it was done. */
const REFUSALS = [0, 400, 401, 402, 403]

export class ApiClient {
  readonly baseUrl = readBaseUrl()
  readonly config = { header: { [REQUEST_HEADER_CHANNEL_KEY]: 'app' } }
  uploadLimitKB = 0
  uploadLimitTask: Promise<number> | null = null
  /** When the member was told last that something may be done. */
  doubtToldAt = 0

  get<T = unknown>(path: ApiPath, params?: object, options?: RequestOptions): Promise<ApiResponse<T>> {
    return this.request<T>('GET', path, params, options)
  }

  post<T = unknown>(path: ApiPath, data?: object, options?: RequestOptions): Promise<ApiResponse<T>> {
    return this.request<T>('POST', path, data, options)
  }

  put<T = unknown>(path: ApiPath, data?: object, options?: RequestOptions): Promise<ApiResponse<T>> {
    return this.request<T>('PUT', path, data, options)
  }

  delete<T = unknown>(path: ApiPath, params?: object, options?: RequestOptions): Promise<ApiResponse<T>> {
    return this.request<T>('DELETE', path, params, options)
  }

  request<T>(method: Method, path: ApiPath, data: object = {}, options: RequestOptions = {}): Promise<ApiResponse<T>> {
    const { authToken, silentFailure, timeout, showErrorMessage = true, showSuccessMessage, failureText, write = method !== 'GET' } = options
    const header = this.requestInterceptors(authToken)
    const identity = this.captureIdentity(header, authToken)
    const inQuery = method === 'GET' || method === 'DELETE'

    const tellTime = askTime()

    return new Promise((resolve, reject) => {
      const url = this.urlOf(path, silentFailure || !showErrorMessage)
      uni.request({
        method,
        header,
        ...(inQuery ? { url: `${url}?${stringifyQuery(data)}` } : { url, data }),
        ...(timeout ? { timeout } : {}),
        success: ({ data: body, header: told }) => {
          tellTime(told)
          const reply = readReply<T>(body)
          if (reply?.code === SUCCESS) {
            if (showSuccessMessage) app.message(reply.msg)
            return resolve(reply)
          }
          if (reply?.code === 401 && !write && identity) {
            if (!silentFailure) this.handleAuthError(401, identity)
            // Refused for a login that is over: what guests may read still comes.
            if (!app.login().token) return resolve(this.request<T>(method, path, data, options))
          }
          reject(reply ?? body)
          if (silentFailure) return
          if (!isRefusal(reply)) {
            this.handleRequestFail({ errMsg: 'request:ok', data: body }, write, failureText)
          } else if (reply?.code === 0 || reply?.code === 400) {
            if (showErrorMessage) app.message(reply.msg || failureText || '')
          } else if (!authToken) {
            this.handleAuthError(reply?.code, identity)
          }
        },
        fail: failure => {
          reject(failure)
          if (!silentFailure) this.handleRequestFail(failure, write, failureText)
        },
      })
    })
  }

  async upload<T = UploadedFile>(
    path: ApiPath,
    upload: UploadOptions = {},
    options: RequestOptions = {},
  ): Promise<ApiResponse<T>> {
    const { authToken, timeout, showSuccessMessage } = options
    const { fileKind: kind = options.fileKind ?? 'image', showErrorMessage = options.showErrorMessage, ...parts } = upload
    const header = this.requestInterceptors(authToken)
    const identity = this.captureIdentity(header, authToken)
    const tell = (text: string) => {
      if (showErrorMessage !== false) app.message(text)
    }

    const limitKB = await this.getUploadLimitKB()
    if (limitKB > 0 && parts.filePath && (await fileSize(parts.filePath)) > limitKB * 1024) {
      tell(tooLargeText(kind, limitKB))
      throw { errMsg: 'uploadFile:fail file too large', statusCode: 413, oversize: true, limitKB } satisfies UploadFailure
    }
    if (kind === 'image' && parts.filePath) {
      try {
        Object.assign(parts, { filePath: '' }, await normalizeUploadImage(parts.filePath, parts.name ?? 'file'))
      } catch (failure) {
        tell(translateOr('uploadImageUnsupported', '图片格式不支持，请选择 JPG/PNG/GIF 格式的图片'))
        throw failure
      }
    }

    let answer: { statusCode: number; data: unknown }
    try {
      answer = await sendFile({ name: 'file', ...parts, url: this.urlOf(path, true), header, ...(timeout ? { timeout } : {}) })
    } catch (failure) {
      tell(this.resolveUploadError(failure, kind))
      throw failure
    }
    return this.readUploadAnswer<T>(answer, { identity, kind, tell, showSuccessMessage })
  }

  /** A path that could lead elsewhere is never asked for; the server's refusal of it is said here. */
  private urlOf(path: ApiPath, quiet = false) {
    if (isPlainPath(path)) return this.baseUrl + path.text
    const refusal: ApiResponse = { code: 400, msg: translate('brokenLink'), data: null }
    if (!quiet) app.message(refusal.msg)
    throw refusal
  }

  private readUploadAnswer<T>(
    { statusCode = 0, data: raw }: { statusCode: number; data: unknown },
    asked: { identity: Identity; kind: FileKind; tell: (text: string) => void; showSuccessMessage?: boolean },
  ): ApiResponse<T> {
    const { identity, kind, tell, showSuccessMessage } = asked
    const reply = readReply<T>(readJson<unknown>(raw, null))
    const isAboutAccess = [401, 402, 403].includes(Number(reply?.code))
    const failure: UploadFailure = { errMsg: `uploadFile:fail http ${statusCode}`, statusCode, raw }

    if (statusCode === 401) {
      this.handleAuthError(401, identity)
      throw reply ?? failure
    }
    const refused = statusCode < 200 || statusCode > 299
    if (refused && reply && isAboutAccess) {
      this.handleAuthError(Number(reply.code), identity)
      throw reply
    }
    if (refused || !reply) {
      tell(this.resolveUploadError({ statusCode }, kind))
      throw reply ? { ...failure, payload: reply } : failure
    }
    if (reply.code === SUCCESS) {
      if (showSuccessMessage) app.message(reply.msg)
      return reply
    }
    this.handleAuthError(reply.code, identity)
    if (!isAboutAccess) tell(reply.msg || uploadFailedText())
    throw reply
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

  /** The text for a failed upload, by HTTP status and by what the device reports. */
  resolveUploadError(error: unknown, kind: FileKind = 'image'): string {
    const { statusCode, errMsg, errmsg } = (error ?? {}) as { statusCode?: unknown; errMsg?: unknown; errmsg?: unknown }
    const status = Number(statusCode) || 0
    const message = String(errMsg || errmsg || '')
    const tooLarge = /exceed|too large|maximum size|size\s?limit/i.test(message)
    if (status === 413 || (tooLarge && !isPictured(kind))) return fileTooLargeText()
    if (/file not found|no such file|not exist|permission denied|not readable/i.test(message))
      return translateOr('uploadFileNotReadable', '读取所选文件失败，请重新选择')
    if (TIMED_OUT.test(message)) return translateOr('uploadTimeout', '上传超时，请检查网络后重试')
    if (/abort|cancel/i.test(message)) return translateOr('uploadAborted', '上传已取消')
    if (tooLarge)
      return kind === 'video'
        ? translateOr('uploadVideoTooLarge', '视频体积过大，上传失败，请压缩后重试')
        : translateOr('uploadImageTooLarge', '图片体积过大，上传失败，请压缩或更换后重试')
    if (status >= 500) return translateOr('uploadServerError', '服务异常，上传失败，请稍后重试')
    if (/fail/i.test(message)) return translateOr('uploadNetworkError', '网络异常，上传失败，请检查网络后重试')
    return uploadFailedText()
  }

  /** 401 counts for the login that sent the request only. */
  handleAuthError(code: number | undefined, identity: Identity) {
    if (code === 401 && this.isCurrentIdentity(identity)) app.loginRefused()
    if (code === 402) app.siteClosed()
    if (code === 403) app.siteMissing()
  }

  /**
   * Tells about a server that can't be reached or isn't ours; a time-out stays quiet. After a write the member reads
   * instead that it may be done; the list that is read anew because of that doesn't take the words away.
   */
  handleRequestFail({ errMsg = '', data }: { errMsg?: string; data?: unknown }, write = false, failureText?: string) {
    const reason = transportFailure(errMsg, data)
    const text = failureText ?? (reason && this.baseUrl + translate(reason))
    if (write && reason !== 'notInDomainList') {
      this.doubtToldAt = Date.now()
      app.message(translate('maybeDone'))
    } else if (text && Date.now() - this.doubtToldAt > READ_MS) {
      app.message(text)
    }
  }

  requestInterceptors(authToken?: string): Record<string, string> {
    const token = authToken || app.login().token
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

/** Whether a failed request was refused: what it asked for was surely not done. */
export function isRefusal(failure: unknown): boolean {
  const code = (failure as Partial<ApiResponse> | null | undefined)?.code
  return code !== undefined && REFUSALS.includes(code)
}

/** The server's own words, when it has refused to answer; its refusals about the login or the site are told elsewhere. */
export function refusalText(failure: unknown): string {
  const { code, msg } = (failure ?? {}) as Partial<ApiResponse>
  return (code === 0 || code === 400) && msg || ''
}

const uploadFailedText = () => translateOr('uploadFailed', '上传失败，请稍后重试')

const fileTooLargeText = () =>
  translateOr('uploadFileTooLarge', '文件体积过大，超出服务器限制，上传失败，请压缩或更换后重试')

const readReply = <T>(body: unknown): ApiResponse<T> | null =>
  typeof body === 'object' && body !== null && !Array.isArray(body) ? (body as ApiResponse<T>) : null

/** Phones add the cause to a failure, in the system's own words: "abort statusCode:0 …", "Couldn't resolve host name". */
const TIMED_OUT = /timed?\s*out|超时/i
const ABORTED = /^request:fail abort\s*$/

/** Message key for a request that brought no envelope. */
function transportFailure(errMsg: string, data: unknown) {
  if (errMsg === 'request:ok') return typeof data === 'string' ? 'baseUrlError' : null
  if (errMsg.includes('url not in domain list')) return 'notInDomainList'
  return TIMED_OUT.test(errMsg) || ABORTED.test(errMsg) ? null : 'requestFail'
}

const isPictured = (kind: FileKind) => kind === 'image' || kind === 'video'

function tooLargeText(kind: FileKind, limitKB: number) {
  if (!isPictured(kind)) return fileTooLargeText()
  const text =
    kind === 'video'
      ? translateOr('uploadVideoTooLargeLimit', '视频体积过大（最大 %s），上传失败，请压缩或更换后重试')
      : translateOr('uploadImageTooLargeLimit', '图片体积过大（最大 %s），上传失败，请压缩或更换后重试')
  return text.replace('%s', `${Math.round((limitKB / 1024) * 10) / 10}MB`)
}

const sendFile = (file: UniNamespace.UploadFileOption) =>
  call<UniNamespace.UploadFileSuccessCallbackResult>(settle => uni.uploadFile({ ...file, ...settle }))
