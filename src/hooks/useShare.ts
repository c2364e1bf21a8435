import { translate } from '@/locale'
import { failureNumber } from '@/platform/call'
import { shareToWechat } from '@/platform/share'
import { useSystemStore } from '@/stores/system'
import { resolveImageUrl } from '@/utils/address'
import { createTicket } from '@/utils/async'
import { getCurrentPage, getCurrentRoute } from '@/utils/currentPage'
import { withQuery } from '@/utils/navigation'
import { apiClient } from '@/utils/request'
import { showToast } from '@/utils/toast'

export interface ShareOptions {
  /** A web link. */
  wechat?: { title?: string; desc?: string; url?: string; link?: string }
  /** A mini-program card. */
  weapp?: { title?: string; path?: string; url?: string; callback?: () => void }
  /** Take the options as they are, without the server's texts for the page. */
  isStop?: boolean
}

interface ShareReply {
  wechat?: { title?: string; desc?: string; url?: string }
  weapp?: { title?: string; url?: string }
}

/** The phone's number for an app that isn't there. */
const NOT_INSTALLED = -8

const picture = (url?: string) => (url ? resolveImageUrl(url) : '')
const addFrom = (address: string, from: string) => (/[?&]from=/.test(address) ? address : withQuery(address, { from }))

/** One for the whole app: the page that set its share last keeps it. */
const turns = createTicket()

export function useShare() {
  const system = useSystemStore()
  const wechat = { link: '', title: '', desc: '', imgUrl: '' }
  const weapp = { path: '', query: '', title: '', imageUrl: '' }

  const store = () => { system.shareOptions = { wechatOptions: { ...wechat }, weappOptions: { ...weapp } } }

  /** Makes the page on top what a share shows; the member's id goes along, so that a newcomer finds the referrer. */
  function setShare(options: ShareOptions = {}) {
    const route = getCurrentRoute()
    if (!route || /app\/pages\/index\/(close|nosite)/.test(route)) return
    const isLatest = turns.take()
    const { path, params } = getCurrentPage()
    const mid = uni.getStorageSync('wap_member_id')
    const address = withQuery(path, mid ? { ...params, mid } : params)
    Object.assign(wechat, { link: (system.site?.wap_url ?? '') + address })
    Object.assign(weapp, { path: address, query: address.slice(path.length + 1) })

    if (options.wechat) {
      const { title = '', desc = '', link, url } = options.wechat
      Object.assign(wechat, { title, desc, link: link || wechat.link, imgUrl: picture(url) })
    }
    if (options.weapp) {
      const { title = '', path: ownPath, url } = options.weapp
      Object.assign(weapp, { title, path: ownPath || weapp.path, imageUrl: picture(url) })
    }
    system.shareCallback = options.weapp?.callback ?? null
    store()
    if (!options.isStop) void askServer(route, params, isLatest)
  }

  async function askServer(route: string, params: Record<string, string>, isLatest: () => boolean) {
    const query = { route: `/${route}`, params: JSON.stringify(params) }
    const reply = await apiClient.get<ShareReply | null>('diy/share', query).catch(() => null)
    if (!reply || !isLatest() || getCurrentRoute() !== route) return
    const { wechat: link, weapp: card } = reply.data ?? {}
    wechat.title = link ? link.title || wechat.title : ''
    wechat.desc = link ? link.desc || wechat.desc : ''
    if (link) wechat.imgUrl = picture(link.url)
    if (card) Object.assign(weapp, { title: card.title ?? '', imageUrl: picture(card.url) })
    store()
  }

  /** Tells where a newcomer came from; the first source stays. */
  function appendShareFrom(from: string) {
    if (!from) return
    if (wechat.link) wechat.link = addFrom(wechat.link, from)
    if (weapp.path) weapp.path = addFrom(weapp.path, from)
    weapp.query = addFrom(`?${weapp.query}`, from).slice(1)
    store()
  }

  /** The first page sets its share before the site's address has come. */
  const siteLink = () => {
    const { link = '' } = system.shareOptions.wechatOptions
    return link.startsWith('/') ? (system.site?.wap_url ?? '') + link : link
  }

  const webLink = () => {
    const { title, desc, imgUrl } = system.shareOptions.wechatOptions
    return { type: 0 as const, href: siteLink(), title: title ?? '', summary: desc, imageUrl: imgUrl ?? '' }
  }

  const shared = () => system.shareCallback?.()
  /** Who gives a share up knows it; a phone without WeChat has to say so. */
  const notShared = (failure: unknown) => {
    if (failureNumber(failure) === NOT_INSTALLED) showToast(translate('shareNoWechat'))
  }

  /** To a chat: as a card of the mini-program where there is one, else as a link. */
  async function onShareAppMessage() {
    const { wechatOptions, weappOptions } = system.shareOptions
    if (!weappOptions.title && !wechatOptions.title) return
    const id = system.appConfig.weapp_original
    const card = weappOptions.title && id && {
      type: 5 as const,
      title: weappOptions.title,
      imageUrl: weappOptions.imageUrl ?? '',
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
