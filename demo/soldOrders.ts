/*
 * Runs the orders of an activity from its description, a SoldKind: pricing, placing, paying,
 * using, closing and refunding. No list is kept here; orders live in what `kind.all` returns and
 * are changed in place. Calling `soldOrders` enters the activity with payments and with the claims
 * of codes at once, while its routes exist after `requests` has been given the API. Calculating
 * and creating go through the same `draft`, so they judge a wish alike. A refund moves two
 * statuses, its own and that of its order.
 */
import { idOfRow } from './activityGoods'
import { claimsOf, codesOf, tradeOf, type ActivityOrder } from './activityOrders'
import { findSku, stockOf, takeStock } from './catalogue'
import { addressSeed, type Address } from './data/addresses'
import { addressesOf } from './features/address'
import { claimKinds } from './features/verify'
import { formOf, keepRecord, type FormSent } from './forms'
import { body, fail, member, moment, ok, picture, query, rows, type Api, type Call } from './kit'
import { tradeKinds } from './payments'
import { yuan } from './pricing'
import { readApplication, refundReasons, step, type Application, type RefundStep } from './refunds'

/**
 * The keys make the type OrderStatus, and the whole table is the answer of `init`, so a new state
 * reaches both.
 */
export const orderStates = { wait_pay: '待付款', payment: '已付款', wait_use: '待使用', refund_ing: '退款中', finish: '已完成', close: '已关闭' }
export type OrderStatus = keyof typeof orderStates
export const refundStates = { refund_wait: '待商家处理', refund_refuse: '商家拒绝退款', refund_finish: '退款完成', refund_close: '已取消' }

interface Refund extends Application {
  /**
   * Requests find a refund by this, searching the member's own orders.
   */
  no: string
  status: keyof typeof refundStates
  refusal: string
  create_time: string
  /**
   * The latest first, the other way round from the list of refunds on an order.
   */
  log: RefundStep[]
}

/** An order from group buying or a bargain. */
export interface SoldOrder extends ActivityOrder {
  /**
   * 'refund_ing' takes the place of the earlier state, which isn't kept; closing the refund works
   * it out again.
   */
  status: OrderStatus
  /** The shop has given the money back. */
  paidBack: boolean
  /** The latest last. */
  refunds: Refund[]
}

/**
 * Four fields are needed, and `finishOrder` has defaults for others. Price is not among those
 * defaults, so it must come from the activity.
 */
export type OrderDraft = Pick<SoldOrder, 'id' | 'member_id' | 'status' | 'sku'> & Partial<SoldOrder>

/** A whole order from what is particular to it. */
export const finishOrder = <Draft extends OrderDraft>(draft: Draft) => ({
  create_time: moment(), num: 1, delivery_type: findSku(draft.sku)!.goods.kind === 'virtual' ? 'verify' as const : 'default' as const, member_remark: '', form_record_id: 0,
  pay: null, out_trade_no: '', paidBack: false, used: [], refunds: [], ...draft,
})

/**
 * Taken by position, the third left out, so the order of the addresses matters.
 */
const [home, office, , zhou] = addressSeed as [Address, Address, Address, Address]
export { office }

/** An order of before, with its address and its payment. */
export const formerOrder = (id: number, status: OrderStatus, days: number, sku: number, member_id = 1): OrderDraft => ({
  id, member_id, status, sku, create_time: moment(days),
  ...findSku(sku)!.goods.kind === 'real' && { address: member_id === 2 ? zhou : home },
  ...status !== 'wait_pay' && status !== 'close' && { pay: { type_name: '微信支付', pay_time: moment(days + 0.001) }, out_trade_no: `P${moment(days).replace(/\D/g, '')}${id}` },
})

/** A refund that the shop has refused. */
export const refusedRefund = (no: string): Refund => ({
  no, status: 'refund_refuse', create_time: moment(-3), reason: '质量问题', apply_money: '10.00', remark: '包装压坏了', voucher: [], refusal: '请补充照片说明问题',
  log: [step('商家拒绝退款', -2, true), step('买家申请仅退款', -3)],
})

/**
 * In fen, and without a delivery fee: 3 pieces at 1500 make 4500.
 */
export const moneyOf = ({ price, num }: SoldOrder) => price * num
/** What it is once it is paid. */
const paidState = ({ delivery_type }: SoldOrder) => (delivery_type === 'verify' ? 'wait_use' : 'payment')

/** What the member sent to have it priced or placed. */
export interface Asked {
  /**
   * Both may come as text; `draft` turns them into numbers and refuses what isn't one.
   */
  sku_data?: { id?: number | string, num?: number | string }
  is_single_buy?: number | string
  address_id?: number | string
  member_remark?: string
  form_data?: { order?: FormSent }
}

/** What makes the orders of one activity differ from another's. */
interface SoldKind<Order extends SoldOrder, Wish extends Asked> {
  /**
   * Part of the API paths and the page paths, the type of the trade, and the key under which
   * payments find the activity.
   */
  key: 'pintuan' | 'friend_help'
  /** Stands before its numbers. */
  letters: string
  /** "拼团" */
  name: string
  /** The type of its codes, the number before them, and when a store takes them. */
  codes: { type: string, prefix: number, isReady?: (call: Call, order: Order) => boolean }
  /**
   * Must return the stored list itself, as `create` pushes into it. It must not be empty, because
   * a new id is one above the highest there.
   */
  all: (call: Call) => Order[]
  /** The order that is asked for, and why it can't be had; nothing when the activity has no such goods. */
  make: (call: Call, asked: Wish, draft: OrderDraft & { num: number }) => { order: Order, faults: (string | false | 0)[] } | undefined
  /**
   * Called when the order is stored and its pieces are taken.
   */
  placed?: (call: Call, order: Order) => void
  /**
   * Called when status and payment are set already.
   */
  paid?: (call: Call, order: Order) => void
  /** It is closed, and its pieces are there for others. */
  dropped?: (call: Call, order: Order) => void
  /** What its records tell besides; `row` and `whole` only in lists and by itself. */
  record: (call: Call, order: Order) => object
  /**
   * Spread last, so it can replace fields of the row.
   */
  row?: (call: Call, order: Order) => object
  whole?: (call: Call, order: Order) => object
}

/** Records and requests of the orders of an activity. */
export function soldOrders<Order extends SoldOrder, Wish extends Asked>(kind: SoldKind<Order, Wish>) {
  const { key, letters } = kind
  const pages = `/addon/${key}/pages`
  // Looks through the orders of all members, for payments; requests from members go through
  // `findOwn` or `ownOrders`.
  const find = (call: Call, id: number) => kind.all(call).find(order => order.id === id)

  const ownOrders = (call: Call) => {
    const { member_id } = member(call)
    // `filter` copies, so the sorting doesn't touch the stored list. Times compare as text, the
    // newest first.
    return kind.all(call).filter(order => order.member_id === member_id).sort((a, b) => b.create_time.localeCompare(a.create_time))
  }
  // Worked out anew each time and not stored, so id and creation time must stay fixed or old links
  // lose their order. The time counts to the minute; the id keeps two orders of the same minute
  // apart.
  const orderNo = ({ id, create_time }: Order) => `${letters}${create_time.replace(/\D/g, '').slice(0, 12)}${String(id).padStart(4, '0')}`
  function findOwn(call: Call, id: unknown) {
    // Takes the order number as well as the bare id. An order number starts with letters, so as a
    // number it is NaN and matches no id by accident.
    const order = ownOrders(call).find(order => orderNo(order) === id || order.id === Number(id))
    if (!order) throw fail('订单不存在')
    return order
  }

  /** What lists and pages have in common. */
  function commonRecord(call: Call, order: Order) {
    const { goods, sku } = findSku(order.sku)!
    const cover = picture(goods.picture)
    const money = yuan(moneyOf(order))
    // What the activity adds comes last and wins over the common fields. An order without payment
    // tells '0.00' as paid, but its full sum as order_money.
    return {
      order_no: orderNo(order), order_type: key, create_time: order.create_time, source: key, source_name: kind.name, num: order.num, pay_money: order.pay ? money : '0.00', order_money: money,
      delivery_type: order.delivery_type, ...useOf(order),
      sku_snapshot: {
        sku_name: sku.values.join(), sku_price: yuan(order.price),
        goods: { title: goods.name, sub_title: goods.subTitle, cover, cover_thumb_small: cover, cover_thumb_mid: cover, cover_thumb_big: cover },
      },
      ...kind.record(call, order),
    }
  }

  // goods_money is the price of one piece here, whereas `infoRecord` gives the sum for all pieces
  // under the same name.
  const rowRecord = (call: Call, order: Order) => ({
    ...commonRecord(call, order), order_id: order.id, order_status: order.status, order_status_name: orderStates[order.status], goods_money: yuan(order.price), ...kind.row?.(call, order),
  })

  function infoRecord(call: Call, order: Order) {
    const { address, pay, status, refunds } = order
    // A refund that waits or was refused is still open, and the page leads to it. One that is
    // finished or withdrawn doesn't count, and the page leads to a new application.
    const refund = refunds.find(({ status }) => status === 'refund_wait' || status === 'refund_refuse')
    return {
      ...commonRecord(call, order), id: order.id, status, status_name: orderStates[status], close_type: order.paidBack ? 'refund_close' : '', goods_money: yuan(moneyOf(order)), point: 0,
      third_cost_list: [], is_need_address: address ? 1 : 0, taker_name: address?.name ?? '', taker_mobile: address?.mobile ?? '', taker_full_address: address?.full_address ?? '',
      taker_address: address?.address ?? '', form_record_id: order.form_record_id, out_trade_no: order.out_trade_no, member_remark: order.member_remark, pay_time: pay?.pay_time ?? '', pay: pay ? { type_name: pay.type_name, main_id: order.member_id, status: 2 } : [],
      is_enable_refund: 1, refund_page: refund ? `${pages}/refund/detail?order_refund_no=${refund.no}` : `${pages}/refund/apply?order_no=${orderNo(order)}`, detail_page: '',
    }
  }

  // The log is taken out under another name so that it doesn't slip into the record with the rest;
  // it has a request of its own.
  const refundRecord = (call: Call, order: Order, { no, status, refusal, log: _log, ...refund }: Refund) => ({
    ...refund, order_refund_no: no, status, status_name: refundStates[status], refund_type: 1, refund_type_name: '仅退款', shop_reason: refusal,
    sku_name: findSku(order.sku)!.sku.values.join(), order_info: infoRecord(call, order),
  })

  /** A refund by its number, with its order. */
  function findRefund(call: Call) {
    const no = call.req.param('no')
    // Going through the member's own orders keeps the refunds of others out of reach: their
    // numbers end in the same failure as unknown ones.
    for (const order of ownOrders(call)) {
      const refund = order.refunds.find(refund => refund.no === no)
      if (refund) return { order, refund }
    }
    throw fail('退款不存在')
  }

  /** The order as it was asked for, and why it can't be had. */
  function draft(call: Call, asked: Wish) {
    // Asked for first, since the order is made in this member's name.
    const { member_id } = member(call)
    const found = findSku(idOfRow(asked.sku_data?.id))
    // A missing number becomes NaN, which the check for a whole number below refuses along with 0
    // and 1.5.
    const num = Number(asked.sku_data?.num)
    if (!found) throw fail('商品已下架')
    if (!Number.isInteger(num) || num < 1) throw fail('购买数量不正确')
    const { goods, sku } = found
    // Goods that aren't sent get no address, even when one was asked for.
    const addresses = goods.kind === 'real' ? addressesOf(call) : []
    // The id is one above the highest so far. The address is the one asked for, else the default
    // one, else nothing, which `create` refuses for real goods. Nothing is stored yet, so pricing
    // may do this as often as it likes.
    const made = kind.make(call, asked, {
      id: Math.max(...kind.all(call).map(({ id }) => id)) + 1, member_id, status: 'wait_pay', sku: sku.id, num,
      address: addresses.find(({ id }) => id === Number(asked.address_id)) ?? addresses.find(({ is_default }) => is_default), member_remark: asked.member_remark ?? '',
    })
    // The activity doesn't have these goods, though the catalogue does.
    if (!made) throw fail('商品已下架')
    // Conditions that don't apply leave false or 0 behind, which the filter drops. The stock comes
    // last, so a reason from the activity is the one that `create` reports.
    return { order: made.order, goods, sku, faults: [...made.faults, num > stockOf(call, sku) && '商品库存不足'].filter(Boolean) as string[] }
  }

  /** Closes it, and gives the pieces to the others. */
  function drop(call: Call, order: Order) {
    order.status = 'close'
    // A negative number puts back: an order of 2 takes -2.
    takeStock(call, findSku(order.sku)!.sku, -order.num)
    kind.dropped?.(call, order)
  }

  // Entered when `soldOrders` runs, not with the routes, so an activity must be set up before its
  // trades can be paid.
  tradeKinds[key] = {
    find: (call, id) => {
      const order = find(call, id)
      // 1 waits for payment, -1 is closed, and 2 stands for the rest, refunds and finished orders
      // included. An unknown id gives undefined instead of failing.
      const status = order && (order.status === 'wait_pay' ? 1 : order.status === 'close' ? -1 : 2)
      return order && { ...tradeOf(order, moneyOf(order)), status: status!, page: `${pages.slice(1)}/order/detail?order_no=${orderNo(order)}` }
    },
    paid: (call, id, { type_name, out_trade_no = '' }) => {
      const order = find(call, id)!
      // Goods that a store verifies go on to 'wait_use', others to 'payment'. The activity hears
      // of it afterwards and so sees the order as paid.
      Object.assign(order, { status: paidState(order), pay: { type_name, pay_time: moment() }, out_trade_no })
      kind.paid?.(call, order)
    },
  }

  // An activity that names no condition has its codes ready at once.
  const { type, prefix, isReady = () => true } = kind.codes
  // Read from the orders at each call, so a code drops out as soon as its order leaves 'wait_use',
  // for instance while a refund is asked for. The function passed along finishes the order; when
  // to call it is up to `claimsOf`.
  claimKinds[type] = call => kind.all(call)
    .filter(order => order.status === 'wait_use' && isReady(call, order))
    .flatMap(order => claimsOf(call, order, codesOf(order, prefix), () => { order.status = 'finish' }))

  function requests(api: Api) {
    const path = `${key}/order`

    // Gives the reasons against the order as data, next to the price, so the page can show both.
    // `create` fails on the first of them instead. Nothing is stored or taken from stock.
    api.post(`${path}/calculate`, async (call) => {
      const { order, goods, sku, faults } = draft(call, await body<Wish>(call))
      const money = yuan(moneyOf(order))
      return ok({
        error: faults, order_key: `${letters}-${Date.now()}`, order_money: money, goods_money: money, third_cost_list: [], num: order.num, sku_id: sku.id, address_info: order.address ?? [],
        sku_snapshot: {
          sku_name: sku.values.join(), sku_image: picture(goods.picture), goods_money: yuan(order.price),
          goods: { title: goods.name, cover: picture(goods.picture), is_need_address: goods.kind === 'real' ? 1 : 0, form_id: formOf(goods) },
        },
      })
    })

    api.post(`${path}/create`, async (call) => {
      const asked = await body<Wish>(call)
      const { order, goods, sku, faults } = draft(call, asked)
      // The checks stand before the first change, so a refused order leaves no record, no stock
      // taken and no entry in the list.
      if (faults[0]) return fail(faults[0])
      if (goods.kind === 'real' && !order.address) return fail('请选择收货地址')
      // form_id comes after what the member sent, so the form of the goods wins over one named in
      // the request.
      if (formOf(goods)) order.form_record_id = keepRecord(call, order.member_id, { ...asked.form_data?.order, form_id: formOf(goods) })
      // Stored first, then the stock is taken, then the activity is told; its `placed` can rely on
      // both.
      kind.all(call).push(order)
      takeStock(call, sku, order.num)
      kind.placed?.(call, order)
      return ok({ order_id: order.id, order_no: orderNo(order), trade_type: key })
    })

    api.get(`${path}/init`, () => ok(orderStates))

    api.get(`${path}/list`, (call) => {
      // What remains besides the two filters goes to `rows` for the paging.
      const { status = 'all', goods_name = '', ...page } = query(call)
      // An empty name is part of every name, so without a search nothing is filtered by it.
      const found = ownOrders(call).filter(order => (status === 'all' || order.status === status) && findSku(order.sku)!.goods.name.includes(goods_name))
      return ok(rows(found.map(order => rowRecord(call, order)), page))
    })

    api.get(`${path}/detail/:no`, (call) => {
      const order = ownOrders(call).find(order => orderNo(order) === call.req.param('no'))
      // An unknown number is answered with an empty list and not with a failure, unlike the
      // requests that use `findOwn`.
      return ok(order ? { order_info: infoRecord(call, order), ...kind.whole?.(call, order) } : [])
    })

    api.put(`${path}/close/:no`, (call) => {
      const order = findOwn(call, call.req.param('no'))
      // Keeps paid orders from being closed here, and also stops a second closing from putting the
      // pieces back again.
      if (order.status !== 'wait_pay') return fail('订单状态已变化，请刷新后重试')
      drop(call, order)
      return ok(null, '订单已关闭')
    })

    api.get(`${path}/verify_record`, call => ok(findOwn(call, query(call).order_id).used))

    api.get(`${path}/refund/init`, () => ok({ reason: refundReasons }))
    api.get(`${path}/refund/list`, (call) => {
      const refunds = ownOrders(call).flatMap(order => order.refunds.map(refund => refundRecord(call, order, refund)))
      // `flatMap` has made a new list, so sorting it leaves the orders' own refunds in place.
      // Sorted before paging, or the newest might land on a later page.
      return ok(rows(refunds.sort((a, b) => b.create_time.localeCompare(a.create_time)), query(call)))
    })
    api.get(`${path}/refund/detail/:no`, (call) => {
      const { order, refund } = findRefund(call)
      return ok(refundRecord(call, order, refund))
    })
    api.get(`${path}/refund/log/:no`, call => ok(findRefund(call).refund.log))
    // Offers the whole sum of the order, the same limit that `apply` holds the amount to.
    api.get(`${path}/refund/calculate/:id`, call => ok({ refund_money: yuan(moneyOf(findOwn(call, call.req.param('id')))) }))

    api.post(`${path}/refund/apply`, async (call) => {
      const { order_no, ...asked } = await body<Partial<Application> & { order_no?: unknown }>(call)
      const order = findOwn(call, order_no)
      // 'refund_ing' isn't among them, so an order has one open refund at a time.
      if (!['payment', 'wait_use', 'finish'].includes(order.status)) return fail('该订单不能申请退款')
      // Throws when the reason is missing or the amount is beyond the order's sum, before anything
      // has changed.
      const application = readApplication(moneyOf(order), asked)
      // The time, the order's id and the count of its earlier refunds: for order 12 the second one
      // ends in '121'.
      const no = `${letters}${moment().replace(/\D/g, '')}${order.id}${order.refunds.length}`
      order.refunds.push({ ...application, no, status: 'refund_wait', refusal: '', create_time: moment(), log: [step('买家申请仅退款')] })
      // Takes the order out of 'wait_use', and with it its codes out of the claims.
      order.status = 'refund_ing'
      return ok({ order_refund_no: no })
    })

    api.put(`${path}/refund/apply/:no`, async (call) => {
      const { order, refund } = findRefund(call)
      // Just a refused application can be changed; one that still waits has to be closed first.
      if (refund.status !== 'refund_refuse') return fail('退款状态已变化，请刷新后重试')
      // The old application fills in what wasn't sent again. `readApplication` returns its four
      // fields and no others, so a status or number in the request falls away. The status goes
      // back to waiting and the refusal is emptied.
      Object.assign(refund, readApplication(moneyOf(order), { ...refund, ...await body<Partial<Application>>(call) }), { status: 'refund_wait', refusal: '' })
      refund.log.unshift(step('买家修改了申请'))
      return ok({ order_refund_no: refund.no })
    })

    api.post(`${path}/refund/close/:no`, (call) => {
      const { order, refund } = findRefund(call)
      // The shop's word is still out, or was no; a finished or withdrawn refund can't be closed.
      if (!['refund_wait', 'refund_refuse'].includes(refund.status)) return fail('退款状态已变化，请刷新后重试')
      refund.status = 'refund_close'
      refund.log.unshift(step('买家取消了申请'))
      // The state before the refund wasn't kept, so it is worked out from use: with 2 of 2 pieces
      // used the order is finished, with 1 of 2 it returns to its paid state and can be used on.
      order.status = order.used.length === order.num ? 'finish' : paidState(order)
      return ok(null, '已取消退款')
    })
  }

  return { requests, ownOrders, findOwn, orderNo, infoRecord, drop }
}

/** How what was bought is used, and until when. */
function useOf({ create_time, num, used, delivery_type, pay }: SoldOrder) {
  // Goods to be verified in a store last 90 days from the order, read as UTC+8 and counted in
  // seconds. 0 means that there is no such date.
  const until = delivery_type === 'verify' ? Date.parse(`${create_time.replace(' ', 'T')}+08:00`) / 1000 + 90 * 86400 : 0
  // Empty lists stand where a way of delivery has nothing to tell. The codes of an exchange need a
  // payment, so an unpaid order doesn't give them away.
  return {
    delivery_type_config: {
      verify_num: num, verified_count: used.length,
      custome_link: delivery_type === 'link' ? { name: '养护视频课', url: '/addon/cms/pages/list' } : [],
      custome_pages: delivery_type === 'page' ? { url: '/addon/pet_ai/pages/home/index' } : [],
    },
    verify_expire_timestamp: until, verify_expire_time: until ? new Date(until * 1000).toISOString().slice(0, 10) : 0,
    code_list: delivery_type === 'exchange' && pay ? [{ code: 'LYS-7Q2M-88TX', expire_time: moment(60).slice(0, 10) }, { code: 'LYS-K40P-1358', expire_time: 0 }] : [],
  }
}
