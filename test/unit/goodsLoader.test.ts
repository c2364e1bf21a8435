/*
 * Opens goods pages on a simulated page stack and checks which goods reach the page, the shared
 * store and the shop's log. Each page has a loader of its own, while the goods store is common to
 * all, so the page in front has to put its goods there and a page that closes may clear them only
 * if they are its own. Answers are delayed on purpose to arrive in the wrong order. Further cases
 * cover requests made by a tap before the page exists, the type of activity in the query, goods
 * that aren't sold, failed loads and the preview of a design.
 */
import { getCurrentInstance } from 'vue'
import { describe, expect, it, vi } from 'vitest'
import { openGoods } from '@/addon/shop/components/goodsSource'
import { useGoodsDetailDiy } from '@/addon/shop/hooks/useGoodsDetailDiy'
import { useShopGoodsDetailStore } from '@/addon/shop/stores/goodsDetail'
import { useDiyStore } from '@/diy/store'
import { useMemberStore } from '@/stores/member'
import { goToPage } from '@/routing/navigation'
import { openPage } from './support/framework'
import { phone, shop } from './support/phone'

const DETAIL = 'shop/goods/detail'

/** Opens a goods page as the framework does: on top of the others, with its query. */
function open(query: Record<string, string>) {
  uni.navigateTo({ url: `/addon/shop/pages/goods/detail?${new URLSearchParams(query)}` })
  const onGoods = vi.fn()
  const opened = openPage(() => {
    // The page just navigated to is the last of the stack. Its instance has to be fetched here,
    // during setup, because Vue returns null for it outside.
    Object.assign(phone.pages.at(-1)!, { $: getCurrentInstance() })
    const loader = useGoodsDetailDiy({ name: 'DIY_SHOP_GOODS_DETAIL' })
    loader.onLoad()
    loader.onShow(onGoods)
    loader.onHide()
    loader.onUnload()
    return loader
  })
  opened.fire('onLoad', query)
  opened.fire('onShow')
  return { ...opened, loader: opened.page, onGoods }
}

/**
 * The count is that of the page's whole life, so a second show is awaited with 2 and not with 1.
 */
const arrived = (page: ReturnType<typeof open>, times = 1) => vi.waitFor(() => expect(page.onGoods).toHaveBeenCalledTimes(times))
const inStore = () => useShopGoodsDetailStore().goodsDetail.goods?.goods_id
/**
 * Waits longer than the delays of 30 and 40 ms used below, for cases where nothing should happen
 * and there is no event to wait for.
 */
const settled = () => new Promise(resolve => setTimeout(resolve, 60))

describe('two goods pages', () => {
  it('never show or sell each other\'s goods, in whatever order the answers come', async () => {
    // Just one request is late, so the answer for goods 1 comes after that for goods 2, when its
    // page is hidden already.
    shop.trouble({ path: DETAIL, late: 40, times: 1 })
    const first = open({ goods_id: '1' })
    first.fire('onHide')
    const second = open({ goods_id: '2' })
    await arrived(second)
    await settled()
    expect([inStore(), first.onGoods.mock.calls.length]).toEqual([2, 0])

    // The framework may show the page below before it closes the one on top.
    first.fire('onShow')
    // Checked without waiting: the page has to bring back its goods at once when it shows, before
    // another answer can arrive.
    expect(inStore()).toBe(1)
    // By now the store holds the goods of the first page, and closing the second must leave them
    // there. Closing the first then empties it.
    second.close()
    expect(inStore()).toBe(1)
    first.close()
    expect(inStore()).toBeUndefined()
  })

  it('keep their widgets\' goods while another page is on top', async () => {
    const first = open({ goods_id: '1' })
    await arrived(first)
    first.fire('onHide')
    await arrived(open({ goods_id: '2' }))
    // The loader's own goods stay at 1 here, whatever the page on top puts into the store.
    expect(first.loader.goods.value).toMatchObject({ goods: { goods_id: 1 } })
  })
})

describe('a tap in a list asks for the goods before its page is there', () => {
  const tap = (goods_id: number) => openGoods({ goods_id, goods_name: '猫粮' })
  const asked = () => shop.log(DETAIL).length

  it('once for two quick taps, and anew when the page is shown again', async () => {
    tap(1)
    tap(1)
    const page = open({ goods_id: '1' })
    await arrived(page)
    // Two taps and the opening of the page share one request.
    expect([inStore(), asked()]).toEqual([1, 1])
    page.fire('onShow')
    await arrived(page, 2)
    // The early answer serves one show; the next asks the shop again, which makes 2.
    expect(asked()).toBe(2)
  })

  it('but another goods, another login and a price of long ago never reach the page', async () => {
    tap(2)
    const other = open({ goods_id: '1' })
    await arrived(other)
    // One request is for the tap on goods 2 and one for the page, which can't use that answer.
    expect([inStore(), asked()]).toEqual([1, 2])
    other.close()

    tap(1)
    await useMemberStore().setToken('member-1-test')
    // Counted after the tap, so the one request more is the page's own: prices asked for as a
    // guest don't serve a member.
    const before = asked()
    const member = open({ goods_id: '1' })
    await arrived(member)
    expect(asked()).toBe(before + 1)
    member.close()

    const last = asked()
    // Date stays real here, so it is a timer and not the clock that makes the early answer too
    // old. The count grows by two, for the tap and for the page.
    vi.useFakeTimers({ toFake: ['setTimeout'] })
    tap(1)
    vi.advanceTimersByTime(6000)
    vi.useRealTimers()
    await arrived(open({ goods_id: '1' }))
    expect(asked()).toBe(last + 2)
  })
})

it('only the latest of two shows counts', async () => {
  const page = open({ goods_id: '1' })
  await arrived(page)
  // Leaves a mark in the store, an open purchase of another SKU, which the reload has to replace.
  useShopGoodsDetailStore().setGoodsDetail({ sku_id: 101, isOpenSkuBuy: true })
  shop.trouble({ path: DETAIL, late: 30, times: 1 })
  page.fire('onShow')
  page.fire('onShow')
  await settled()
  // One call is from the opening and one from the last show; the late answer of the show before it
  // is dropped.
  expect(page.onGoods).toHaveBeenCalledTimes(2)
  expect(useShopGoodsDetailStore().goodsDetail).toMatchObject({ sku_id: 102, isOpenSkuBuy: false })
})

// Both spellings, "nd" and the long one, are sent to the shop as newcomer_discount, while the
// widgets' parameter has the short form for both. Other types pass unchanged.
it.each([
  [{ sku_id: '701', type: 'nd' }, 'newcomer_discount', 'nd'],
  [{ sku_id: '701', type: 'newcomer_discount' }, 'newcomer_discount', 'nd'],
  [{ sku_id: '701', type: 'discount' }, 'discount', 'discount'],
])('opened with %j it asks for the type %s', async (query, type, parameter) => {
  const page = open(query)
  await arrived(page)
  expect(shop.log(DETAIL)[0].query).toEqual({ goods_id: '', sku_id: '701', type })
  expect(page.loader.data.global.goodsParameter).toEqual({ goods_id: '', sku_id: '701', type: parameter })
})

it('reads pictures and delivery types into lists, and notes the visit of a member only', async () => {
  const guest = open({ goods_id: '1' })
  await arrived(guest)
  const { goods } = guest.loader.goods.value
  expect(goods?.goods_image).toHaveLength(5)
  expect(goods?.delivery_type_list).toEqual(['快递配送', '门店自提', '同城配送'])
  guest.close()
  expect(shop.log('shop/goods/browse')).toEqual([])

  await useMemberStore().setToken('member-1-test')
  await arrived(open({ sku_id: '102' }))
  // The page was opened by SKU alone, so the goods_id of the visit comes from the loaded goods and
  // not from the query.
  await vi.waitFor(() => expect(shop.log('shop/goods/browse').map(({ body }) => body)).toEqual([{ goods_id: 1 }]))
})

it('a goods that isn\'t sold says so and leads home, but never away from another page', async () => {
  // The faked time runs along with the real one, so the 60 ms of settled() still pass, and the
  // wait before leaving can be driven too.
  vi.useFakeTimers({ toFake: ['setTimeout'], shouldAdvanceTime: true, advanceTimeDelta: 50 })
  shop.trouble({ path: DETAIL, late: 30, times: 1 })
  // Hidden before its late answer comes, this page must neither show a message nor take the member
  // away from where they are.
  open({ goods_id: '999' }).fire('onHide')
  await settled()
  expect(phone.toasts()).toEqual([])

  open({ goods_id: '999' })
  await vi.waitFor(() => expect(phone.toasts()).toEqual(['找不到该商品']))
  await vi.waitFor(() => expect(phone.pages.map(({ route }) => route)).toEqual(['app/pages/index/index']), 3000)
  vi.useRealTimers()
})

it('offers another try when the first load fails', async () => {
  shop.trouble({ path: DETAIL, noAnswer: true })
  const page = open({ goods_id: '1' })
  await vi.waitFor(() => expect(page.loader.read.failed).toBe(true))
  // Called without arguments it ends the trouble, so the reload gets an answer.
  shop.trouble()
  await page.loader.reload()
  expect([page.loader.read.failed, inStore()]).toEqual([false, 1])
})

it('opened with the id of a design it previews that, and the app navigates again once it is left', async () => {
  const page = open({ id: '1' })
  await vi.waitFor(() => expect(useDiyStore().mode).toBe('decorate'))
  expect(shop.log(DETAIL)).toEqual([])
  expect(page.loader.data.value.every(({ componentIsShow }) => componentIsShow)).toBe(true)

  // Counted after the opening, which navigates itself. The first goToPage falls into the preview
  // and does nothing; the one after closing adds the 1.
  const before = phone.asked('navigateTo').length
  goToPage({ url: '/addon/shop/pages/index' })
  page.close()
  goToPage({ url: '/addon/shop/pages/index' })
  expect([useDiyStore().mode, phone.asked('navigateTo').length]).toEqual(['', before + 1])
})
