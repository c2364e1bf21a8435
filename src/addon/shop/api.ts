import { apiClient, type PageQuery, type Paged } from '@/utils/request'

/** Prices as the server sends them, numbers or texts; `show_price` is what this member pays now. */
export interface GoodsSku {
  sku_id?: number
  show_price?: number | string
  market_price?: number | string
  price?: number | string
}

export interface GoodsRow {
  goods_id: number
  goods_name: string
  sub_title?: string
  goods_cover_thumb_small?: string
  goods_cover_thumb_mid?: string
  goods_label_name?: { label_name: string }[]
  sale_num?: number
  unit?: string
  goodsSku?: GoodsSku
}

/** Goods for a widget: `num` of the shop's choice, or the ones that a designer picked. */
export const getGoodsComponents = (query: { num: number | ''; goods_ids: (number | string)[] | '' }) =>
  apiClient.get<GoodsRow[]>('shop/goods/components', query)

export interface NewcomerGoods {
  sku_id: number
  sku_image?: string
  newcomer_price?: number | string
  goods?: { goods_name?: string; goods_cover?: string }
}

export const getNewcomerComponents = (query: { limit: number | ''; sku_ids: (number | string)[] | '' }) =>
  apiClient.get<{ validity_time: number; goods_list: NewcomerGoods[] }>('shop/newcomer/goods/components', query)

export interface Ranking {
  rank_id: number
  name: string
  goods_source?: string
}

export const getRankings = () => apiClient.get<Ranking[]>('shop/rank')

export const getRankedGoods = (query: PageQuery & { rank_id: number }) =>
  apiClient.get<Paged<GoodsRow & { rank_num: number }>>('shop/rank/goods', query)

/** How many orders wait in each state; the key is the state's number, or "refund". */
export const getOrderCounts = () => apiClient.get<Record<string, number>>('shop/order/count')
