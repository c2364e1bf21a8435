/*
 * Connects seckill refunds to the shared refund kit: `seckillRefunds` lists, shows and cancels
 * them, while two forms apply for a refund and change an application. A refund has no record of
 * its own here, so reading one means reading its order, and `order_id` identifies it throughout.
 * Both forms build on `readCase` for their contents and on `arrived` to learn from a fresh read of
 * the order whether a submission took effect.
 */
import { changesOf, type RefundCase, type RefundFeature, type RefundForm, type RefundGoods } from '@/kits/refund/refund'
import type { RequestOptions } from '@/utils/request'
import { formatMoney } from '@/utils/money'
import { seckillOrderApi, type SeckillOrder } from './orderApi'
import { goodsPage, hasRefund, SECKILL_ORDERS, SECKILL_REFUNDS } from './orders'

const UNDERWAY = 'i-ri-time-line'
const CLOSED = 'i-ri-close-circle-line'
const icons: Record<string, string> = {
  1: UNDERWAY, 2: UNDERWAY, 4: UNDERWAY, 6: UNDERWAY, 7: UNDERWAY, 8: 'i-ri-checkbox-circle-line', 3: CLOSED, 5: CLOSED, '-1': CLOSED,
}
/** By the refund's state. A refused one can be taken back on its own page only. */
const offers = { list: { 1: ['cancel'], 3: ['edit'] }, detail: { 1: ['cancel'], 3: ['cancel', 'edit'] } }

const refundedGoods = (order: SeckillOrder): RefundGoods => ({
  image: order.goods?.goods_cover_thumb_small, name: order.goods_name, sku: order.sku_name, price: order.goods_price ?? 0, num: order.num, page: goodsPage(order),
})

/** An order is its refund's record, too. */
const readOrder = async (id: string, options?: RequestOptions) => (await seckillOrderApi.getSeckillOrderDetail(id, options)).data

export const seckillRefunds: RefundFeature<SeckillOrder> = {
  pages: SECKILL_REFUNDS,
  key: 'order_id',
  list: seckillOrderApi.getSeckillRefundList,
  read: readOrder,
  log: async id => (await seckillOrderApi.getSeckillRefundLog(id)).data,
  cancel: id => seckillOrderApi.cancelSeckillRefund({ id }),
  // One order serves both places: the list shows the order number, the detail page the refund
  // number. With refund status 3 the list offers `edit` alone, the detail page also `cancel`; a
  // status without an entry offers nothing. The amount comes from `money` once the order's own
  // status is 8, before that from `refund_money`.
  show(order, place) {
    const status = Number(order.refund_status)
    return {
      id: String(order.id),
      no: place === 'list' ? order.order_no : order.refund_no ?? '',
      state: order.refund_status_name,
      icon: icons[status],
      kind: order.refund_type_name,
      money: (Number(order.status) === 8 ? order.money : order.refund_money) ?? 0,
      reason: order.refund_reason,
      remark: order.refund_remark || undefined,
      refusal: order.close_remark,
      time: order.create_time,
      goods: refundedGoods(order),
      offers: (offers[place] as Record<number, string[]>)[status] ?? [],
    }
  },
}

/**
 * Asks for the reasons on every call. What was paid is the upper limit, and an order without a
 * need for an address, or without that flag, counts as virtual.
 */
async function readCase(order: SeckillOrder): Promise<RefundCase> {
  const { data: reasons } = await seckillOrderApi.getSeckillRefundReason()
  return { goods: refundedGoods(order), most: order.pay_money, virtual: !Number(order.is_need_address), reasons }
}

/** Told by the order, whose answer names no refund. */
const arrived = (test: (order: SeckillOrder) => boolean): RefundForm['isDone'] => async ({ order_id }) => {
  const order = await readOrder(order_id!, { silentFailure: true })
  // A missing order counts as not arrived, so `test` never sees null.
  return order && test(order) ? { order_id } : false
}

export const newSeckillRefund: RefundForm = {
  name: ({ order_id }) => `seckillRefund:${order_id}`,
  id: 'order_id',
  orders: SECKILL_ORDERS,
  read: async ({ order_id }) => {
    const order = await readOrder(order_id!)
    // Without an order the empty value is passed on and no reasons are requested.
    return order && readCase(order)
  },
  send: (entries, _, { order_id }) => seckillOrderApi.applySeckillRefund({ id: order_id!, ...entries }),
  isDone: arrived(hasRefund),
}

export const changedSeckillRefund: RefundForm = {
  // The prefix differs from that of `newSeckillRefund`, so both forms can exist for one order
  // without sharing a name.
  name: ({ order_id }) => `seckillRefundEdit:${order_id}`,
  id: 'order_id',
  read: async ({ order_id }) => {
    const order = await readOrder(order_id!)
    if (!order) return null
    // These defaults step in for undefined only; a null from the server passes through, which is
    // why the voucher gets its own `??` below.
    const { refund_reason: reason = '', refund_money = '', refund_remark: remark = '', refund_voucher } = order
    return { ...await readCase(order), former: { refund_type: 1, reason, apply_money: formatMoney(refund_money), remark, voucher: refund_voucher ?? [] } }
  },
  // Unlike a first application, which sends its entries whole, this one passes them through
  // `changesOf` together with what the form was given.
  send: (entries, given, { order_id }) => seckillOrderApi.editSeckillRefund({ id: order_id!, ...changesOf(entries, given) }),
  // Only a refused application can be changed, and is no refused one from then on.
  isDone: arrived(({ refund_status }) => Number(refund_status) !== 3),
}
