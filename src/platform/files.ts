import { inBrowser, onHarmony } from './build'
import { call, inTime, type PhoneFailure } from './call'

const HEAD_BYTES = 16
const HEAD_WAIT = 800

/** Of chosen files, by their paths: HarmonyOS tells the size of what lies in the album only when it is chosen. */
const toldSizes = new Map<string, number>()
export const noteFileSize = (filePath: string, bytes: number) => void toldSizes.set(filePath, bytes)

/** Bytes of a local file; 0 when they can't be read. */
export const fileSize = async (filePath: string): Promise<number> => {
  try {
    const { size } = await inTime(call<{ size: number }>(settle => uni.getFileInfo({ filePath, ...settle })))
    return Number(size) || 0
  } catch {
    return toldSizes.get(filePath) ?? 0
  }
}

/** Whether the phone has no such file, or no longer. */
export const isFileGone = async (filePath: string) => !(onHarmony() && filePath.startsWith('file://media/')) && !(await fileSize(filePath))

/** A local file as base64 text, or so many bytes of it from a place on. */
export const readAsBase64 = (filePath: string, bytes?: number, from = 0): Promise<string> =>
  inBrowser()
    ? readInBrowser(filePath, bytes, from)
    : inTime((onHarmony() ? readByManager : readByPlus)(filePath, bytes, from))

/** The first 16 bytes of a local file, by which its format is known; nothing when they can't be read in time. */
export const readFileHead = async (filePath: string): Promise<Uint8Array | undefined> => {
  const late = new Promise<undefined>(resolve => setTimeout(resolve, HEAD_WAIT))
  const base64 = await Promise.race([readAsBase64(filePath, HEAD_BYTES).catch(() => undefined), late])
  return base64 ? new Uint8Array(uni.base64ToArrayBuffer(base64)) : undefined
}

/** Copies a local file to where the app keeps its own; the new path, or nothing when that fails. */
export const copyLocalFile = (filePath: string, name: string) =>
  ownFile(() => copyByManager(filePath, name), () => copyByPlus(filePath, name))

/** Writes a PNG picture that the app has drawn there; its path, or nothing when that fails. */
export const writePng = (base64: string, name: string) =>
  ownFile(() => writeByManager(base64, name), () => writeByPlus(base64, name))

/** A browser has no such place. */
const ownFile = async (byManager: () => Promise<string>, byPlus: () => Promise<string>): Promise<string | undefined> => {
  try {
    return inBrowser() ? undefined : await inTime(onHarmony() ? byManager() : byPlus())
  } catch {
    return undefined
  }
}

/** The data behind an address that the browser made for a chosen file. */
export const readBlob = async (address: string): Promise<Blob> => (await fetch(address)).blob()

const base64Part = (dataAddress: unknown) => String(dataAddress ?? '').split(',')[1] ?? ''

const readInBrowser = async (filePath: string, bytes = Infinity, from = 0) => {
  const blob = await readBlob(filePath)
  return new Promise<string>((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(base64Part(reader.result))
    reader.onerror = reject
    reader.readAsDataURL(blob.slice(from, from + bytes))
  })
}

/* Android and iOS: `plus.io`, whose published types don't fit what it does. */

interface LocalFile {
  size: number
  slice: (start: number, end: number) => LocalFile
}

interface LocalEntry {
  file: (found: (file: LocalFile) => void, failed: (error: unknown) => void) => void
  copyTo: (folder: LocalEntry, name: string, copied: () => void, failed: (error: unknown) => void) => void
}

interface LocalFiles {
  resolveLocalFileSystemURL: (
    path: string,
    found: (entry: LocalEntry) => void,
    failed: (error: unknown) => void,
  ) => void
  FileReader: new () => {
    onloadend: (event: { target: { result?: string } }) => void
    onerror: (error: unknown) => void
    readAsDataURL: (file: LocalFile) => void
  }
}

const localFiles = () => plus.io as unknown as LocalFiles

const findEntry = (path: string) =>
  new Promise<LocalEntry>((resolve, reject) => localFiles().resolveLocalFileSystemURL(path, resolve, reject))

const readByPlus = async (filePath: string, bytes?: number, from = 0) => {
  const entry = await findEntry(filePath)
  const file = await new Promise<LocalFile>((resolve, reject) => entry.file(resolve, reject))
  return new Promise<string>((resolve, reject) => {
    const reader = new (localFiles().FileReader)()
    reader.onloadend = ({ target }) => resolve(base64Part(target.result))
    reader.onerror = reject
    reader.readAsDataURL(bytes ? file.slice(from, from + bytes) : file)
  })
}

const copyByPlus = async (filePath: string, name: string) => {
  const [entry, folder] = await Promise.all([findEntry(filePath), findEntry('_doc/')])
  await new Promise<void>((resolve, reject) => entry.copyTo(folder, name, resolve, reject))
  return `_doc/${name}`
}

/** Files take texts only there: the bytes have to go through a picture. */
const writeByPlus = async (base64: string, name: string) => {
  const path = `_doc/${name}`
  const picture = new plus.nativeObj.Bitmap!(name)
  try {
    await new Promise<void>((resolve, reject) => picture.loadBase64Data(`data:image/png;base64,${base64}`, resolve, reject))
    await new Promise((resolve, reject) => picture.save(path, { overwrite: true, format: 'png', quality: 100 }, resolve, reject))
  } finally {
    picture.clear()
  }
  return path
}

/* HarmonyOS: the file manager, which the published types lack. */

interface FileManager {
  readFile: (options: {
    filePath: string
    encoding: 'base64'
    position?: number
    length?: number
    success: (result: { data: string }) => void
    fail: (error: PhoneFailure) => void
  }) => void
  writeFile: (options: {
    filePath: string
    data: string
    encoding: 'base64'
    success: () => void
    fail: (error: PhoneFailure) => void
  }) => void
  copyFile: (options: {
    srcPath: string
    destPath: string
    success: () => void
    fail: (error: PhoneFailure) => void
  }) => void
}

const harmonyFiles = () => uni as unknown as { getFileSystemManager: () => FileManager; env: { USER_DATA_PATH: string } }

const readByManager = async (filePath: string, bytes?: number, from = 0) => {
  const { data } = await call<{ data: string }>(settle =>
    harmonyFiles().getFileSystemManager().readFile({ filePath, encoding: 'base64', ...(bytes && { position: from, length: bytes }), ...settle }),
  )
  return data
}

const copyByManager = async (filePath: string, name: string) => {
  const destPath = `${harmonyFiles().env.USER_DATA_PATH}/${name}`
  await new Promise<void>((success, fail) =>
    harmonyFiles().getFileSystemManager().copyFile({ srcPath: filePath, destPath, success, fail }),
  )
  return destPath
}

const writeByManager = async (data: string, name: string) => {
  const filePath = `${harmonyFiles().env.USER_DATA_PATH}/${name}`
  await new Promise<void>((success, fail) =>
    harmonyFiles().getFileSystemManager().writeFile({ filePath, data, encoding: 'base64', success, fail }),
  )
  return filePath
}
