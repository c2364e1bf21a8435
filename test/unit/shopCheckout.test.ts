/*
 * Runs the shop's checkout from handover to created order against a simulated shop, and checks the
 * pure texts for delivery times and distances. `openShop` logs a member in, opens the page and
 * starts the first price; the tests then change coupon, delivery, address or goods on top, each of
 * which leads to a new price. `settled` waits for that price, while `asked` and `orderOf` read
 * from the request log what was sent. The rule behind many of the cases is that `submit` creates
 * an order only for what the page currently shows, and otherwise asks anew or names what is
 * lacking. Trouble that should meet the opening requests has to be set before `openShop`.
 */
import { getActivePinia } from 'pinia'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { createShopCheckout, type OrderCalculateResult } from '@/addon/shop/pages/order/shopCheckout'
import { distanceText } from '@/addon/shop/checkout/stores'
import { offeredDays, timeText } from '@/addon/shop/checkout/times'
import { useMemberStore } from '@/stores/member'
import { openPage } from './support/framework'
import { phone, shop } from './support/phone'

const PRICE = 'shop/order_create/calculate'

/**
 * The handover must be in storage before the page starts, and the member is read before the log is
 * cleared, so that request counts begin with the checkout's own requests.
 */
async function openShop(handover: object = { cart_ids: [1, 2] }, member = 1) {
  useMemberStore().token = `member-${member}-test`
  phone.storage.set('orderCreateData', handover)
  await useMemberStore().getMemberInfo()
  shop.clearLog()
  // The page's app gets the test's own Pinia, so both work on the same member store.
  const { page } = openPage(createShopCheckout, app => app.use(getActivePinia()!))
  const pay = vi.fn()
  // The payment is replaced by a spy, so `pay` tells whether and how often paying was opened.
  page.checkout.payment.value = { open: pay, payInfo: null }
  // Not awaited, so that a test can act while the first price is still on its way.
  void page.checkout.show()
  return { ...page, pay }
}
type Opened = Awaited<ReturnType<typeof openShop>>

/**
 * `more` is checked together with the state, so both must hold at the same moment. This matters
 * because one price can be followed by another: `fresh` alone may describe the price before a
 * coupon was applied.
 */
const settled = ({ checkout }: Opened, more = () => {}) => vi.waitFor(() => {
  expect(checkout.state.value).toBe('fresh')
  more()
}, 3000)
/**
 * Values from a query are strings here, while those in an order's body keep their type: a store is
 * '1' in a price request but 1 in the order.
 */
const asked = () => shop.log(PRICE).map(({ query }) => query as Record<string, Record<string, string>>)
const orderOf = async () => shop.log('shop/order_create/create').map(({ body }) => body as Record<string, Record<string, unknown>>)

describe('the shop\'s checkout', () => {
  it('uses the first coupon that fits, once, and lets it go when the member says so', async () => {
    const order = await openShop()
    await settled(order, () => expect(order.checkout.money.value).toEqual('245.80'))
    // The first price is 265.80 without a coupon. The coupon takes off 20, and the second request
    // brings 245.80.
    expect([asked().length, order.usableCoupons.value[0]!.title]).toEqual([2, '新粮尝鲜券'])
    await order.useCoupon()
    // Without an argument `useCoupon` lets the coupon go. The request says so with `coupon_id` 0,
    // and the price goes back to 265.80.
    expect([order.checkout.money.value, asked()[2]!.discount]).toEqual(['265.80', { coupon_id: '0' }])
    // A short pause gives an unwanted second read of the coupons time to appear in the log.
    await new Promise(resolve => setTimeout(resolve, 20))
    expect(shop.log('shop/order_create/coupon')).toHaveLength(1)
  })

  it('isn\'t placed before it is known whether a coupon makes it cheaper', async () => {
    shop.trouble({ path: 'shop/order_create/coupon', late: 60 })
    const order = await openShop()
    await vi.waitFor(() => expect(order.checkout.money.value).toEqual('265.80'))
    // The coupons come 60 ms late, so this tap meets a price that may still fall and must not
    // order. Matching an array also compares its length, so the check at the end proves that only
    // the second tap created an order.
    await order.checkout.submit()
    await vi.waitFor(() => expect(order.checkout.money.value).toEqual('245.80'))
    await order.checkout.submit()
    expect(await orderOf()).toMatchObject([{ discount: { coupon_id: 101 } }])
  })

  it('isn\'t placed while nobody has told its coupons: the next tap asks again, and another one orders with them', async () => {
    // The first lost answer belongs to the opening, the second to the first tap, which therefore
    // still shows `lost` and 265.80.
    shop.trouble({ path: 'shop/order_create/coupon', noAnswer: true, times: 2 })
    const order = await openShop()
    await vi.waitFor(() => expect(order.couponRead.lost.value).toBe(true))
    await order.checkout.submit()
    expect([order.couponRead.lost.value, order.checkout.money.value]).toEqual([true, '265.80'])
    await order.checkout.submit()
    // This tap gets the coupons, and the price drops to 245.80. It creates no order, because the
    // member hasn't seen that price before tapping.
    expect([order.couponRead.lost.value, order.checkout.money.value, await orderOf()]).toEqual([false, '245.80', []])
    await order.checkout.submit()
    expect(await orderOf()).toMatchObject([{ discount: { coupon_id: 101 } }])
  })

  it('is placed without coupons where the server refuses to tell them', async () => {
    // A refusal with code 0 is an answer, unlike `noAnswer` above: it settles the checkout without
    // coupons, and one tap is enough.
    shop.trouble({ path: 'shop/order_create/coupon', code: 0 })
    const order = await openShop()
    await settled(order, () => expect(order.checkout.unsettled.value).toBe(false))
    await order.checkout.submit()
    expect(await orderOf()).toHaveLength(1)
  })

  it('offers the coupon that goods on top have brought; what the member wants stays while it fits', async () => {
    const order = await openShop()
    // Waiting for `unsettled` to be false as well keeps a price from before the coupons were read
    // again from passing for the final one.
    const costs = (money: string) => settled(order, () => expect([order.checkout.unsettled.value, order.checkout.money.value]).toEqual([false, money]))
    const put = (num: number) => order.applyImpulseBuyChange({ sku_id: 1501, num, impulse_buy_goods_id: 3 })
    await costs('245.80')
    // Each piece of sku 1501 costs 12, so 20 of them add 240: 245.80 becomes 485.80, still with
    // the first coupon.
    put(20)
    await costs('485.80')
    const best = order.usableCoupons.value.find(({ title }) => title === '老友回馈券')
    // The better coupon takes off 60 instead of 20: 505.80 - 60 = 445.80. It is on offer once the
    // sum is high enough, but isn't taken without the member's choice.
    await order.useCoupon(best)
    await costs('445.80')
    put(21)
    await costs('457.80')
    // With one piece left the sum is 277.80, too little for the chosen coupon. The checkout falls
    // back to the one worth 20: 257.80.
    put(1)
    await costs('257.80')
    // Declining is a choice too: the price is the full 505.80 afterwards, although coupons would
    // fit again.
    await order.useCoupon()
    put(20)
    await costs('505.80')
  })

  it('keeps its coupon when the server refuses to list them again', async () => {
    const order = await openShop()
    await settled(order, () => expect(order.checkout.money.value).toEqual('245.80'))
    // The coupon was applied before this refusal. `lost` turns true, yet the checkout counts as
    // settled and keeps the coupon: 265.80 + 12 - 20 = 257.80.
    shop.trouble({ path: 'shop/order_create/coupon', code: 0, msg: '系统繁忙' })
    order.applyImpulseBuyChange({ sku_id: 1501, num: 1, impulse_buy_goods_id: 3 })
    await settled(order, () => expect([order.couponRead.lost.value, order.checkout.unsettled.value]).toEqual([true, false]))
    await order.checkout.submit()
    expect([order.checkout.money.value, await orderOf()]).toMatchObject(['257.80', [{ discount: { coupon_id: 101 } }]])
  })

  it.each([
    ['the order', 'shop/order_create/create'],
    ['its price', PRICE],
  ])('lets a coupon go that was used up elsewhere when %s is refused, and shows the new price first', async (_, path) => {
    const order = await openShop()
    await settled(order, () => expect(order.checkout.money.value).toEqual('245.80'))
    // Only the refusal is limited to one time. The coupon list stays empty, so the used coupon
    // can't be picked again.
    shop.trouble({ path, code: 0, msg: '优惠券已使用', times: 1 }, { path: 'shop/order_create/coupon', data: [] })
    await (path === PRICE ? order.checkout.priceAnew() : order.checkout.submit())
    await settled(order, () => expect([order.checkout.unsettled.value, order.checkout.money.value]).toEqual([false, '265.80']))
    // The tap that was refused must not go on to pay at the higher price. Only the next one, made
    // with 265.80 on the screen, does.
    expect(order.pay).not.toHaveBeenCalled()
    await order.checkout.submit()
    expect(order.pay).toHaveBeenCalledTimes(1)
    // The refused attempt may be in the log as well, hence the last entry.
    expect((await orderOf()).at(-1)!.discount).toEqual({})
  })

  it.each([
    ['can\'t be read for goods that are sent, and is asked for again', { cart_ids: [1, 2] }, true],
    ['is enough for a service', { sku_data: [{ sku_id: 2501, num: 1 }] }, false],
  ])('a price without any delivery %s', async (_, goods, isFailed) => {
    vi.spyOn(console, 'error').mockImplementation(() => {})
    // A first checkout is opened only to get a real reply. Its copy without `delivery` is then
    // served once to the second checkout.
    const { priced } = (await openShop(goods)).checkout
    await vi.waitFor(() => expect(priced.value).toBeDefined())
    shop.trouble({ path: PRICE, data: { ...priced.value, delivery: null }, times: 1 })
    const order = await openShop(goods)
    // `unsettled` turns false for the failed price too, so this wait suits both rows, and `failed`
    // tells them apart.
    await vi.waitFor(() => expect(order.checkout.unsettled.value).toBe(false))
    expect(order.checkout.failed.value).toBe(isFailed)
    // The altered reply was served once, so asking again brings a readable price, which the order
    // needs.
    if (isFailed) await order.checkout.price()
    await settled(order, () => expect(order.checkout.unsettled.value).toBe(false))
    await order.checkout.submit()
    expect(await orderOf()).toHaveLength(1)
    vi.restoreAllMocks()
  })

  it('creates what it shows while answers overtake each other', async () => {
    // Successive prices take 60, 5 and 40 ms, so a later answer can arrive before an earlier one.
    // An overtaken answer must not replace the price for the last chosen delivery.
    shop.trouble({ path: PRICE, late: 60, times: 1 }, { path: 'shop/order_create/coupon', late: 20 }, { path: PRICE, late: 5, times: 1 }, { path: PRICE, late: 40, times: 1 })
    const order = await openShop()
    void order.delivery.switchType('local_delivery')
    void order.delivery.switchType('express')
    // This tap falls amid open requests. Paying opened only once in the end shows that it didn't
    // lead to an order of its own.
    void order.checkout.submit()
    await settled(order, () => expect(order.checkout.money.value).toEqual('245.80'))
    await order.checkout.submit()
    const [sent] = await orderOf()
    expect(sent).toMatchObject({ cart_ids: [1, 2], delivery: { delivery_type: 'express' }, discount: { coupon_id: 101 } })
    expect(order.pay).toHaveBeenCalledTimes(1)
    const { apiClient, path } = await import('@/utils/request')
    // Reads the order back from the shop: what it recorded must equal the 245.80 on the page.
    const { data } = await apiClient.get<{ order_money: string }>(path`shop/order/${order.checkout.created.value!.order_id}`)
    expect(data!.order_money).toEqual('245.80')
  })

  it('names what is missing for a pickup, one after another', async () => {
    const order = await openShop()
    await settled(order)
    // The refused store list leaves the order without a store, which makes the store the first
    // thing to be asked for.
    shop.trouble({ path: 'shop/order_create/store', code: 0, times: 1 })
    await order.delivery.switchType('store')
    await vi.waitFor(() => expect(shop.log('shop/order_create/store')).toHaveLength(1))
    // Toasts of earlier taps are dropped first, so each result shows what this one tap said. The
    // array is emptied in place because the phone goes on writing to it.
    const refusal = async () => {
      await settled(order)
      phone.calls.length = 0
      await order.checkout.submit()
      return phone.toasts()
    }
    expect(await refusal()).toEqual(['请选择自提点'])

    // The list is asked for again, and the nearest store is the order's own.
    await order.checkout.price()
    await settled(order, () => expect(order.delivery.store.value?.store_id).toBe(1))
    expect([order.delivery.choice.take_store_id, asked().at(-1)!.delivery!.take_store_id]).toEqual([1, '1'])

    order.delivery.takerName.value = ''
    // The checks run in the order store, name, mobile, time, and stop at the first fault: each tap
    // gives a single toast.
    expect(await refusal()).toEqual(['请输入姓名'])
    order.delivery.takerName.value = '周一航'
    // The second number has 11 digits but begins with 129, the third has only 10. Both count as
    // wrong, not as absent.
    for (const [mobile, fault] of [['', '请输入手机号'], ['12912345678', '请输入正确的手机号'], ['1391234567', '请输入正确的手机号']]) {
      order.delivery.takerMobile.value = mobile!
      expect(await refusal()).toEqual([fault])
    }
    order.delivery.takerMobile.value = '13912348802'
    expect(await refusal()).toEqual(['请选择自提时间'])
    // The slot is taken from the rules in the reply, which keeps the test independent of the day
    // it runs on.
    const [day] = offeredDays(order.delivery.rules.value!)
    order.delivery.chooseTime(`${day!.date} ${day!.slots[0]}`)

    // Another price leaves what was typed and chosen.
    await order.checkout.price()
    // An empty list means that nothing was lacking, so this very tap created the order examined
    // next.
    expect(await refusal()).toEqual([])
    expect((await orderOf())[0]!.delivery).toMatchObject({
      delivery_type: 'store', take_store_id: 1, taker_name: '周一航', taker_mobile: '13912348802', buyer_ask_delivery_time: `${day!.date} ${day!.slots[0]}`,
    })
  })

  it('never puts the nearest store in the place of a chosen one', async () => {
    const order = await openShop()
    await settled(order)
    shop.trouble({ path: 'shop/order_create/store', late: 60 })
    await order.delivery.switchType('store')
    await order.delivery.chooseStore((await order.delivery.stores())[2]!)
    // Longer than the 60 ms of the store list, so an automatic choice that came late would show up
    // here.
    await new Promise(resolve => setTimeout(resolve, 100))
    await settled(order)
    expect([order.delivery.store.value?.store_id, order.delivery.choice.take_store_id]).toEqual([3, 3])
    // The way there and back keeps it, and a delivery has the address' own name.
    await order.delivery.switchType('express')
    expect(order.delivery.choice).toMatchObject({ taker_name: '林小满', take_address_id: 1, buyer_ask_delivery_time: '' })
    await order.delivery.switchType('store')
    expect(order.delivery.store.value?.store_id).toBe(3)
  })

  it('offers its own store before others, and tells when none can be read', async () => {
    const order = await openShop()
    await settled(order)
    await order.delivery.switchType('store')
    await settled(order, () => expect(order.delivery.store.value?.store_id).toBe(1))
    // Cloned, so that the edits below don't reach into the price the first page is showing.
    const reply = structuredClone(order.checkout.priced.value) as OrderCalculateResult
    const ids = async () => (await order.delivery.stores()).map(({ store_id }) => store_id)
    reply.delivery.take_store_list = reply.delivery.take_store_list!.slice(1)
    shop.trouble({ path: PRICE, data: reply })
    await order.checkout.price()
    // Store 1 was cut from the list, but it is the order's own store and still goes in front of
    // the others.
    expect(await ids()).toEqual([1, 2, 3])

    // With neither an own store nor a list in the price, `stores()` depends on the separate
    // request. Its refusal reaches the caller as a rejection, not as an empty list.
    reply.delivery = { ...reply.delivery, take_store: undefined, take_store_list: [] }
    const other = await openShop()
    shop.trouble({ path: PRICE, data: reply }, { path: 'shop/order_create/store', code: 0 })
    await other.checkout.price()
    await expect(other.delivery.stores()).rejects.toMatchObject({ code: 0 })
  })

  it('goes to the chosen address, also after a look at another way', async () => {
    const order = await openShop()
    await settled(order)
    await order.checkout.chooseAddress({ address_id: 2, delivery: 'express' })
    await order.delivery.switchType('local_delivery')
    // An address chosen for `express` doesn't carry over to local delivery, but is kept for the
    // way back.
    expect(order.checkout.address.value?.id).toBe(1)
    await order.delivery.switchType('express')
    expect([order.checkout.address.value?.id, order.delivery.choice.take_address_id]).toEqual([2, 2])
  })

  // A refused price takes the page back to address 1, as the shop won't send to address 2. A lost
  // answer says nothing against address 2, so the choice stays.
  it.each([
    ['refused', { code: 0, msg: '该地区不发货' }, 1],
    ['lost', { noAnswer: true }, 2],
  ])('goes where the page says after the price for another address was %s', async (_, trouble, id) => {
    const order = await openShop()
    await settled(order, () => expect(order.checkout.unsettled.value).toBe(false))
    shop.trouble({ path: PRICE, ...trouble, times: 1 })
    await order.checkout.chooseAddress({ address_id: 2, delivery: 'express' })
    let shown: unknown
    // The two rows may need a different number of taps, so it taps until an order exists. `shown`
    // is read before each tap and ends up as the address visible at the tap that placed the order.
    while (!(await orderOf()).length) {
      shown = order.checkout.address.value?.id
      await order.checkout.submit()
    }
    expect([shown, (await orderOf())[0]!.delivery]).toMatchObject([id, { take_address_id: id }])
  })

  it('brings local deliveries at the first free time, until the member wants another', async () => {
    // Only `Date` is faked; timers and the waits built on them go on in real time. Months count
    // from 0, so 8 is September.
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(2025, 8, 15, 8, 30) })
    const order = await openShop()
    await settled(order)
    await order.delivery.switchType('local_delivery')
    expect([order.delivery.time.value, order.delivery.choice.local_delivery_type]).toEqual(['2025-09-15 09:00-10:00', 'subscribe'])
    order.delivery.chooseTime('2025-09-15 11:00-12:00')
    await order.checkout.price()
    expect(order.delivery.choice.buyer_ask_delivery_time).toBe('2025-09-15 11:00-12:00')
    // At 11:10 the chosen slot from 11:00 has already begun, so the new price drops it. The order
    // falls back to delivery at once, which is sent as `now` with an empty time.
    vi.setSystemTime(new Date(2025, 8, 15, 11, 10))
    await order.checkout.price()
    expect(order.delivery.choice).toMatchObject({ buyer_ask_delivery_time: '', local_delivery_type: 'now' })
    expect(order.delivery.time.value).toBe('立即配送')

    // No price is asked for after this jump, so `submit` itself has to notice that immediate
    // delivery is over for the day. It orders nothing and offers tomorrow's first slot.
    vi.setSystemTime(new Date(2025, 8, 15, 23, 10))
    await order.checkout.submit()
    expect([await orderOf(), phone.toasts(), order.delivery.time.value]).toEqual([[], ['所选时间已过，请重新选择'], '2025-09-16 09:00-10:00'])
    vi.useRealTimers()
  })

  it('opens with the way that was asked for before', async () => {
    phone.storage.set('distributionType', '同城配送')
    const order = await openShop()
    await settled(order)
    // The stored label selects the way for this one opening: the key is gone afterwards.
    expect([order.checkout.priced.value!.delivery.delivery_type, phone.storage.has('distributionType')]).toEqual(['local_delivery', false])
  })

  it('says that goods can\'t be delivered at all, and asks for their price once', async () => {
    const order = await openShop({ sku_data: [{ sku_id: 2701, num: 1 }] })
    await settled(order)
    await order.checkout.submit()
    // No way of delivery is left to try, so there is no second price, and the tap explains why it
    // can't order.
    expect([asked().length, order.delivery.tabs.value, phone.toasts()]).toEqual([1, [], ['商家尚未配置配送方式']])
  })

  it('prices goods that aren\'t sent by post for the first way they have', async () => {
    const order = await openShop({ sku_data: [{ sku_id: 101, num: 1 }] })
    await settled(order)
    const reply = structuredClone(order.checkout.priced.value) as OrderCalculateResult
    // The array names local delivery first, yet the second request is for `store`: the order
    // within the goods doesn't decide which way comes first.
    Object.values(reply.goods_data!)[0]!.goods.delivery_type = ['local_delivery', 'store']
    shop.trouble({ path: PRICE, data: reply, times: 1 })
    const other = await openShop({ sku_data: [{ sku_id: 101, num: 1 }] })
    await settled(other)
    expect(asked().slice(0, 2).map(({ delivery }) => delivery!.delivery_type)).toEqual(['', 'store'])
  })

  it('takes all quick choices of goods on top, and prices them together', async () => {
    const order = await openShop()
    await settled(order, () => expect(order.checkout.money.value).toEqual('245.80'))
    shop.clearLog()
    order.applyImpulseBuyChange({ sku_id: 1001, num: 1, impulse_buy_goods_id: 1 })
    order.applyImpulseBuyChange({ sku_id: 2201, num: 1, impulse_buy_goods_id: 2 })
    // Choosing the same goods again replaces the number and moves the entry to the end, so id 2
    // precedes id 1 in the request. A number of 0 removes the entry, as with id 3.
    order.applyImpulseBuyChange({ sku_id: 1001, num: 2, impulse_buy_goods_id: 1 })
    order.applyImpulseBuyChange({ sku_id: 1501, num: 1, impulse_buy_goods_id: 3 })
    order.applyImpulseBuyChange({ sku_id: 1501, num: 0, impulse_buy_goods_id: 3 })
    // The checkout is unsettled from the moment of the change, before the request goes out, so a
    // quick tap can't order at the old price.
    expect(order.checkout.unsettled.value).toBe(true)
    await settled(order)
    // Five changes made in one go lead to one request, as the matched array has a single entry.
    expect(asked()).toMatchObject([{ is_need_recalculate: '1', impulse_buy_goods: [{ impulse_buy_goods_id: '2', num: '1' }, { impulse_buy_goods_id: '1', num: '2' }] }])
    expect([order.checkout.money.value, order.goods.value.length]).toEqual(['281.70', 2])
    await order.delivery.switchType('store')
    // The goods were handed over with the previous price, and the request for another delivery
    // doesn't repeat them.
    expect(asked()[1]).not.toHaveProperty('impulse_buy_goods')
    await settled(order, () => expect(order.delivery.store.value).toBeDefined())
  })

  it('is sent once goods join a service, and no longer when they leave it', async () => {
    const order = await openShop({ sku_data: [{ sku_id: 2501, num: 1 }] })
    await settled(order)
    expect([order.delivery.tabs.value, order.delivery.choice.delivery_type]).toEqual([[], 'virtual'])
    // Physical goods turn the order from `virtual` into one that is sent, so it needs a delivery
    // way and an address, and both are filled in.
    order.applyImpulseBuyChange({ sku_id: 1001, num: 1, impulse_buy_goods_id: 1 })
    await settled(order)
    expect([order.delivery.choice.delivery_type, order.checkout.address.value?.id, asked().at(-1)!.impulse_buy_goods]).toMatchObject(['express', 1, [{ num: '1' }]])

    await order.delivery.switchType('store')
    await settled(order)
    expect([order.delivery.choice.delivery_type, asked().at(-1)!.impulse_buy_goods]).toMatchObject(['store', [{ num: '1' }]])
    // Without an argument the goods on top are all removed. The order is `virtual` again and can
    // be placed although pickup was selected and its time never chosen.
    order.applyImpulseBuyChange()
    await settled(order)
    await order.checkout.submit()
    expect((await orderOf())[0]?.delivery).toMatchObject({ delivery_type: 'virtual' })
  })
})

describe('times to choose from', () => {
  beforeEach(() => void vi.useFakeTimers({ now: new Date(2025, 8, 15, 14, 20) })) // a Monday
  afterEach(() => void vi.useRealTimers())

  // Opening hours are seconds since midnight: 9 * 3600 is 09:00.
  const open = [{ start_time: 9 * 3600, end_time: 16 * 3600 }]
  const brief = (rules: object) => offeredDays(rules).map(({ name, slots }) => `${name}: ${slots.join(' ')}`)

  // At 14:20 hourly slots leave only 15:00-16:00, since 14:00 has begun. Slots of 90 minutes start
  // at 9:00, 10:30, 12:00, 13:30 and 15:00, the last one cut off at closing time. Without an
  // interval the whole opening time is one slot. Weekdays may be numbers or strings, with 1 for
  // Monday, and the hours may be JSON text. `advance_day` 6 starts on the 21st, and `most_day` 2
  // ends on the 22nd.
  it.each([
    ['of a store, today only what is to come', { time_interval: '60', time_week: '1', trade_time_json: open }, ['9月15日 今天: 15:00-16:00']],
    ['of a weekday list', { time_week: [2, '4'], trade_time_json: JSON.stringify(open) }, ['9月16日 明天: 09:00-16:00', '9月18日 周四: 09:00-16:00']],
    ['at once while a store is open', { time_interval: 90, trade_time_json: open, type: 'subscribe', most_day: 1 }, ['9月15日 今天: 立即配送 15:00-16:00']],
    ['some days ahead', { trade_time_json: open, type: 'subscribe', advance_day: 6, most_day: 2 }, ['9月21日 周日: 09:00-16:00', '9月22日 周一: 09:00-16:00']],
  ])('%s', (_, rules, days) => expect(brief(rules)).toEqual(days))

  // Only a date with a slot is reworded, relative to today; other text and the empty string come
  // back unchanged.
  it.each([['2025-09-16 09:00-10:00', '9月16日 明天 09:00-10:00'], ['立即配送', '立即配送'], ['', '']])('%j reads %j', (time, text) => expect(timeText(time)).toBe(text))
})

describe('how far a store is', () => {
  // Distances are in kilometres. Below 1 they are cut to whole metres, not rounded, so 0.9996
  // gives 999m and not 1000m. Zero or no distance gives no text, and text that isn't a number is
  // passed on.
  it.each([[0.5, '500m'], [0.9996, '999m'], [0.57, '570m'], [1, '1.0km'], ['12.34', '12.3km'], [0, ''], [undefined, ''], ['很近', '很近']])('%s: %s', (distance, text) => expect(distanceText(distance)).toBe(text))
})
