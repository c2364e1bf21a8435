import { book } from './accounts'
import { findSku } from './catalogue'
import { picture, worldState, type Call } from './kit'
import {
  boughtBy, findGroup, findOffer, groupPrice, groupRecord, joinGroup, leaderPrice, noteBought, openGroup, orderedAlone, refusal, stateOf, type Group, type GroupAsked,
} from './pintuan'
import { fen, yuan } from './pricing'
import { finishOrder, formerOrder, moneyOf, office, refusedRefund, soldOrders, type Asked, type OrderDraft, type OrderStatus, type SoldOrder } from './soldOrders'

interface PintuanOrder extends SoldOrder {
  offer: number
  /** Of the size of its group. */
  level: number
  way: 'open_group' | 'join_group' | 'alone'
  /** Absent for a purchase alone, and until the one that opens a group is paid. */
  group?: number
}

function makeOrder(draft: OrderDraft & Pick<PintuanOrder, 'offer' | 'way'> & Partial<PintuanOrder>): PintuanOrder {
  const { sku } = findSku(draft.sku)!
  const offer = findOffer(draft.offer)!
  const level = draft.level ?? 1
  const price = { alone: fen(sku.price), open_group: leaderPrice(offer, sku, level), join_group: groupPrice(offer, sku, level) }[draft.way]
  return { ...finishOrder(draft), price, level }
}

const orders = worldState((): PintuanOrder[] => {
  const list: PintuanOrder[] = []
  const add = (status: OrderStatus, days: number, offer: number, sku: number, way: PintuanOrder['way'], more: Partial<PintuanOrder> = {}) =>
    list.push(makeOrder({ ...formerOrder(2001 + list.length, status, days, sku, more.member_id), offer, way, ...more }))
  // Its group has filled up meanwhile.
  add('wait_pay', -0.005, 1, 1801, 'join_group', { group: 103 })
  add('payment', -0.2, 6, 1301, 'open_group', { group: 109, num: 2, member_remark: '放前台就好', address: office })
  add('payment', -0.4, 10, 1201, 'join_group', { group: 112, level: 2 })
  add('payment', -0.6, 8, 1701, 'open_group', { group: 110 })
  add('payment', -1.2, 7, 301, 'open_group', { group: 111 })
  add('wait_use', -1.3, 5, 2501, 'join_group', { group: 114, num: 2 })
  add('payment', -2, 2, 401, 'alone')
  add('refund_ing', -4, 6, 1301, 'alone', { refunds: [refusedRefund('PT20250108001')] })
  add('finish', -20, 6, 1301, 'alone', { num: 3 })
  add('close', -24, 1, 1801, 'open_group')
  add('payment', -0.001, 2, 401, 'join_group', { group: 115, level: 2 })
  const places: [group: number, offer: number, sku: number, level: number, leads: boolean][] =
    [[102, 1, 1801, 1, true], [108, 2, 401, 1, true], [110, 8, 1701, 1, false], [112, 10, 1201, 2, true], [113, 7, 301, 1, true], [114, 5, 2501, 1, true], [117, 4, 901, 1, true]]
  for (const [group, offer, sku, level, leads] of places) add('payment', -0.7, offer, sku, leads ? 'open_group' : 'join_group', { group, level, member_id: 2 })
  return list
})

const groupOf = (call: Call, { group }: PintuanOrder): Group | undefined => findGroup(call, group)
const isOpen = ({ status }: PintuanOrder) => status === 'payment' || status === 'wait_use'
const offerOf = ({ offer }: PintuanOrder) => findOffer(offer)!

/** Gives the money back, and the pieces to the others. */
function payBack(call: Call, order: PintuanOrder) {
  kind.drop(call, order)
  order.paidBack = true
  if (order.pay?.type_name === '余额支付') book(call, order.member_id, 'balance', moneyOf(order) / 100, '拼团失败退款')
}

/** All orders, once those of groups that ran out of time have been paid back. */
function allOrders(call: Call) {
  const all = orders(call)
  for (const order of all) {
    const group = groupOf(call, order)
    if (group && isOpen(order) && stateOf(group) === 'failed') payBack(call, order)
  }
  return all
}

function coverOf({ sku }: PintuanOrder) {
  const { name, picture: drawing } = findSku(sku)!.goods
  const cover = picture(drawing)
  return { title: name, cover, cover_thumb_small: cover, cover_thumb_big: cover }
}

const snapshotOf = (order: PintuanOrder) => ({ join_type: order.way === 'join_group' ? 'join_group' : 'open_group', poster_id: 1 })

/** Its group, and what invites into it. */
function aroundIt(call: Call, order: PintuanOrder) {
  const group = groupOf(call, order)
  const { name } = findSku(order.sku)!.goods
  return {
    group_info: group ? groupRecord(call, group) : [],
    share_config: { normal: { title: `${name} 拼团更便宜`, desc: '约上朋友一起买' }, group: { title: `快来和我拼${name}`, desc: '人齐就发货，还差你一个' } },
  }
}

interface Wish extends Asked, GroupAsked { ladder?: number | string }

const kind = soldOrders<PintuanOrder, Wish>({
  key: 'pintuan',
  letters: 'PT',
  name: '拼团',
  codes: { type: 'pintuanGoods', prefix: 77, isReady: (call, order) => order.way === 'alone' || stateOf(groupOf(call, order)!) === 'success' },
  all: allOrders,

  make(call, asked, draft) {
    const { goods } = findSku(draft.sku)!
    const offer = findOffer(asked.pintuan_id)
    if (!offer || offer.goods !== goods.id) return undefined
    const alone = !!Number(asked.is_single_buy)
    const group = alone || asked.join_type !== 'join_group' ? undefined : findGroup(call, asked.group_id)
    const { perOrder, perMember } = offer
    return {
      order: makeOrder({ ...draft, offer: offer.id, way: alone ? 'alone' : group ? 'join_group' : 'open_group', group: group?.id, level: group?.level ?? (Number(asked.ladder) || 1) }),
      faults: alone ? [] : [
        refusal(call, asked),
        perOrder && draft.num > perOrder && `该商品每单限购${perOrder}${goods.unit}`,
        perMember && draft.num + boughtBy(call, offer, draft.member_id) > perMember && `该商品每人限购${perMember}${goods.unit}`,
      ],
    }
  },
  placed: (call, order) => { if (order.way !== 'alone') noteBought(call, offerOf(order), order.member_id, order.num) },
  dropped: (call, order) => { if (order.way !== 'alone') noteBought(call, offerOf(order), order.member_id, -order.num) },

  /** A paid order opens its group, or takes its place there; without a place left, the money goes back. */
  paid(call, order) {
    if (order.way === 'open_group') order.group = openGroup(call, offerOf(order), order.level, order.member_id).id
    if (order.way !== 'join_group') return
    const group = groupOf(call, order)!
    if (stateOf(group) === 'process') joinGroup(group, order.member_id)
    else payBack(call, order)
  },

  record(call, order) {
    const group = groupOf(call, order)
    return {
      pintuan_id: order.offer, group_id: order.group ?? '', pintuan_snapshot: snapshotOf(order), is_single_buy: order.way === 'alone' ? 1 : 0,
      group_is_success: group && stateOf(group) === 'success' ? 1 : 0,
    }
  },
  row(call, order) {
    const group = groupOf(call, order)
    return {
      ...aroundIt(call, order), order_refund_status: '', order_refund_status_name: '', group_status: group ? stateOf(group) : '',
      target_num: offerOf(order).sizes[order.level - 1], success_group_num: offerOf(order).gone, order_info: { sku_snapshot: { goods: coverOf(order) } },
    }
  },
  whole(call, order) {
    const { sku } = findSku(order.sku)!
    return {
      ...aroundIt(call, order), order_detail: { pintuan_snapshot: snapshotOf(order) },
      goods_info: { ...coverOf(order), pintuan_price: yuan(groupPrice(offerOf(order), sku, order.level)), original_price: sku.price.toFixed(2), success_group_num: offerOf(order).gone },
    }
  },
})
export const pintuanOrderRequests = kind.requests
orderedAlone.is = (call, order_no) => kind.findOwn(call, order_no).way === 'alone'

/** The places that the member has in groups, as their orders tell it. */
export const ownGroups = (call: Call) => kind.ownOrders(call).flatMap((order) => {
  const group = groupOf(call, order)
  if (!order.pay || !group?.members.includes(order.member_id)) return []
  const status = stateOf(group)
  return {
    pintuan_id: order.offer, group_id: group.id, join_time: order.pay.pay_time, group_status: status, group_status_name: { process: '拼团中', success: '拼团成功', failed: '拼团失败' }[status],
    success_group_num: offerOf(order).gone, order_info: kind.infoRecord(call, order), diff_num: groupRecord(call, group).diff_num, ...aroundIt(call, order),
  }
})
