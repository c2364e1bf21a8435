/*
 * Checks the rules of the demo shop by calling its API directly: prices and promotions, orders,
 * payments, exchanges and ledgers. Requests carry the name of one world, which is ended before
 * each test, so the exact stocks, balances and counts expected here hold for its starting state.
 * Most tests ask for a price first, create the order with the order_key from it, and read the shop
 * again to see what has moved.
 */
import { beforeEach, expect, test } from 'vitest'
import { demo } from '../../demo/server'
import { endWorld } from '../../demo/world'

interface Reply { code: number, msg: string, data: any } // eslint-disable-line @typescript-eslint/no-explicit-any

const world = 'demo-shop-rules'
// The void keeps the result of endWorld from being returned, as Vitest would take a returned
// function for a clean-up.
beforeEach(() => void endWorld(world))

/**
 * Speaks as member 1 unless told otherwise. It returns refusals like other replies, so a test has
 * to look at code or msg itself.
 */
const ask = async (method: string, path: string, body?: unknown, token = 'member-1-x'): Promise<Reply> => {
  const reply = await demo.request(`http://demo.shop/api/${path}`, {
    method, headers: { 'demo-world': world, 'demo-whole': '1', 'content-type': 'application/json', token }, body: body ? JSON.stringify(body) : undefined,
  })
  return await reply.json() as Reply
}
/**
 * Passes on the data alone. A refused read therefore shows up as odd data and not as an error.
 */
const get = async (path: string, token?: string) => (await ask('GET', path, undefined, token)).data

// The last column maps the id of a promotion to the level reached, counted from 0. With two
// promotions both discounts go into one sum, while a higher level replaces the lower one.
test.each([
  ['one level reached', { 102: 1, 302: 2 }, '287.80', '30.00', { 1: 0 }],
  ['the highest level alone counts', { 103: 2 }, '478.00', '70.00', { 1: 1 }],
  ['below the threshold, but pieces enough', { 102: 1, 1501: 3 }, '183.50', '5.55', { 2: 0 }],
  ['two promotions at once', { 102: 1, 1601: 1, 1501: 3 }, '199.40', '37.14', { 1: 0, 2: 0 }],
  ['services take no part', { 2502: 2 }, '236.00', '0.00', {}],
])('the cart: %s', async (_, skus, goods, off, levels) => {
  // { 102: 1, 302: 2 } becomes
  // sku_ids[0][sku_id]=102&sku_ids[0][num]=1&sku_ids[1][sku_id]=302&sku_ids[1][num]=2.
  const asked = Object.entries(skus).map(([sku, num], index) => `sku_ids[${index}][sku_id]=${sku}&sku_ids[${index}][num]=${num}`).join('&')
  const { goods_money, promotion_money, match_list } = await get(`shop/cart/calculate?${asked}`)
  expect([goods_money, promotion_money]).toEqual([goods, off])
  const met = match_list.flatMap(({ manjian }: { manjian: { manjian_id: number, level: number }[] }) => manjian.map(({ manjian_id, level }) => [manjian_id, level]))
  // Goods that share a promotion repeat its id. As keys of an object the repeats fall together
  // into one entry.
  expect(Object.fromEntries(met)).toEqual(levels)
})

const checkout = async (query: string) => await get(`shop/order_create/calculate?${query}`)

// The newcomer's price holds for one piece: 69.00 for the first and 39.90 for the other make
// 108.90 or, read the other way round, a total below the 138.00 of two pieces at 69.00. A discount
// that hasn't begun changes nothing.
test.each([
  ['a running discount', 201, 'discount', '203.15', '406.30'],
  ['a coming discount', 501, 'discount', '69.00', '138.00'],
  ['a newcomer\'s first piece', 501, 'newcomer_discount', '69.00', '108.90'],
])('two pieces at the price of %s', async (_, sku, type, each, both) => {
  const query = `shop/order_create/calculate?sku_data[0][sku_id]=${sku}&sku_data[0][num]=2&extend_data[activity_type]=${type}`
  const { goods_data, basic } = await get(query, 'member-3-x')
  expect([goods_data.goods_0.price, basic.goods_money]).toEqual([each, both])
})

const stock = async (sku: number) => (await get(`shop/goods/detail?sku_id=${sku}`)).stock

test('an order takes stock, cart and coupon; paying moves it on; it is made once', async () => {
  const cart = 'cart_ids[0]=1&cart_ids[1]=2&discount[coupon_id]=101'
  const { order_key, basic } = await checkout(cart)
  // 287.80 for the goods plus 8.00 for delivery, less 20.00 for the coupon and 30.00 for the
  // promotion, is 245.80.
  expect(basic).toMatchObject({ goods_money: '287.80', delivery_money: '8.00', coupon_money: '20.00', manjian_discount_money: '30.00', order_money: '245.80' })

  const payload = { order_key, cart_ids: [1, 2], discount: { coupon_id: 101 } }
  const { data: { order_id, trade_type } } = await ask('POST', 'shop/order_create/create', payload)
  // The order_key is spent by the first order. Sending the same payload again must not take stock
  // or a coupon twice.
  expect((await ask('POST', 'shop/order_create/create', payload)).code).toBe(0)
  expect([await get('shop/cart'), await stock(102), (await get('shop/member/coupon/status_count'))[0].count]).toEqual([[], 85, 4])

  const payment = { trade_type, trade_id: order_id, type: 'balancepay' }
  expect((await ask('POST', 'pay', payment)).code).toBe(1)
  expect(await get('member/member')).toMatchObject({ balance: '0.00', money: '11.00' })
  expect(await get(`shop/order/${order_id}`)).toMatchObject({ status: '2', order_money: '245.80', pay: { type_name: '余额支付', main_id: 1 } })
  expect((await ask('POST', 'pay', payment)).msg).toBe('该订单已支付，请勿重复支付')
  // A paid order can't be closed, so its stock and coupon don't come back this way.
  expect((await ask('PUT', `shop/order/close/${order_id}`)).code).toBe(0)
})

test('a closed order gives stock and coupon back', async () => {
  const { order_key } = await checkout('sku_data[0][sku_id]=401&sku_data[0][num]=2&discount[coupon_id]=101')
  const { data: { order_id } } = await ask('POST', 'shop/order_create/create', { order_key, sku_data: [{ sku_id: 401, num: 2 }], discount: { coupon_id: 101 } })
  expect(await stock(401)).toBe(56)
  await ask('PUT', `shop/order/close/${order_id}`)
  // Two pieces return to the stock, 56 to 58, and the coupon is usable again, which makes five. In
  // the test above four were left after one was spent.
  expect([await stock(401), (await get('shop/member/coupon/status_count'))[0].count]).toEqual([58, 5])
  expect((await ask('POST', 'pay', { trade_type: 'shop', trade_id: order_id, type: 'balancepay' })).msg).toBe('该订单已关闭')
})

test('the server learns of a payment when its provider tells, at once, late or never', async () => {
  const read = async (id: number) => (await get(`pay/info/demo/${id}`)).status
  for (const id of [2, 3, 4]) {
    const { data } = await ask('POST', 'pay', { trade_type: 'demo', trade_id: id, type: 'wechatpay' })
    expect(await read(id)).toBe(1)
    // The notify_url is put behind the host as it is, past ask, which would add /api/ in front.
    // The world has to be named again, or the notice would reach another shop.
    await demo.request(`http://demo.shop${data.notify_url}`, { method: 'POST', headers: { 'demo-world': world } })
  }
  // Status 1 is waiting and 2 is paid. Payment 2 is known at once, 3 on the third read after the
  // notice, and 4 not at all here. The reads are awaited in this order, and one more read of 3
  // before them would shift the result.
  expect([await read(2), await read(3), await read(3), await read(3), await read(4)]).toEqual([2, 1, 1, 2, 1])
  expect(await get('pay/info/demo/99')).toEqual([])
})

test('a friend pays the order of another member', async () => {
  await ask('POST', 'pay', { trade_type: 'shop', trade_id: 1, type: 'alipay' }, 'member-2-x')
  // This notice is sent with the token of member 1. The order must still name member 2, who
  // started the payment, so the payer can't be taken from the notice.
  await ask('POST', 'pay/notify/shop/1')
  expect((await get('shop/order/1')).pay).toMatchObject({ main_id: 2, pay_member: '周一航' })
})

test('an exchange takes points and stock once, and gives them back when it is closed', async () => {
  const goods = async (id: number) => await get(`shop/exchange/${id}`)
  const price = async (id: number, sku: number, num: number) => await ask('GET', `shop/exchange_order/calculate?relate_id=${id}&sku_data[0][sku_id]=${sku}&sku_data[0][num]=${num}`)
  const { data: { order_key, basic } } = await price(2, 1202, 2)
  // Two pieces at 460 points and 9.90 each. The points are taken with the order, the money is left
  // to pay.
  expect(basic).toMatchObject({ point_sum: 920, goods_money: '19.80', order_money: '19.80' })
  const payload = { order_key, relate_id: 2, sku_data: [{ sku_id: 1202, num: 2 }] }
  const { data: { order_id } } = await ask('POST', 'shop/exchange_order/create', payload)
  expect((await ask('POST', 'shop/exchange_order/create', payload)).msg).toBe('订单信息已过期，请刷新后重试')
  // 1280 points less 920 leave 360, the stock goes from 340 to 338, and the member's own count
  // from 1 to 3. Closing the order has to undo all three.
  expect([(await get('member/member')).point, (await goods(2)).stock, (await goods(2)).member_exchange_num]).toEqual([360, 338, 3])
  await ask('PUT', `shop/order/close/${order_id}`)
  expect([(await get('member/member')).point, (await goods(2)).stock, (await goods(2)).member_exchange_num]).toEqual([1280, 340, 1])
  // In turn: the limit for a member, the limit for one exchange, too little stock, and goods that
  // don't exist, which come back as an empty list.
  expect([(await price(6, 1601, 1)).msg, (await price(7, 1001, 3)).msg, (await price(5, 503, 1)).msg, await goods(99)]).toEqual(['该商品每人限兑1件', '该商品每次限兑2件', '商品库存不足', []])
})

test('what members hold is what their ledgers add up to, whatever has moved', async () => {
  const held = async () => {
    const { balance, money, commission, point } = await get('member/member')
    // The two purses are added up because balance_list keeps one ledger for both.
    return [Number(balance) + Number(money), Number(commission), point]
  }
  const ledgers = async () => {
    // The limit has to exceed the length of the ledgers. A list cut to one page would give too
    // small a sum.
    const lists = await Promise.all(['balance_list', 'commission', 'point'].map(name => get(`member/account/${name}?limit=1000`)))
    // Adds in hundredths and rounds before dividing, so that floating-point remains don't break
    // the exact comparison.
    return lists.map(({ data }) => Math.round(data.reduce((sum: number, row: { account_data: string }) => sum + Number(row.account_data) * 100, 0)) / 100)
  }
  const before = await held()
  expect(await ledgers()).toEqual(before)
  const taken = (rows: { account_data: string }[]) => rows.map(({ account_data }) => Number(account_data)).filter(amount => amount < 0)
  for (const [list, account] of [['balance_list', 'money'], ['commission', 'commission']]) {
    // The minus turns the text into a negative number, as the ledger books a withdrawal. Both
    // lists must also agree in their order.
    const withdrawals = (await get(`member/cash_out?account_type=${account}&limit=100`)).data.map(({ money }: { money: string }) => -money)
    expect(taken((await get(`member/account/${list}?trade_type=cash_out&limit=1000`)).data)).toEqual(withdrawals)
  }
  const { data: { order_id } } = await ask('POST', 'recharge/recharge', { item_id: 1 })
  await ask('POST', 'pay', { trade_type: 'recharge', trade_id: order_id, type: 'alipay' })
  // Loops twice, once for each letter, as a provider may send its notice again. The recharge must
  // be credited once.
  for (const _ of 'ab') await ask('POST', `pay/notify/recharge/${order_id}`)
  expect([(await ask('POST', 'member/sign_in')).code, (await ask('POST', 'member/sign_in')).msg]).toEqual([1, '今天已经签到过了'])
  await ask('POST', 'pay', { trade_type: 'demo', trade_id: 2, type: 'balancepay' })
  // 50 comes in from the recharge and 25.8 goes out for the demo payment, while the commission
  // stays. The points grow by 20, although the sign-in was tried twice.
  expect(await held()).toEqual([before[0]! + 50 - 25.8, before[1], before[2] + 20])
  expect(await ledgers()).toEqual(await held())
})
