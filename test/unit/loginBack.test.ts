/*
 * Plays the way into a login and back on a simulated phone and checks which pages are left on its
 * stack. The page hooks are caught from the mixin before each test, and settle calls onShow itself
 * whenever the top page has changed while it moves the fake clock. A test opens pages or asks for
 * a login, settles, logs in through the store and handleLoginBack, and then reads the stack.
 * Reading before settling would miss navigation that waits for a timer.
 */
import type { App } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { handleLoginBack, setLoginBack } from '@/hooks/useLogin'
import { useMemberStore } from '@/stores/member'
import { useSiteConfigStore } from '@/stores/siteConfig'
import { useSystemStore } from '@/stores/system'
import { pageMixin } from '@/app/pageMixin'
import { apiClient, path } from '@/utils/request'
import { phone, shop } from './support/phone'

// Two pages that need a login, whatever the app has built so far.
vi.mock('@/pages.json', () => ({
  default: {
    pages: [
      { path: 'app/pages/index/index' },
      { path: 'app/pages/auth/index' },
      { path: 'addon/shop/pages/goods/detail' },
      { path: 'addon/shop/pages/order/list', needLogin: true },
      { path: 'addon/shop/pages/order/detail', needLogin: true },
    ],
    tabBar: { list: [{ pagePath: 'app/pages/index/index' }, { pagePath: 'app/pages/index/nosite' }] },
  },
}))

const HOME = '/app/pages/index/index'
const LOGIN = '/app/pages/auth/index'
const ORDER = '/addon/shop/pages/order/detail'
const ORDERS = '/addon/shop/pages/order/list'
const GOODS = '/addon/shop/pages/goods/detail'

let pageHooks: { onShow: () => void }
let shown: unknown

/**
 * The full path includes the query, so two orders on the same page count as different entries.
 */
const stack = () => phone.pages.map(page => page.$page.fullPath)

/** Lets time pass; whenever another page has come on top, it shows. */
async function settle(ms = 400) {
  // The default 400 gives 21 rounds of 20 ms, 420 ms in all. A page that opens during the last
  // round is shown by the next call.
  for (let passed = 0; passed <= ms; passed += 20) {
    const top = phone.pages.at(-1)
    // Page objects are compared, not addresses: a page reopened under the same address has to show
    // again.
    if (top !== shown) {
      shown = top
      pageHooks.onShow()
    }
    await vi.advanceTimersByTimeAsync(20)
  }
}

const logIn = async () => {
  useMemberStore().token = 'member-1-x'
  handleLoginBack()
  await settle()
}

beforeEach(async () => {
  vi.useFakeTimers()
  // A bare object with a mixin function stands in for the app and hands over the hooks. This has
  // to come before the first settle, which calls them.
  pageMixin.install({ mixin: (hooks: typeof pageHooks) => { pageHooks = hooks } } as unknown as App)
  useSystemStore().initStatus = 'finish'
  // One way to log in must be on: with both off, asking for a login ends at home with a toast, as
  // the first test shows.
  useSiteConfigStore().login.is_mobile = 1
  shop.trouble({ path: 'member/member', data: { member_id: 1 } }, { path: '*', data: null })
  await settle()
})
afterEach(() => { vi.useRealTimers() })

it('opens the login that the site offers', async () => {
  const { login } = useSiteConfigStore()
  const opened = async (is_username: number, is_mobile: number, initStatus: 'wait' | 'finish' = 'finish') => {
    phone.reset()
    Object.assign(login, { is_username, is_mobile })
    useSystemStore().initStatus = initStatus
    setLoginBack({ url: GOODS })
    await settle()
    return phone.pages.at(-1)?.$page.fullPath
  }
  expect(await opened(1, 0)).toBe('/app/pages/auth/login?type=username')
  expect(await opened(1, 1)).toBe(LOGIN)
  // Zeros don't count as "login is off" until the settings have arrived: with 'wait' the login
  // opens, while the same zeros with 'finish' lead home.
  expect(await opened(0, 0, 'wait')).toBe(LOGIN)
  expect(await opened(0, 0)).toBe(HOME)
  expect(phone.toasts()).toEqual(['商家未开启登录注册'])
})

it('opens one login, whoever asks, and returns to the page afresh without login pages behind it', async () => {
  uni.navigateTo({ url: `${ORDER}?order_id=9` })
  setLoginBack({ url: ORDER, param: { order_id: 9 } })
  setLoginBack({ url: ORDER, param: { order_id: 9 } })
  await settle()
  expect(stack()).toEqual([HOME, `${ORDER}?order_id=9`, LOGIN])

  // The address is the same before and after the login, so only the object tells whether the
  // guest's page was replaced by a fresh one.
  const asGuest = phone.pages[1]
  uni.navigateTo({ url: '/app/pages/auth/login?type=mobile' })
  await logIn()
  expect(stack()).toEqual([HOME, `${ORDER}?order_id=9`])
  expect(phone.pages[1]).not.toBe(asGuest)
  expect(phone.storage.has('loginBack')).toBe(false)
})

it('opens a page in its own place, whatever was chosen on it since', async () => {
  uni.navigateTo({ url: `${GOODS}?sku_id=5` })
  await settle()
  // The page is open with sku_id 5 but asks to come back with 6. The result must be one goods page
  // with 6, not one on top of the other.
  setLoginBack({ url: GOODS, param: { sku_id: 6 } })
  await settle()
  await logIn()
  expect(stack()).toEqual([HOME, `${GOODS}?sku_id=6`])
})

it('opens another page than the one below in place of the login', async () => {
  uni.navigateTo({ url: `${GOODS}?goods_id=5` })
  await settle()
  setLoginBack({ url: ORDERS, param: { status: 1 } })
  await settle()
  await logIn()
  expect(stack()).toEqual([HOME, `${GOODS}?goods_id=5`, `${ORDERS}?status=1`])
})

it('returns to the order that was opened, not to one remembered earlier', async () => {
  // Nothing here calls setLoginBack: the order page itself leads to the login when it shows, and
  // order 9 must displace the remembered 5.
  phone.storage.set('loginBack', { url: ORDER, param: { order_id: 5 } })
  uni.navigateTo({ url: `${ORDER}?order_id=9` })
  await settle()
  await logIn()
  expect(stack()).toEqual([HOME, `${ORDER}?order_id=9`])
})

it('asks for the login again when it ends on a page that needs one, and stays where a guest can', async () => {
  const member = useMemberStore()
  member.token = 'member-1-x'
  for (const page of [`${GOODS}?goods_id=5`, `${ORDER}?order_id=9`]) {
    uni.navigateTo({ url: page })
    await settle()
  }
  shop.trouble({ path: '*', code: 401 })
  await apiClient.get(path`shop/order/9`).catch(() => {})
  await settle()
  expect(stack()).toEqual([HOME, `${GOODS}?goods_id=5`, `${ORDER}?order_id=9`, LOGIN])

  // Two steps back drop the login and the order, so the second refusal meets a goods page that has
  // no needLogin.
  uni.navigateBack({ delta: 2 })
  member.token = 'member-2-x'
  await settle()
  await apiClient.get(path`shop/goods/detail`).catch(() => {})
  await settle()
  expect(stack()).toEqual([HOME, `${GOODS}?goods_id=5`])
})

it('leads a guest who gives up the login past the pages that need one, and forgets them', async () => {
  uni.navigateTo({ url: `${GOODS}?goods_id=5` })
  await settle()
  uni.navigateTo({ url: ORDERS })
  await settle()
  expect(stack().at(-1)).toBe(LOGIN)
  // Going back uncovers the order list, which would ask for the login again at once; the guest has
  // to land on the goods below it.
  uni.navigateBack()
  await settle()
  expect(stack()).toEqual([HOME, `${GOODS}?goods_id=5`])

  // A login weeks later starts from home, not from the page once wanted.
  uni.navigateTo({ url: LOGIN })
  await settle()
  await logIn()
  expect(stack()).toEqual([HOME])
})

it('lets a guest try again from a page that works without a login', async () => {
  uni.navigateTo({ url: `${GOODS}?goods_id=5` })
  for (let tap = 0; tap < 2; tap++) {
    await settle()
    setLoginBack({ url: GOODS, param: { goods_id: 5 } })
    await settle()
    expect(stack()).toEqual([HOME, `${GOODS}?goods_id=5`, LOGIN])
    uni.navigateBack()
  }
})

it('goes home when the page wanted no longer exists', async () => {
  setLoginBack({ url: '/addon/gone/pages/index' })
  await settle()
  // Set after the login has opened, so that it is the return that fails.
  phone.answers.redirectTo = new Error('page is not found')
  await logIn()
  expect(stack()).toEqual([HOME])
})
