/*
 * Checks the order pages of the shop: actions on an order, the list, staff codes, row texts, the
 * choice for an invoice and the delivery map. Parts that live in a page are opened through a small
 * host page, whose events the tests fire by hand, and the orders come from the simulated shop by
 * number. Much of it concerns what happens between a request and its answer, such as double taps,
 * failed readings or an order replaced meanwhile. The rest are pure functions with worked values.
 */
import { getActivePinia } from 'pinia'
import { nextTick, shallowRef } from 'vue'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { decodeRoute, markersOf, spotsOf, zoomOf } from '@/addon/shop/components/delivery/track'
import { shopOrderApi, type ShopOrder, type ShopOrderGoods } from '@/addon/shop/order'
import { closeShopOrder, deleteOrder, finishOrder, payShopOrder } from '@/addon/shop/orderActions'
import { newcomerText, parcelsOf, pointsText, rowPrice } from '@/addon/shop/orderText'
import { useInvoiceChoice } from '@/addon/shop/pages/order/invoiceChoice'
import { useTrackWebMap } from '@/addon/shop/pages/order/trackMap'
import { readShopCodes } from '@/addon/shop/pages/order/shopCodes'
import { readMissing } from '@/hooks/pageReads'
import { payOrder, useOrderActions } from '@/kits/order/actions'
import { useOrderCodes } from '@/kits/order/useOrderCodes'
import { useOrderList } from '@/kits/order/useOrderList'
import type PayPopup from '@/kits/pay/PayPopup.vue'
import { useSystemStore } from '@/stores/system'
import { openPage } from './support/framework'
import { phone, shop } from './support/phone'

/**
 * The page gets the same pinia as the test, so both see the same stores.
 */
const open = <Page>(setUp: () => Page) => openPage(setUp, app => app.use(getActivePinia()!))
const readOrder = async (id: number) => (await shopOrderApi.getShopOrderDetail(id)).data!

beforeEach(() => void phone.storage.set('wapToken', 'member-1-test'))

describe('what can be done with an order', () => {
  it('follows its state', async () => {
    // Actions come out in the order of this list, which is why "close" stands before "pay".
    const { actionsOf } = useOrderActions<ShopOrder>([closeShopOrder, payShopOrder(shallowRef()), finishOrder, deleteOrder], () => {})
    const offered = await Promise.all([1, 2, 4, 7, 10].map(async id => actionsOf(await readOrder(id)).map(({ key }) => key).join(' ')))
    expect(offered).toEqual(['close pay', '', 'finish', '', 'delete'])
  })

  // Two calls give the same object, not just an equal one, so a card that compares by identity can
  // skip drawing. While an action runs, actionsOf gives a record marked busy, and afterwards one
  // that isn't.
  it('is the same record until something in it changes, so that its card isn\'t drawn anew', async () => {
    const order = await readOrder(1)
    let meanwhile: unknown
    const { actionsOf, runOrderAction } = useOrderActions<ShopOrder>([{ key: 'look', text: () => '', offered: () => true, run: () => { meanwhile = actionsOf(order) } }], () => {})
    expect(actionsOf(order)).toBe(actionsOf(order))
    await runOrderAction(order, 'look')
    expect([meanwhile, actionsOf(order)]).toMatchObject([[{ busy: true }], [{ busy: false }]])
  })

  // A no sends nothing and rereads nothing. After a yes, two taps at once make one request; the
  // next try is refused and the last meets a 502. That makes three requests and three rereadings,
  // told apart as done, refused and unknown.
  it('happens once, after a yes, and is followed by a fresh reading however it ended', async () => {
    const reread = vi.fn()
    const { runOrderAction } = useOrderActions<ShopOrder>([closeShopOrder], reread)
    const order = await readOrder(1)
    phone.answers.showModal = { confirm: false }
    await runOrderAction(order, 'close')
    expect([shop.log('shop/order/close/1').length, reread.mock.calls]).toEqual([0, []])

    phone.answers.showModal = { confirm: true }
    await Promise.all([runOrderAction(order, 'close'), runOrderAction(order, 'close')])
    // The server refuses what was done already.
    await runOrderAction(order, 'close')
    shop.trouble({ path: 'shop/order/close/1', status: 502 })
    await runOrderAction(order, 'close')
    expect([shop.log('shop/order/close/1').length, reread.mock.calls]).toEqual([3, [[order, 'close', 'done'], [order, 'close', 'refused'], [order, 'close', 'unknown']]])
    expect(phone.toasts()[0]).toBe('订单状态已变化，请刷新后重试')
  })

  it('is no payment where the server refuses one or there is nothing to pay', async () => {
    const reread = vi.fn()
    const open = vi.fn()
    const popupWith = (payInfo: object | null) => ({ open, payInfo }) as unknown as InstanceType<typeof PayPopup>
    const popup = shallowRef(popupWith(null))
    // The first call gives a reason against paying. Later calls give an empty text, which lets the
    // payment go on.
    const refusal = vi.fn().mockResolvedValueOnce('该团已满员').mockResolvedValue('')
    const trade = ({ order_id: id }: ShopOrder) => ({ type: 'shop', id, page: `/order?id=${id}` })
    const { runOrderAction } = useOrderActions<ShopOrder>([payOrder(() => true, { popup, trade, refusal })], reread)
    const order = await readOrder(1)

    // The refusal is shown as a message and the popup stays shut, but the order is read again
    // since it may have changed. With the popup opened, missing payment data or status -1 also
    // leads to a rereading. Status 1 leaves the order alone, so the count stays at three.
    await runOrderAction(order, 'pay')
    expect([phone.toasts(), open.mock.calls, reread.mock.calls.length]).toEqual([['该团已满员'], [], 1])
    await runOrderAction(order, 'pay')
    expect([open.mock.calls, reread.mock.calls.length]).toEqual([[['shop', 1, '/order?id=1']], 2])
    // Closed since the page has read it.
    popup.value = popupWith({ status: -1 })
    await runOrderAction(order, 'pay')
    expect(reread.mock.calls.length).toBe(3)
    popup.value = popupWith({ status: 1 })
    await runOrderAction(order, 'pay')
    expect([open.mock.calls.length, reread.mock.calls.length]).toEqual([3, 3])
  })
})

describe('the list of orders', () => {
  // The events are fired in the order a page gets them: the query has to be known before the first
  // showing reads the list.
  const openList = async (query = {}) => {
    const opened = open(() => useOrderList<ShopOrder>({
      readTabs: async () => Object.values((await shopOrderApi.getShopOrderStatus()).data!),
      readOrders: ({ words, ...rest }) => shopOrderApi.getShopOrderList({ ...rest, body: words }),
      id: order => order.order_id,
    }))
    opened.fire('onLoad', query)
    opened.fire('onShow')
    await vi.waitFor(() => expect(opened.page.list.state).not.toBe('loading'))
    return opened
  }
  const asked = () => shop.log('shop/order').map(({ query }) => [query.page, query.status, query.body])

  // Typed words count once they are applied. Coming back to the page still asks with the old empty
  // words; the search sends them trimmed. Rereading a row keeps "粮" though the field has been
  // cleared, and choosing a tab takes over the empty field. Reaching the bottom asks for page 2 of
  // that.
  it('opens at the wanted state, and searches only when asked to', async () => {
    const { page, fire } = await openList({ status: '3' })
    expect(page.tabs?.map(({ text }) => text)).toEqual(['全部', '待付款', '待发货', '待收货', '已完成'])
    page.type(' 粮 ')
    fire('onShow')
    await vi.waitFor(() => expect(asked()).toHaveLength(2))
    await page.search()
    page.type('')
    await page.reread(page.rows[0]!)
    await page.choose('')
    fire('onReachBottom')
    await vi.waitFor(() => expect(asked()).toHaveLength(6))
    expect(asked()).toEqual([['1', '3', ''], ['1', '3', ''], ['1', '3', '粮'], ['1', '3', '粮'], ['1', '', ''], ['2', '', '']])
  })

  // The time given by until is long past, so the list tries a rereading by itself. It fails, and
  // in a whole minute no further try follows: two calls in all. The row read before stays on show.
  it('that can\'t be read as an order\'s time is up says so once, and waits for the member', async () => {
    vi.useFakeTimers()
    const order = { id: 1 }
    const readOrders = vi.fn().mockResolvedValueOnce({ code: 1, msg: '', data: { data: [order] } }).mockRejectedValue({ errMsg: 'request:fail' })
    const { page, fire } = open(() => useOrderList<typeof order>({ readTabs: async () => [], readOrders, id: ({ id }) => id, until: () => 1 }))
    fire('onLoad', {})
    fire('onShow')
    await vi.advanceTimersByTimeAsync(60_000)
    vi.useRealTimers()
    expect([page.list.foot, page.rows.length, readOrders.mock.calls.length]).toEqual(['failed', 1, 2])
  })

  // The fallback tab isn't taken as the final answer: the next showing reads the states again and
  // brings all five.
  it('has the tab of all orders when the states can\'t be read, and asks for them again', async () => {
    shop.trouble({ path: 'shop/order/status', code: 0, times: 1 })
    const { page, fire } = await openList()
    await vi.waitFor(() => expect(page.tabs).toHaveLength(1))
    fire('onShow')
    await vi.waitFor(() => expect(page.tabs).toHaveLength(5))
  })
})

describe('codes for the staff of a store', () => {
  // A parcel gives an empty list, which differs from undefined: there the codes aren't known yet.
  it.each([
    ['several goods to collect', 2, 1],
    ['one service with two uses', 6, 2],
    ['a parcel', 4, 0],
  ])('%s', async (_name, id, count) => {
    const order = shallowRef<ShopOrder>()
    const { codes } = open(() => useOrderCodes(() => order.value, readShopCodes)).page
    order.value = await readOrder(id)
    await vi.waitFor(() => expect(codes.value).toHaveLength(count))
  })

  it('stay in sight when a later reading fails', async () => {
    const order = shallowRef<ShopOrder>()
    const { codes } = open(() => useOrderCodes(() => order.value, readShopCodes)).page
    order.value = await readOrder(6)
    await vi.waitFor(() => expect(codes.value).toHaveLength(2))
    shop.trouble({ path: 'verify', status: 502 })
    // Reading the order again gives a new object, and that alone sets off another reading of its
    // codes.
    order.value = await readOrder(6)
    await vi.waitFor(() => expect(shop.log('verify')).toHaveLength(2))
    // The request has been logged but its failure may still be on the way, so the check waits a
    // little before looking.
    await new Promise(resolve => setTimeout(resolve, 20))
    expect(codes.value).toHaveLength(2)
  })

  // A broken connection gives an empty refusal, a refusal by the server carries its words; both
  // leave the codes undefined. readMissing repeats the failed reading, and success clears the
  // failure.
  it('can be asked for again when the first reading fails, for whatever reason', async () => {
    const order = shallowRef<ShopOrder>()
    const { codes, failure } = open(() => useOrderCodes(() => order.value, readShopCodes)).page
    shop.trouble({ path: 'verify', status: 502, times: 1 })
    order.value = await readOrder(6)
    await vi.waitFor(() => expect(failure.value).toEqual({ refusal: '' }))
    expect(codes.value).toBeUndefined()
    readMissing()
    await vi.waitFor(() => expect([codes.value?.length, failure.value]).toEqual([2, undefined]))

    shop.trouble({ path: 'verify', code: 0, msg: '系统繁忙' })
    const refused = open(() => useOrderCodes(() => order.value, readShopCodes)).page
    await vi.waitFor(() => expect([refused.codes.value, refused.failure.value]).toEqual([undefined, { refusal: '系统繁忙' }]))
  })

  it('are gone with the order that they belong to', async () => {
    const order = shallowRef<ShopOrder>()
    const { codes } = open(() => useOrderCodes(() => order.value, readShopCodes)).page
    shop.trouble({ path: 'verify', late: 30 })
    order.value = await readOrder(2)
    // Lets the reading for order 2 start before the order is replaced. Without this tick the page
    // would see order 4 alone and no late reply would be in play.
    await nextTick()
    order.value = await readOrder(4)
    await new Promise(resolve => setTimeout(resolve, 60))
    expect([shop.log('verify').length, codes.value]).toEqual([1, []])
  })
})

describe('what a row tells', () => {
  // The newcomer price holds for a single piece: 39.90 for one, but 69.00 for two. A newcomer mark
  // without a price falls back to the normal one, and an impulse buy shows the goods money.
  it('has a price whatever marks it carries', () => {
    const row = { price: '69.00', goods_money: '177.90' } as ShopOrderGoods
    expect([null, {}, { is_newcomer: 1 }, { is_impulse_buy: 1 }].map(extend => rowPrice({ ...row, extend }))).toEqual(['69.00', '69.00', '69.00', '177.90'])
    const extend = { is_newcomer: 1, newcomer_price: '39.90' }
    expect([1, 2].map(num => rowPrice({ ...row, num, extend }))).toEqual(['39.90', '69.00'])
  })

  // The newcomer price covers the first piece, the rest cost the normal price: three pieces read
  // as 1 and 2~3. The text is empty for one piece or where both prices are equal, as there is
  // nothing to tell apart.
  it('tells the newcomer price apart from that of the other pieces', () => {
    const text = (num: number, newcomer_price = 39.9) => newcomerText({ num, unit: '箱', price: '69.00', is_newcomer: 1, newcomer_price })
    expect([text(1), text(2), text(3), text(3, 69)]).toEqual(['', '第1箱，￥39.90/箱；第2箱，￥69.00/箱', '第1箱，￥39.90/箱；第2~3箱，￥69.00/箱', ''])
  })

  // Amounts may be text or numbers, so "0.00" has to count as zero although it is a non-empty
  // text. Without points the result is empty, even with money.
  it('names points, and money only beside them', () => {
    expect([pointsText('600.00', '0.00'), pointsText(600, 8.5), pointsText(0, 8.5)]).toEqual(['600积分', '600积分+8.50元', ''])
  })

  it('counts parcels by their place among all deliveries', async () => {
    const order = await readOrder(4)
    const [first, second] = order.order_delivery!
    // The first delivery is made virtual, so it is no parcel and one remains. Its phone number
    // comes from the order, not from the delivery.
    const mixed = { ...order, order_delivery: [{ ...first!, delivery_type: 'virtual' }, second!] }
    expect(parcelsOf(mixed)).toMatchObject([{ id: second!.id, mobile: order.taker_mobile }])
  })
})

describe('orders on one invoice', () => {
  // Each order is toggled, yet just 7 and 9 are taken, and allChosen measures against those two.
  // Asking with none chosen opens no page. After a successful ask the choice is emptied, so the
  // next one starts afresh.
  it('are only those that can have one', async () => {
    const { data } = (await shopOrderApi.getShopOrderList({ page: 1, limit: 16, status: '' })).data
    const choice = useInvoiceChoice(() => data)
    choice.ask()
    expect(phone.asked('navigateTo')).toEqual([])
    data.forEach(choice.toggle)
    expect([choice.chosen.value.map(({ order_id }) => order_id), choice.allChosen.value]).toEqual([[7, 9], true])
    choice.toggle(data.find(({ order_id }) => order_id === 7)!)
    expect(choice.allChosen.value).toBe(false)
    choice.toggleAll()
    choice.ask()
    expect(phone.asked('navigateTo')).toEqual([expect.objectContaining({ url: `/addon/shop/pages/invoice/invoice?order_ids=${encodeURIComponent('[7,9]')}` })])
    expect(choice.chosen.value).toEqual([])
  })
})

describe('a local delivery on the map', () => {
  // The first pair is a full position, and each later pair is a difference to the one before in
  // millionths of a degree. 1000 and -2000 turn 30.5 and 114.3 into 30.501 and 114.298; then 1000
  // and 0 give 30.502 and 114.298.
  it('spells the route out', () => {
    const route = decodeRoute({ driving: { routes: [{ polyline: ['30.5', 114.3, 1000, '-2000', 1000, 0] }] } })
    expect(route.map(({ latitude, longitude }) => [latitude.toFixed(3), longitude.toFixed(3)])).toEqual([['30.500', '114.300'], ['30.501', '114.298'], ['30.502', '114.298']])
    expect(decodeRoute({})).toEqual([])
  })

  it('is zoomed so that its ends are seen', () => {
    // Turns metres to the north into degrees of latitude, so 700 metres are about 0.0063 degrees.
    // Two points that far apart make up the route.
    const north = (metres: number) => zoomOf([0, metres].map(way => ({ latitude: 30 + way / 111_194.93, longitude: 120 })))
    expect([50, 300, 700, 2000, 7000, 20_000, 60_000, 500_000, 3_000_000].map(north)).toEqual([16, 15, 15, 13, 12, 10, 9, 8, 2])
    // No points means no distance to measure, so a fixed zoom is given.
    expect(zoomOf([])).toBe(12)
  })

  it('has a marker for every point', () => {
    const points = Array.from({ length: 30 }, () => ({ latitude: 30, longitude: 120 }))
    // A set drops equal ids, so a size of 30 proves that no two markers share one.
    expect(new Set(markersOf({ points }).map(({ id }) => id)).size).toBe(30)
  })

  it('is drawn with north at the top and nothing outside', () => {
    // Positions run from 0 to 100, with y growing downwards: the larger latitude gets 0. Where
    // points don't differ in a direction there is no span to divide by, and they sit in the middle
    // at 50.
    expect(spotsOf([{ latitude: 30.01, longitude: 120 }, { latitude: 30, longitude: 120 }])).toEqual([{ x: 50, y: 0 }, { x: 50, y: 100 }])
    expect(spotsOf([{ latitude: 30, longitude: 120 }])).toEqual([{ x: 50, y: 50 }])
  })

  it('opens the site\'s map page with a ticket, unless the member has left meanwhile', async () => {
    const system = useSystemStore()
    system.site = { wap_url: 'https://shop.example' }
    Object.assign(system.mapConfig, { map_type: 'tianditu', tianditu_map_web_key: 'k1' })
    const order = await readOrder(5)
    const { openTrackWebMap } = useTrackWebMap(() => order)
    await Promise.all([openTrackWebMap(), openTrackWebMap()])
    // The address was encoded twice. URLSearchParams takes off one layer here and
    // decodeURIComponent the other below.
    const [opened, ...others] = phone.asked('navigateTo').map(({ url }) => new URLSearchParams(String(url).split('?')[1]).get('src'))
    expect(decodeURIComponent(opened!)).toMatch(new RegExp(`^https://shop.example/addon/shop/tianmap/order_detail_track.html\\?member_id=1&trade_no=${order.order_no}&key=k1#map_ticket=demo-map-ticket$`))
    expect(others).toEqual([])

    const opening = openTrackWebMap()
    // Another page comes on top while the ticket is being fetched. The map must then stay closed,
    // so the count of opened pages remains one.
    phone.pages.push({ ...phone.pages[0]! })
    await opening
    expect(phone.asked('navigateTo')).toHaveLength(1)
  })
})
