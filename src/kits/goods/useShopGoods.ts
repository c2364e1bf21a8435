import { translate } from '@/locale'
import { formatMoney } from '@/utils/money'
import { baseTagStyle } from './labels'

/** Prices as the server sends them, numbers or texts; `show_price` is what this member pays now. */
export interface GoodsSku {
  /** Which price `show_price` is: "member_price", "svip_price", "newcomer_price", "discount_price" or the usual one. */
  show_type?: string
  sku_id?: number
  show_price?: number | string
  market_price?: number | string
  /** With an SVIP card; empty where that makes no difference. */
  svip_price?: number | string
  price?: number | string
  stock?: number | string
  /** How many SKUs the goods has. */
  sku_num?: number
}

const tags: Record<string, string> = {
  member_price: 'goods.memberPrice',
  svip_price: 'goods.svipPrice',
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

  /** What an SVIP card would make of the price, as a text; empty for who has one, and where it isn't cheaper. */
  svipPromoPrice({ goodsSku }: { goodsSku?: GoodsSku | null }): string {
    const { show_type, show_price, price = 0, svip_price } = goodsSku ?? {}
    const isCheaper = show_type !== 'svip_price' && Number(svip_price) > 0 && Number(svip_price) < Number(show_price ?? price)
    return isCheaper ? formatMoney(svip_price) : ''
  },
})
