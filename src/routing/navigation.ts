import { getPageStack, getTopPage } from './currentPage'
import { fromRoot, getHomePath, hasPage, isTabPage } from './pageTable'
import { nextStep } from '@/platform/browserBack'
import { tabMemory } from '@/platform/tab'
import { getSiteH5Url, isSiteAddress } from '@/stores/siteAddress'
import { apiClient, path } from '@/utils/request'
import { showToast } from '@/utils/toast'

export type NavigationMode = 'navigateTo' | 'redirectTo' | 'reLaunch' | 'switchTab' | 'auto'

/** Query values of a page; those that are absent or null are left out, the empty text is sent. */
export type PageParam = Record<string, string | number | boolean | null | undefined>

export interface NavigationTarget {
  url: string
  param?: PageParam
  /** 'auto' returns to the page that asked for the login. */
  mode?: NavigationMode
  success?: () => void
  fail?: () => void
  complete?: () => void
}

/** Pages that preview a design: nothing leads on from them. */
export const previewPages = new WeakSet<object>()

export const isWebAddress = (url: string) => /^https?:\/\//i.test(url)

/** People often leave out how an address of the web begins: "www.shop.cn/sale". Anything else stays as it is. */
export const asWebAddress = (text: string) => (/^(\/\/)?([^\s/.:?#@]+\.)+[^\s/.:?#@\d]{2,}([:/?#]|$)/.test(text) ? `https://${text.replace(/^\/\//, '')}` : text)

/** Whether `goToPage` leads somewhere: what opens nothing gets no button. */
export const canOpen = (url: string) => isWebAddress(url) || hasPage(url)

/** Web pages that the app has led to. What else stands in the address of the page that shows them may be anybody's wish. */
const LED_TO = 'ledTo'
const ledTo = () => tabMemory.read(LED_TO).split(' ').filter(Boolean)
export const hasLedTo = (webAddress: string) => ledTo().includes(encodeURIComponent(webAddress))
const noteLedTo = (webAddress: string) => tabMemory.write(LED_TO, [...new Set([encodeURIComponent(webAddress), ...ledTo()])].slice(0, 20).join(' '))

/** The page that shows an address. The shop's site has the app's own pages, too: they open as such. */
export function pageFor(url: string): string {
  if (!isWebAddress(url)) return url
  const page = isSiteAddress(`${url}/`) ? url.slice(getSiteH5Url().length) : undefined
  if (page !== undefined && /^\/?(\?|$)/.test(page)) return getHomePath()
  if (page && hasPage(page)) return page
  noteLedTo(url)
  return withQuery('/app/pages/webview/index', { src: encodeURIComponent(url) })
}

/** Opens a page of the app; a web page opens on top of the one that leads there. Does nothing while a page design is previewed. */
export function goToPage(target: NavigationTarget) {
  const page = getTopPage()
  if (page && previewPages.has(page)) return
  if (!isWebAddress(target.url)) return open(target)
  open({ ...target, url: pageFor(withQuery(target.url, target.param)), param: {}, mode: 'navigateTo' })
}

const leads = new WeakMap<object, string>()
/** Values in the address of the page that the one on top has last led to: after the way back they tell what the member has looked at. */
export const leadOf = () => (leads.get(getTopPage() ?? {}) ?? '').split(/[?&]/).slice(1).map(pair => decode(pair.split('=')[1] ?? ''))

function open({ url, param, mode = 'navigateTo', success, fail, complete }: NavigationTarget) {
  const callbacks = {
    success: () => success?.(),
    fail: () => fail?.(),
    complete: () => complete?.(),
  }
  const address = withQuery(fromRoot(url), param)
  const path = address.split('?')[0]
  const page = getTopPage()
  if (page) leads.set(page, address)
  if (mode === 'auto') return void leaveLoginPages(address).then(opens => opens && open({ url: address, mode: 'redirectTo', ...callbacks }))
  if (isTabPage(path)) return void uni.switchTab({ url: path, ...callbacks })
  switch (mode) {
    case 'navigateTo': return void uni.navigateTo({ url: address, ...callbacks })
    case 'redirectTo': return void uni.redirectTo({ url: address, ...callbacks })
    case 'reLaunch': return void uni.reLaunch({ url: address, ...callbacks })
    case 'switchTab': return void uni.switchTab({ url: address, ...callbacks })
  }
}

/** Adds query values to an address that may have some already; one of the same name gives way. */
export function withQuery(url: string, param: PageParam = {}): string {
  const added = new Map(Object.entries(param)
    .filter(([, value]) => value !== undefined && value !== null)
    .map(([key, value]) => [encodeURIComponent(key), encodeURIComponent(String(value))]))
  if (!added.size) return url
  const [path, ...query] = url.split('?')
  const kept = query.join('?').split('&').filter(pair => pair && !added.has(pair.split('=')[0]!))
  return `${path}?${[...kept, ...[...added].map(pair => pair.join('='))].join('&')}`
}

export const isLoginRoute = (route: string) => route.startsWith('app/pages/auth/')

const stale = new WeakSet<object>()

/** Whether the page on top shows for a moment only: after a login it is about to be opened afresh. */
export function isStale(): boolean {
  const page = getTopPage()
  return !!page && stale.has(page)
}

/** After a login goes back until the page on top is the one that the address shall replace. Tells whether it shall: not for who has gone further back meanwhile. */
async function leaveLoginPages(address: string): Promise<boolean> {
  const stack = getPageStack()
  const path = address.split('?')[0]
  let first = stack.length
  while (first > 0 && isLoginRoute(stack[first - 1].route ?? '')) first--
  // The page that the guest came from is stale by now: it goes with the login pages when it is the target, whatever was chosen on it since. Only a tab stays.
  const isBelow = first > 0 && path === `/${stack[first - 1].route}`
  const stays = isBelow && isTabPage(path)
  if (isBelow) first--
  if (isBelow && !stays) stale.add(stack[first])
  const steps = () => getPageStack().length - 1 - first
  if (steps() < 1) return true
  while (steps() > 0) {
    uni.navigateBack({ delta: steps(), animationType: 'none', animationDuration: 0 })
    // In the browser the page stack follows later than the call reports, and a "back" of the member's own may have come in its place.
    if (steps() > 0 && !await nextStep()) break
  }
  return steps() >= 0 && !stays
}

function showsAddress(page: ReturnType<typeof getPageStack>[number], address: string): boolean {
  const [path, query = ''] = address.split('?')
  return path === `/${page.route}` && query.split('&').filter(Boolean).every(pair => {
    const [key, value = ''] = pair.split('=').map(decode)
    // What the page opened without may have come up since: the target tells it to go on from there.
    return (page.options?.[key] ?? value) === value
  })
}

/** Whether the page on top is this one. */
export function isOnTop({ url, param }: Pick<NavigationTarget, 'url' | 'param'>): boolean {
  const page = getTopPage()
  return !!page && showsAddress(page, withQuery(url, param))
}

/** Leaves a text that is no encoded one as it is. */
export function decode(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

/** Pages on their way out: a second tap doesn't take the page below along. */
const leaving = new WeakSet<object>()

function leave(delta = 1) {
  const page = getTopPage()
  if (!page || leaving.has(page)) return
  leaving.add(page)
  uni.navigateBack({ delta, fail: () => leaving.delete(page) })
}

/** Back to a page that is open below this one; where there is none, it opens in this one's place. */
export function returnTo({ url, param, fail }: Pick<NavigationTarget, 'url' | 'param' | 'fail'>) {
  const address = withQuery(url, param)
  const below = getPageStack().slice(0, -1).map(page => showsAddress(page, address))
  const place = below.lastIndexOf(true)
  if (place >= 0) leave(below.length - place)
  else goToPage({ url: address, mode: 'redirectTo', fail })
}

/** Back one page; when there is none below, to another one, or home. */
export function goBack(otherwise = getHomePath()) {
  if (getPageStack().length > 1) leave()
  else open({ url: otherwise, mode: 'reLaunch' })
}

/** For a page that can't show its object: tells why, then returns to another page, or opens it in its place. */
export function toastRedirect({ title, mode, ...target }: NavigationTarget & { title?: string }) {
  const leave = () => (mode ? goToPage({ ...target, mode }) : returnTo(target))
  if (!title) return leave()
  showToast(title)
  const page = getTopPage()
  setTimeout(() => {
    if (getTopPage() === page) leave()
  }, 1200)
}

/** Reports one page visit of a member. */
export function logRoute(visit: { route: string; params: string; pre_route: string }) {
  apiClient.post(path`member/page_visit`, visit, { silentFailure: true }).catch(() => {})
}
