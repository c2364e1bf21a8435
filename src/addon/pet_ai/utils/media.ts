import { fileSize, readAsBase64 } from '@/platform/files'
import { fileHost } from '@/utils/address'
import { takeIdentity } from '@/stores/identity'
import { compressImageToLimit } from '@/utils/image'
import { apiClient, path, type ApiResponse } from '@/utils/request'
import { showToast } from '@/utils/toast'
import { petAiError } from './errors'

/** What an upload gives back: the file's address, in one of two fields. */
export interface StoredFile {
  url?: string
  path?: string
}

/** A larger picture is made smaller once more before it goes as text, which is a third longer than the file. */
const base64FallbackThreshold = 696_320

/** The full address of a server file, for those who read it from outside the app too; empty without a path. */
export function absoluteMediaUrl(path: string): string {
  if (!path || /^([a-z][a-z\d+.-]*:|\/\/)/i.test(path)) return path
  const host = fileHost()
  return host ? `${host}/${path.replace(/^\/+/, '')}` : path
}

/** Sends a picture; one that doesn't get through as a file goes again as text. */
export async function uploadPetAiImage(localPath: string, compress = true): Promise<ApiResponse<StoredFile>> {
  if (!compress) return apiClient.upload<StoredFile>(path`file/image`, { filePath: localPath, name: 'file' }, { showErrorMessage: true })

  const login = takeIdentity()
  const smaller = await shrink(localPath, 80, 1280)
  try {
    return await apiClient.upload<StoredFile>(path`file/image`, { filePath: smaller, name: 'file' }, { login, showErrorMessage: false })
  } catch {
    const smallest = (await fileSize(smaller)) > base64FallbackThreshold ? await shrink(localPath, 50, 900) : smaller
    return apiClient.post<StoredFile>(path`file/image/base64`, { content: await readAsBase64(smallest) }, { login, write: false })
  }
}

async function shrink(path: string, quality: number, maxWidth: number) {
  try {
    return await compressImageToLimit(path, { quality, maxWidth })
  } catch (cause) {
    showToast('图片处理失败，请重拍或选择较小的 JPG/PNG 图片')
    throw petAiError('UPLOAD_IMAGE_FORMAT_UNSUPPORTED', cause)
  }
}
