/*
 * Calls the page hooks of pageMixin by hand, in the order in which a phone would, and checks what
 * they leave behind: the current route, the theme, the language of the page, the reported visits
 * and the offer of an update. The fake phone keeps the stack of pages and the storage, and the
 * fake shop logs the requests.
 */
import { computed, nextTick, type App } from 'vue'
import { beforeEach, expect, it, vi } from 'vitest'
import { localeLoader, translate } from '@/locale'
import { useMemberStore } from '@/stores/member'
import { useSiteConfigStore } from '@/stores/siteConfig'
import { useSystemStore } from '@/stores/system'
import type { VersionInfo } from '@/stores/system/version'
import { pageMixin } from '@/app/pageMixin'
import { phone, shop } from './support/phone'

const GOODS = 'addon/shop/pages/goods/detail'

let pageHooks: { onShow: () => void; onReady: () => void }
beforeEach(() => {
  // The app is a stub that only catches the hooks, so that each test can fire them itself.
  pageMixin.install({ mixin: (hooks: typeof pageHooks) => { pageHooks = hooks } } as unknown as App)
  phone.storage.set('theme_color_list', { app: { theme: { '--primary-color': '#111111' } }, shop: { theme: { '--primary-color': '#222222' } } })
})

const visits = () => shop.log('member/page_visit').map(({ body }) => body)

it('does the steps of a page at every change of page or query, and not when the app comes back to it', async () => {
  // Visits are reported for members only, so a token is needed before the first page shows.
  useMemberStore().token = 'member-1-x'
  pageHooks.onShow()
  for (const id of [5, 9]) {
    uni.navigateTo({ url: `/${GOODS}?goods_id=${id}` })
    pageHooks.onShow()
    // The second call is the app coming back to the same page and query; it must add no visit.
    pageHooks.onShow()
    expect(useSiteConfigStore().getThemeColor()).toEqual({ '--primary-color': '#222222' })
  }
  // This leads back to goods 5, the same route with another query, which counts as a visit again.
  uni.navigateBack()
  pageHooks.onShow()
  expect(useSystemStore().currRoute).toBe(GOODS)

  const home = 'app/pages/index/index'
  // pre_route stays the home page even from goods 5 to goods 9, since only the query differs
  // there.
  const goods = (goods_id: string) => ({ route: `/${GOODS}`, params: JSON.stringify({ goods_id }), pre_route: home })
  await vi.waitFor(() => expect(visits()).toEqual([
    { route: `/${home}`, params: '{}', pre_route: home }, goods('5'), goods('9'), goods('5'),
  ]))
})

it('what a page has computed while the language changed on another one is its own text when it shows', async () => {
  uni.navigateTo({ url: '/app/pages/scan/index' })
  pageHooks.onShow()
  // A computed keeps its text until something it has read changes. It is read once more while the
  // setting page is on top, and that result must not survive the return.
  const title = computed(() => translate('scan.title'))
  expect(title.value).toBe('扫一扫')
  uni.navigateTo({ url: '/app/pages/setting/index' })
  pageHooks.onShow()
  await localeLoader.setI18nLanguage('en')
  // Before its page is drawn again.
  void title.value
  uni.navigateBack()
  pageHooks.onShow()
  expect(title.value).toBe('Scan')
  await localeLoader.setI18nLanguage('zh-Hans')
})

it('reports no visit of a guest', async () => {
  uni.navigateTo({ url: '/addon/shop/pages/goods/list' })
  pageHooks.onShow()
  // The share request proves that the steps of the page have run, so the empty list of visits
  // isn't just too early.
  await vi.waitFor(() => expect(shop.log('diy/share')).toHaveLength(1))
  expect(visits()).toEqual([])
})

it.each([
  ['a version not seen yet', {}, 0, true],
  ['a version that the member has closed', { 12: true }, 0, false],
  ['the same, with the server\'s numbers as texts', { 12: true }, '0', false],
  ['a forced one, closed or not', { 12: true }, 1, true],
])('update offer for %s', async (_, closed, is_forced_upgrade, offered) => {
  const system = useSystemStore()
  phone.storage.set('update_version_close_lock', closed)
  // The key 12 in the lock is this version_code. As a text '0' is truthy, so a plain truth test
  // would take the third case for a forced update.
  system.versionInfo = { version_code: 12, is_forced_upgrade } as VersionInfo
  await nextTick()
  expect(system.updateVersionPopup).toBe(offered)
  // Taken back by hand, so that the next page has to make the offer again by itself.
  system.updateVersionPopup = false
  pageHooks.onReady()
  expect(system.updateVersionPopup).toBe(offered)
})
