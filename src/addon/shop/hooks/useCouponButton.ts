import { setLoginBack } from '@/hooks/useLogin'
import { getToken } from '@/routing/currentPage'
import { goToPage } from '@/routing/navigation'
import { createCouponTaking, offerOf, type CouponRecord } from '../coupon'

export const openCouponGoods = (coupon_id: number) => goToPage({ url: '/addon/shop/pages/goods/list', param: { coupon_id } })

/** What a tap on a coupon's button does: takes one, or leads to the login or to the goods that it is for. */
export function useCouponButton({ type, taken, reload }: {
  type?: string
  /** `now`: how many of it the member has, where that is known. */
  taken: (coupon: CouponRecord, now: number | null) => void
  /** After a refusal, or a success that the page wasn't there for, only the server knows how many are left. */
  reload: (coupon: CouponRecord) => unknown
}) {
  const { run } = createCouponTaking(type)

  return async (coupon: CouponRecord) => {
    const offer = offerOf(coupon)
    if (offer === 'collected') return
    if (offer === 'using') return openCouponGoods(coupon.id)
    if (!getToken()) return setLoginBack()
    const outcome = await run(coupon)
    if (outcome.end === 'done' && outcome.here) return taken(coupon, outcome.data)
    // Without an answer the former count stays: by it the next tap finds out whether one was taken.
    if (outcome.end === 'done' || outcome.end === 'refused') await reload(coupon)
  }
}
