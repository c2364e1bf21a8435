import { computed } from 'vue'
import { usePageRecord } from '@/hooks/usePageRecord'
import { translate } from '@/locale'
import { couponApi, type CouponType } from '../coupon'

/** The kinds of coupons as chips, after one for all of them; none until they are known. */
export function useCouponTypes(all: CouponType['value']) {
  const types = usePageRecord(() => couponApi.getCouponTypeList().then(({ data }) => data), { open: true, once: true })
  return computed(() => types.value ? [{ value: all, text: translate('orders.all') }, ...types.value.map(({ label, value }) => ({ value, text: label }))] : [])
}
