/*
 * Checks how the app moves between pages, by looking at the calls made to the simulated phone and
 * at the page stack they leave. Targets pass through goToPage, which builds the address and picks
 * the call. Going back, leaving with a message and links of the page builder are tested by their
 * effect on the stack or the calls. The home page and member centre come from site settings, with
 * a usual page to fall back on.
 */
import { describe, expect, it, vi } from 'vitest'
import { useSiteConfigStore } from '@/stores/siteConfig'
import { openDiyLink } from '@/diy/link'
import { goBack, goToPage, previewPages, toastRedirect, type NavigationMode } from '@/routing/navigation'
import { getMemberCenterPath } from '@/diy/memberCenter'
import { getHomePath } from '@/routing/pageTable'
import { phone, shop } from './support/phone'

const DETAIL = '/addon/shop/pages/goods/detail'
/**
 * Lists navigation calls in order, each with its address. The pattern would catch navigateBack
 * too, which has no address.
 */
const moves = () => phone.calls.filter(({ name }) => /^(navigate|redirect|reLaunch|switch)/.test(name))
  .map(({ name, options }) => [name, options.url])

describe('goToPage', () => {
  // A parameter replaces one of the same name in the address and moves to the end. Just the first
  // "?" splits the address, so "/a?b=1" survives as a value. A web address is encoded twice: ":"
  // becomes "%3A" and then "%253A".
  it.each([
    ['opens on top, without a mode', { url: DETAIL, param: { goods_id: 5 } }, ['navigateTo', `${DETAIL}?goods_id=5`]],
    ['joins a query that is there already', { url: `${DETAIL}?goods_id=5`, param: { type: 'nd' } }, ['navigateTo', `${DETAIL}?goods_id=5&type=nd`]],
    ['says a value once that the query has already', { url: `${DETAIL}?goods_id=5&back=/a?b=1`, param: { goods_id: 5 } }, ['navigateTo', `${DETAIL}?back=/a?b=1&goods_id=5`]],
    ['leaves out what is not set, sends the empty text', { url: DETAIL, param: { a: undefined, b: null, c: '', d: 0 } }, ['navigateTo', `${DETAIL}?c=&d=0`]],
    ['keeps signs that mean something in an address', { url: DETAIL, param: { q: '猫&狗=?' } }, ['navigateTo', `${DETAIL}?q=%E7%8C%AB%26%E7%8B%97%3D%3F`]],
    ['always switches to a tab page, without a query', { url: '/app/pages/index/index?x=1', mode: 'reLaunch' as const, param: { a: 1 } }, ['switchTab', '/app/pages/index/index']],
    ['adds the "/" that the server forgets', { url: 'addon/shop/pages/index' }, ['navigateTo', '/addon/shop/pages/index']],
    ['shows a web address on top', { url: 'https://gov.example/?id=1', mode: 'redirectTo' as const }, ['navigateTo', '/app/pages/webview/index?src=https%253A%252F%252Fgov.example%252F%253Fid%253D1']],
    ['replaces', { url: DETAIL, mode: 'redirectTo' as const }, ['redirectTo', DETAIL]],
  ])('%s', (_, target, move) => {
    goToPage(target)
    expect(moves()).toEqual([move])
  })

  // Neither case runs the complete callback, so a caller can't count on it to follow up. The
  // preview holds for tab pages as well, which otherwise ignore the mode.
  it('does nothing for an unknown mode and while a design is previewed', () => {
    const complete = vi.fn()
    goToPage({ url: DETAIL, mode: 'teleport' as NavigationMode, complete })
    previewPages.add(phone.pages[0]!)
    for (const mode of ['navigateTo', 'redirectTo', 'reLaunch', 'switchTab', 'auto'] as const) goToPage({ url: DETAIL, mode, complete })
    goToPage({ url: '/app/pages/index/index', complete })
    expect(moves()).toEqual([])
    expect(complete).not.toHaveBeenCalled()
  })
})

it('goes back one page however often it is asked, and home or elsewhere from the last one', () => {
  goToPage({ url: DETAIL })
  goToPage({ url: DETAIL })
  const { navigateBack } = uni
  const left = vi.spyOn(uni, 'navigateBack').mockImplementation(() => {})
  goBack()
  goBack()
  expect(left).toHaveBeenCalledOnce()
  // The real function was taken from uni before the spy covered it. From here on the stack really
  // changes.
  left.mockImplementation(navigateBack)
  uni.reLaunch({ url: DETAIL })
  // With a single page on the stack there is nothing to go back to, so the given page takes its
  // place; without one it is the home page.
  goBack('/addon/shop/pages/member/index')
  expect(phone.pages.map(page => page.route)).toEqual(['addon/shop/pages/member/index'])
  left.mockRestore()

  uni.reLaunch({ url: '/app/pages/index/index' })
  goToPage({ url: DETAIL })
  goBack()
  expect(phone.pages.map(page => page.route)).toEqual(['app/pages/index/index'])
  uni.reLaunch({ url: DETAIL })
  // Nothing leads on from a preview, but back.
  previewPages.add(phone.pages[0]!)
  goBack()
  expect(phone.pages.map(page => page.route)).toEqual(['app/pages/index/index'])
})

// Three endings are played through. The list isn't on the stack, so it replaces the detail page.
// Next it lies right below, so the app returns to it, and it keeps its own "status=5". Last, the
// member goes back before the delay is over, and the timer must not move the page they are on now.
it('tells why a page is left and puts another in its place or returns to it, unless the member has left it meanwhile', () => {
  vi.useFakeTimers()
  uni.navigateTo({ url: `${DETAIL}?goods_id=0` })
  toastRedirect({ title: '找不到该商品', url: '/addon/shop/pages/goods/list', param: { status: 5 } })
  expect(phone.toasts()).toEqual(['找不到该商品'])
  vi.runAllTimers()
  expect(phone.pages.map(page => page.$page.fullPath)).toEqual(['/app/pages/index/index', '/addon/shop/pages/goods/list?status=5'])

  uni.navigateTo({ url: DETAIL })
  toastRedirect({ title: '找不到该商品', url: '/addon/shop/pages/goods/list' })
  vi.runAllTimers()
  expect(phone.pages.map(page => page.$page.fullPath)).toEqual(['/app/pages/index/index', '/addon/shop/pages/goods/list?status=5'])

  toastRedirect({ title: '找不到该订单', url: DETAIL })
  uni.navigateBack()
  vi.runAllTimers()
  expect(phone.pages).toHaveLength(1)
  vi.useRealTimers()
})

const design = (type: string, ...urls: string[]) => ({ key: type, info: { type }, items: urls.map(url => ({ url })) })

// One design of type "app" wins over others, and a lone design counts whatever its type. Two of
// type "app" leave the choice open, so the usual page is taken. The query of the first tab is cut
// off, since the result is a bare path.
it.each([
  ['the first tab of the app\'s one design', [design('addon', '/a'), design('app', '/addon/shop/pages/index?x=1', '/b')], '/addon/shop/pages/index'],
  ['a tab without the "/" in front', [design('app', 'addon/shop/pages/index')], '/addon/shop/pages/index'],
  ['the only design, whatever its type', [design('addon', '/addon/shop/pages/index')], '/addon/shop/pages/index'],
  ['the usual page when several could be meant', [design('app', '/a'), design('app', '/b'), design('addon', '/c')], '/app/pages/index/index'],
  ['the usual page when the design has no tabs', [design('app')], '/app/pages/index/index'],
])('home is %s', (_, designs, path) => {
  useSiteConfigStore().tabbarList = designs
  expect(getHomePath()).toBe(path)
})

// The failed first request gives the usual page but isn't remembered, so the second call asks
// again. That answer is kept: three calls make two requests.
it('finds the member centre that the site has bound, and asks no more once it knows', async () => {
  const error = vi.spyOn(console, 'error').mockImplementation(() => {})
  shop.trouble({ path: 'diy/diy', code: 0, times: 1 }, { path: 'diy/diy', data: { page: '/addon/shop/pages/member/index' } })
  expect(await getMemberCenterPath()).toBe('/app/pages/member/index')
  expect(await getMemberCenterPath()).toBe('/addon/shop/pages/member/index')
  expect(await getMemberCenterPath()).toBe('/addon/shop/pages/member/index')
  expect(shop.log('diy/diy')).toHaveLength(2)
  error.mockRestore()
})

// A script address and an empty one are passed over without a word, while a path that isn't a page
// of the app brings a message. None of the three reaches a navigation call.
it('opens links of the page builder: pages of the app, web pages, and nothing else', () => {
  openDiyLink({ name: 'SHOP_INDEX', url: '/addon/shop/pages/index?a=1' })
  openDiyLink({ name: 'WEB', url: 'https://example.com/?q=a%20b' })
  openDiyLink({ name: 'NONE', url: 'javascript:alert(1)' })
  openDiyLink({ name: 'EMPTY', url: '' })
  expect(phone.toasts()).toEqual([])
  openDiyLink({ name: 'GONE', url: '/addon/shop/pages/gone?a=1' })
  expect(phone.toasts()).toEqual(['页面不存在'])
  expect(moves().map(([, url]) => url)).toEqual([
    '/addon/shop/pages/index?a=1',
    // The web page decodes once more what the framework has decoded.
    `/app/pages/webview/index?src=${encodeURIComponent(encodeURIComponent('https://example.com/?q=a%20b'))}`,
  ])
})
