/*
 * Sends a file to the server and turns what comes back into an answer or a thrown failure.
 * `sendUpload` checks size, converts images and swaps in the browser's file before `sendFile`
 * starts the transfer, then `readAnswer` judges the HTTP status and the reply's code. Texts for
 * the member go through one `tell`, which `showErrorMessage: false` silences. `arrivalOf` reads
 * the thrown value afterwards to say whether another try makes sense, so the shape of what is
 * thrown here matters.
 */
import { translateOr } from '@/locale'
import { call, TIMED_OUT } from '@/platform/call'
import { chosenFile } from '@/platform/fileChooser'
import { fileSize, isFileGone } from '@/platform/files'
import { app } from './appCallbacks'
import { normalizeUploadImage } from './imageFormat'
import { readJson } from './json'
import type { ApiPath } from './path'
import { isRefusal, LOGIN_OVER, readReply, SUCCESS, type ApiResponse } from './reply'
import type { ApiClient, Identity, RequestOptions } from './request'

export type FileKind = 'image' | 'video' | 'audio' | 'document'

/** A file on its way. */
export interface Transfer {
  /** `run` hears whenever another part of it has gone. */
  follow(run: () => void): void
  /** Ends it without a word to the member. */
  stop(): void
}

export interface UploadOptions {
  filePath?: string
  /** Name of the file part, "file" everywhere. */
  name?: string
  /** In-memory files, where the device has them. */
  files?: { name: string; file: File }[]
  fileKind?: FileKind
  showErrorMessage?: boolean
  formData?: Record<string, string>
  /** Runs when the file begins to go out. */
  started?: (transfer: Transfer) => void
}

export interface UploadedFile {
  url: string
}

export interface UploadFailure {
  errMsg: string
  statusCode: number
  /**
   * Set where the size was checked before sending; a 413 that the server answers comes without it.
   */
  oversize?: true
  limitKB?: number
  /** The answer as it came, and as a record. */
  raw?: unknown
  payload?: unknown
}

/** `client` gives the way to the server and the login. */
export async function sendUpload<T>(client: ApiClient, path: ApiPath, upload: UploadOptions, options: RequestOptions): Promise<ApiResponse<T>> {
  const { authToken, login = app.login(), timeout, showSuccessMessage } = options
  // What the upload says wins over the request's options. What is left in `parts` is spread into
  // the call to the device, so settings that aren't meant for it have to be taken out here.
  const { fileKind: kind = options.fileKind ?? 'image', showErrorMessage = options.showErrorMessage, started, ...parts } = upload
  const header = client.requestInterceptors(authToken)
  // Captured with the header, before the first await, so that the answer is judged by the login
  // under which the upload began.
  const identity = client.captureIdentity(header, authToken)
  const tell = (text: string) => {
    if (showErrorMessage !== false) app.message(text)
  }

  const limitKB = await client.getUploadLimitKB()
  // A limit of 0 or less means no check. The limit is in KB and the size in bytes: with 2048, a
  // file of 2097152 bytes still passes. Files in memory aren't measured.
  if (limitKB > 0 && parts.filePath && (await fileSize(parts.filePath)) > limitKB * 1024) {
    tell(tooLargeText(kind, limitKB))
    throw { errMsg: 'uploadFile:fail file too large', statusCode: 413, oversize: true, limitKB } satisfies UploadFailure
  }
  if (kind === 'image' && parts.filePath) {
    try {
      // The empty path stands before the converted result, so it remains only where that result
      // brings no path of its own.
      Object.assign(parts, { filePath: '' }, await normalizeUploadImage(parts.filePath, parts.name ?? 'file'))
    } catch (failure) {
      tell(translateOr('uploadImageUnsupported', '图片格式不支持，请选择 JPG/PNG/GIF 格式的图片'))
      throw failure
    }
  }
  // The server tells other formats by the name, too, and a browser's path has none.
  const chosen = kind !== 'image' && parts.filePath && chosenFile(parts.filePath)
  // The path is emptied so that the file goes out as the chosen object, under the same part name.
  if (chosen) Object.assign(parts, { filePath: '', files: [{ name: parts.name ?? 'file', file: chosen }] })

  // Measuring and converting take time in which the login may end, hence the check right before
  // sending.
  if (!login.holds()) throw LOGIN_OVER
  let answer: { statusCode: number; data: unknown }
  try {
    answer = await sendFile({ name: 'file', ...parts, url: client.urlOf(path, true), header, ...(timeout ? { timeout } : {}) }, started)
  } catch (failure) {
    // A stop by the caller is thrown on without a text. The comparison is by reference, so it has
    // to be the very object that `stop` settles with.
    if (failure !== STOPPED) tell(resolveUploadError(failure, kind))
    throw failure
  }
  return readAnswer<T>(client, answer, { identity, kind, tell, showSuccessMessage })
}

/**
 * Codes may come as text: "401" counts like 401, while a missing code becomes NaN and doesn't.
 */
const isAboutAccess = (code: unknown) => [401, 402, 403].includes(Number(code))

/**
 * The order decides: first HTTP 401, then a refused request whose reply names an access code, then
 * any other refusal or unreadable body, and last the reply's own code. Only SUCCESS returns; the
 * rest throws.
 */
function readAnswer<T>(
  client: ApiClient,
  { statusCode = 0, data: raw }: { statusCode: number; data: unknown },
  asked: { identity: Identity; kind: FileKind; tell: (text: string) => void; showSuccessMessage?: boolean },
): ApiResponse<T> {
  const { identity, kind, tell, showSuccessMessage } = asked
  const reply = readReply<T>(readJson<unknown>(raw, null))
  const failure: UploadFailure = { errMsg: `uploadFile:fail http ${statusCode}`, statusCode, raw }

  if (statusCode === 401) {
    client.handleAuthError(401, identity)
    throw reply ?? failure
  }
  const refused = statusCode < 200 || statusCode > 299
  if (refused && reply && isAboutAccess(reply.code)) {
    client.handleAuthError(Number(reply.code), identity)
    throw reply
  }
  if (refused || !reply) {
    // Only the status is passed on, because the "fail" in `errMsg` would be read as a network
    // error. A 502 gets the server text, a 200 without a readable reply the general one.
    tell(resolveUploadError({ statusCode }, kind))
    throw reply ? { ...failure, payload: reply } : failure
  }
  if (reply.code === SUCCESS) {
    // A success that arrives after its login has ended isn't handed to whoever uses the app now.
    if (identity && !identity.holds()) throw LOGIN_OVER
    if (showSuccessMessage) app.message(reply.msg)
    return reply
  }
  client.handleAuthError(reply.code, identity)
  if (!isAboutAccess(reply.code)) tell(reply.msg || uploadFailedText())
  throw reply
}

/** The file's path at the server; nothing when another try may bring it there, false when none will. */
export async function arrivalOf(filePath: string, upload: Promise<ApiResponse<UploadedFile>>): Promise<string | undefined | false> {
  try {
    // An empty url counts as not arrived, but open to another try. Callers have to tell undefined
    // from false, as both are falsy.
    return (await upload).data.url || undefined
  } catch (failure) {
    return (await isHopeless(filePath, failure)) ? false : undefined
  }
}

/** The server doesn't take it, or the phone can't read it (any more). */
async function isHopeless(filePath: string, failure: unknown): Promise<boolean> {
  const { code, statusCode = 0 } = (failure ?? {}) as Partial<ApiResponse & UploadFailure>
  // These say something about the login and not about the file, so they are ruled out before the
  // checks that give the file up.
  if (failure === LOGIN_OVER || isAboutAccess(code)) return false
  // The device is asked about the file only when nothing before has decided.
  return failure instanceof Error || isRefusal(failure) || [400, 413, 415, 422].includes(statusCode) || (await isFileGone(filePath))
}

/** The text for a failed upload, by HTTP status and by what the device reports. */
export function resolveUploadError(error: unknown, kind: FileKind = 'image'): string {
  const { statusCode, errMsg, errmsg } = (error ?? {}) as { statusCode?: unknown; errMsg?: unknown; errmsg?: unknown }
  const status = Number(statusCode) || 0
  const message = String(errMsg || errmsg || '')
  const tooLarge = /exceed|too large|maximum size|size\s?limit/i.test(message)
  // The order of the tests matters, as one message can fit several: "uploadFile:fail abort" also
  // contains "fail", so the network text comes near the end. An oversize message for an image or
  // video goes on to its own text below, while status 413 ends here for each kind.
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

const uploadFailedText = () => translateOr('uploadFailed', '上传失败，请稍后重试')

const fileTooLargeText = () =>
  translateOr('uploadFileTooLarge', '文件体积过大，超出服务器限制，上传失败，请压缩或更换后重试')

const isPictured = (kind: FileKind) => kind === 'image' || kind === 'video'

function tooLargeText(kind: FileKind, limitKB: number) {
  if (!isPictured(kind)) return fileTooLargeText()
  const text =
    kind === 'video'
      ? translateOr('uploadVideoTooLargeLimit', '视频体积过大（最大 %s），上传失败，请压缩或更换后重试')
      : translateOr('uploadImageTooLargeLimit', '图片体积过大（最大 %s），上传失败，请压缩或更换后重试')
  // Rounded to one decimal: 1500 KB is 1.46 MB and shows as 1.5MB, 2048 KB as 2MB.
  return text.replace('%s', `${Math.round((limitKB / 1024) * 10) / 10}MB`)
}

const STOPPED = { errMsg: 'uploadFile:fail stopped' }

const sendFile = (file: UniNamespace.UploadFileOption, started?: (transfer: Transfer) => void) =>
  call<UniNamespace.UploadFileSuccessCallbackResult>((settle) => {
    const task = uni.uploadFile({ ...file, ...settle })
    started?.({
      follow: run => task.onProgressUpdate(run),
      stop() {
        // Settled before the abort, so that the failure which the abort itself reports doesn't get
        // there first and show a text.
        settle.fail(STOPPED)
        task.abort()
      },
    })
  })
