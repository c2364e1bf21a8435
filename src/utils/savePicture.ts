import { saveToAlbum } from '@/platform/album'
import { failureText } from '@/platform/call'
import { download, isDownloaded } from '@/platform/download'
import { withDeadline } from './async'
import { ensurePermission, reportPermissionDenied } from './permission'
import { showToast } from './toast'

/** What is said about this kind of picture. */
export interface PictureTexts {
  /** Before the way to the settings, while the album is closed to the app. */
  closed: string
  /** When the album refused the picture for that reason. */
  refused: string
  /** Followed by the server's status. */
  notDownloaded: string
  /** When the member hasn't agreed to the phone's privacy terms, and when they gave it up. */
  notAgreed?: string
  cancelled?: string
}

export const posterTexts: PictureTexts = {
  closed: '未开启相册权限，无法把海报保存到相册。请到系统设置中开启「相册」权限后再继续。',
  refused: '未开启相册权限，无法保存海报',
  notDownloaded: '海报下载失败',
}

/** The phone may ask the member first, or never answer: nothing else waits longer than this. */
const COVERED_MS = 5000

/** Puts a picture into the phone's album, and says how that went: one from the server, or one that the phone draws first. */
export async function savePicture(image: string | (() => Promise<string>), texts: PictureTexts) {
  if (!(await ensurePermission('album', { userInitiated: true, deniedContent: texts.closed }))) return
  uni.showLoading({ title: '保存中...', mask: true })
  const keeping = keep(image, texts)
  await withDeadline(keeping, COVERED_MS, undefined).finally(() => uni.hideLoading())
  const text = await keeping
  if (text !== undefined) showToast(text)
  else if (!(await reportPermissionDenied('album'))) showToast(texts.refused)
}

/** How it ended, in words; nothing when the album is closed to the app. */
async function keep(image: string | (() => Promise<string>), { notDownloaded, notAgreed = '未授权隐私权限，保存相册失败', cancelled = '已取消保存' }: PictureTexts): Promise<string | undefined> {
  let path
  try {
    if (typeof image === 'string') {
      const file = await download(image)
      if (!isDownloaded(file)) return `${notDownloaded}(${file.statusCode})`
      path = file.tempFilePath
    } else path = await image()
  } catch (error) {
    return failureText(error) || (typeof image === 'string' ? '下载失败' : '保存失败')
  }
  const outcome = await saveToAlbum(path)
  switch (outcome.result) {
    case 'saved': return '保存成功'
    case 'privacy': return notAgreed
    case 'cancelled': return cancelled
    case 'denied': return undefined
    default: return outcome.message || '保存失败'
  }
}
