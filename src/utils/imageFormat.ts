import { copyLocalFile, readBlob, readFileHead } from '@/platform/files'

/** "unknown": nothing could be read. "suspect": something else than the three formats that the server takes. */
export type ImageFormat = 'jpeg' | 'png' | 'gif' | 'unknown' | 'suspect'

/** What an upload is told to send: a local path, or in a browser the file itself. */
export type UploadSource = { filePath: string } | { files: { name: string; file: File }[] }

const IMAGE_EXTENSION = /\.(jpe?g|png|gif|webp|bmp)$/i
const CACHE_SIZE = 50

const signatures: [ImageFormat, number[]][] = [
  ['jpeg', [0xff, 0xd8, 0xff]],
  ['png', [0x89, 0x50, 0x4e, 0x47]],
  ['gif', [0x47, 0x49, 0x46, 0x38]],
]

const extensions: Partial<Record<ImageFormat, string>> = { jpeg: 'jpg', png: 'png', gif: 'gif' }

export const hasImageExtension = (path: string) => IMAGE_EXTENSION.test(path)

export function sniffImageFormat(head: Uint8Array | undefined): ImageFormat {
  if (!head?.length) return 'unknown'
  return signatures.find(([, start]) => start.every((byte, index) => head[index] === byte))?.[0] ?? 'suspect'
}

export const imageExtensionOf = (head: Uint8Array | undefined) => extensions[sniffImageFormat(head)]

let copies = 0

/** Several pictures are handled in the same millisecond: the running number keeps them apart. */
export const newUploadName = (extension: string) => `lys_upload_${Date.now()}_${++copies}.${extension}`

/** The path of a copy with the extension, or the path itself when no copy could be made. */
export const copyWithExtension = async (path: string, extension: string) =>
  (await copyLocalFile(path, newUploadName(extension))) ?? path

const normalized = new Map<string, Promise<UploadSource>>()

/** The server tells formats by the name: a picture without an extension is sent under that of its real format. */
export function normalizeUploadImage(path: string, fieldName = 'file'): Promise<UploadSource> {
  if (!path || hasImageExtension(path)) return Promise.resolve({ filePath: path })
  const key = `${fieldName}|${path}`
  const known = normalized.get(key)
  if (known) return known
  const work = path.startsWith('blob:') ? nameBlob(path, fieldName) : nameFile(path)
  normalized.set(key, work)
  work.catch(() => normalized.delete(key))
  if (normalized.size > CACHE_SIZE) normalized.delete(normalized.keys().next().value!)
  return work
}

async function nameFile(path: string): Promise<UploadSource> {
  return { filePath: await copyWithExtension(path, await realExtension(path)) }
}

async function nameBlob(path: string, fieldName: string): Promise<UploadSource> {
  const extension = await realExtension(path)
  const blob = await readBlob(path).catch(() => undefined)
  if (!blob) return { filePath: path }
  const type = blob.type || `image/${extension === 'jpg' ? 'jpeg' : extension}`
  return { files: [{ name: fieldName, file: new File([blob], newUploadName(extension), { type }) }] }
}

/** Most pictures of a phone are JPEG, so what can't be read is sent as one. */
async function realExtension(path: string) {
  const head = await readFileHead(path)
  const extension = head ? imageExtensionOf(head) : 'jpg'
  if (!extension) throw { errMsg: 'uploadFile:fail unsupported image format', unsupportedImage: true, statusCode: 0 }
  return extension
}
