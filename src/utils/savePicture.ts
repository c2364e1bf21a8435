import { saveToAlbum } from '@/platform/album'
import { failureText } from '@/platform/call'
import { download, isDownloaded } from '@/platform/download'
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
}

/** Puts a picture from the server into the phone's album, and says how that went. */
export async function savePicture(image: string, texts: PictureTexts) {
  if (!(await ensurePermission('album', { userInitiated: true, deniedContent: texts.closed }))) return
  uni.showLoading({ title: '保存中...', mask: true })
  const text = await keep(image, texts).finally(() => uni.hideLoading())
  if (text !== undefined) showToast(text)
  else if (!(await reportPermissionDenied('album'))) showToast(texts.refused)
}

/** How it ended, in words; nothing when the album is closed to the app. */
async function keep(image: string, { notDownloaded }: PictureTexts): Promise<string | undefined> {
  let file
  try {
    file = await download(image)
  } catch (error) {
    return failureText(error) || '下载失败'
  }
  if (!isDownloaded(file)) return `${notDownloaded}(${file.statusCode})`
  const outcome = await saveToAlbum(file.tempFilePath)
  switch (outcome.result) {
    case 'saved': return '保存成功'
    case 'privacy': return '未授权隐私权限，保存相册失败'
    case 'cancelled': return '已取消保存'
    case 'denied': return undefined
    default: return outcome.message || '保存失败'
  }
}
