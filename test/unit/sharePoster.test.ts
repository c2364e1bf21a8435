/*
 * Exercises the share sheet's poster, saving and short-link logic without mounting a component,
 * against a simulated shop and phone that log what was asked of them. A test calls `open` for a
 * sheet, may set `shop.trouble` or `phone.answers` before the step that should meet them, and then
 * reads the sheet's refs, the request log and the toasts. Fake timers are installed before each
 * test, so delays pass only when the test moves the clock. `vi.waitFor` moves it too, by a small
 * step per check.
 */
import { reactive, ref, watch } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type PosterProps, useSharePoster } from '@/components/sheet/sharePoster'
import { useMemberStore } from '@/stores/member'
import { useSystemStore } from '@/stores/system'
import { phone, shop } from './support/phone'

const posters = () => shop.log('poster').length

/**
 * `given` is spread last, so a passed `posterParam` replaces the default one as a whole and is not
 * merged with it. The props are reactive because tests change them afterwards, as a parent
 * component would.
 */
function open(given: Partial<PosterProps> = {}) {
  const props = reactive({ posterId: 0, posterType: 'shop_goods', posterParam: { sku_id: 101 } as Record<string, unknown>, isPreload: true, ...given })
  const closed = vi.fn()
  return { props, closed, ...useSharePoster(props, closed) }
}

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  vi.useRealTimers()
  // One test below switches `UNI_PLATFORM`. Without this reset the tests after it would run as
  // that platform.
  vi.unstubAllEnvs()
})

it('shows the poster no sooner than 2.2 s after it was asked for, and the one at hand at once', async () => {
  const sheet = open()
  sheet.openShare()
  await vi.waitFor(() => expect(posters()).toBe(1))
  // The wait above has already used a little fake time, so 2000 ms stays just short of the 2.2 s,
  // and the next 300 ms passes it.
  await vi.advanceTimersByTimeAsync(2000)
  expect([sheet.state.value, sheet.image.value]).toEqual(['loading', ''])
  await vi.advanceTimersByTimeAsync(300)
  expect(sheet.image.value).toMatch(/upload\//)
  // Nothing keeps the member from sharing a link meanwhile.
  expect(phone.asked('showLoading')).toEqual([])

  // The poster outlives the close: reopening shows it without the delay, and the request count
  // stays at 1.
  sheet.close()
  expect(sheet.closed).toHaveBeenCalledOnce()
  await sheet.openShare()
  expect(sheet.image.value).toMatch(/upload\//)
  expect(posters()).toBe(1)
})

it('shows a poster that was drawn ahead as soon as the sheet opens, ready to be saved', async () => {
  const sheet = open()
  void sheet.loadPoster()
  // Only 1 s has passed when the sheet opens, so the 2.2 s delay must not apply to a poster that
  // is ready by then.
  await vi.advanceTimersByTimeAsync(1000)
  await sheet.openShare()
  expect(sheet.image.value).toMatch(/upload\//)
  expect(sheet.state.value).toBe('')
})

it('never shows the poster of another goods, not even a late one', async () => {
  const sheet = open()
  // Only the first request, for sku 101, is held back for 5 s. The one for sku 201 is answered
  // normally and shown after 2.3 s. The further 6 s then let the late answer in, which must not
  // replace it.
  shop.trouble({ path: 'poster', late: 5000, times: 1 })
  void sheet.loadPoster()
  sheet.props.posterParam = { sku_id: 201 }
  sheet.openShare()
  await vi.advanceTimersByTimeAsync(2300)
  const second = sheet.image.value
  expect(second).not.toBe('')
  await vi.advanceTimersByTimeAsync(6000)
  expect(sheet.image.value).toBe(second)

  sheet.close()
  // The same sku with a `member_id` counts as another poster. The old image has to be gone right
  // after the call, before any answer, and a third request is made.
  sheet.props.posterParam = { sku_id: 101, member_id: 1 }
  sheet.openShare()
  expect(sheet.image.value).toBe('')
  await vi.waitFor(() => expect(posters()).toBe(3))
})

it('draws for what the page chose with the tap, and nothing without a kind of poster', async () => {
  const sheet = open({ posterType: '' })
  void sheet.loadPoster()
  await sheet.openShare()
  expect([sheet.hasPoster.value, sheet.state.value]).toEqual([false, ''])
  const chosen = ref({ group_id: 3 })
  // This watcher runs in Vue's next flush, after `openShare` has been called in the same tick.
  // Drawing at once would still use the old param, so `group_id` 4 in the request proves that the
  // sheet waits for the update.
  watch(chosen, (param) => { sheet.props.posterParam = param })
  chosen.value = { group_id: 4 }
  void sheet.openShare({ type: 'pintuan_goods' })
  await vi.waitFor(() => expect(posters()).toBe(1))
  expect(shop.log('poster')[0]!.query).toMatchObject({ type: 'pintuan_goods', param: { group_id: '4' } })
})

it('lets no member share without their name, as long as nobody knows it', async () => {
  // The token is set but the member can't be read, so the member's id is unknown. Neither drawing
  // ahead nor opening may then ask for a poster.
  shop.trouble({ path: 'member/member', text: '', status: 502 })
  void useMemberStore().setToken('member-1-x')
  const sheet = open()
  void sheet.loadPoster()
  const opening = sheet.openShare()
  await vi.advanceTimersByTimeAsync(3000)
  await opening
  expect([sheet.shown.value, posters(), phone.toasts().at(-1)]).toEqual([false, 0, '暂时无法分享，请稍后再试'])

  // Called without arguments, `trouble` lifts the earlier one. The request now carries
  // `member_id`, which the props don't contain: the sheet adds it itself.
  shop.trouble()
  await sheet.openShare()
  expect(sheet.shown.value).toBe(true)
  await vi.waitFor(() => expect(shop.log('poster')[0]?.query).toMatchObject({ param: { sku_id: '101', member_id: '1' } }))
})

it('opens nothing for whose login ended while the share waited', async () => {
  shop.trouble({ path: 'member/member', code: 401, msg: '请登录' })
  void useMemberStore().setToken('member-1-x')
  const sheet = open()
  await sheet.openShare()
  // The 401 empties the token while `openShare` waits. The sheet must stay shut and not carry on
  // as for a guest.
  expect([useMemberStore().token, sheet.shown.value, posters()]).toEqual(['', false, 0])
})

it('stays open for the other ways to share when no poster can be made, and tries again', async () => {
  shop.trouble({ path: 'poster', code: 0, msg: '生成失败' })
  const sheet = open()
  sheet.openShare()
  await vi.waitFor(() => expect(sheet.state.value).toBe('failed'))
  // A failed poster is told through `state` alone: no toast, no close.
  expect([sheet.shown.value, sheet.closed.mock.calls, phone.toasts()]).toEqual([true, [], []])
  shop.trouble()
  void sheet.loadPoster()
  await vi.waitFor(() => expect(posters()).toBe(2))
  await vi.advanceTimersByTimeAsync(2300)
  expect(sheet.image.value).toMatch(/upload\//)
})

it('draws anew for what is known only once the sheet is open', async () => {
  const sheet = open({ posterParam: { pintuan_id: 1 } })
  await sheet.openShare()
  // A param that changes while the sheet is open causes a second request, with no call from the
  // page.
  sheet.props.posterParam = { pintuan_id: 1, group_id: 104 }
  await vi.waitFor(() => expect(shop.log('poster').map(({ query }) => (query.param as { group_id?: string }).group_id)).toEqual([undefined, '104']))
})

it('saves nothing before there is a poster, and tells how saving ended', async () => {
  const sheet = open()
  // No poster exists yet, so this call gives the first of the three toasts. The 404 is a download
  // that was answered, the `Error` one that wasn't, and they are reported differently.
  await sheet.savePoster()
  sheet.openShare()
  await vi.advanceTimersByTimeAsync(2300)
  phone.answers.downloadFile = { statusCode: 404 }
  await sheet.savePoster()
  phone.answers.downloadFile = new Error('network is down')
  await sheet.savePoster()
  expect(phone.toasts()).toEqual(['海报生成中，请稍候', '海报下载失败(404)', expect.stringContaining('network is down')])
})

it('leaves the screen free again while an album is silent, and says at last that it was', async () => {
  vi.stubEnv('UNI_PLATFORM', 'app-harmony')
  const sheet = open()
  sheet.openShare()
  await vi.advanceTimersByTimeAsync(2300)
  phone.answers.downloadFile = { tempFilePath: 'poster' }
  // This album calls neither success nor fail, so only a time limit can end the saving.
  Object.assign(uni, { saveImageToPhotosAlbum: () => {} })
  const saved = sheet.savePoster()
  await vi.advanceTimersByTimeAsync(6000)
  // After 6 s the loading mask is gone while `saving` is still true. The end of the saving must
  // not hide a mask a second time, so the count below stays at 1.
  expect([phone.asked('showLoading').length, phone.asked('hideLoading').length, sheet.saving.value]).toEqual([1, 1, true])
  await vi.advanceTimersByTimeAsync(30_000)
  await saved
  expect([phone.toasts(), phone.asked('hideLoading').length, sheet.saving.value]).toEqual([['手机没有回应，请重试'], 1, false])
})

it('has the short link before the tap that copies it, hides without a close, and asks again for one that failed', async () => {
  const sheet = open()
  const lead = (page: string) => { useSystemStore().shareOptions = { wechatOptions: {}, weappOptions: {}, shortLink: { page, query: '?sku_id=101' } } }
  lead('/addon/shop/pages/goods/detail')
  await sheet.openShare()
  await vi.waitFor(() => expect(shop.log('poster/shortlink')).toHaveLength(1))
  await sheet.copyLink()
  await vi.waitFor(() => expect(sheet.shown.value).toBe(false))
  expect(phone.asked('setClipboardData')[0]!.data).toContain('detail')
  // Still one request: the copy used the link fetched on opening. Copying hides the sheet without
  // calling `closed`.
  expect([shop.log('poster/shortlink').length, sheet.closed.mock.calls]).toEqual([1, []])

  // The page differs from the one whose link is held, so a new link is needed. The first tap meets
  // the single failure, the second asks again and copies, and the third finds no `shortLink` to
  // work from.
  shop.trouble({ path: 'poster/shortlink', code: 0, times: 1 })
  lead('/addon/shop/pages/goods/list')
  await sheet.copyLink()
  await sheet.copyLink()
  useSystemStore().shareOptions.shortLink = undefined
  await sheet.copyLink()
  expect(phone.toasts().slice(-3)).toEqual(['短链接获取失败', '复制成功', '当前页面不支持复制短链接'])
})
