import { createBusy } from '@/utils/async'
import { savePicture } from '@/utils/savePicture'
import { resolveImageUrl } from '@/utils/address'
import { askConfirm } from '@/utils/toast'

/** How a member reaches the people behind an activity, from its settings. */
export interface ServiceSettings {
  customer_phone?: string
  customer_qrcode?: string
  customer_guided_words?: string
}

const CODE = {
  closed: '未开启相册权限，无法把二维码保存到相册。请到系统设置中开启「相册」权限后再继续。',
  refused: '未开启相册权限，无法保存图片',
  notDownloaded: '图片下载失败',
}

/** Puts the code into the album once the member agrees; deaf to further presses until that is settled. */
export function createCodeSaving(code: () => string | undefined) {
  const { run } = createBusy()
  return () => run(async () => {
    const picture = code()
    if (!picture) return
    if (await askConfirm({ title: '保存图片', content: '是否将该二维码图片保存到相册？', confirmText: '保存' })) await savePicture(resolveImageUrl(picture), CODE)
  })
}
