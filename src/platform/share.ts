import { inBrowser, onHarmony } from './build'
import { call, inTime } from './call'
import { download } from './download'
import { copyLocalFile, fileSize } from './files'
import { compressPicture } from './pictures'

/** What WeChat is given: a web link (type 0) or a mini-program card (type 5). Both need a picture. */
export interface WechatShare {
  scene: 'WXSceneSession' | 'WXSceneTimeline'
  type: 0 | 5
  title: string
  href?: string
  summary?: string
  imageUrl: string
  miniProgram?: { id: string; path: string; type: 0 | 1 | 2; webUrl: string }
}

/** Hands a share over to WeChat; rejects when it was refused or given up. */
export async function shareToWechat(share: WechatShare): Promise<void> {
  if (inBrowser()) uni.showToast({ title: '演示商店里没有微信，当作已分享', icon: 'none' })
  else {
    const imageUrl = onHarmony() ? await smallPicture(share.imageUrl).catch(() => '') : share.imageUrl
    // HarmonyOS refuses longer texts, and nobody would see more of them.
    const texts = { title: share.title.slice(0, 150), summary: share.summary?.slice(0, 300) }
    const offer = imageUrl ? { ...share, ...texts, imageUrl } : inWords(share)
    await call<unknown>(settle => uni.share({ provider: 'weixin', ...offer, ...settle }))
  }
}

const inWords = ({ scene, title, href, miniProgram }: WechatShare) => ({ scene, type: 1 as const, summary: `${title} ${href ?? miniProgram?.webUrl ?? ''}` })

/** HarmonyOS hands on a JPEG or PNG of so many bytes at most. */
const LARGEST = 100 * 1024
const NAME = 'share.jpg'

async function smallPicture(url: string): Promise<string> {
  const { tempFilePath } = await inTime(download(url))
  const size = await fileSize(tempFilePath)
  if (/\.(jpe?g|png)$/.test(tempFilePath) && size && size <= LARGEST) return tempFilePath
  return compressPicture(await copyLocalFile(tempFilePath, NAME) ?? tempFilePath, { quality: 70, maxWidth: 300 }, NAME)
}
