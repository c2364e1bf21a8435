import { translate } from '@/locale'
import { baseTagStyle } from './labels'

/** Prices as the server sends them, numbers or texts; `show_price` is what this member pays now. */
export interface GoodsSku {
  /** Which price `show_price` is: "member_price", "newcomer_price", "discount_price" or the usual one. */
  show_type?: string
  sku_id?: number
  show_price?: number | string
  market_price?: number | string
  price?: number | string
  stock?: number | string
  /** How many SKUs the goods has. */
  sku_num?: number
}

const tags: Record<string, string> = {
  member_price: 'goods.memberPrice',
  newcomer_price: 'goods.newcomerPrice',
  discount_price: 'goods.discountPrice',
}

/** How the shop's goods tell their price and labels, wherever they are shown. */
export const useShopGoods = () => ({
  baseTagStyle,

  /** What this member pays for one. */
  goodsPrice: ({ goodsSku }: { goodsSku?: GoodsSku }) => Number(goodsSku?.show_price ?? goodsSku?.price ?? 0),

  /** Why the price isn't the usual one; empty when it is. */
  priceType: ({ show_type = '' }: GoodsSku) => (tags[show_type] ? translate(tags[show_type]) : ''),
})
