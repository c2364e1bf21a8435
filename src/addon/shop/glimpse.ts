import { useShopGoods } from '@/components/goods/useShopGoods'
import type { GoodsRow } from './api'

let seen: GoodsRow | undefined

/** Keeps what a list knows of the goods that is being opened. */
export const keepGlimpse = (goods: GoodsRow) => { seen = goods }

/** What its page can show of a goods before the server has answered. */
export function glimpseOf(goodsId?: string) {
  if (!seen || String(seen.goods_id) !== goodsId) return undefined
  const { goods_name, goods_cover_thumb_mid, goods_cover_thumb_small, goodsSku } = seen
  return {
    name: goods_name,
    image: goods_cover_thumb_mid || goods_cover_thumb_small,
    price: useShopGoods().goodsPrice(seen),
    oldPrice: goodsSku?.market_price,
  }
}
