import { onLoad } from '@dcloudio/uni-app'
import { computed, ref, watch } from 'vue'
import { writePng } from '@/platform/files'
import { useSystemStore } from '@/stores/system'
import { getSiteH5Url } from '@/stores/siteAddress'
import { resolveImageUrl } from '@/utils/address'
import { withDeadline } from '@/utils/async'
import type { LoadQuery } from '@/routing/currentPage'
import { withQuery } from '@/routing/navigation'
import { renderQrPng } from '@/utils/qrPng'
import { couponApi } from '../../coupon'

export const COUPON_PAGE = '/addon/shop/pages/coupon/detail'
/** A phone that doesn't say whether it has written the file holds nobody up. */
const WRITE_MS = 2000

/**
 * The picture of the code that opens the page's coupon on another phone. It is drawn here as soon as the site's address
 * is known; the server's own stands there until then, and where the drawing fails.
 */
export function useCouponCode() {
  const system = useSystemStore()
  const id = ref('')
  const picture = ref('')
  let drawn = ''

  onLoad(async (query) => {
    id.value = (query as LoadQuery | undefined)?.coupon_id ?? ''
    const reply = id.value && await couponApi.getCouponQrcode(id.value).catch(() => undefined)
    if (reply) picture.value ||= resolveImageUrl(reply.data)
  })

  // Without a host no scanner opens it.
  const address = computed(() => (id.value && system.site ? getSiteH5Url() + withQuery(COUPON_PAGE, { coupon_id: id.value }) : ''))

  watch(address, async (text) => {
    if (!text) return
    const { base64, error } = renderQrPng(text, { scale: 6 })
    if (error) return console.error('[coupon] 二维码 PNG 生成失败', error)
    drawn = `data:image/png;base64,${base64}`
    picture.value = await withDeadline(writePng(base64, `coupon_qrcode_${id.value}.png`), WRITE_MS, undefined) ?? drawn
  }, { immediate: true })

  return {
    picture,
    /** For a picture that doesn't show. */
    replace() {
      if (drawn) picture.value = drawn
    },
  }
}
