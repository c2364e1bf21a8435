import { watch } from 'vue'
import { translate } from '@/locale'
import { failureNumber, isGivenUp, NOT_INSTALLED } from '@/platform/call'
import { hasPhoneServices } from '@/platform/phoneServices'
import { shareToWechat } from '@/platform/share'
import { useMemberStore } from '@/stores/member'
import { useSystemStore } from '@/stores/system'
import { resolveImageUrl } from '@/utils/address'
import { createTicket, withDeadline } from '@/utils/async'
import { copyText } from '@/utils/clipboard'
import { getCurrentPage, getCurrentRoute, getToken } from '@/routing/currentPage'
import { withQuery, type PageParam } from '@/routing/navigation'
import { apiClient, path } from '@/utils/request'
import { unsignedScene } from '@/utils/scene'
import { showToast } from '@/utils/toast'

export interface SharedPage {
  url: string
  param?: PageParam
  /** What tells who shares it, so that a newcomer finds the referrer. A guest's link names nobody. */
  signed?: (mid: number | string) => PageParam
}

export interface ShareOptions {
  /** A web link. */
  wechat?: { title?: string; desc?: string; url?: string; link?: string }
  /** A mini-program card. */
  weapp?: { title?: string; path?: string; url?: string; callback?: () => void }
  /**
   * Another page than the one on top. Link, card and short link then lead there under one title and picture, with the
   * query as it is given.
   */
  page?: SharedPage
  /** What the short link opens, where that is yet another page. */
  linked?: SharedPage
  /** Take the options as they are, without the server's texts for the page. */
  isStop?: boolean
}

interface ShareReply {
  wechat?: { title?: string; desc?: string; url?: string }
  weapp?: { title?: string; url?: string }
}

/** So long a share waits for what its link says of the member. */
export const SHARER_MS = 3000

const picture = (url?: string) => (url ? resolveImageUrl(url) : '')

/** One for the whole app: the page that set its share last keeps it. */
const turns = createTicket()

/** Whose links they are. Right after a login it takes a moment; a guest has none. */
export const sharerId = (): number | string | undefined =>
  useMemberStore().info?.member_id || uni.getStorageSync('wap_member_id') || undefined

/** Who is logged in and not yet known: a share would go out without their name, and what it earns would be lost. */
export const isNameless = () => !!getToken() && !sharerId()

/** Waits for the name of who is logged in. False when a share can't go out now. */
export async function readySharer(): Promise<boolean> {
  if (!isNameless()) return true
  await withDeadline(Promise.resolve(useMemberStore().getMemberInfo()), SHARER_MS, false)
  // The login may have ended meanwhile: a guest's link isn't what was asked for.
  return !!sharerId()
}

/** The address as who is logged in shares it. */
function signedAddress({ url, param, signed }: SharedPage): string {
  const mid = sharerId()
  return withQuery(url, { ...param, ...(mid && signed?.(mid)) })
}

let unfollow = () => {}

export function useShare() {
  const system = useSystemStore()
  const wechat = { title: '', desc: '', imgUrl: '' }
  const weapp = { title: '', imageUrl: '' }
  let target: SharedPage = { url: '' }
  let linked: SharedPage | undefined
  /** Addresses that the page has put together itself. */
  let own: { link?: string; path?: string } = {}
  let from = ''
  let hasPage = false

  const addFrom = (address: string) => (!from || /[?&]from=/.test(address) ? address : withQuery(address, { from }))

  function store() {
    const path = addFrom(signedAddress(target))
    const [, query = ''] = path.split('?')
    const [page = '', linkQuery] = (linked ? signedAddress(linked) : path).split('?')
    system.shareOptions = {
      wechatOptions: { ...wechat, link: own.link ? addFrom(own.link) : (system.site?.wap_url ?? '') + path },
      weappOptions: { ...weapp, path: own.path ? addFrom(own.path) : path, query },
      ...((linked || hasPage) && { shortLink: { page, query: linkQuery ? `?${linkQuery}` : '' } }),
    }
  }

  /** Makes the page on top what a share shows, named after the member who shares it. */
  function setShare(options: ShareOptions = {}) {
    const route = getCurrentRoute()
    if (!route || /app\/pages\/index\/(close|nosite)/.test(route)) return
    const isLatest = turns.take()
    const { path, params } = getCurrentPage()
    target = options.page ?? { url: path, param: params, signed: mid => ({ mid, scene: unsignedScene(params.scene) }) }
    linked = options.linked
    const both = options.page && { ...options.weapp, ...options.wechat }
    const { wechat: link, weapp: card } = both ? { wechat: both, weapp: both } : options
    if (link) Object.assign(wechat, { title: link.title ?? '', desc: link.desc ?? '', imgUrl: picture(link.url) })
    if (card) Object.assign(weapp, { title: card.title ?? '', imageUrl: picture(card.url) })
    own = { link: link?.link, path: card?.path }
    from = ''
    hasPage = !!both
    system.shareCallback = card?.callback ?? null
    unfollow()
    // Who shares it may be known a moment later.
    unfollow = watch(() => signedAddress(target), store, { immediate: true, flush: 'sync' })
    if (!both && !options.isStop) void askServer(route, params, isLatest)
  }

  async function askServer(route: string, params: Record<string, string>, isLatest: () => boolean) {
    const query = { route: `/${route}`, params: JSON.stringify(params) }
    const reply = await apiClient.get<ShareReply>(path`diy/share`, query).catch(() => null)
    if (!reply || !isLatest() || getCurrentRoute() !== route) return
    const { wechat: link, weapp: card } = reply.data ?? {}
    wechat.title = link ? link.title || wechat.title : ''
    wechat.desc = link ? link.desc || wechat.desc : ''
    if (link) wechat.imgUrl = picture(link.url)
    if (card) Object.assign(weapp, { title: card.title ?? '', imageUrl: picture(card.url) })
    store()
  }

  /** Tells where a newcomer came from; the first source stays. */
  function appendShareFrom(source: string) {
    from ||= source
    store()
  }

  /** The first page sets its share before the site's address has come. */
  const siteLink = () => {
    const { link = '' } = system.shareOptions.wechatOptions
    return link.startsWith('/') ? (system.site?.wap_url ?? '') + link : link
  }

  /** What has no picture of its own goes under the shop's sign. */
  const shopSign = () => picture(system.site?.front_end_icon || system.site?.front_end_logo)

  const webLink = () => {
    const { title, desc, imgUrl } = system.shareOptions.wechatOptions
    return { type: 0 as const, href: siteLink(), title: title ?? '', summary: desc, imageUrl: imgUrl || shopSign() }
  }

  const shared = () => system.shareCallback?.()
  const notShared = (failure: unknown) => {
    if (!isGivenUp(failure)) showToast(translate(failureNumber(failure) === NOT_INSTALLED ? 'shareNoWechat' : 'shareNotNow'))
  }

  /** To a chat: as a card of the mini-program where there is one, else as a link. Without WeChat the member gets the link to paste it. */
  async function onShareAppMessage() {
    if (!hasPhoneServices()) return copyText(siteLink(), shared, translate('shareLinkCopied'))
    const { wechatOptions, weappOptions } = system.shareOptions
    if (!weappOptions.title && !wechatOptions.title) return
    const id = system.appConfig.weapp_original
    const card = weappOptions.title && id && {
      type: 5 as const,
      title: weappOptions.title,
      imageUrl: weappOptions.imageUrl || shopSign(),
      miniProgram: { id, path: weappOptions.path ?? '', type: 0 as const, webUrl: siteLink() },
    }
    await shareToWechat({ scene: 'WXSceneSession', ...(card || webLink()) }).then(shared, notShared)
  }

  async function onShareTimeline() {
    if (!system.shareOptions.wechatOptions.title) return
    await shareToWechat({ scene: 'WXSceneTimeline', ...webLink() }).then(shared, notShared)
  }

  return { setShare, appendShareFrom, onShareAppMessage, onShareTimeline }
}
