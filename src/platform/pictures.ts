import { inBrowser, onHarmony } from './build'
import { call, inTime } from './call'
import { copyLocalFile } from './files'

export interface PictureLimits {
  /** 1 to 100. */
  quality: number
  /** px; a narrower picture keeps its width. */
  maxWidth?: number
}

/** Before who waits for the picture takes it for stuck. */
const COMPRESS_WAIT = 8000

/** Writes a smaller copy of a local picture, a JPEG of the given name where the device lets us choose one. */
export const compressPicture = (path: string, limits: PictureLimits, name: string): Promise<string> =>
  inBrowser()
    ? compressOnCanvas(path, limits)
    : inTime(onHarmony() ? compressByFramework(path, limits, name) : compressByPlus(path, limits, name), COMPRESS_WAIT)

const SIZE_WAIT = 5000

/** In px; of a local picture or one that the server has. */
export const pictureSize = (path: string) =>
  inTime(call<{ width: number; height: number }>(settle => uni.getImageInfo({ src: path, ...settle })), SIZE_WAIT)

/** The size of a picture that has to become narrower; the phones' compressors would also stretch a small one to the width. */
const narrower = async (path: string, maxWidth?: number) => {
  if (!maxWidth) return undefined
  const size = await pictureSize(path).catch(() => undefined)
  if (!size) return { width: maxWidth }
  return size.width > maxWidth ? { width: maxWidth, height: Math.round((size.height * maxWidth) / size.width) } : undefined
}

const compressByPlus = async (path: string, { quality, maxWidth }: PictureLimits, name: string) => {
  const { width } = await narrower(path, maxWidth) ?? {}
  const dst = `_doc/${name}`
  const options = { src: path, dst, width: width ? `${width}px` : 'auto', quality, overwrite: true }
  const { target } = await new Promise<{ target?: string }>((resolve, reject) =>
    plus.zip.compressImage(options, resolve, reject),
  )
  return target || dst
}

/** HarmonyOS goes by the ending of the name, in small letters, and never answers for one that it doesn't know. */
const PACKED = /\.(jpe?g|png|webp)$/

const compressByFramework = async (path: string, { quality, maxWidth }: PictureLimits, name: string) => {
  // It reads more formats than it writes: under a JPEG's name they become one. Of a GIF only the first picture would be left.
  if (/\.gif$/i.test(path)) throw new Error('compressImage:fail')
  const src = PACKED.test(path) ? path : await copyLocalFile(path, name) ?? path
  const { width, height } = await narrower(path, maxWidth) ?? {}
  // Told the width alone, HarmonyOS presses the picture into a square.
  const size = height && { compressedWidth: width, compressedHeight: height }
  const { tempFilePath } = await call<{ tempFilePath: string }>(settle => uni.compressImage({ src, quality, ...size, ...settle }))
  return tempFilePath
}

const compressOnCanvas = async (path: string, { quality, maxWidth = Infinity }: PictureLimits) => {
  const picture = new Image()
  picture.src = path
  await picture.decode()
  const scale = Math.min(1, maxWidth / picture.naturalWidth)
  const canvas = document.createElement('canvas')
  canvas.width = Math.round(picture.naturalWidth * scale)
  canvas.height = Math.round(picture.naturalHeight * scale)
  const context = canvas.getContext('2d')!
  // What is see-through would turn black.
  context.fillStyle = '#fff'
  context.fillRect(0, 0, canvas.width, canvas.height)
  context.drawImage(picture, 0, 0, canvas.width, canvas.height)
  const blob = await new Promise<Blob | null>(resolve => canvas.toBlob(resolve, 'image/jpeg', quality / 100))
  if (!blob) throw new Error('compressImage:fail')
  return URL.createObjectURL(blob)
}
