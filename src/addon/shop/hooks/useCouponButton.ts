import { setLoginBack } from '@/hooks/useLogin'
import { getToken } from '@/utils/currentPage'
import { goToPage } from '@/utils/navigation'
import { createCouponTaking, offerOf, type CouponRecord } from '../coupon'

export const openCouponGoods = (coupon_id: number) => goToPage({ url: '/addon/shop/pages/goods/list', param: { coupon_id } })

/** What a tap on a coupon's button does: takes one, or leads to the login or to the goods that it is for. */
export function useCouponButton({ type, taken, reload }: {
  type?: string
  taken: (coupon: CouponRecord) => void
  /** After anything but a success only the server knows how many are left. */
  reload: () => unknown
}) {
  const { run } = createCouponTaking(type)

  return async (coupon: CouponRecord) => {
    const offer = offerOf(coupon)
    if (offer === 'collected') return
    if (offer === 'using') return openCouponGoods(coupon.id)
    if (!getToken()) return setLoginBack()
    const outcome = await run(coupon)
    if (outcome.end === 'done' && outcome.here) taken(coupon)
    else if (outcome.end !== 'none') await reload()
  }
}
