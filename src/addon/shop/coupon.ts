import { untilText, type CouponValue } from '@/components/coupon'
import { createWrite } from '@/hooks/createWrite'
import { isUnderway } from '@/hooks/underway'
import { translate } from '@/locale'
import { getToken } from '@/routing/currentPage'
import { apiClient, path, type PageQuery, type RequestOptions } from '@/utils/request'

/** A coupon that the shop offers. */
export interface CouponRecord extends CouponValue {
  /** 1: for so many days (`length`) after it was taken, else until `valid_end_time`. */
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

export interface CouponType { label: string; value: string | number }

/** Nothing left, can be taken, or held already. */
export type CouponState = 'collected' | 'collecting' | 'using'

export const couponApi = {
  getCouponList: (query: PageQuery & { order?: string; sort?: string; type?: CouponType['value'] }) =>
    apiClient.getPage<CouponRecord>(path`shop/coupon`, query),
  getCouponTypeList: () => apiClient.getList<CouponType>(path`shop/coupon_type`),
  getCouponDetail: (id: number | string, options?: RequestOptions) => apiClient.get<CouponRecord>(path`shop/coupon/${id}`, {}, options),
  getCouponQrcode: (id: number | string) => apiClient.get<string>(path`shop/coupon/qrcode/${id}`, {}, { silentFailure: true }),
  receiveCoupon: (data: { coupon_id: number; number: number; type?: string }) =>
    apiClient.post<null>(path`shop/coupon`, data, { showSuccessMessage: true }),
  getMyCouponStatusCount: () => apiClient.getList<{ status: number; status_name: string; count: number }>(path`shop/member/coupon/status_count`),
}

const isUsedUp = ({ sum_count, receive_count }: CouponRecord) => Number(sum_count) !== -1 && Number(receive_count) === Number(sum_count)
const isFull = ({ limit_count, member_receive_count }: CouponRecord) => Number(limit_count) === Number(member_receive_count)

/** What a coupon's button offers to whoever is there. */
export const offerOf = (coupon: CouponRecord): CouponState => coupon.btnType ?? couponState(coupon, Boolean(getToken()))

export function couponState(coupon: CouponRecord, loggedIn: boolean): CouponState {
  if (Number(coupon.receive_type) === 2 || isUsedUp(coupon)) return 'collected'
  return loggedIn && coupon.is_receive && isFull(coupon) ? 'using' : 'collecting'
}

const taking = ({ id }: Pick<CouponRecord, 'id'>) => `coupon:${id}`

/** One of it is being taken, on whatever page. */
export const isBeingTaken = (coupon: CouponRecord) => isUnderway(taking(coupon))

/** Takes one of a coupon; several coupons can be taken side by side. Gives how many the member has, where that had to be asked. */
export const createCouponTaking = (type?: string) => createWrite<CouponRecord, number | null>({
  name: taking,
  send: ({ id }) => couponApi.receiveCoupon({ coupon_id: id, number: 1, ...(type && { type }) }),
  isDone: async ({ id, member_receive_count: before = 0 }) => {
    const now = Number((await couponApi.getCouponDetail(id, { silentFailure: true })).data?.member_receive_count ?? 0)
    return now > Number(before) && now
  },
  before: ({ member_receive_count }) => ({ member_receive_count }),
  repeats: true,
})

/** The record after this member has taken one more, and has `now` of them. */
export function countReceived(coupon: CouponRecord, now?: number | null): CouponRecord {
  const before = Number(coupon.member_receive_count ?? 0)
  const member_receive_count = now ?? before + 1
  const next = {
    ...coupon,
    is_receive: true,
    member_receive_count,
    receive_count: Number(coupon.receive_count) + member_receive_count - before,
  }
  return { ...next, btnType: isFull(next) || isUsedUp(next) ? 'using' : 'collecting' }
}

export const withReceived = (coupons: CouponRecord[], id: number, now?: number | null) =>
  coupons.map(coupon => (coupon.id === id ? countReceived(coupon, now) : coupon))

export const validityText = ({ valid_type, length, valid_end_time }: CouponRecord) =>
  Number(valid_type) === 1 ? translate('coupons.days', { days: length ?? '' }) : untilText(valid_end_time)
