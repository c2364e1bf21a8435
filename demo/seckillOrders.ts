/*
 * Keeps the orders of the timed sale for each world, starting from a fixed set that covers their
 * states, ways of delivery and refunds. `makeOrder` completes a short draft, the finders narrow
 * the list to the member who asks, and `orderRecord` turns an order into the answer for lists and
 * pages. Money is in fen inside an order and becomes yuan text in the record. An order and its
 * refund have separate statuses, and `moveRefund` changes just the refund's.
 */
import type { ActivityOrder } from './activityOrders'
import { findSku } from './catalogue'
import { addressSeed, type Address } from './data/addresses'
import { sales, type Sale } from './data/seckill'
import { fail, member, moment, picture, worldState, type Call } from './kit'
import { yuan } from './pricing'
import { step, type Application, type RefundStep } from './refunds'
import { findSlot, salePrice } from './seckill'

/**
 * The key '-1' is quoted because a negative number can't be a bare key; looking it up with the
 * number -1 works all the same.
 */
const STATES: Record<number, string> = { 0: '待付款', 1: '已付款', 2: '已完成', 8: '已退款', '-1': '已关闭' }
export const orderStates = STATES
const REFUND_STATES: Record<number, string> = { 0: '', 1: '待商家处理', 3: '商家拒绝退款', 8: '退款完成', '-1': '已取消' }

export interface SeckillOrder extends ActivityOrder {
  /**
   * A key of STATES. Above 0 means that money was paid, which holds for a refunded order (8) as
   * well.
   */
  status: number
  sale: Sale
  /** Bought at the price of the sale, in this slot. */
  slot: number
  /**
   * In fen, added once per order and not per piece.
   */
  delivery: number
  /** Where it was placed, when that wasn't the sale. */
  origin: boolean
  /**
   * Present even when nobody has asked for a refund, so readers look at its status and not for
   * null.
   */
  refund: Refund
}

interface Refund extends Application {
  /** 0: nobody has asked for one. */
  status: number
  no: string
  refusal: string
  /**
   * The latest step first.
   */
  log: RefundStep[]
}

/**
 * What can't be guessed must be given. The refund may be given in part, and its missing fields are
 * filled in too.
 */
type Draft = Pick<SeckillOrder, 'id' | 'member_id' | 'status' | 'sale' | 'sku'> & Partial<Omit<SeckillOrder, 'refund'>> & { refund?: Partial<Refund> }

/** A whole order from what is particular to it. */
export function makeOrder({ refund, ...draft }: Draft): SeckillOrder {
  // An unknown sku breaks here, since there is nothing to take apart.
  const { goods, sku } = findSku(draft.sku)!
  const created = draft.create_time ?? moment()
  // The defaults stand before `...draft`, so what the draft gives wins. The refund was taken out
  // of the draft and is merged by itself; otherwise a partial one would replace the whole default.
  // Both lists and the refund are new for each order, so orders don't share them.
  return {
    create_time: created, num: 1, price: salePrice(draft.sale, sku), slot: 2, delivery: 0, delivery_type: goods.kind === 'virtual' ? 'verify' : 'default',
    member_remark: '', form_record_id: 0, pay: null, out_trade_no: '', origin: false, used: [], ...draft,
    refund: { status: 0, no: '', reason: '', apply_money: '0.00', remark: '', voucher: [], refusal: '', log: [], ...refund },
  }
}

export const moneyOf = ({ price, num, delivery }: SeckillOrder) => price * num + delivery

/**
 * The ids count up from the length of the list, so a new entry in the middle shifts the ids of
 * those after it.
 */
const orders = worldState((): SeckillOrder[] => {
  // Taken by position, the third left out: reordering the addresses would change where these
  // orders go.
  const [home, office, , zhou] = addressSeed as [Address, Address, Address, Address]
  const list: SeckillOrder[] = []
  // The goods are read from the sku: 1801 belongs to goods 18, which must have a sale. Just real
  // goods get an address. Orders with a status above 0 get a payment, dated 0.001 days or about 86
  // seconds after the order. `more` comes last and can override all of this.
  const add = (status: number, days: number, sku: number, more: Partial<Draft> = {}) => list.push(makeOrder({
    id: 4001 + list.length, member_id: 1, status, create_time: moment(days), sku, sale: sales.find(({ goods }) => goods === Math.floor(sku / 100))!,
    ...findSku(sku)!.goods.kind === 'real' ? { address: home } : {},
    ...status > 0 ? { pay: { type_name: '微信支付', pay_time: moment(days + 0.001) }, out_trade_no: `P${moment(days).replace(/\D/g, '')}${4001 + list.length}` } : {},
    ...more,
  }))
  // Placed about seven minutes ago, 0.005 days, and not yet paid.
  add(0, -0.005, 1801)
  add(1, -0.1, 1001, { num: 2, address: office, member_remark: '放前台就好' })
  // One of three pieces is used, so its record tells 1 of 3 verified.
  add(1, -0.5, 2501, {
    num: 3, used: [{ code: '9940034021', create_time: moment(-0.3), store_name: '蓝榆舍 未来科技城店', verifier_name: '周一航' }],
  })
  // While the shop decides, the order keeps status 1; just the refund says that something is going
  // on.
  add(1, -1, 1301, { num: 2, refund: { status: 1, no: 'SK20250108001', reason: '拍错了/不想要了', apply_money: '10.00', log: [step('买家申请仅退款', -0.3)] } })
  // The log is written with the latest step first, as `moveRefund` would leave it.
  add(1, -4, 1901, {
    refund: {
      status: 3, no: 'SK20250108002', reason: '质量问题', apply_money: '20.00', remark: '边角有些脱线', refusal: '请补充照片说明问题',
      log: [step('商家拒绝退款', -2, true), step('买家申请仅退款', -3)],
    },
  })
  add(2, -6, 2501, { delivery_type: 'exchange', num: 2 })
  add(1, -8, 2501, { delivery_type: 'link' })
  add(1, -9, 2501, { delivery_type: 'page' })
  // Order and refund both stand at 8, and that makes the record give the refunded money.
  add(8, -12, 1201, { refund: { status: 8, no: 'SK20250108003', reason: '少件/漏发', apply_money: '15.00', log: [step('退款已原路退回', -10, true), step('商家同意退款', -10.5, true), step('买家申请仅退款', -11)] } })
  // Closed without payment, as -1 isn't above 0.
  add(-1, -14, 2001)
  add(2, -20, 501, { num: 2 })
  add(1, -21, 1401, { origin: true })
  // Belongs to the second member, so the first doesn't find it among their own.
  add(0, -0.004, 1001, { member_id: 2, address: zhou })
  add(2, -30, 2101)
  return list
})

export const allSeckillOrders = orders

export const seckillOrdersOf = (call: Call) => {
  const { member_id } = member(call)
  // `filter` gives a new list, so sorting leaves the stored order alone. The times compare as text
  // because they run from year to second with fixed widths.
  return orders(call).filter(order => order.member_id === member_id).sort((a, b) => b.create_time.localeCompare(a.create_time))
}

export function findSeckillOrder(call: Call, id: unknown) {
  // Searched among the member's own orders, so the id of somebody else's gives the same answer as
  // one that doesn't exist.
  const order = seckillOrdersOf(call).find(order => order.id === Number(id))
  if (!order) throw fail('订单不存在')
  return order
}

/** As lists and pages get it. */
export function orderRecord(call: Call, order: SeckillOrder) {
  const { id, sale, status, refund, address, num, origin, delivery_type } = order
  const { goods, sku } = findSku(order.sku)!
  const money = yuan(moneyOf(order))
  const paid = status > 0
  // The creation time is read as UTC+8, and 90 days are added in seconds. 0 stands for no expiry,
  // with the other ways of delivery.
  const until = delivery_type === 'verify' ? Date.parse(`${order.create_time.replace(' ', 'T')}+08:00`) / 1000 + 90 * 86400 : 0
  // The number is built from the creation time to the minute and the id, so neither may change
  // later: 2025-01-08 10:30:05 with id 4002 gives MS2025010810304002. Where an object has nothing
  // to tell, several fields carry an empty list instead. The codes of an exchange appear once it
  // is paid.
  return {
    id, member_id: order.member_id, order_no: `MS${order.create_time.replace(/\D/g, '').slice(0, 12)}${String(id).padStart(4, '0')}`, order_type: 'seckill',
    status, status_name: STATES[status], create_time: order.create_time, source: origin ? 'shop' : 'seckill',
    source_order_id: origin ? 7 : 0, third_name: origin ? '商城' : '',
    third_desc: origin ? { name: '查看商城订单', url: '/addon/shop/pages/order/detail?order_id=7' } : [],
    third_order_refund_page: origin ? '/addon/shop/pages/refund/list' : '',
    seckill_id: sale.id, time_id: order.slot, sku_id: sku.id, time: order.slot ? { name: findSlot(call, order.slot)?.name } : null,
    goods: { goods_cover_thumb_small: picture(goods.picture), goods_cover_thumb_mid: picture(goods.picture) },
    goods_name: goods.name, sku_name: sku.values.join(), sku: { price: yuan(order.price) }, goods_price: yuan(order.price), num,
    goods_money: yuan(order.price * num), point: 0, pay_money: paid ? money : '0.00', order_money: money,
    delivery_type,
    delivery_type_config: delivery_type === 'default' ? [] : {
      verify_num: num, verified_count: order.used.length, verify_expire_time: until, verify_expire_time_format: until ? new Date(until * 1000).toISOString().slice(0, 10) : 0,
      code_list: delivery_type === 'exchange' && paid
        ? [{ code: 'LYS-7Q2M-88TX', code_expire_time: moment(60).slice(0, 10) }, { code: 'LYS-K40P-1358', code_expire_time: 0 }] : [],
      code_express_time: 0,
      link: delivery_type === 'link' ? { name: '养护视频课', url: '/addon/cms/pages/list' } : [],
      page: delivery_type === 'page' ? { url: '/addon/pet_ai/pages/home/index' } : [],
    },
    is_need_address: goods.kind === 'real' ? 1 : 0,
    taker_name: address?.name ?? '', taker_mobile: address?.mobile ?? '', taker_full_address: address?.full_address ?? '', taker_address: address?.address ?? '',
    form_record_id: order.form_record_id, out_trade_no: order.out_trade_no, member_remark: order.member_remark, pay: order.pay,
    is_enable_refund: 0, refund_status: refund.status, refund_status_name: REFUND_STATES[refund.status], refund_no: refund.no, refund_type_name: '仅退款',
    refund_reason: refund.reason, refund_remark: refund.remark, refund_voucher: refund.voucher, close_remark: refund.refusal,
    refund_money: refund.apply_money, money: refund.status === 8 ? refund.apply_money : '0.00',
  }
}

/** Moves the talks about a refund on. */
export function moveRefund({ refund }: SeckillOrder, from: number[], to: number, text: string) {
  // The caller names the states from which the step is allowed. Checked before anything is
  // changed, so a refused step leaves status and log as they were.
  if (!from.includes(refund.status)) throw fail('退款状态已变化，请刷新后重试')
  refund.status = to
  // Put in front to keep the latest first. The step is dated now and counts as the buyer's, by the
  // defaults of `step`.
  refund.log.unshift(step(text))
}
