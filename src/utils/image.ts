import { fileSize, readFileHead } from '@/platform/files'
import { compressPicture, type PictureLimits } from '@/platform/pictures'
import { app } from './appCallbacks'
import { copyWithExtension, hasImageExtension, newUploadName, sniffImageFormat } from './imageFormat'
import { apiClient, path, type UploadOptions } from './request'
import { showToast } from './toast'

const SMALL = 1024 * 1024
const LARGEST = 9 * 1024 * 1024

/** One pass. Where the phone can't make it smaller, the picture stays as it is if its name tells a format. */
export async function compressUploadImage(path: string, quality: number, maxWidth?: number): Promise<string> {
  if (!path) return path
  const smaller = await compressPicture(path, { quality, maxWidth }, newUploadName('jpg')).catch(() => '')
  if (smaller && sniffImageFormat(await readFileHead(smaller)) !== 'suspect') {
    return hasImageExtension(smaller) || smaller.startsWith('blob:') ? smaller : copyWithExtension(smaller, 'jpg')
  }
  if (hasImageExtension(path)) return path
  throw new Error('IMAGE_COMPRESS_UNSUPPORTED')
}

/** The path of a copy of at most 9 MB; a second, stronger pass follows where the first is not enough. */
export async function compressImageToLimit(path: string, limits: Partial<PictureLimits> = {}): Promise<string> {
  const { quality = 80, maxWidth } = limits
  const smaller = await compressUploadImage(path, quality, maxWidth)
  if ((await fileSize(smaller)) <= LARGEST) return smaller
  const smallest = await compressUploadImage(smaller, 50, Math.min(maxWidth ?? 1280, 1000))
  if ((await fileSize(smallest)) <= LARGEST) return smallest
  throw new Error('IMAGE_STILL_TOO_LARGE')
}

export interface UploadImageOptions extends UploadOptions {
  /** false sends the file as it is. */
  compress?: boolean
  /** Bytes, when known; saves reading them. */
  size?: number
}

/** Sends a picture; `data.url` of the answer is what forms keep and `resolveImageUrl` shows. */
export async function uploadImage({ filePath, compress = true, size, ...upload }: UploadImageOptions) {
  const login = app.login()
  let file = filePath
  if (file && compress) {
    const bytes = size ?? (await fileSize(file))
    if (!bytes || bytes > SMALL || !/\.(jpe?g|png|gif)$/i.test(file)) {
      file = await compressImageToLimit(file, { quality: 80, maxWidth: 1280 }).catch(() => {
        showToast('图片处理失败，请重拍或选择较小的 JPG/PNG 图片')
        throw new Error('UPLOAD_IMAGE_FORMAT_UNSUPPORTED')
      })
    }
  }
  return apiClient.upload(
    path`file/image`,
    { ...upload, ...(file && { filePath: file }) },
    { login, showErrorMessage: true, fileKind: 'image' },
  )
}

export const uploadVideo = (upload: UploadOptions) =>
  apiClient.upload(path`file/video`, upload, { showErrorMessage: true, fileKind: 'video' })

export const uploadDocument = (upload: UploadOptions) =>
  apiClient.upload(path`file/document`, upload, { showErrorMessage: true, fileKind: 'document' })
