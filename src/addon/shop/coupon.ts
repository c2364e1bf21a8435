import { createWrite } from '@/hooks/createWrite'
import { apiClient, type PageQuery, type Paged, type RequestOptions } from '@/utils/request'

/** A coupon that the shop offers. */
export interface CouponRecord {
  id: number
  title: string
  type_name?: string
  coupon_price: number | string
  /** Exactly "0.00" means that any sum will do. */
  min_condition_money: string
  coupon_min_price?: number | string
  valid_type?: number
  length?: number
  valid_end_time?: string
  /** 2: handed out by the shop only. */
  receive_type?: number
  /** -1: as many as are asked for. */
  sum_count: number
  receive_count: number
  limit_count: number
  member_receive_count?: number
  is_receive?: boolean
  btnType?: CouponState
}

/** Nothing left, can be taken, or held already. */
export type CouponState = 'collected' | 'collecting' | 'using'

export const couponApi = {
  getCouponList: (query: PageQuery & { order?: string; sort?: string; type?: string }) =>
    apiClient.get<Paged<CouponRecord>>('shop/coupon', query),
  getCouponDetail: (id: number | string, options?: RequestOptions) => apiClient.get<CouponRecord>(`shop/coupon/${id}`, {}, options),
  receiveCoupon: (data: { coupon_id: number; number: number; type?: string }) =>
    apiClient.post('shop/coupon', data, { showSuccessMessage: true }),
  getMyCouponStatusCount: () => apiClient.get<{ status: number; status_name: string; count: number }[]>('shop/member/coupon/status_count'),
}

const isUsedUp = ({ sum_count, receive_count }: CouponRecord) => sum_count !== -1 && Number(receive_count) === Number(sum_count)
const isFull = ({ limit_count, member_receive_count }: CouponRecord) => Number(limit_count) === Number(member_receive_count)

export function couponState(coupon: CouponRecord, loggedIn: boolean): CouponState {
  if (coupon.receive_type === 2 || isUsedUp(coupon)) return 'collected'
  return loggedIn && coupon.is_receive && isFull(coupon) ? 'using' : 'collecting'
}

/** Takes one of a coupon; several coupons can be taken side by side. */
export const createCouponTaking = () => createWrite<CouponRecord, unknown>({
  name: ({ id }) => `coupon:${id}`,
  send: ({ id }) => couponApi.receiveCoupon({ coupon_id: id, number: 1, type: 'receive' }),
  isDone: async ({ id, member_receive_count: before = 0 }) => {
    const { member_receive_count: now = 0 } = (await couponApi.getCouponDetail(id, { silentFailure: true })).data
    return Number(now) > Number(before)
  },
  repeats: true,
})

/** The record after this member has taken one more. */
export function countReceived(coupon: CouponRecord): CouponRecord {
  const next = {
    ...coupon,
    is_receive: true,
    member_receive_count: Number(coupon.member_receive_count ?? 0) + 1,
    receive_count: Number(coupon.receive_count) + 1,
  }
  return { ...next, btnType: isFull(next) || isUsedUp(next) ? 'using' : 'collecting' }
}

export const conditionText = ({ min_condition_money, coupon_min_price }: CouponRecord) =>
  min_condition_money === '0.00' ? '无门槛' : `满${coupon_min_price ?? Number(min_condition_money)}元可用`
