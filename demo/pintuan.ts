import { rowOf } from './activityGoods'
import { findGoods, stockOf } from './catalogue'
import type { Sku } from './data/goods'
import { groupOffers, strangers, type GroupOffer } from './data/pintuan'
import { guestOrMember, members, moment, worldState, type Call } from './kit'
import { fen, sum, yuan } from './pricing'

export interface Group {
  id: number
  offer: number
  /** Of its size, from 1. */
  level: number
  /** Who is in it, the leader first. */
  members: number[]
  /** Milliseconds. */
  expires: number
}

const MINUTE = 60_000
const HOUR = 60 * MINUTE

/** The groups at the first look, with the members and the minutes that are left. */
const groups = worldState((): Group[] => {
  const seeds: [offer: number, level: number, members: number[], minutes: number][] = [
    [1, 1, [900, 901], 95],
    [1, 1, [2], 26 * 60],
    [1, 1, [902, 903, 904], 600],
    [1, 1, [905], -30],
    // Ends while somebody looks at it.
    [1, 1, [904], 0.5],
    [2, 3, [901, 902, 905, 903], 340],
    [2, 2, [900], 21 * 60],
    [2, 1, [2], 47],
    // Of 林小满: one to fill, one that is full, one that ran out of time, one of a friend.
    [6, 1, [1], 19 * 60],
    [8, 1, [1, 2], 300],
    [7, 1, [1, 903], -600],
    [10, 2, [2, 1, 901], 200],
    [7, 1, [2, 900], 130],
    [5, 1, [2, 1], 60],
    // Ends while she looks at her order.
    [2, 2, [905, 1], 0.5],
    [10, 1, [900], 500],
    // Opened on the last day of an activity that is over by now.
    [4, 1, [2], 130],
  ]
  return seeds.map(([offer, level, members, minutes], index) => ({ id: 101 + index, offer, level, members, expires: Date.now() + minutes * MINUTE }))
})

export const findOffer = (id: unknown) => groupOffers.find(offer => offer.id === Number(id))
export const findGroup = (call: Call, id: unknown) => groups(call).find(group => group.id === Number(id))

export const sizeOf = ({ offer, level }: Group) => findOffer(offer)!.sizes[level - 1]!

export function stateOf(group: Group): 'process' | 'success' | 'failed' {
  if (group.members.length >= sizeOf(group)) return 'success'
  return group.expires > Date.now() ? 'process' : 'failed'
}

/** A new group has a day to fill up. Call it when its leader has paid. */
export function openGroup(call: Call, offer: GroupOffer, level: number, member: number): Group {
  const group = { id: Math.max(...groups(call).map(({ id }) => id)) + 1, offer: offer.id, level, members: [member], expires: Date.now() + 24 * HOUR }
  groups(call).push(group)
  return group
}

/** Call it when the member has paid. */
export const joinGroup = (group: Group, member: number) => void group.members.push(member)

/** Pieces that this world's orders took at the price of a group. */
const bought = worldState(() => [] as { offer: number, member: number, num: number }[])

/** Notes pieces of an order; a negative number gives them back. */
export const noteBought = (call: Call, offer: GroupOffer, member: number, num: number) => void bought(call).push({ offer: offer.id, member, num })

export const boughtBy = (call: Call, offer: GroupOffer, member: number) =>
  sum(bought(call).filter(row => row.offer === offer.id && row.member === member).map(({ num }) => num))

/** Of one piece in a group, in fen. */
export const groupPrice = ({ rates }: GroupOffer, sku: Sku, level = 1) => Math.round(fen(sku.price) * rates[level - 1]! / 10) * 10

/** Of one piece for who opens a group, in fen. */
export const leaderPrice = (offer: GroupOffer, sku: Sku, level = 1) => groupPrice(offer, sku, level) - (offer.leaderDiscount ? 100 : 0)

export interface GroupAsked { pintuan_id?: unknown, group_id?: unknown, join_type?: string, order_no?: string }

/** Whether an order that is about to be paid belongs to no group: told by who keeps the orders. */
export const orderedAlone = { is: (_call: Call, _order_no: string) => false }

/** Why the member can't open or join this group; empty when they can. */
export function refusal(call: Call, { pintuan_id, group_id, join_type, order_no }: GroupAsked): string {
  if (order_no && orderedAlone.is(call, order_no)) return ''
  const member = guestOrMember(call)
  const offer = findOffer(pintuan_id)
  if (!offer) return '拼团活动不存在'
  // A group that was opened in time can still fill up after the activity.
  if (join_type !== 'join_group' && offer.status !== 'process') return offer.status === 'wait' ? '活动未开始' : '活动已结束'
  if (join_type === 'join_group') {
    const group = findGroup(call, group_id)
    if (!group || group.offer !== offer.id) return '拼团不存在'
    if (member && group.members.includes(member.member_id)) return '您已参与当前拼团'
    if (stateOf(group) === 'success') return '抱歉，当前团人数已满'
    if (stateOf(group) === 'failed') return '抱歉，当前团组已拼团失败'
  }
  return member ? '' : '会员不存在'
}

const personOf = (call: Call, id: number) => {
  const { member_id, nickname, headimg } = [...members(call), ...strangers].find(({ member_id }) => member_id === id)!
  return { member_id, nickname, headimg }
}

/** As the app gets it. */
export function groupRecord(call: Call, group: Group) {
  const me = guestOrMember(call)?.member_id
  const target_num = sizeOf(group)
  const [leader] = group.members as [number]
  return {
    id: group.id, pintuan_id: group.offer, status: stateOf(group), target_num, current_num: group.members.length, diff_num: target_num - group.members.length,
    expire_time: moment((group.expires - Date.now()) / (24 * HOUR)), leader: personOf(call, leader), leader_id: leader,
    member_list: group.members.map((id, place) => ({ id: group.id * 100 + place, role: place ? 'member' : 'leader', status: id === me ? 2 : 1, member: personOf(call, id) })),
    is_me: leader === me ? 1 : 0, is_join: group.members.includes(me ?? 0) ? 1 : 0, check_ladder: group.level,
  }
}

export const openGroups = (call: Call, offer: GroupOffer) => groups(call).filter(group => group.offer === offer.id && stateOf(group) === 'process')

export const goodsOf = ({ goods }: GroupOffer) => findGoods(goods)!

export function skuRecord(call: Call, offer: GroupOffer, sku: Sku) {
  const member = guestOrMember(call)
  return {
    id: rowOf(sku.id), sku_id: sku.id, sku_image: '', sku_spec_format: sku.values.join(), stock: stockOf(call, sku),
    price_config: {
      original: sku.price.toFixed(2), pintuan: yuan(groupPrice(offer, sku)), leader: offer.leaderDiscount ? yuan(leaderPrice(offer, sku)) : 0,
      ladder: offer.sizes.map((_, place) => ({ price: yuan(groupPrice(offer, sku, place + 1)) })),
    },
    order_limit_buy: offer.perOrder, member_limit_buy: offer.perMember, member_buy_num: member ? boughtBy(call, offer, member.member_id) : 0,
  }
}
