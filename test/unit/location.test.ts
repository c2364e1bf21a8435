/*
 * Checks how useLocation finds, keeps and gives up a position, and how the shop's store list uses
 * one. Time is faked, so the lifetime of an address and the wait for a silent phone are passed by
 * moving the clock. locateBy replaces uni.getLocation and sends gcj02 requests to a map service
 * that fails unless a test supplies one. A refresh ends in the stored location_address, while
 * ensure hands the position to its caller. Picked points come back as the event tianmap:select
 * with latitude and longitude in one string.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { createStoreList } from '@/addon/shop/checkout/stores'
import { useLocation } from '@/hooks/useLocation'
import { useMemberStore } from '@/stores/member'
import { useSystemStore } from '@/stores/system'
import { android, playAndroid } from './support/android'
import { openPage } from './support/framework'
import { phone, shop } from './support/phone'

const MINUTE = 60_000

type Locate = (options: UniApp.GetLocationOptions) => void
/**
 * Kept from before the first replacement, so that the setup can put the phone's usual answer back
 * for each test.
 */
const { getLocation } = uni
/** Without a map service a phone knows no places as Chinese maps show them. */
const locateBy = (bySystem: Locate, byMap: Locate = ({ fail }) => fail?.({ errMsg: 'getLocation:fail' })) =>
  Object.assign(uni, { getLocation: (options: UniApp.GetLocationOptions) => (options.type === 'gcj02' ? byMap : bySystem)(options) })

beforeEach(() => {
  vi.useFakeTimers({ now: Date.parse('2026-05-01T10:00:00+08:00') })
  playAndroid()
  android.setting = 'authorized'
  phone.answers.getLocation = { latitude: 30.274, longitude: 120.155 }
  locateBy(getLocation)
})
afterEach(() => {
  // Timers still waiting are run while the clock is faked, so nothing is left over for the next
  // test.
  vi.runAllTimers()
  vi.useRealTimers()
  vi.unstubAllEnvs()
  vi.unstubAllGlobals()
})

/**
 * refresh can return before the position has been looked up and stored, so the tests give it 100
 * ms of faked time.
 */
const settle = () => vi.advanceTimersByTimeAsync(100)
const stored = () => phone.storage.get('location_address') as { latitude?: string; valid_time: number } | undefined
const located = () => phone.asked('getLocation').length

describe('the located address', () => {
  it('is kept while it is refreshed in time, and located anew afterwards', async () => {
    const system = useSystemStore()
    system.mapConfig.valid_time = 30
    const { page } = openPage(() => useLocation())

    await page.refresh()
    await settle()
    expect(system.diyAddressInfo).toMatchObject({ latitude: '30.274', longitude: '120.155', full_address: expect.stringContaining('市') })

    // Two visits 29 minutes apart end 58 minutes after the position was found, well past the 30
    // allowed. It still holds, because a refresh in time renews the term.
    for (let visit = 0; visit < 2; visit++) {
      vi.setSystemTime(Date.now() + 29 * MINUTE)
      await page.refresh()
    }
    expect(located()).toBe(1)

    // 31 minutes without a visit are over the term, so the phone is asked a second time.
    vi.setSystemTime(Date.now() + 31 * MINUTE)
    phone.answers.getLocation = { latitude: 30.3, longitude: 120.1 }
    await page.refresh()
    await settle()
    expect(located()).toBe(2)
    expect(stored()?.latitude).toBe('30.3')
  })

  it.each([
    ['the map is off', () => { useSystemStore().mapConfig.is_open = 0 }],
    ['leave was never given', () => { android.setting = 'denied' }],
    ['the member picks a point by hand', () => { phone.storage.set('manually_select_location_from_map', true) }],
  ])('is not looked for while %s', async (_name, prepare) => {
    const { page } = openPage(() => useLocation())
    // The page is already open when the condition changes, so refresh has to check it anew.
    prepare()
    await page.refresh()
    await settle()
    expect(located()).toBe(0)
    expect(phone.asked('showModal')).toEqual([])
  })

  it('is forgotten when the server knows no place there', async () => {
    // A valid_time of 0 is long past, which makes the refresh look for a new position instead of
    // keeping this one.
    phone.storage.set('location_address', { latitude: '0', longitude: '0', valid_time: 0 })
    shop.trouble({ path: 'area/address_by_latlng', data: {} })
    await openPage(() => useLocation()).page.refresh()
    await settle()
    expect(located()).toBe(1)
    expect(stored()).toBeUndefined()
  })

  // The first request holds back others while it may still be answered: at 14 seconds a refresh
  // asks nothing new, and after 15.1 seconds one does. The answers then come in reverse order, and
  // the older one must not overwrite latitude 2 with 1.
  it('a phone that never answers holds nobody up, and its late answer gives way to a newer one', async () => {
    const answers: ((position: object) => void)[] = []
    locateBy(({ success }) => void answers.push(success as (position: object) => void))
    const { page } = openPage(() => useLocation())
    void page.refresh()
    await vi.advanceTimersByTimeAsync(14_000)
    void page.refresh()
    await settle()
    expect(answers).toHaveLength(1)
    await vi.advanceTimersByTimeAsync(1000)
    void page.refresh()
    await settle()
    expect(answers).toHaveLength(2)
    answers[1]({ latitude: 2, longitude: 2 })
    answers[0]({ latitude: 1, longitude: 1 })
    await settle()
    expect(stored()?.latitude).toBe('2')
  })
})

describe('a point picked on the map', () => {
  it('becomes the located address', async () => {
    const { page } = openPage(() => useLocation())
    await page.reposition()
    expect(phone.asked('navigateTo')).toEqual([expect.objectContaining({ url: '/app/pages/map/index?lat=30.274&lng=120.155' })])
    uni.$emit('tianmap:select', '30.5,120.5')
    await settle()
    expect(stored()?.latitude).toBe('30.5')
    // The mark for a point picked by hand stops refreshes while it stands, so it has to go soon
    // after the pick.
    await vi.advanceTimersByTimeAsync(500)
    expect(phone.storage.has('manually_select_location_from_map')).toBe(false)
  })

  // Coming back to the page without a choice ends the request just as leaving it does, so a later
  // event finds nobody waiting.
  it.each(['onShow', 'onUnload'])('is nothing to a page after its %s', hook => {
    const picked = vi.fn()
    const opened = openPage(() => useLocation())
    opened.page.pickPoint({ region_id: 3 }, picked)
    opened.fire(hook)
    uni.$emit('tianmap:select', '30.5,120.5')
    expect(picked).not.toHaveBeenCalled()
  })

  it('is nothing to the next member when the login has ended over the open map', () => {
    const member = useMemberStore()
    // The login must exist before the point is asked for, since it is its end that cancels the
    // request.
    member.token = 'member-1-x'
    const picked = vi.fn()
    openPage(() => useLocation()).page.pickPoint({}, picked)
    member.logout()
    uni.$emit('tianmap:select', '30.5,120.5')
    expect(picked).not.toHaveBeenCalled()
  })

  // There is one waiting receiver: the second request takes the place of the first, and the first
  // event uses it up, so 3,4 reaches nobody.
  it('goes to whoever asked last, once', () => {
    const [first, second] = [vi.fn(), vi.fn()]
    openPage(() => useLocation()).page.pickPoint({}, first)
    openPage(() => useLocation()).page.pickPoint({}, second)
    uni.$emit('tianmap:select', '1,2')
    uni.$emit('tianmap:select', '3,4')
    expect(first).not.toHaveBeenCalled()
    expect(second.mock.calls).toEqual([['1,2']])
  })
})

// The rows give the phone's message, the permission at that moment, and the dialog titles and
// toasts to expect. A known cause gets a dialog, an unknown one a toast.
it.each([
  ['the service is off', 'LOCATIONSWITCHOFF', 'authorized', ['定位服务未开启'], []],
  ['leave was taken back meanwhile', 'auth deny', 'denied', ['位置权限未开启'], []],
  ['for no known reason', 'timeout', 'authorized', [], ['没有找到当前位置，请稍后再试']],
])('a position that fails because %s', async (_name, message, setting, shows, toasts) => {
  // The settings say nothing of the location service, so the cause has to come out of the failure
  // itself.
  Object.assign(uni, { getSystemSetting: () => ({}) })
  phone.storage.set('permission_asked_locationAuthorized', true)
  phone.answers.showModal = { confirm: false }
  locateBy(({ fail }) => {
    // The permission was given when ensure began and changes only while the phone is looking, so
    // it must be read again after the failure.
    android.setting = setting as 'denied'
    fail?.({ errMsg: `getLocation:fail ${message}` })
  })
  expect(await openPage(() => useLocation()).page.ensure()).toEqual({ ok: false })
  expect(phone.asked('showModal').map(({ title }) => title)).toEqual(shows)
  expect(phone.toasts()).toEqual(toasts)
})

it('the map service finds a phone that can\'t find itself', async () => {
  const silent = vi.fn<Locate>()
  locateBy(silent, ({ success }) => success?.({ latitude: 30.27167, longitude: 120.15969 } as UniApp.GetLocationSuccess))
  // The map service gives 30.27167 and 120.15969 as Chinese maps count, and the result is
  // converted back to 30.274 and 120.155. The system's own way stays unused, as the map service is
  // asked first and has answered.
  expect(await openPage(() => useLocation()).page.ensure()).toEqual({ ok: true, latitude: expect.closeTo(30.274, 4), longitude: expect.closeTo(120.155, 4) })
  expect(silent).not.toHaveBeenCalled()
})

it('a phone that never answers says so after a while', async () => {
  // Both ways stay silent, so only a time limit can end the wait; 30 seconds have to cover it.
  locateBy(() => {}, () => {})
  const asked = openPage(() => useLocation()).page.ensure()
  await vi.advanceTimersByTimeAsync(30_000)
  expect([await asked, phone.toasts()]).toEqual([{ ok: false }, ['没有找到当前位置，请稍后再试']])
})

it('who leaves while the phone looks for itself is led to no map, and told nothing', async () => {
  let find = () => {}
  locateBy(({ success }) => { find = () => success?.({ latitude: 30.274, longitude: 120.155 } as UniApp.GetLocationSuccess) })
  // There is a page beneath, so the phone still has an open one after the address page is taken
  // away.
  phone.pages = [{ route: 'app/pages/index/index' }, { route: 'app/pages/member/address_edit' }] as typeof phone.pages
  const { page, fire } = openPage(() => useLocation())
  const asked = page.ensure()
  await settle()
  expect(phone.asked('showLoading')).toHaveLength(1)
  phone.pages.pop()
  fire('onUnload')
  // The loading sign goes at once, without waiting for a position that may never come.
  expect(phone.asked('hideLoading')).toHaveLength(1)
  // The position arrives after the page is gone, and ensure still answers that it has none.
  find()
  expect(await asked).toEqual({ ok: false })
})

it('a phone without a map service finds the nearest store: the shop counts from where Chinese maps put it', async () => {
  // The first call makes the loader, the second one runs it.
  await createStoreList()()
  const [{ query }] = shop.log('shop/order_create/store')
  // The reverse of the conversion above: the system's 30.274 and 120.155 are sent as 30.27167 and
  // 120.15969.
  expect(query.latlng).toEqual({ lat: expect.stringMatching(/^30\.27167/), lng: expect.stringMatching(/^120\.15969/) })
})
