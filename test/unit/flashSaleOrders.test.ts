/*
 * Runs the seckill order and refund modules against the demo shop and checks what a member gets to
 * see: state texts, buttons, codes, money lines and refund offers. Raw orders come from
 * seckillOrders.read and are turned into a view, often after a spread copy has overridden a few
 * fields, so that one demo order serves several cases. Every test starts with a member's token in
 * the phone's storage. The last test really changes orders 2 and 5 in the shop by sending refunds,
 * and reads their state afterwards.
 */
import { beforeEach, expect, it } from 'vitest'
import type { SeckillOrder } from '@/addon/seckill/orderApi'
import { seckillOrders } from '@/addon/seckill/orders'
import { changedSeckillRefund, newSeckillRefund, seckillRefunds } from '@/addon/seckill/refunds'
import type { RefundEntries } from '@/kits/refund/refund'
import { filledRecord } from '@/utils/json'
import { phone, shop } from './support/phone'

beforeEach(() => void phone.storage.set('wapToken', 'member-1-test'))

/** The demo shop's orders, counted from 1. */
const idOf = (place: number) => String(4000 + place)
/**
 * The "!" only quiets the type checker: a place without an order still gives null. Place 1 reads
 * order '4001'.
 */
const read = async (place: number) => (await seckillOrders.read(idOf(place)))!

// The list of three holds the button texts in the order refund, content, origin, with undefined
// where the view offers no such way.
it.each([
  ['unpaid', 1, '待付款', [undefined, undefined, undefined], undefined],
  ['paid', 2, '已付款', ['申请退款', undefined, undefined], undefined],
  ['to be used at a store', 3, '已付款', ['申请退款', undefined, undefined], { kind: 'verify', used: 1, total: 3 }],
  ['with a refund under way', 4, '已付款', ['查看退款', undefined, undefined], undefined],
  ['with codes for use elsewhere', 6, '已完成', ['申请退款', undefined, undefined], { kind: 'exchange' }],
  ['for a link', 7, '已付款', ['申请退款', '查看链接', undefined], undefined],
  ['for a page', 8, '已付款', ['申请退款', '查看页面', undefined], undefined],
  ['closed', 10, '已关闭', [undefined, undefined, undefined], undefined],
  ['of the shop', 12, '已付款', ['售后服务', undefined, '查看商城订单'], undefined],
])('an order %s', async (_, id, state, ways, codes) => {
  const view = seckillOrders.view(await read(id))
  expect([view.state, [view.refund, view.content, view.origin].map(way => way?.text), view.codes]).toEqual([state, ways, codes])
  expect(view.unpaid).toBe(id === 1)
})

const HOUR = 3600
it.each([
  ['for some time', { verify_expire_time: HOUR, verify_expire_time_format: '2027-03-08' }, ['请在2027-03-08前到店核销', '2027-03-08 前有效', true]],
  ['for ever', { verify_expire_time: 0, verify_expire_time_format: 0 }, [undefined, '永久有效', true]],
  ['as long as nobody knows', { verify_expire_time: 0, verify_expire_time_format: '' }, [undefined, undefined, true]],
  ['no longer', { verify_expire_time: -HOUR, verify_expire_time_format: '2025-01-01' }, ['请在2025-01-01前到店核销', '2025-01-01 前有效', false]],
  ['no more, since all are used', { verify_expire_time: 0, verify_expire_time_format: 0, verified_count: 3 }, ['已到店核销成功', '永久有效', true]],
])('codes for a store can be used %s', async (_, { verify_expire_time: left, ...config }, found) => {
  const order = await read(3)
  // The expiry is in seconds, hence the division. The && keeps a 0 as 0 instead of turning it into
  // the present moment, because 0 is a case of its own here.
  const verify_expire_time = left && Date.now() / 1000 + left
  // The delivery settings are replaced as a whole, so the order's own entries are spread in first
  // and the row's entries laid over them. The last row thus gets 3 used of the 3 that order 3 has
  // in total.
  const { hint, validity, codes } = seckillOrders.view({ ...order, delivery_type_config: { ...filledRecord(order.delivery_type_config), ...config, verify_expire_time } })
  expect([hint, validity, !!codes]).toEqual(found)
})

it('what an order costs beyond its goods is told as their delivery', async () => {
  const told = async (order: object) => seckillOrders.view({ ...await read(2), ...order }).lines.map(({ money }) => Number(money))
  // 97.10 less 89.10 for the goods leaves 8. Below, 80.00 is less than the goods cost, and the
  // delivery has to stop at 0 instead of going to -9.10.
  expect(await told({ goods_money: '89.10', order_money: '97.10' })).toEqual([89.1, 8])
  // Paid with points in part.
  expect(await told({ goods_money: '89.10', order_money: '80.00', point: 910 })).toEqual([89.1, 0])
})

it('nobody is sent to a store with what was paid back', async () => {
  // Order 3 has codes when it is merely paid, so their absence here comes from the two overridden
  // states alone.
  const { hint, codes } = seckillOrders.view({ ...await read(3), status: 8, refund_status: 8 })
  expect([hint, codes]).toEqual([undefined, undefined])
})

it('only an order that the server doesn\'t know is none: a refusal may be over soon', async () => {
  expect(await seckillOrders.read('999')).toBeNull()
  // The trouble lasts for one request, the read on the next line. That read has to reject, because
  // null would claim that order 1 doesn't exist.
  shop.trouble({ path: `seckill/order/detail/${idOf(1)}`, code: 0, times: 1 })
  await expect(read(1)).rejects.toBeDefined()
})

// The state may be a number or a string. Offers are joined with a space, so "cancel edit" stands
// for two offers in that order and an empty text for none.
it.each<[SeckillOrder['refund_status'], string, string]>([
  [1, 'cancel', 'cancel'], ['3', 'edit', 'cancel edit'], [2, '', ''], [8, '', ''], ['-1', '', ''],
])('a refund in state %j offers "%s" in the list and "%s" on its page', async (refund_status, inList, onPage) => {
  const order = { ...await read(5), refund_status }
  expect((['list', 'detail'] as const).map(place => seckillRefunds.show(order, place).offers.join(' '))).toEqual([inList, onPage])
})

it('a refund is asked for, refused for more than was paid, and known to have arrived', async () => {
  const query = { order_id: idOf(2) }
  const entries: RefundEntries = { refund_type: 1, reason: '质量问题', apply_money: '15.40', remark: '', voucher: [] }
  const given = (await newSeckillRefund.read(query))!
  expect(given).toMatchObject({ most: '15.40', virtual: false })
  expect(given.returnable).toBeFalsy()
  expect(await newSeckillRefund.isDone(query)).toBe(false)
  // One cent above the most that can be refunded. It comes before the valid request because the
  // order must still be open to a refund after the refusal.
  await expect(newSeckillRefund.send({ ...entries, apply_money: '15.41' }, given, query)).rejects.toMatchObject({ code: 0 })
  await newSeckillRefund.send(entries, given, query)
  // Once the refund has arrived, isDone answers with the query itself instead of true.
  expect(await newSeckillRefund.isDone(query)).toEqual(query)

  const refused = (await changedSeckillRefund.read({ order_id: idOf(5) }))!
  expect(refused.former).toMatchObject({ reason: '质量问题', apply_money: '20.00', remark: '边角有些脱线' })
  expect(await changedSeckillRefund.isDone({ order_id: idOf(5) })).toBe(false)
  await changedSeckillRefund.send(entries, refused, { order_id: idOf(5) })
  const { refund_status, close_remark } = await read(5)
  // Sending the changed refund puts the order back to state 1, and the remark of the former
  // refusal must not linger.
  expect([refund_status, !!close_remark]).toEqual([1, false])
})
