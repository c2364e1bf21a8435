import { translate } from '@/locale'
import { apiClient, path, type PageQuery, type RequestOptions } from '@/utils/request'

/** What every coupon tells, also one that is still to be taken. */
export interface CouponValue {
  id: number
  title: string
  type_name?: string
  coupon_price: number | string
  /** 0: any sum will do. */
  min_condition_money: number | string
  coupon_min_price?: number | string
}

/** A coupon that the member holds. */
export interface MemberCoupon extends CouponValue {
  coupon_id: number
  expire_time?: string
}

export const USABLE = 1

export const getMemberCoupons = (query: PageQuery & { status: number; type?: string | number }, options?: RequestOptions) =>
  apiClient.getPage<MemberCoupon>(path`shop/member/coupon`, query, options)

export const conditionText = ({ min_condition_money, coupon_min_price }: CouponValue) =>
  Number(min_condition_money) === 0 ? translate('coupons.free') : translate('coupons.from', { money: coupon_min_price ?? Number(min_condition_money) })

export const untilText = (time?: string | null) => translate('coupons.until', { date: time?.slice(0, 10) ?? '' })

/** What `CouponCard` shows of it. */
export const ticketOf = (coupon: CouponValue, validity: string) => ({
  price: coupon.coupon_price,
  condition: conditionText(coupon),
  title: coupon.title,
  kind: coupon.type_name,
  validity,
})
