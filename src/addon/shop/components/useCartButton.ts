import { ref, watch } from 'vue'
import { translate } from '@/locale'
import { getToken } from '@/routing/currentPage'
import { setLoginBack } from '@/routing/loginBack'
import { showToast } from '@/utils/toast'
import type { GoodsRow } from '../api'
import { useCartStore } from '../stores/cart'
import type ShopSkuSheet from './ShopSkuSheet.vue'

/** The cart button of goods in a list: one SKU goes straight into the cart, of several the member chooses in the sheet. */
export function useCartButton() {
  const cart = useCartStore()
  const sheet = ref<InstanceType<typeof ShopSkuSheet>>()
  /** The goods whose SKUs are asked for; the sheet is only made when there is one. */
  const choosing = ref<GoodsRow>()

  const openSheet = () => choosing.value && sheet.value?.openGoods({ goods_id: choosing.value.goods_id })
  watch(sheet, openSheet)

  const added = () => { cart.isAddCartRecommend = true }

  /** SKUs on their way into the cart: an impatient second tap wants no second piece. */
  const underway = new Set<number>()

  async function putInCart(goods: GoodsRow) {
    const { goods_id, min_buy, goodsSku: { sku_id, sku_num, stock, show_price } = {} } = goods
    if (Number(sku_num) !== 1 || !sku_id) {
      choosing.value = goods
      return openSheet()
    }
    if (!getToken()) return setLoginBack()
    if (underway.has(sku_id)) return
    underway.add(sku_id)
    const count = cart.entryOf({ goods_id, sku_id }) ? 1 : Math.max(1, Number(min_buy) || 1)
    const taken = await cart.add({ goods_id, sku_id, stock, sale_price: show_price }, count, goods)
    underway.delete(sku_id)
    // The login may have ended meanwhile.
    if (!getToken()) return setLoginBack()
    if (!taken) return
    showToast(translate('goods.added'))
    added()
  }

  return { sheet, choosing, putInCart, added }
}
