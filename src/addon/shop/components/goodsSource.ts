import { goToPage } from '@/utils/navigation'
import { useWidgetData } from '@/diy/widget/useWidgetData'
import { getGoodsComponents, type GoodsRow } from '../api'
import { keepGlimpse } from '../glimpse'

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

export function openGoods(goods: GoodsRow) {
  keepGlimpse(goods)
  goToPage({ url: '/addon/shop/pages/goods/detail', param: { goods_id: goods.goods_id } })
}
