/*
 * Hands out coupons and describes them, both as offers and as held by a member. The seed offers
 * stay unchanged: each one taken adds a row to the held coupons and one to a separate count, which
 * is added to the seed's count on reading. A held coupon stores no status; it is derived from its
 * row whenever it is shown.
 */
import { coupons, type Coupon } from './data/coupons'
import { fail, moment, worldState, type Call } from './kit'

/** A coupon that a member holds. Times are days from the day on which the visit began. */
export interface HeldCoupon { id: number, member_id: number, coupon_id: number, got: number, ends: number, used: boolean, withdrawn?: boolean }

const held = (id: number, coupon_id: number, got: number, ends: number, used = false, member_id = 1): HeldCoupon => ({ id, member_id, coupon_id, got, ends, used })

/**
 * Row 107 ended 53 days before the visit and is expired, row 109 is withdrawn. Row 106 is past its
 * end as well but counts as used, because `statusOf` tests that first.
 */
export const heldCoupons = worldState(() => [
  held(101, 1, -3, 42), held(102, 5, -2, 10), held(103, 3, -6, 24), held(104, 3, -1, 29), held(105, 7, -5, 25),
  held(106, 4, -40, -10, true), held(107, 2, -60, -53), held(108, 5, -4, 8, false, 2),
  { ...held(109, 7, -9, 21), withdrawn: true },
])

/** Coupon → how many this world's members took on top of the count it started with. */
const takenMore = worldState(() => ({} as Record<number, number>))

export const findCoupon = (id: unknown) => coupons.find(coupon => coupon.id === Number(id))

/** 1 usable, 2 used, 3 expired, 4 withdrawn by the shop */
export const statusOf = ({ used, withdrawn, ends }: HeldCoupon) => used ? 2 : withdrawn ? 4 : ends < 0 ? 3 : 1

/**
 * Used, expired and withdrawn rows count too, so they still fill the limit per member. Without a
 * member id no row matches and the result is 0.
 */
const heldBy = (call: Call, coupon: Coupon, memberId?: number) =>
  heldCoupons(call).filter(row => row.member_id === memberId && row.coupon_id === coupon.id).length

export function takeCoupon(call: Call, coupon: Coupon, memberId: number) {
  const taken = takenMore(call)
  // All refusals come before the first change, so a refused request leaves both the count and the
  // list as they were.
  if (!coupon.open) throw fail('该优惠券不可领取')
  // A negative total means unlimited. With a total of 100 and 98 taken in the seed, two more can
  // be taken here and the third is refused.
  if (coupon.total >= 0 && coupon.taken + (taken[coupon.id] ?? 0) >= coupon.total) throw fail('优惠券已领完')
  if (coupon.perMember && heldBy(call, coupon, memberId) >= coupon.perMember) throw fail(`每人限领${coupon.perMember}张`)
  taken[coupon.id] = (taken[coupon.id] ?? 0) + 1
  const all = heldCoupons(call)
  // Ids go on from the highest, so the first coupon taken after the seed gets 110. A coupon with
  // `days` of its own lasts that long; with 0 it ends on the offer's common day.
  all.push(held(Math.max(...all.map(({ id }) => id)) + 1, coupon.id, 0, coupon.days || coupon.endsInDays, false, memberId))
}

const money = (coupon: Coupon) => ({
  coupon_price: coupon.price.toFixed(2),
  min_condition_money: coupon.minMoney.toFixed(2),
  coupon_min_price: coupon.minMoney,
})

const typeNames = { common: '通用券', category: '品类券', goods: '商品券' }
export const couponTypes = Object.entries(typeNames).map(([value, label]) => ({ label, value }))

/**
 * `member_receive_count` is 0 for a guest, who has no `memberId`.
 */
export function couponRecord(call: Call, coupon: Coupon, memberId?: number) {
  const mine = heldBy(call, coupon, memberId)
  return {
    id: coupon.id, title: coupon.title, type: coupon.type, type_name: typeNames[coupon.type], ...money(coupon),
    valid_type: coupon.days ? 1 : 2, length: coupon.days, valid_end_time: coupon.days ? '' : moment(coupon.endsInDays),
    receive_type: coupon.open ? 1 : 2, sum_count: coupon.total, receive_count: coupon.taken + (takenMore(call)[coupon.id] ?? 0),
    limit_count: coupon.perMember, member_receive_count: mine, is_receive: mine > 0,
  }
}

/**
 * The coupon must still be among the offers, as the row itself holds only its id.
 */
export function heldRecord(row: HeldCoupon) {
  const coupon = findCoupon(row.coupon_id)!
  return {
    id: row.id, coupon_id: coupon.id, title: coupon.title, type: coupon.type, type_name: typeNames[coupon.type], ...money(coupon),
    status: statusOf(row), create_time: moment(row.got), expire_time: moment(row.ends),
  }
}
