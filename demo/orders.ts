/*
 * Builds shop orders, fills the demo with a set of them and finds them again for the signed-in
 * member. A row of goods is made from its sku, then makeOrder puts rows, address and store
 * together and works out the sums. Sums are reckoned in fen and kept in the records as yuan texts.
 * The seed makes its orders through the same two functions, and lookups go through the member's
 * own list, so nobody reaches another member's order.
 */
import { findSku, ruleRecord } from './catalogue'
import { addressSeed, type Address } from './data/addresses'
import { stores, type Store } from './data/stores'
import { fail, member, moment, picture, worldState, type Call } from './kit'
import { fen, promotionsOf, sum, yuan } from './pricing'

/**
 * There is no 4. Records carry the status as text, while the functions here take the number.
 */
export type Status = 1 | 2 | 3 | 5 | -1

export const STATUS_NAMES: Record<Status, string> = { 1: '待付款', 2: '待发货', 3: '待收货', 5: '已完成', '-1': '已关闭' }
export const DELIVERY_NAMES: Record<string, string> = { express: '快递配送', store: '门店自提', local_delivery: '同城配送', virtual: '虚拟发货' }

/**
 * Amounts are texts with two decimals. price is for one piece and goods_money for the whole row,
 * which need not be price times num when part of it was sold at a special price.
 */
export interface OrderGoods {
  order_goods_id: number
  order_id: number
  goods_id: number
  sku_id: number
  goods_name: string
  sku_name: string
  goods_image_thumb_small: string
  goods_image_thumb_mid: string
  price: string
  goods_money: string
  num: number
  unit: string
  /** "1": no refund; "2": one is under way; "3": refunded. */
  status: string
  /**
   * 1 in the seed while an order is paid or on its way, 0 otherwise.
   */
  is_enable_refund: number
  order_refund_no: string
  /** The most that can be refunded. */
  refund_money: string
  is_gift: boolean
  goods_type: string
  is_verify: number
  delivery_status: string
  verify_count: number
  verify_expire_time: string
  manjian_info: { manjian_name: string, condition_type: string, rule: unknown }[]
  extend: { point?: number, is_newcomer?: number, newcomer_price?: string, is_impulse_buy?: number } | null
  impulse_buy_tips: string
  form_record_id: number
}

/**
 * A parcel sent without a tracking number has the sub type "none_express" and an empty
 * express_number. The third_ fields belong to a courier's delivery.
 */
export interface Parcel {
  id: number
  delivery_type: string
  sub_delivery_type: string
  express_number?: string
  third_delivery_name?: string
  third_delivery_info?: { transporter_name: string, transporter_phone: string, status_name: string }
}

/**
 * The status stands here twice, as status and inside status_name, so change it through setStatus.
 * store and invoice are null when they do not apply, and pay is null until the order is paid.
 */
export interface Order {
  order_id: number
  order_no: string
  order_type: string
  out_trade_no: string
  member_id: number
  create_time: string
  date: string
  status: string
  status_name: { name: string, status: string }
  close_type_name: string
  activity_type: string
  activity_type_name: string
  relate_id: number
  delivery_type: string
  delivery_type_name: string
  taker_name: string
  taker_mobile: string
  taker_full_address: string
  taker_address: string
  taker_latitude: string
  taker_longitude: string
  buyer_ask_delivery_time: string
  store: { store_id: number, store_logo: string, store_name: string, trade_time: string, full_address: string } | null
  member_remark: string
  pay: { type_name: string, pay_time: string, status: number, main_id: number, pay_member: string, pay_member_headimg: string } | null
  invoice_id: number
  invoice: { is_invoice_name: string } | null
  is_can_invoice: number
  is_evaluate: number
  show_local_delivery_info: boolean
  local_delivery_order_log: { operate_desc: string, main_type: string, main_name: string, create_time: string }[]
  order_delivery: Parcel[]
  order_goods: OrderGoods[]
  form_record_id: number
  goods_money: string
  delivery_money: string
  coupon_money: string
  manjian_discount_money: string
  order_money: string
  point: number
  /** The coupon that paid a part of it, to be given back when the order is closed. */
  held_coupon_id: number
}

/**
 * Whole hours only: 9 becomes "09:00".
 */
const clock = (hours: number) => `${String(hours).padStart(2, '0')}:00`
export const tradeTime = ({ open, close }: Store) => `${clock(open)}-${clock(close)}`

/**
 * Row ids leave room for 100 positions an order: order 3, position 1 gives 352, and order 4 starts
 * at 451. Fields in `more` replace the defaults, but goods_money does not follow a changed price
 * or num, so pass it as well.
 */
export const orderGoods = (orderId: number, position: number, skuId: number, num: number, more: Partial<OrderGoods> = {}): OrderGoods => {
  // The sku must exist; an unknown id throws here.
  const { goods, sku } = findSku(skuId)!
  return {
    order_goods_id: orderId * 100 + position + 51,
    order_id: orderId,
    goods_id: goods.id,
    sku_id: skuId,
    goods_name: goods.name,
    sku_name: sku.values.join(),
    goods_image_thumb_small: picture(goods.picture),
    goods_image_thumb_mid: picture(goods.picture),
    price: sku.price.toFixed(2),
    goods_money: yuan(fen(sku.price) * num),
    num,
    unit: goods.unit,
    status: '1',
    is_enable_refund: 0,
    order_refund_no: '',
    refund_money: '0.00',
    is_gift: false,
    goods_type: goods.kind,
    is_verify: goods.kind === 'virtual' ? 1 : 0,
    delivery_status: 'wait_delivery',
    verify_count: 0,
    verify_expire_time: '',
    manjian_info: [],
    extend: null,
    impulse_buy_tips: '',
    form_record_id: 0,
    ...more,
  }
}

/**
 * What makeOrder takes: the fields of an order, all optional but the ids, with status as a number
 * and with the full address and store from which the order's own fields are drawn.
 */
interface Draft extends Partial<Omit<Order, 'order_goods' | 'store' | 'status'>> {
  order_id: number
  member_id: number
  status: Status
  goods: OrderGoods[]
  address?: Address
  store?: Store
}

/**
 * A missing amount counts as zero.
 */
const money = (text: string | undefined) => fen(Number(text ?? 0))

/** A whole order from what is particular to it; the sums follow from its goods. */
export function makeOrder({ goods, address, store, status, ...draft }: Draft): Order {
  // A goods_money in the draft wins over the sum of the rows, unless it is zero. Gifts do not
  // count.
  const goodsMoney = money(draft.goods_money) || sum(goods.filter(row => !row.is_gift).map(row => money(row.goods_money)))
  const off = money(draft.coupon_money) + money(draft.manjian_discount_money)
  // Spreads the discounts over the rows by their share. With goods of 200.00 and 50.00 off, a row
  // of 80.00 can be refunded 60.00. Rounding down keeps the rows together from exceeding what the
  // goods cost after discounts; delivery is not included. It writes into the rows passed in, and
  // goods worth nothing get 0.00 instead of a division by zero.
  for (const row of goods) row.refund_money = yuan(goodsMoney ? Math.floor(money(row.goods_money) * (goodsMoney - off) / goodsMoney) : 0)
  const type = draft.delivery_type ?? 'express'
  // Read once, so that the order number, the date and create_time agree.
  const created = draft.create_time ?? moment()
  // The order of fields matters: defaults, then the draft, then the fields that must not be
  // overridden. A key set to undefined in the draft wipes out its default. The order number is
  // twelve digits of the time, down to the minute, and the id padded to four, so id 7 ends in
  // 0007.
  return {
    order_no: `${created.replace(/\D/g, '').slice(0, 12)}${String(draft.order_id).padStart(4, '0')}`,
    order_type: 'shop',
    out_trade_no: '',
    create_time: created,
    date: created.slice(0, 10),
    close_type_name: '',
    activity_type: '',
    activity_type_name: '',
    relate_id: 0,
    delivery_type: type,
    delivery_type_name: DELIVERY_NAMES[type] ?? '',
    taker_name: address?.name ?? '',
    taker_mobile: address?.mobile ?? '',
    taker_full_address: address?.full_address ?? '',
    taker_address: address?.address ?? '',
    taker_latitude: address?.lat ?? '',
    taker_longitude: address?.lng ?? '',
    buyer_ask_delivery_time: '',
    member_remark: '',
    pay: null,
    invoice_id: 0,
    invoice: null,
    is_can_invoice: 0,
    is_evaluate: 0,
    show_local_delivery_info: false,
    local_delivery_order_log: [],
    order_delivery: [],
    form_record_id: 0,
    delivery_money: '0.00',
    coupon_money: '0.00',
    manjian_discount_money: '0.00',
    order_money: yuan(goodsMoney + money(draft.delivery_money) - money(draft.coupon_money) - money(draft.manjian_discount_money)),
    point: 0,
    held_coupon_id: 0,
    ...draft,
    goods_money: yuan(goodsMoney),
    status: String(status),
    status_name: { name: STATUS_NAMES[status], status: String(status) },
    store: store ? { store_id: store.id, store_logo: picture('site/icon.svg'), store_name: store.name, trade_time: tradeTime(store), full_address: store.address } : null,
    order_goods: goods,
  }
}

/**
 * Changes the record in place and keeps both copies of the status in step.
 */
export function setStatus(order: Order, status: Status) {
  order.status = String(status)
  order.status_name = { name: STATUS_NAMES[status], status: String(status) }
}

/** The member has got everything. */
export function completeOrder(order: Order) {
  setStatus(order, 5)
  // An order that already has an invoice cannot ask for another.
  order.is_can_invoice = order.invoice_id ? 0 : 1
}

/** The promotion that a goods met at its first level, as its row in an order tells it. */
export const metPromotions = (skuId: number, met: { id: number, level: number }[]) =>
  promotionsOf(findSku(skuId)!.goods).flatMap((promotion) => {
    // Promotions of the goods that were not met yield an empty list, which flatMap drops. level is
    // a position in the promotion's levels, starting at 0.
    const found = met.find(({ id }) => id === promotion.id)
    return found
      ? [{ manjian_name: promotion.name, condition_type: promotion.by === 'money' ? 'over_n_yuan' : 'over_n_piece', rule: ruleRecord(promotion.levels[found.level]!) }]
      : []
  })

/**
 * The payer can be someone other than the buyer, hence main_id. days is an offset from now, like
 * that of moment.
 */
const paidBy = (type_name: string, days: number, main_id = 1, pay_member = '林小满', head = 'people/member-2.svg') =>
  ({ type_name, pay_time: moment(days), status: 2, main_id, pay_member, pay_member_headimg: picture(head) })

/**
 * Ids follow from the order of the calls below, so a new order belongs at the end: put in between,
 * it would shift the ids after it.
 */
function seed(): Order[] {
  // Taken by position, with the third address skipped, so the seed depends on the order of that
  // list.
  const [home, office, , zhou] = addressSeed as [Address, Address, Address, Address]
  const orders: Order[] = []
  const add = (member_id: number, status: Draft['status'], days: number, rows: [number, number, Partial<OrderGoods>?][], more: Partial<Draft> = {}) => {
    const order_id = orders.length + 1
    // True for 2, 3 and 5; unpaid and closed orders get neither a trade number nor a payment. A
    // payment falls 0.001 days, about a minute and a half, after the order.
    const paid = status > 1
    orders.push(makeOrder({
      order_id, member_id, status,
      create_time: moment(days),
      address: member_id === 1 ? home : zhou,
      out_trade_no: paid ? `P${moment(days).replace(/\D/g, '')}${order_id}` : '',
      pay: paid ? paidBy('微信支付', days + 0.001) : null,
      is_can_invoice: status === 5 ? 1 : 0,
      goods: rows.map(([skuId, num, row], position) => orderGoods(order_id, position, skuId, num, {
        is_enable_refund: status === 2 || status === 3 ? 1 : 0, delivery_status: status > 2 ? 'delivery_finish' : 'wait_delivery', ...row,
      })),
      ...more,
    }))
  }
  // In the orders written out one by one, parcel ids begin with the order's id: 41 and 42 belong
  // to order 4.
  const parcel = (id: number, express_number = ''): Parcel =>
    ({ id, delivery_type: 'express', sub_delivery_type: express_number ? 'express' : 'none_express', express_number })
  // Only names the promotion on the row. The money off has to be given to the order as
  // manjian_discount_money.
  const offered = (skuId: number) => ({ manjian_info: metPromotions(skuId, [{ id: 1, level: 0 }]) })

  add(1, 1, -0.02, [[102, 1]], { delivery_money: '8.00' })
  // Picked up at the store, so the address texts are blanked while the name and mobile of the
  // taker stay.
  add(1, 2, -0.4, [[1802, 1, offered(1802)], [1001, 2, offered(1001)], [401, 1, offered(401)]], {
    delivery_type: 'store', store: stores[0], manjian_discount_money: '30.00', buyer_ask_delivery_time: `${moment(1).slice(0, 10)} 14:00-15:00`,
    taker_full_address: '', taker_address: '',
  })
  // Sets is_can_invoice to 0 as well, which overrides the 1 that add gives to completed orders.
  const invoiced = (invoice_id: number, is_invoice_name: string) => ({ is_can_invoice: 0, invoice_id, invoice: { is_invoice_name } })
  const refund = (number: number, status = '2') => ({ status, order_refund_no: `20250108000${number}` })
  // Coupon and promotion together take 50.00 off the goods, and makeOrder lowers refund_money
  // accordingly.
  add(1, 2, -1, [[302, 3, { ...offered(302), ...refund(2) }]], { delivery_money: '8.00', coupon_money: '20.00', manjian_discount_money: '30.00', member_remark: '放在门口鞋柜上就好' })
  add(1, 3, -3, [[401, 1], [2301, 1]], { address: office, order_delivery: [parcel(41, 'XD2025091506207'), parcel(42, 'FY1480026620715')] })
  add(1, 3, -0.1, [[102, 1], [1301, 2]], {
    delivery_type: 'local_delivery', delivery_money: '6.00', store: stores[0], buyer_ask_delivery_time: `${moment().slice(0, 10)} 18:00-19:00`, show_local_delivery_info: true,
    order_delivery: [{ id: 51, delivery_type: 'local_delivery', sub_delivery_type: 'third', third_delivery_name: '小榆跑腿', third_delivery_info: { transporter_name: '陈师傅', transporter_phone: '13700001122', status_name: '配送中' } }],
    local_delivery_order_log: [
      { operate_desc: '骑手已取货，正在送往您的地址', main_type: 'rider', main_name: '陈师傅', create_time: moment(-0.02) },
      { operate_desc: '骑手已接单', main_type: 'rider', main_name: '陈师傅', create_time: moment(-0.05) },
      { operate_desc: '门店已备好商品', main_type: 'store', main_name: '', create_time: moment(-0.07) },
    ],
  })
  // Nothing is shipped: the explicit undefined replaces the address that add would fill in.
  add(1, 3, -5, [[2501, 2, { verify_count: 0, verify_expire_time: moment(85).slice(0, 10) }]], { delivery_type: 'virtual', taker_name: '', address: undefined, form_record_id: 302 })
  add(1, 5, -16, [[602, 1]], { order_delivery: [parcel(71, 'XD2025090206258')] })
  // Paid by another member than the buyer, so main_id differs from member_id.
  add(1, 5, -24, [[1101, 1], [1201, 1]], {
    is_evaluate: 1, ...invoiced(1, '已开票'), order_delivery: [parcel(81, 'HT7388201962')],
    pay: paidBy('微信支付', -24, 2, '周一航', 'people/member-1.svg'),
  })
  add(1, 5, -33, [[1801, 1, refund(1)], [1601, 1]], { order_delivery: [parcel(91)] })
  add(1, -1, -36, [[2101, 1]], { close_type_name: '超时未付款，自动关闭' })
  // Three ways to a row's sum. The newcomer price holds for one piece: 39.90 + 2 × 69.00 = 177.90.
  // Two pieces at the add-on price of 8.00 make 16.00. The gift is a row of its own, though its
  // sku is the same as that of the row before.
  add(1, 5, -48, [
    [501, 3, { price: '69.00', goods_money: '177.90', extend: { is_newcomer: 1, newcomer_price: '39.90' } }],
    [1001, 2, { goods_money: '16.00', extend: { is_impulse_buy: 1 }, impulse_buy_tips: '前2件加购价8.00元' }],
    [1001, 1, { is_gift: true, price: '0.00', goods_money: '0.00' }],
  ], { is_evaluate: 1, activity_type_name: '新人专享', ...invoiced(2, '待审核'), order_delivery: [parcel(111, 'XD2025080106211')] })
  // One piece for points, with an optional part in money. Without that part a paid order shows
  // payment by points; with it, as in 980 points and 12.50, the payment that add fills in stays.
  const exchange = (status: Draft['status'], days: number, relate_id: number, [skuId, point, price = 0]: [number, number, number?], more: Partial<Draft> = {}) =>
    add(1, status, days, [[skuId, 1, { price: yuan(fen(price)), goods_money: yuan(fen(price)), extend: { point } }]], {
      activity_type: 'exchange', activity_type_name: '积分兑换', relate_id, point, is_can_invoice: 0, ...status > 1 && !price && { pay: paidBy('积分支付', days) }, ...more,
    })
  exchange(5, -52, 1, [1701, 600], { order_delivery: [parcel(121, 'XD2025072906200')] })
  // Matched by position with the loop below: its first three orders have refunds, the fourth and
  // fifth have invoices, and the rest have neither.
  const refunds = [refund(3), refund(4), refund(5, '3')]
  const invoices: Record<number, object> = { 3: invoiced(2, '待审核'), 4: invoiced(3, '待开票') }
  for (const [index, skuId] of [301, 705, 802, 901, 1302, 1401, 1501, 1901, 2201, 2302, 2401].entries()) {
    // Orders lie 17 days apart, from 60 to 230 days ago, with one and two pieces in turn.
    // Spreading an undefined refund or invoice adds nothing.
    add(1, 5, -60 - index * 17, [[skuId, index % 2 + 1, refunds[index]]], { is_evaluate: 1, is_can_invoice: 0, ...invoices[index], order_delivery: [parcel(200 + index, `HT73882${19000 + index * 37}`)] })
  }
  add(2, 1, -0.01, [[1501, 1]], { delivery_money: '8.00' })
  // Here buyer and payer are the same member, with the balance as the way of paying.
  add(2, 5, -80, [[802, 2]], { pay: paidBy('余额支付', -80, 2, '周一航', 'people/member-1.svg'), order_delivery: [parcel(301, 'FY1480026621002')] })
  exchange(1, -0.03, 2, [1203, 360, 6])
  exchange(2, -0.6, 12, [2402, 980, 12.5])
  exchange(3, -2, 11, [802, 259], { order_delivery: [parcel(401, 'XD2025091706271')] })
  exchange(5, -19, 6, [1601, 160], { is_evaluate: 1, order_delivery: [parcel(411, 'HT7388202011')] })
  exchange(5, -29, 4, [2501, 880], { delivery_type: 'virtual', taker_name: '', address: undefined })
  exchange(-1, -31, 3, [2201, 299, 9.9], { close_type_name: '超时未付款，自动关闭' })
  return orders
}

export const allOrders = worldState(seed)
/**
 * Takes the highest id rather than the count, so gaps do no harm. The list must not be empty, or
 * the result is -Infinity.
 */
export const nextOrderId = (call: Call) => Math.max(...allOrders(call).map(({ order_id }) => order_id)) + 1

/**
 * Newest first. filter makes a new list, so sorting leaves the stored order alone, but the records
 * in it are the same objects, and changes to them last.
 */
export const ordersOf = (call: Call) => {
  const { member_id } = member(call)
  return allOrders(call).filter(order => order.member_id === member_id).sort((a, b) => b.create_time.localeCompare(a.create_time))
}

/**
 * The id may be text. Another member's order fails with the same message as one that does not
 * exist, and callers never get undefined.
 */
export const findOrder = (call: Call, id: unknown) => {
  const order = ordersOf(call).find(({ order_id }) => order_id === Number(id))
  if (!order) throw fail('订单不存在')
  return order
}
