import { leaveDone } from '@/kits/order/leaveDone'
import { translate } from '@/locale'
import { returnTo } from '@/routing/navigation'
import { askConfirm } from '@/utils/toast'
import { cartApi } from '../../cart'
import { ORDER_LIST } from '../../orderActions'

/** When a cart has no price: all of it may have been ordered, or taken out, on another phone. */
export const leaveGoneCart = (ids: number[]) => leaveDone(async () => {
  const { data: rows } = await cartApi.getCart({ silentFailure: true })
  return rows.some(({ id }) => ids.includes(id)) ? undefined : leave
})

async function leave() {
  const looks = await askConfirm({ content: translate('goneCart.text'), confirmText: translate('goneCart.orders'), cancelText: translate('goneCart.cart') })
  if (looks !== undefined) returnTo({ url: looks ? ORDER_LIST : '/addon/shop/pages/goods/cart' })
}
