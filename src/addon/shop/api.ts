import type { GoodsLabel } from '@/kits/goods/labels'
import type { GoodsSku } from '@/kits/goods/useShopGoods'
import { apiClient, path, type PageQuery, type RequestOptions } from '@/utils/request'
import type { BuyLimits } from './cart'

export interface GoodsRow extends BuyLimits {
  goods_id: number
  sku_id?: number
  goods_name: string
  sub_title?: string
  goods_cover_thumb_small?: string
  goods_cover_thumb_mid?: string
  goods_label_name?: GoodsLabel[]
  goods_brand?: { brand_name?: string } & Pick<GoodsLabel, 'color_json'> | null
  sale_num?: number
  unit?: string
  goodsSku?: GoodsSku
}

/** Goods for a widget: `num` of the shop's choice, or the ones that a designer picked. */
export const getGoodsComponents = (query: { num: number | ''; goods_ids: (number | string)[] | '' }) =>
  apiClient.getList<GoodsRow>(path`shop/goods/components`, query)

export interface GoodsQuery {
  /** A category of either level. */
  goods_category?: number | string
  coupon_id?: number | string
  keyword?: string
  order?: '' | 'price'
  sort?: '' | 'asc' | 'desc'
}

export const getGoodsPages = (query: PageQuery & GoodsQuery, options?: RequestOptions) =>
  apiClient.getPage<GoodsRow>(path`shop/goods/pages`, query, options)

export interface GoodsCategory {
  category_id: number
  category_name: string
  image?: string
  child_list?: GoodsCategory[]
}

export interface GoodsCategoryConfig {
  page_title: string
  search?: { control?: number | boolean; title?: string }
  /** How many levels of categories are shown. */
  level: number
  template: string
}

export const getCategoryConfig = () => apiClient.get<GoodsCategoryConfig>(path`shop/goods/category/config`)
export const getCategoryTree = () => apiClient.getList<GoodsCategory>(path`shop/goods/category/tree`)

/** The goods that a member has marked, and the ones they have looked at, the latest first. */
export const getCollectedGoods = (query: PageQuery) => apiClient.getPage<GoodsRow>(path`shop/goods/collect`, query)
export const getBrowsedGoods = (query: PageQuery) => apiClient.getPage<GoodsRow>(path`shop/goods/browse`, query)
export const dropCollectedGoods = (goods_ids: number[]) =>
  apiClient.put(path`shop/goods/collect`, { goods_ids, is_collect: 0 }, { showSuccessMessage: true })
export const dropBrowsedGoods = (goods_ids: number[]) => apiClient.delete(path`shop/goods/browse`, { goods_ids })

/** How many orders wait in each state; the key is the state's number, or "refund". */
export const getOrderCounts = () => apiClient.get<Record<string, number>>(path`shop/order/count`)
