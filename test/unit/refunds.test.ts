import { beforeEach, expect, it } from 'vitest'
import { changedShopRefund, newShopRefund, shopRefunds } from '@/addon/shop/shopRefunds'
import type { ShopRefund } from '@/addon/shop/refund'
import { changesOf, refundFault, type RefundEntries } from '@/kits/refund/refund'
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
  expect(refundFault(entries, { goods, most, reasons: [] })).toBe(fault)
  expect(refundFault({ ...entries, reason: '' }, { goods, most, reasons: [] })).toBe('请选择退款原因')
})

it.each([
  ['that nobody has touched stay, though the server hasn\'t told of them', [], [], undefined],
  ['come along with what they were', ['a.png'], ['a.png', 'b.png'], ['a.png', 'b.png']],
  ['go when the member takes them out', ['a.png'], [], []],
])('pictures of a changed application %s', (_, former, voucher, sent) => {
  const entries: RefundEntries = { refund_type: 1, reason: '质量问题', apply_money: '5', remark: '', voucher }
  const given = { goods: { name: '碗', price: 5, num: 1 }, most: 5, reasons: [], former: { ...entries, voucher: former } }
  expect(changesOf(entries, given).voucher).toEqual(sent)
})

it.each([
  ['goods that have been sent', 4, 401, { most: '139.00', returnable: true, virtual: false }],
  ['goods that wait to be sent', 2, 201, { returnable: false, virtual: false }],
  ['a service', 6, 601, { returnable: false, virtual: true }],
  ['goods that were paid with points', 12, 1201, { most: '0.00', goods: { points: '600积分' } }],
])('what can be asked for: %s', async (_, order, row, found) => {
  expect(await newShopRefund.read({ order_id: String(order), order_goods_id: String(row) })).toMatchObject(found)
})

it('an application without words and pictures can be changed, too', async () => {
  shop.trouble({ path: 'shop/order/refund/1', data: { refund_type: '2', reason: '质量问题', apply_money: 12, remark: null, voucher: null, order_goods: {} } })
  const { former } = (await changedShopRefund.read({ order_refund_no: '1' }))!
  expect(former).toEqual({ refund_type: 2, reason: '质量问题', apply_money: '12', remark: '', voucher: [] })
})

it('every refund belongs to a row of an order that names it', async () => {
  const { data } = (await shopRefunds.list({ page: 1, limit: 20 })).data
  expect(data.map(({ status }) => status).sort()).toEqual(['1', '2', '3', '5', '8'])
  for (const { order_refund_no, order_goods } of data) {
    const id = order_goods!.order_goods_id
    const query = { order_id: String(Math.floor(id / 100)), order_goods_id: String(id) }
    expect(await newShopRefund.isDone!({} as RefundEntries, {} as never, query)).toEqual({ order_refund_no })
  }
})
