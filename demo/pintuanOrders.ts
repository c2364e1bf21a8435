import { book } from './accounts'
import type { ActivityOrder } from './activityOrders'
import { findSku, takeStock } from './catalogue'
import { addressSeed, type Address } from './data/addresses'
import { fail, member, moment, picture, worldState, type Call } from './kit'
import { findGroup, findOffer, groupPrice, groupRecord, leaderPrice, noteBought, stateOf, type Group } from './pintuan'
import { fen, yuan } from './pricing'
import { step, type Application, type RefundStep } from './refunds'

export const orderStates = { wait_pay: '待付款', payment: '已付款', wait_use: '待使用', refund_ing: '退款中', finish: '已完成', close: '已关闭' }
type Status = keyof typeof orderStates
const REFUND_STATES = { refund_wait: '待商家处理', refund_refuse: '商家拒绝退款', refund_finish: '退款完成', refund_close: '已取消' }

export interface Refund extends Application {
  no: string
  status: keyof typeof REFUND_STATES
  refusal: string
  create_time: string
  log: RefundStep[]
}

export interface PintuanOrder extends ActivityOrder {
  status: Status
  create_time: string
  offer: number
  /** Of the size of its group. */
  level: number
  way: 'open_group' | 'join_group' | 'alone'
  /** Absent for a purchase alone, and until the one that opens a group is paid. */
  group?: number
  address?: Address
  delivery_type: 'default' | 'verify'
  member_remark: string
  form_record_id: number
  pay: { type_name: string, pay_time: string } | null
  out_trade_no: string
  /** The shop has given the money back. */
  paidBack: boolean
  /** The latest last. */
  refunds: Refund[]
}

type Draft = Pick<PintuanOrder, 'id' | 'member_id' | 'status' | 'offer' | 'sku' | 'way'> & Partial<PintuanOrder>

/** A whole order from what is particular to it. */
export function makeOrder(draft: Draft): PintuanOrder {
  const { goods, sku } = findSku(draft.sku)!
  const offer = findOffer(draft.offer)!
  const level = draft.level ?? 1
  const price = { alone: fen(sku.price), open_group: leaderPrice(offer, sku, level), join_group: groupPrice(offer, sku, level) }[draft.way]
  return {
    create_time: moment(), num: 1, price, level, delivery_type: goods.kind === 'virtual' ? 'verify' : 'default', member_remark: '', form_record_id: 0,
    pay: null, out_trade_no: '', paidBack: false, used: [], refunds: [], ...draft,
  }
}

export const moneyOf = ({ price, num }: PintuanOrder) => price * num

const orders = worldState((): PintuanOrder[] => {
  const [home, office, , zhou] = addressSeed as [Address, Address, Address, Address]
  const list: PintuanOrder[] = []
  const add = (status: Status, days: number, offer: number, sku: number, way: PintuanOrder['way'], more: Partial<PintuanOrder> = {}) => list.push(makeOrder({
    id: list.length + 1, member_id: 1, status, create_time: moment(days), offer, sku, way,
    ...findSku(sku)!.goods.kind === 'real' && { address: more.member_id === 2 ? zhou : home },
    ...status !== 'wait_pay' && status !== 'close' && { pay: { type_name: '微信支付', pay_time: moment(days + 0.001) }, out_trade_no: `P${moment(days).replace(/\D/g, '')}${list.length + 1}` },
    ...more,
  }))
  const refund = { no: 'PT20250108001', create_time: moment(-3), reason: '质量问题', apply_money: '10.00', voucher: [] }
  // Its group has filled up meanwhile.
  add('wait_pay', -0.005, 1, 1801, 'join_group', { group: 103 })
  add('payment', -0.2, 6, 1301, 'open_group', { group: 109, num: 2, member_remark: '放前台就好', address: office })
  add('payment', -0.4, 10, 1201, 'join_group', { group: 112, level: 2 })
  add('payment', -0.6, 8, 1701, 'open_group', { group: 110 })
  add('payment', -1.2, 7, 301, 'open_group', { group: 111 })
  add('wait_use', -1.3, 5, 2501, 'join_group', { group: 114, num: 2 })
  add('payment', -2, 2, 401, 'alone')
  add('refund_ing', -4, 6, 1301, 'alone', {
    refunds: [{ ...refund, status: 'refund_refuse', remark: '包装压坏了', refusal: '请补充照片说明问题', log: [step('商家拒绝退款', -2, true), step('买家申请仅退款', -3)] }],
  })
  add('finish', -20, 6, 1301, 'alone', { num: 3 })
  add('close', -24, 1, 1801, 'open_group')
  add('payment', -0.001, 2, 401, 'join_group', { group: 115, level: 2 })
  const places: [group: number, offer: number, sku: number, level: number, leads: boolean][] =
    [[102, 1, 1801, 1, true], [108, 2, 401, 1, true], [110, 8, 1701, 1, false], [112, 10, 1201, 2, true], [113, 7, 301, 1, true], [114, 5, 2501, 1, true]]
  for (const [group, offer, sku, level, leads] of places) add('payment', -0.7, offer, sku, leads ? 'open_group' : 'join_group', { group, level, member_id: 2 })
  return list
})

export const groupOf = (call: Call, { group }: PintuanOrder): Group | undefined => findGroup(call, group)
const isOpen = ({ status }: PintuanOrder) => status === 'payment' || status === 'wait_use'

/** Gives the money back, and the pieces to the others. */
export function payBack(call: Call, order: PintuanOrder) {
  order.status = 'close'
  order.paidBack = true
  returnPieces(call, order)
  if (order.pay?.type_name === '余额支付') book(call, order.member_id, 'balance', moneyOf(order) / 100, '拼团失败退款')
}

export function returnPieces(call: Call, order: PintuanOrder) {
  takeStock(call, findSku(order.sku)!.sku, -order.num)
  if (order.way !== 'alone') noteBought(call, findOffer(order.offer)!, order.member_id, -order.num)
}

/** All orders, once those of groups that ran out of time have been paid back. */
export function allPintuanOrders(call: Call) {
  const all = orders(call)
  for (const order of all) {
    const group = groupOf(call, order)
    if (group && isOpen(order) && stateOf(group) === 'failed') payBack(call, order)
  }
  return all
}

export const pintuanOrdersOf = (call: Call) => {
  const { member_id } = member(call)
  return allPintuanOrders(call).filter(order => order.member_id === member_id).sort((a, b) => b.create_time.localeCompare(a.create_time))
}

export const orderNo = ({ id, create_time }: PintuanOrder) => `PT${create_time.replace(/\D/g, '').slice(0, 12)}${String(id).padStart(4, '0')}`

export function findPintuanOrder(call: Call, key: unknown) {
  const order = pintuanOrdersOf(call).find(order => orderNo(order) === key || order.id === Number(key))
  if (!order) throw fail('订单不存在')
  return order
}

const REFUNDS = '/addon/pintuan/pages/refund'
const underway = ({ refunds }: PintuanOrder) => refunds.find(({ status }) => status === 'refund_wait' || status === 'refund_refuse')

const snapshotOf = (order: PintuanOrder) => ({ join_type: order.way === 'join_group' ? 'join_group' : 'open_group', poster_id: 1 })

/** What lists and pages have in common. */
function commonRecord(call: Call, order: PintuanOrder) {
  const { goods, sku } = findSku(order.sku)!
  const cover = picture(goods.picture)
  const group = groupOf(call, order)
  const money = yuan(moneyOf(order))
  return {
    order_no: orderNo(order), order_type: 'pintuan', create_time: order.create_time, source: 'pintuan', source_name: '拼团', pintuan_id: order.offer, group_id: order.group ?? '',
    num: order.num, pay_money: order.pay ? money : '0.00', order_money: money, delivery_type: order.delivery_type, pintuan_snapshot: snapshotOf(order),
    sku_snapshot: {
      sku_name: sku.values.join(), sku_price: yuan(order.price),
      goods: { title: goods.name, sub_title: goods.subTitle, cover, cover_thumb_small: cover, cover_thumb_mid: cover, cover_thumb_big: cover },
    },
    group_info: group ? groupRecord(call, group) : [],
    share_config: { normal: { title: `${goods.name} 拼团更便宜`, desc: '约上朋友一起买' }, group: { title: `快来和我拼${goods.name}`, desc: '人齐就发货，还差你一个' } },
    is_single_buy: order.way === 'alone' ? 1 : 0, group_is_success: group && stateOf(group) === 'success' ? 1 : 0, ...useOf(order),
  }
}

function useOf({ create_time, num, used, delivery_type }: PintuanOrder) {
  const until = delivery_type === 'verify' ? Date.parse(`${create_time.replace(' ', 'T')}+08:00`) / 1000 + 90 * 86400 : 0
  return {
    delivery_type_config: { verify_num: num, verified_count: used.length }, verify_expire_timestamp: until,
    verify_expire_time: until ? new Date(until * 1000).toISOString().slice(0, 10) : 0, code_list: [],
  }
}

export function rowRecord(call: Call, order: PintuanOrder) {
  const group = groupOf(call, order)
  return {
    ...commonRecord(call, order), order_id: order.id, order_status: order.status, order_status_name: orderStates[order.status],
    order_refund_status: '', order_refund_status_name: '', group_status: group ? stateOf(group) : '', goods_money: yuan(order.price),
    target_num: findOffer(order.offer)!.sizes[order.level - 1], success_group_num: findOffer(order.offer)!.gone,
  }
}

function infoRecord(call: Call, order: PintuanOrder) {
  const { address, pay, status } = order
  const refund = underway(order)
  return {
    ...commonRecord(call, order), id: order.id, status, status_name: orderStates[status], close_type: order.paidBack ? 'refund_close' : '', goods_money: yuan(moneyOf(order)), point: 0,
    third_cost_list: [], is_need_address: address ? 1 : 0, taker_name: address?.name ?? '', taker_mobile: address?.mobile ?? '', taker_full_address: address?.full_address ?? '',
    taker_address: address?.address ?? '', form_record_id: order.form_record_id, out_trade_no: order.out_trade_no, member_remark: order.member_remark, pay_time: pay?.pay_time ?? '',
    is_enable_refund: 1, refund_page: refund ? `${REFUNDS}/detail?order_refund_no=${refund.no}` : `${REFUNDS}/apply?order_id=${order.id}`, detail_page: '',
  }
}

export function detailRecord(call: Call, order: PintuanOrder) {
  const offer = findOffer(order.offer)!
  const { sku } = findSku(order.sku)!
  const { group_info, share_config, ...order_info } = infoRecord(call, order)
  return {
    order_info,
    order_detail: { pintuan_snapshot: snapshotOf(order) }, group_info, share_config,
    goods_info: { ...order_info.sku_snapshot.goods, pintuan_price: yuan(groupPrice(offer, sku, order.level)), original_price: sku.price.toFixed(2), success_group_num: offer.gone },
    pay_info: order.pay ? { type_name: order.pay.type_name } : [],
  }
}

/** A group that the member has a place in, as the order tells it. */
export function ownGroupRecord(call: Call, order: PintuanOrder) {
  const group = groupOf(call, order)!
  const { group_info, share_config, ...order_info } = infoRecord(call, order)
  const status = stateOf(group)
  return {
    pintuan_id: order.offer, group_id: group.id, join_time: order.pay!.pay_time, group_status: status, group_status_name: { process: '拼团中', success: '拼团成功', failed: '拼团失败' }[status],
    success_group_num: findOffer(order.offer)!.gone, order_info, group_info, diff_num: groupRecord(call, group).diff_num, share_config,
  }
}

export const refundRecord = (call: Call, order: PintuanOrder, { no, status, refusal, log: _log, ...refund }: Refund) => ({
  ...refund, order_refund_no: no, status, status_name: REFUND_STATES[status], refund_type: 1, refund_type_name: '仅退款', shop_reason: refusal,
  sku_name: findSku(order.sku)!.sku.values.join(), order_info: infoRecord(call, order),
})
