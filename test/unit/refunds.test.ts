/*
 * Covers refunds of shop and group orders: what a refund offers in each state, which amounts and
 * pictures an application may carry, and how much can be asked for at most. The forms read an
 * order or an earlier refund into one common shape, which mostOf and refundFault then judge. Some
 * tests use the demo shop's own orders, others put a made-up answer in its place with
 * shop.trouble. The last one ties the two lists together by finding the order row of every listed
 * refund.
 */
import { beforeEach, expect, it } from 'vitest'
import { shopOrderApi } from '@/addon/shop/order'
import { changedShopRefund, newShopRefund, shopRefunds } from '@/addon/shop/shopRefunds'
import type { ShopRefund } from '@/addon/shop/refund'
import { changedPintuanRefund } from '@/addon/pintuan/refunds'
import { changesOf, mostOf, refundFault, type RefundEntries } from '@/kits/refund/refund'
import { phone, shop } from './support/phone'

beforeEach(() => void phone.storage.set('wapToken', 'member-1-test'))

it.each([
  ['1', 'cancel', 'cancel'],
  [2, '', 'cancel send'],
  ['3', '', 'cancel edit'],
  ['4', 'cancel', 'cancel'],
  [5, '', 'cancel correct'],
  ['6', '', ''],
  ['7', '', ''],
  [8, '', ''],
  ['-1', '', ''],
  [-3, '', ''],
  ['0', 'cancel', 'cancel'],
])('a refund in state %j offers "%s" in the list and "%s" on its page', (status, inList, onPage) => {
  // The two sums differ so that the result tells where it came from: state 8 shows money, the
  // other states apply_money. The state may come as text or as a number.
  const refund: ShopRefund = { order_refund_no: '1', status, refund_type: 1, apply_money: '12.00', money: '10.00' }
  const [listed, opened] = (['list', 'detail'] as const).map(place => shopRefunds.show(refund, place))
  expect([listed!.offers.join(' '), opened!.offers.join(' '), opened!.money]).toEqual([inList, onPage, String(status) === '8' ? '10.00' : '12.00'])
})

it.each([
  ['139', '139.00', undefined],
  ['0', '0.00', undefined],
  ['9', '10.00', undefined],
  ['139.01', '139.00', '退款金额不能大于可退款总额'],
  ['12.345', '139.00', '退款金额须为不小于0的数字，最多两位小数'],
  ['-1', '139.00', '退款金额须为不小于0的数字，最多两位小数'],
  ['', '139.00', '退款金额须为不小于0的数字，最多两位小数'],
])('%j of at most %s: %s', (apply_money, most, fault) => {
  const entries: RefundEntries = { refund_type: 1, reason: '质量问题', apply_money, remark: '', voucher: [] }
  const goods = { name: '循环活水饮水机', price: '139.00', num: 1 }
  // Amounts are compared as numbers: as text, '9' would be greater than '10.00'. The limit itself
  // is still allowed, one fen more is not.
  expect(refundFault(entries, { goods, most, reasons: [] })).toBe(fault)
  // The reason is looked at before the amount, so this fault wins even where the amount is wrong
  // too.
  expect(refundFault({ ...entries, reason: '' }, { goods, most, reasons: [] })).toBe('请选择退款原因')
})

it.each([
  ['that nobody has touched stay, though the server hasn\'t told of them', [], [], undefined],
  ['come along with what they were', ['a.png'], ['a.png', 'b.png'], ['a.png', 'b.png']],
  ['go when the member takes them out', ['a.png'], [], []],
])('pictures of a changed application %s', (_, former, voucher, sent) => {
  const entries: RefundEntries = { refund_type: 1, reason: '质量问题', apply_money: '5', remark: '', voucher }
  const given = { goods: { name: '碗', price: 5, num: 1 }, most: 5, reasons: [], former: { ...entries, voucher: former } }
  // undefined means the pictures aren't mentioned in the change, while an empty list says that the
  // member took them all out. The two must stay apart, or untouched pictures would be lost.
  expect(changesOf(entries, given).voucher).toEqual(sent)
})

it.each([
  ['goods that have been sent', 4, 451, { most: '139.00', returnable: true, virtual: false }],
  ['goods that wait to be sent', 2, 251, { returnable: false, virtual: false }],
  ['a service', 6, 651, { returnable: false, virtual: true }],
  ['goods that were paid with points', 12, 1251, { most: '0.00', goods: { points: '600积分' } }],
])('what can be asked for: %s', async (_, order, row, found) => {
  expect(await newShopRefund.read({ order_id: String(order), order_goods_id: String(row) })).toMatchObject(found)
})

/**
 * Each helper gives a path and the answer to put there. The defaults are a price of 19.90 for 3
 * pieces and goods worth 100.00, so a case names only the sums it is about.
 */
const row = (more: object) => ({ goods_name: '碗', price: '19.90', num: '3', ...more })
const order = (sums: object) => ['shop/order/9', { order_id: 9, order_goods: [{ ...row({ goods_money: '100.00' }), order_goods_id: 91 }], ...sums }] as const
const refused = (apply_money: string, goods: object) => ['shop/order/refund/1', { apply_money, order_goods: row(goods) }] as const
const ofGroup = (apply_money: string, sums: object) => ['pintuan/order/refund/detail/1', { apply_money, order_info: { goods_money: '100.00', num: 1, ...sums } }] as const
// In the first case delivery is taken off before the row gets its share: (278 - 8) * 100 / 300 =
// 90. A refused application is limited by price times pieces, 3 * 19.90 = 59.70, and not by the
// 50.00 asked for earlier. A group order takes pay_money, or order_money where pay_money is zero.
// Without usable sums the limit is undefined.
it.each([
  ['a row\'s share of what was paid', newShopRefund, order({ goods_money: '300.00', delivery_money: '8.00', order_money: '278.00' }), 90],
  ['a share that ends in whole fen', newShopRefund, order({ goods_money: '200.00', order_money: '2.30' }), 1.15],
  ['an order without its sums', newShopRefund, order({}), undefined],
  ['three pieces, refused for less than they cost', changedShopRefund, refused('50.00', {}), 59.7],
  ['pieces without a price', changedShopRefund, refused('5.00', { price: null }), undefined],
  ['a refused sum above what the shop names', changedShopRefund, refused('12.00', { refund_money: '10.00' }), 12],
  ['a group order with its delivery', changedPintuanRefund, ofGroup('50.00', { pay_money: '108.00' }), 108],
  ['one that wasn\'t paid in money alone', changedPintuanRefund, ofGroup('50.00', { pay_money: '0.00', order_money: '108.00' }), 108],
  ['one that tells the goods only', changedPintuanRefund, ofGroup('108.00', {}), undefined],
])('the most that is given back: %s', async (_, form, [path, data], most) => {
  shop.trouble({ path, data })
  const given = (await form.read({ order_id: '9', order_goods_id: '91', order_refund_no: '1' }))!
  expect(mostOf(given)).toBe(most)
  const fault = (apply_money: string) => refundFault({ refund_type: 1, reason: '质量问题', remark: '', voucher: [], apply_money }, given)
  // The earlier amount, or 1 for a new application, must pass under the limit found. 300 is above
  // every limit in the table and is refused, except where most is undefined: then no upper limit
  // holds.
  expect([fault(given.former?.apply_money ?? '1'), fault('300')]).toEqual([undefined, most && '退款金额不能大于可退款总额'])
})

it.each([{ refund_type: '2' }, { refund_type_name: '退货退款' }])('an application without words and pictures can be changed, too: %j', async (kind) => {
  const order_goods = { goods_name: '碗', price: '6.00', num: '2' }
  // Either the number or the name of the type is enough to make it 2. null becomes an empty text
  // or an empty list, and the number 12 becomes '12.00', so the form can be filled without further
  // checks.
  shop.trouble({ path: 'shop/order/refund/1', data: { ...kind, reason: '质量问题', apply_money: 12, remark: null, voucher: null, order_goods } })
  expect(await changedShopRefund.read({ order_refund_no: '1' })).toMatchObject({
    returnable: true, former: { refund_type: 2, reason: '质量问题', apply_money: '12.00', remark: '', voucher: [] },
  })
})

it('every refund belongs to a row of an order that names it', async () => {
  const { data } = (await shopRefunds.list({ page: 1, limit: 20 })).data
  expect(data.map(({ status }) => status).sort()).toEqual(['1', '2', '3', '5', '8'])
  const orders = (await shopOrderApi.getShopOrderList({ page: 1, limit: 50, status: '' })).data.data
  // Rows get the order_id of their order, because both ids are needed to ask about a row.
  const rows = orders.flatMap(({ order_id, order_goods }) => order_goods.map(row => ({ order_id, ...row })))
  for (const { order_refund_no } of data) {
    const { order_id, order_goods_id } = rows.find(row => row.order_refund_no === order_refund_no)!
    const query = { order_id: String(order_id), order_goods_id: String(order_goods_id) }
    // A row that already has a refund answers with that refund's number.
    expect(await newShopRefund.isDone(query)).toEqual({ order_refund_no })
  }
})
