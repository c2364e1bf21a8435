import { translate } from '@/locale'
import type { GoodsRow, GoodsSku } from '../api'
import { baseTagStyle } from '../labels'

const tags: Record<string, string> = {
  member_price: 'goods.memberPrice',
  newcomer_price: 'goods.newcomerPrice',
  discount_price: 'goods.discountPrice',
}

/** How the shop's goods tell their price and labels, wherever they are shown. */
export const useShopGoods = () => ({
  baseTagStyle,

  /** What this member pays for one. */
  goodsPrice: ({ goodsSku }: Pick<GoodsRow, 'goodsSku'>) => Number(goodsSku?.show_price ?? goodsSku?.price ?? 0),

  /** Why the price isn't the usual one; empty when it is. */
  priceType: ({ show_type = '' }: GoodsSku) => (tags[show_type] ? translate(tags[show_type]) : ''),
})
