/*
 * Drives the system store's start-up against a demo shop that answers, fails, stays silent or
 * comes late, and looks at what reaches the stores and the phone's storage. Time is faked and
 * moves only through `pass`, so retry delays can be checked to the millisecond, and `tries` counts
 * the requests that were really sent. The last two tests cover the located address and the scan
 * settings, which the store also keeps in storage.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { useMemberStore } from '@/stores/member'
import { useSiteConfigStore } from '@/stores/siteConfig'
import { useSystemStore } from '@/stores/system'
import { phone, shop } from './support/phone'

/**
 * Flags come as text or numbers and an addon may be null, so that the tests see how the stores
 * even this out.
 */
const init = {
  tabbar_list: { app: { key: 'app', info: { type: 'app' } } },
  map_config: { map_type: 'tianditu', key: 'k', tianditu_map_web_key: 'w', is_open: '1', valid_time: 30 },
  theme_list: { app: { theme: { '--primary-color': '#000001' } } },
  site_info: { status: 1, site_addons: { shop: { type: 'app' }, pet_ai: { type: 'addon' }, poster: null } },
  member_level: [{ level_name: '银卡' }],
  login_config: { is_username: '1', is_bind_mobile: '1', desc: '欢迎', is_univerify: 1 },
  member_exist: 0,
}
const FAILED = '初始化失败：请检查网络或域名配置'

beforeEach(() => {
  // `setImmediate` stays real, because `pass` needs it to let pending answers through.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.spyOn(console, 'warn').mockImplementation(() => {})
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

/** Lets the clock run, and the answers that are due arrive. */
async function pass(ms: number) {
  await vi.advanceTimersByTimeAsync(ms)
  // Moving the clock isn't enough: the demo server's answer passes through several asynchronous
  // steps, which need real turns of the event loop.
  for (let turn = 0; turn < 20; turn++) await new Promise(resolve => setImmediate(resolve))
}
const tries = () => shop.log('init').length

describe('the site initialisation', () => {
  it('spreads the answer over the stores', async () => {
    shop.trouble({ path: 'init', data: init })
    const system = useSystemStore()
    const ready = vi.fn()
    phone.storage.set('isBindMobile', true)
    system.getInitFn(ready)
    // The second call joins the running one: one request is sent, and `ready` runs once.
    system.getInitFn(ready)
    await pass(0)

    expect(ready).toHaveBeenCalledOnce()
    expect(tries()).toBe(1)
    // `shop` is sorted by its type `app`; `poster`, which is null, counts among the addons.
    expect(system).toMatchObject({ initStatus: 'finish', siteApps: ['shop'], siteAddons: ['pet_ai', 'poster'], copyright: null })
    expect(system.mapConfig).toEqual({ ...init.map_config, is_open: 1 })
    const { login, tabbarList } = useSiteConfigStore()
    // `is_mobile` is missing from the answer and becomes 0; `is_univerify` ends as 0 although the
    // answer says 1.
    expect(login).toMatchObject({ is_username: 1, is_mobile: 0, is_bind_mobile: 1, desc: '欢迎', is_univerify: 0 })
    expect(tabbarList).toMatchObject([{ key: 'app' }])
    expect(useMemberStore().levelList).toHaveLength(1)
    expect(phone.storage.get('login_config')).toEqual(login)
    expect(phone.storage.get('theme_color_list')).toEqual(init.theme_list)
    expect(phone.storage.has('isBindMobile')).toBe(false)
  })

  it.each([
    ['no answer', { noAnswer: true }],
    ['an answer without the login settings', { data: { ...init, login_config: undefined } }],
  ])('after %s tries again three times, tells once, and starts anew when it is asked', async (_, trouble) => {
    shop.trouble({ path: 'init', ...trouble })
    const system = useSystemStore()
    const ready = vi.fn()
    const told = () => phone.toasts().filter(text => text === FAILED).length
    system.getInitFn(ready)
    await pass(0)
    // The waits grow by 1.5 seconds. One millisecond before each is over the count is still the
    // old one, and no toast has appeared.
    for (const [delay, count] of [[1500, 2], [3000, 3], [4500, 4]] as const) {
      await pass(delay - 1)
      expect([tries(), told()]).toEqual([count - 1, 0])
      await pass(1)
      expect(tries()).toBe(count)
    }
    expect(phone.toasts().at(-1)).toBe(FAILED)
    // After the fourth failure nothing more happens by itself, even within a minute.
    await pass(60_000)
    expect([tries(), told()]).toEqual([4, 1])

    shop.trouble({ path: 'init', data: init })
    system.getInitFn(ready)
    await pass(0)
    // `ready` was handed over twice, before the failures and now, yet runs once.
    expect(ready).toHaveBeenCalledOnce()
  })

  it('tries again after an answer that failed half-way through', async () => {
    shop.trouble({ path: 'init', data: init })
    const write = uni.setStorageSync
    vi.spyOn(uni, 'setStorageSync').mockImplementation((key, value) => {
      // Only the first try fails, in the middle of storing its answer; other writes go to the real
      // function kept in `write`.
      if (key === 'theme_color_list' && tries() === 1) throw new Error('full')
      write(key, value)
    })
    const system = useSystemStore()
    const ready = vi.fn()
    system.getInitFn(ready)
    await pass(0)
    // The answer did arrive, but neither the status nor `ready` may claim success.
    expect([system.initStatus, ready.mock.calls.length]).toEqual(['wait', 0])
    await pass(1500)
    expect([system.initStatus, ready.mock.calls.length, tries()]).toEqual(['finish', 1, 2])
  })

  it('says nothing of its own while the site is closed, and starts when it is asked again', async () => {
    shop.trouble({ path: 'init', code: 402, times: 1 }, { path: 'init', data: init })
    const system = useSystemStore()
    system.getInitFn()
    await pass(60_000)
    // Code 402 ends the tries: a minute later there is still one request and no toast.
    expect([tries(), phone.toasts()]).toEqual([1, []])
    system.getInitFn()
    await pass(0)
    expect(system.initStatus).toBe('finish')
  })

  it('takes an answer that comes after its 15 seconds, and then no other', async () => {
    // The first answer is due at 20 seconds. The second try starts at 16.5 seconds (15 of waiting,
    // 1.5 of delay) and would bring a site without addons at 26.5.
    shop.trouble({ path: 'init', data: init, late: 20_000, times: 1 }, { path: 'init', data: { ...init, site_info: { site_addons: {} } }, late: 10_000 })
    const system = useSystemStore()
    const ready = vi.fn()
    system.getInitFn(ready)
    await pass(15_000)
    await pass(1_500)
    expect(tries()).toBe(2)
    // 15 + 1.5 + 3.5 makes 20 seconds, when the first answer arrives and is taken.
    await pass(3_500)
    expect(system.initStatus).toBe('finish')
    await pass(60_000)
    expect(ready).toHaveBeenCalledOnce()
    // The second answer has been due for long by now and must not have emptied the list.
    expect(system.siteApps).toEqual(['shop'])
    expect(tries()).toBe(2)
  })

  it('counts a try once when it fails after its 15 seconds', async () => {
    shop.trouble({ path: 'init', noAnswer: true, late: 17_000, times: 1 }, { path: 'init', data: init, late: 5_000 })
    useSystemStore().getInitFn()
    // The second try starts at 16.5 seconds and the first one fails at 17. Were that failure
    // counted again, another request would follow; instead the answer at 21.5 seconds finishes the
    // start.
    for (const ms of [15_000, 1_500, 500, 3_000, 2_000, 10_000]) await pass(ms)
    expect(tries()).toBe(2)
    expect(useSystemStore().initStatus).toBe('finish')
  })
})

it('keeps a located address until the end of its minutes', () => {
  vi.setSystemTime(new Date(2024, 4, 1, 10, 15, 42))
  const system = useSystemStore()
  system.mapConfig.valid_time = 30
  system.setAddressInfo({ city: '杭州市' })
  // 10:15:42 plus 30 minutes is 10:45:42; the seconds are cut off, and the time is stored in
  // seconds, not milliseconds.
  const stored = { city: '杭州市', valid_time: new Date(2024, 4, 1, 10, 45).getTime() / 1000 }
  expect(phone.storage.get('location_address')).toEqual(stored)
  system.setAddressInfo()
  expect(phone.storage.has('location_address')).toBe(false)
  // Only the stored copy is removed; the address in the store stays.
  expect(system.diyAddressInfo).toEqual(stored)
})

it('knows which links may be scanned, from the last run when the server is silent', async () => {
  shop.trouble({ path: 'sys/config/scan', data: { external: [{ domain: 'a.cn' }] } })
  await useSystemStore().getScanConfigFn()
  // The answer names no `internal` links, so an empty list is filled in.
  const known = { internal: [], external: [{ domain: 'a.cn' }] }
  expect(phone.storage.get('scan_config')).toEqual(known)

  const system = useSystemStore()
  // Emptied so that the value below can only come from storage.
  system.scanConfig = null
  shop.trouble({ path: 'sys/config/scan', noAnswer: true })
  await system.getScanConfigFn()
  expect(system.scanConfig).toEqual(known)
})
