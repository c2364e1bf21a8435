import { useShopGoods } from '@/kits/goods/useShopGoods'
import { type Glimpse, keepGlimpse } from '@/diy/goods/glimpse'
import { askAhead } from '@/routing/ahead'
import { goToPage } from '@/routing/navigation'
import { useWidgetData } from '@/diy/widget/useWidgetData'
import { getGoodsComponents, type GoodsRow } from '../api'
import { getGoodsDetail, type GoodsDetailQuery } from '../goodsDetail'

export interface GoodsSource {
  source?: string
  num?: number
  ids?: (number | string)[]
}

const SAMPLE: GoodsRow = { goods_id: 0, goods_name: '商品名称', goodsSku: { market_price: 500, show_price: 200 } }

/** The goods of a widget: some of all goods, or the chosen ones. */
export const useWidgetGoods = (source: () => GoodsSource) =>
  useWidgetData({
    query: () => {
      const { source: kind = 'all', num = 10, ids = [] } = source()
      return { num: kind === 'all' ? num : ('' as const), goods_ids: kind === 'custom' ? ids : ('' as const) }
    },
    load: getGoodsComponents,
    sample: () => [SAMPLE, SAMPLE],
  })

function open(query: GoodsDetailQuery, glimpse?: Glimpse) {
  keepGlimpse(query, glimpse)
  askAhead(getGoodsDetail, { goods_id: '', sku_id: '', type: '', ...query })
  goToPage({ url: '/addon/shop/pages/goods/detail', param: query })
}

export function openGoods(goods: GoodsRow) {
  const { goods_id, goods_name: name, goods_cover_thumb_mid, goods_cover_thumb_small, goodsSku } = goods
  open({ goods_id }, { name, image: goods_cover_thumb_mid || goods_cover_thumb_small, price: useShopGoods().goodsPrice(goods), oldPrice: goodsSku?.market_price })
}

/** Opens a goods at the price that an activity has for it. Without `offer` its page shows nothing until it knows better. */
export const openOffer = (type: 'newcomer_discount' | 'discount', sku_id: number, offer?: Glimpse) => open({ sku_id, type }, offer)
