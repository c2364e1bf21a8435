/*
 * Reads orders and refunds of friend_help as a logged-in member and checks what their views tell:
 * state, money, refund, codes and content. An order is found in the list by its place, and its
 * number then leads to the full record. Both records go through the same view, which must agree on
 * either.
 */
import { beforeEach, expect, it } from 'vitest'
import { friendHelpOrders } from '@/addon/friend_help/orders'
import { friendHelpRefunds } from '@/addon/friend_help/refunds'
import { phone } from './support/phone'

beforeEach(() => {
  phone.storage.set('wapToken', 'member-1-test')
  void uni.navigateTo({ url: '/addon/friend_help/pages/order/list' })
})

/** The demo shop's orders, counted from 1. */
const idOf = (place: number) => 3000 + place
/**
 * All orders come on one page of 50, so a place can be looked up without paging. The id is
 * compared as a number, whatever type the list gives it.
 */
const listed = async (place: number) => (await friendHelpOrders.list({ page: 1, limit: 50, status: 'all', goods_name: '' })).data.data.find(order => Number(order.id) === idOf(place))!
const read = async (place: number) => (await friendHelpOrders.read((await listed(place)).order_no))!

// The columns after the place are state, money, text of the refund button, kind of codes and text
// of the content link; undefined means that the order offers no such thing.
it.each([
  ['unpaid, at the price of a launch', 1, '待付款', '18.80', undefined, undefined, undefined],
  ['bought alone', 2, '已付款', '478.00', '申请退款', undefined, undefined],
  ['with codes for the store', 3, '待使用', '52.80', '申请退款', 'verify', undefined],
  ['closed before anybody paid', 5, '已关闭', '21.60', undefined, undefined, undefined],
  ['with a refused refund', 6, '退款中', '22.90', '查看退款', undefined, undefined],
  ['with codes for elsewhere', 7, '已付款', '176.00', '申请退款', 'exchange', undefined],
  ['for something to read', 8, '已付款', '88.00', '申请退款', undefined, '查看链接'],
  ['for a page of the app', 9, '已付款', '88.00', '申请退款', undefined, '查看页面'],
])('an order %s', async (_, place, state, money, refund, codes, content) => {
  const view = friendHelpOrders.view(await read(place))
  expect([view.state, view.money, view.refund?.text, view.codes?.kind, view.content?.text]).toEqual([state, money, refund, codes, content])
  const row = friendHelpOrders.view(await listed(place))
  // The row from the list has to show the same as the full order, and its trade carries the
  // numeric id.
  expect([row.id, row.state, row.money, row.trade]).toEqual([view.id, state, money, { type: 'friend_help', id: idOf(place) }])
})

it('a store takes the codes of an order, and the exchange codes tell their end', async () => {
  expect(await friendHelpOrders.codes(await read(3))).toEqual([expect.objectContaining({ code: expect.stringMatching(/^66/), barcode: expect.anything() })])
  // The two exchange codes differ in their end: one names a date, the other is valid forever.
  expect((await friendHelpOrders.codes(await read(7))).map(({ note }) => note)).toEqual([expect.stringMatching(/^有效期至\s*\d{4}-/), expect.stringContaining('永久有效')])
})

it('a price that isn\'t held any more isn\'t paid; a refund leads back to its goods', async () => {
  // A falsy refusal lets the payment go on; a text is the reason why it can't. Order 5 is closed,
  // so it gets one.
  expect(await friendHelpOrders.refusal!(await listed(1))).toBeFalsy()
  expect(await friendHelpOrders.refusal!(await listed(5))).toBe('订单状态已变化，请刷新后重试')
  const refund = friendHelpRefunds.show((await friendHelpRefunds.read('HL20250108001'))!, 'list')
  expect(refund.goods?.page).toMatchObject({ url: '/addon/friend_help/pages/goods/detail', param: { friend_help_id: 11 } })
})
