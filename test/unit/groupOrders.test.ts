/*
 * Checks how an order bought in a group reads in the list, on its own page, among the member's
 * groups and in a refund. An order has a state of its own and its group has another, and the views
 * have to combine them: a closed order or a running refund comes before what the group says. Most
 * tests take an order from the demo shop's list and read it whole by its number, some with fields
 * replaced to reach states the shop doesn't hold. The last one walks through refunds in an order
 * of steps that matters.
 */
import { beforeEach, expect, it } from 'vitest'
import { goodsOf, groupOf, isGathering, listedOrders, ownGroups, pintuanOrders, type GroupOrder } from '@/addon/pintuan/orders'
import { changedPintuanRefund, newPintuanRefund, pintuanRefunds } from '@/addon/pintuan/refunds'
import type { RefundEntries } from '@/kits/refund/refund'
import { phone } from './support/phone'

beforeEach(() => {
  phone.storage.set('wapToken', 'member-1-test')
  void uni.navigateTo({ url: '/addon/pintuan/pages/order/list' })
})

/**
 * One page of 50 holds the orders that the tests look for by place, so none of them has to turn
 * pages.
 */
const all = { page: 1, limit: 50, status: 'all', goods_name: '' }
/** The demo shop's orders, counted from 1. */
const listed = async (place: number) => (await listedOrders.list(all)).data.data.find(({ id }) => Number(id) === 2000 + place)!
/**
 * Goes by way of the list, because the whole order is read by its order_no and the tests know just
 * its place.
 */
const read = async (place: number) => (await pintuanOrders.read((await listed(place)).order_no))!

// The columns after the place are the state in the list, the state on the page, the text of the
// refund link and the kind of codes. List and page may differ for one order: the second reads
// "拼团中" in the list, after its group, and "已付款" on its page.
it.each([
  ['unpaid, though its group is full', 1, '待付款', '待付款', undefined, undefined],
  ['in a group that still needs friends', 2, '拼团中', '已付款', '申请退款', undefined],
  ['of a group that has filled up', 4, '拼团成功', '已付款', '申请退款', undefined],
  ['of a group that ran out of time', 5, '拼团失败', '已关闭', undefined, undefined],
  ['with codes that a full group has released', 6, '拼团成功', '待使用', '申请退款', 'verify'],
  ['bought alone', 7, '已付款', '已付款', '申请退款', undefined],
  ['with a refused refund', 8, '退款中', '退款中', '查看退款', undefined],
  ['closed before anybody paid', 10, '已关闭', '已关闭', undefined, undefined],
])('an order %s', async (_, id, inList, onPage, refund, codes) => {
  const view = pintuanOrders.view(await read(id))
  expect([listedOrders.view(await listed(id)).state, view.state, view.refund?.text, view.codes?.kind]).toEqual([inList, onPage, refund, codes])
  // Of these orders just the first waits for payment, and just the second, whose group still needs
  // friends, has something to show instead.
  expect([view.unpaid, view.instead]).toEqual([id === 1, id === 2])
})

it('who gets the money back, or asks for it, reads so', async () => {
  expect(pintuanOrders.view(await read(5)).hint).toBe('已自动为您退款，预计3个工作日内到账')
  // Order 4 belongs to a full group, so its row would read "拼团成功"; once closed, that has to give
  // way to "已关闭".
  const late = { ...await listed(4), status: 'close', status_name: '已关闭' }
  expect(listedOrders.view(late)).toMatchObject({ state: '已关闭', tone: 'past' })
  expect(listedOrders.view({ ...await listed(2), status: 'refund_ing', status_name: '退款中' }).state).toBe('退款中')
})

// Order 7 offers a refund, so just the address changes here. A missing "/" does no harm and a web
// address is accepted, but a page that the app doesn't have takes the link away.
it.each([
  ['a path without its "/"', 'addon/pintuan/pages/refund/apply', '申请退款'],
  ['a web address', 'https://shop.example/refund', '申请退款'],
  ['a page that this app lacks', '/addon/pintuan/pages/refund/gone', undefined],
])('a refund is asked for at %s', async (_, refund_page, text) => {
  expect(pintuanOrders.view({ ...await read(7), refund_page }).refund?.text).toBe(text)
})

// "0.00" is text and so counts as true in a plain check; it has to be read as a number for a
// closed order to show no payment.
it.each([
  ['closed before anybody paid', { status: 'close', pay_money: '0.00' }, undefined],
  ['closed, with a payment', { status: 'close' }, '25.60'],
  ['paid', {}, '25.60'],
])('an order that is %s tells what was paid: %s', async (_, change, paid) => {
  expect(pintuanOrders.view({ ...await read(4), delivery_type: 'verify', ...change }).paid).toEqual(paid)
})

it.each([
  ['by its SKU', { sku_price: '16.00' }],
  ['by the sum alone', {}],
])('a refund shows the price of one piece, known %s', (_, told) => {
  // Two pieces for 32.00 make 16 each. The second row has no sku_price and must get there by
  // dividing, while the first takes it as told.
  const order_info = { num: '2', goods_money: '32.00', sku_snapshot: { goods: { title: '碗' }, ...told } } as GroupOrder
  const { goods } = pintuanRefunds.show({ order_refund_no: '1', status: 'refund_wait', apply_money: 32, create_time: '', order_info }, 'list')
  expect(Number(goods?.price)).toBe(16)
})

it('a row that comes without its goods leaves the others in the list', async () => {
  // The state still comes out and the name is empty; an error here would break the list for the
  // sake of one row.
  expect(listedOrders.view({ ...await listed(7), sku_snapshot: null })).toMatchObject({ state: '已付款', goods: { name: '' } })
})

it('nobody is sent to a store before the group is full', async () => {
  // Order 6 has codes while its group is full. With the group no longer complete, neither the
  // codes nor a hint about using them may be left.
  const { hint, codes } = pintuanOrders.view({ ...await read(6), group_is_success: 0, status: 'refund_ing' })
  expect([hint, codes]).toEqual([undefined, undefined])
})

// A list gives the number of missing friends itself, here 2; a single order gives the size and the
// count, 3 - 1 = 2. During a refund the group is still found but the order no longer gathers for
// it, and a purchase alone has no group.
it.each<[string, Partial<GroupOrder>, [string, number] | undefined, boolean]>([
  ['in a list, which counts for itself', { group_status: 'process', target_num: 5, group_info: { diff_num: 2 } }, ['process', 2], true],
  ['by itself', { group_info: { status: 'process', target_num: 3, current_num: 1 } }, ['process', 2], true],
  ['while a refund is under way', { status: 'refund_ing', group_info: { status: 'process', target_num: 3, current_num: 1 } }, ['process', 2], false],
  ['bought alone', {}, undefined, false],
])('the group of an order %s', (_, order, found, gathers) => {
  const whole = { status: 'payment', ...order } as GroupOrder
  const group = groupOf(whole)
  expect([group && [group.status, group.missing], isGathering(whole)]).toEqual([found, gathers])
})

it.each([
  ['in a list', { order_info: { sku_snapshot: { goods: { title: '碗', cover: 'bowl.png' } } } }],
  ['by itself', { goods_info: { title: '碗', cover: 'bowl.png' } }],
])('an invitation has the cover of the goods, from an order %s', (_, told) => {
  // The small picture of the snapshot is there in both rows and must lose to the full cover,
  // wherever that is told.
  expect(goodsOf({ sku_snapshot: { goods: { title: '碗', cover_thumb_small: 'small.png' } }, ...told } as GroupOrder).cover).toBe('bowl.png')
})

it('the member\'s groups are those that they have paid for, each by its own state', async () => {
  // Sorted as text, so the test doesn't depend on the order in which the shop lists them.
  const groups = async (status: string) => (await ownGroups.list({ ...all, status })).data.data.map(order => `${order.group_id} ${ownGroups.view(order).state}`).sort()
  expect(await groups('failed')).toEqual(['111 拼团失败'])
  expect(await groups('')).toEqual(['109 拼团中', '110 拼团成功', '111 拼团失败', '112 拼团中', '114 拼团成功', '115 拼团中'])
})

it('the payment is refused for a full group, and not for a purchase alone', async () => {
  expect(await pintuanOrders.refusal!(await listed(1))).toBe('抱歉，当前团人数已满')
  // An empty text means that nothing stands against the payment.
  expect(await pintuanOrders.refusal!(await listed(7))).toBe('')
})

it('a refund is asked for, refused for more than was paid, known to have arrived, and changed once refused', async () => {
  const { order_no } = await listed(4)
  const query = { order_no }
  const entries: RefundEntries = { refund_type: 1, reason: '质量问题', apply_money: '25.60', remark: '', voucher: [] }
  const given = (await newPintuanRefund.read(query))!
  expect(given).toMatchObject({ most: '25.60', virtual: false })
  // Asked before anything is sent, so that the same question after sending shows the change.
  expect(await newPintuanRefund.isDone(query)).toBe(false)
  // One cent above the 25.60 paid is enough to be refused. It runs before the valid request, which
  // would otherwise have changed the order already.
  await expect(newPintuanRefund.send({ ...entries, apply_money: '25.61' }, given, query)).rejects.toMatchObject({ code: 0 })
  const { data } = await newPintuanRefund.send(entries, given, query)
  // Asking whether it is done gives the same data as sending did, so a page whose answer got lost
  // can still go on.
  expect(await newPintuanRefund.isDone(query)).toEqual(data)

  // A change is known by the number of the refund, not by that of the order.
  const refused = { order_refund_no: 'PT20250108001' }
  expect(pintuanRefunds.show((await pintuanRefunds.read(refused.order_refund_no))!, 'list').offers).toEqual(['cancel', 'edit'])
  const former = (await changedPintuanRefund.read(refused))!
  expect(former.former).toMatchObject({ reason: '质量问题', apply_money: '10.00' })
  expect(await changedPintuanRefund.isDone(refused)).toBe(false)
  await changedPintuanRefund.send({ ...entries, apply_money: '5.00' }, former, refused)
  // The first request was refused, so this one counted as not done until the new amount was sent;
  // now its own number comes back.
  expect(await changedPintuanRefund.isDone(refused)).toEqual(refused)
})
