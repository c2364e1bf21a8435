import type { GoodsSku } from '@/kits/goods/useShopGoods'
import type { DiyPageInfo } from '@/diy/design'
import { apiClient, path } from '@/utils/request'
import type { GoodsRow } from './api'
import type { BuyLimits } from './cart'

export interface ShopSku extends GoodsSku {
  sku_id: number
  sku_spec_format?: string
  sku_image?: string
  sale_price?: number | string
  stock: number | string
}

/** What a goods page shows beside the SKU: the same for every SKU. */
export interface ShopGoods extends GoodsRow, BuyLimits {
  /** Paths of the pictures, joined by ",". */
  goods_image?: string
  goods_video?: string
  /** HTML. */
  goods_desc?: string
  attr_format?: { attr_value_name: string; attr_child_value_name: string | string[] }[]
  /** By the ways: "express", "store", "local_delivery", or "virtual" for a service. */
  delivery_type_list?: Record<string, string> | null
  service?: { service_name: string; desc?: string }[]
  form_id?: number | string
  poster_id?: number | string
  is_collect?: number
}

/** The shown SKU's fields stand at the top; choosing another one lays its fields over them. */
export interface GoodsDetailReply extends ShopSku {
  goods: ShopGoods
  /** How the goods was opened: "newcomer_discount", "discount" or empty. */
  type?: string
  spec?: { spec_name: string; spec_values: string }[]
  skuList: ShopSku[]
  diy_detail_info?: Partial<DiyPageInfo>
}

export type GoodsDetailQuery = Partial<Record<'goods_id' | 'sku_id' | 'type', number | string>>

/** One goods, by itself or by one of its SKUs; nothing when the shop doesn't sell it. */
export const getGoodsDetail = ({ goods_id = '', sku_id = '', type = '' }: GoodsDetailQuery) =>
  apiClient.get<GoodsDetailReply>(path`shop/goods/detail`, { goods_id, sku_id, type })

export const isFound = (reply: GoodsDetailReply | null): reply is GoodsDetailReply =>
  !!reply?.goods

/** Puts the goods on top of the member's browsing history. */
export const browseGoods = (goods_id: number) => apiClient.post(path`shop/goods/browse`, { goods_id }, { silentFailure: true })

export const collectGoods = (goods_id: number, is_collect: 0 | 1) => apiClient.put(path`shop/goods/collect`, { goods_id, is_collect }, { showSuccessMessage: true })
