import { inBrowser } from './build'
import { call } from './call'

/** What WeChat is given: a web link (type 0) or a mini-program card (type 5). */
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
  if (inBrowser()) uni.showToast({ title: '浏览器里没有微信，当作已分享', icon: 'none' })
  else await call<unknown>(settle => uni.share({ provider: 'weixin', ...share, ...settle }))
}
