import type { GoodsLabel } from '@/kits/goods/labels'
import type { SpecRow } from '@/kits/sku/offer'
import type { Amount } from '@/utils/money'
import { apiClient, path, type PageQuery } from '@/utils/request'

export const POINT_LIST = '/addon/shop/pages/point/list'
export const POINT_GOODS = '/addon/shop/pages/point/detail'
export const POINT_ORDERS = '/addon/shop/pages/point/order_list'

/** A goods of the point mall: for points, or for points and money. */
export interface ExchangeRow {
  id: number
  names: string
  sub_title?: string
  goods_cover_thumb_mid?: string
  goods_brand?: (Pick<GoodsLabel, 'color_json'> & { brand_name?: string }) | null
  goods_label?: GoodsLabel[] | null
  total_exchange_num?: Amount
  point: Amount
  price?: Amount
}

export interface ExchangeSku {
  sku_id: number
  sku_spec_format?: string
  sku_image?: string
  point: Amount
  price?: Amount
  stock: Amount
}

export interface ExchangeGoods extends ExchangeRow {
  unit?: string
  /** Paths of the pictures, joined by ",". */
  goods_image?: string
  /** HTML. */
  goods_desc?: string
  /** Pieces in one exchange; 0: no limit. */
  limit_num?: Amount
  /** Pieces for one member in all their exchanges, and how many they have had. */
  member_limit_num?: Amount
  member_exchange_num?: Amount
  spec?: SpecRow[]
  /** It opens with the first one. */
  sku_list: ExchangeSku[]
}

export interface ExchangeQuery {
  names: string
  /** "total_exchange_num" and "price" sort; all others leave the shop's order. */
  order: string
  sort: string
}

export const getExchangePages = (query: PageQuery & ExchangeQuery) =>
  apiClient.getPage<ExchangeRow>(path`shop/exchange`, { goods_category: '', coupon_id: '', ...query })

/** Goods for a widget: `num` of the shop's choice, or the ones that a designer picked. */
export const getExchangeComponents = (query: { num: number | ''; ids: Amount[] }) => apiClient.getList<ExchangeRow>(path`shop/exchange/components`, query)

/** Nothing when the point mall doesn't have it. */
export const getExchangeGoods = (id: string) => apiClient.get<ExchangeGoods>(path`shop/exchange/${id}`)
