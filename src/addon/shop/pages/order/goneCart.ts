import { translate } from '@/locale'
import { markPage } from '@/routing/currentPage'
import { returnTo } from '@/routing/navigation'
import { singleFlight } from '@/utils/async'
import { askConfirm } from '@/utils/toast'
import { cartApi } from '../../cart'
import { ORDER_LIST } from '../../orderActions'

/** When a cart has no price: all of it may have been ordered, or taken out, on another phone. Then the checkout has nothing left to offer. */
export const leaveGoneCart = (ids: number[]) => singleFlight('goneCart', async () => {
  const isHere = markPage()
  const rows = await cartApi.getCart({ silentFailure: true }).then(({ data }) => data, () => undefined)
  if (!rows || rows.some(({ id }) => ids.includes(id)) || !isHere()) return
  // The server's own words say less.
  uni.hideToast()
  const looks = await askConfirm({ content: translate('goneCart.text'), confirmText: translate('goneCart.orders'), cancelText: translate('goneCart.cart') })
  if (looks !== undefined) returnTo({ url: looks ? ORDER_LIST : '/addon/shop/pages/goods/cart' })
})
