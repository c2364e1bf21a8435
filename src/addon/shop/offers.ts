import type { DiyLink } from '@/diy/design'
import type { Slide } from '@/diy/widget/PictureSwiper.vue'
import { apiClient, path, type PageQuery } from '@/utils/request'
import type { GoodsRow } from './api'

/** A picture that leads on. */
export interface BannerRecord {
  imageUrl?: string
  toLink?: DiyLink
}

export const readBanners = (banners?: BannerRecord[] | null): Slide[] => (banners ?? []).map(({ imageUrl, toLink }) => ({ imgUrl: imageUrl, link: toLink }))

export interface NewcomerGoods {
  sku_id: number
  sku_image?: string
  newcomer_price?: number | string
  goods?: { goods_name?: string; goods_cover?: string }
}

export const getNewcomerComponents = (query: { limit: number | ''; sku_ids: (number | string)[] | '' }) =>
  apiClient.get<{ validity_time: number; goods_list: NewcomerGoods[] }>(path`shop/newcomer/goods/components`, query)

export interface NewcomerConfig {
  /** "active" while newcomers have their prices. */
  active_status?: string
  active_desc?: string
  banner_list?: BannerRecord[]
}

/** A goods that is offered at a price of its own, by one of its SKUs. */
export interface OfferedRow<Sku> extends Pick<GoodsRow, 'goods_name' | 'sub_title' | 'goods_cover_thumb_mid' | 'goods_label_name'> {
  /** The server still sends a row whose SKU is gone: lists leave it out, by its id. */
  goodsSku: Sku & { sku_id: number }
}

export const getNewcomerConfig = () => apiClient.get<NewcomerConfig>(path`shop/newcomer/config`)

/** `validity_time`: when the offers end for this member, in unix seconds. */
export const getNewcomerGoods = (query: PageQuery) =>
  apiClient.getPage<OfferedRow<{ newcomer_price: number | string }>, { validity_time: number }>(path`shop/newcomer/goods`, query)

export interface Discount {
  discount_id: number
  remark: string
  /** "not_active": still to come. */
  status: string
  status_name: string
}

export interface DiscountRow extends OfferedRow<{ discount_price: number | string; discount_rate: number | string; reduce_money: number | string }> {
  /** "active" while it can be bought at this price. */
  discount_status: string
  discount_status_name: string
}

export const getDiscountBanners = () => apiClient.getList<BannerRecord>(path`shop/discount/config`)
export const getDiscounts = () => apiClient.getList<Discount>(path`shop/discount`)
export const getDiscountGoods = (query: PageQuery & { discount_id: number }) => apiClient.getPage<DiscountRow>(path`shop/discount/goods`, query)

export interface Ranking {
  rank_id: number
  name: string
  /** "goods": chosen by hand, and sent in one page. */
  goods_source?: string
}

/** How the rankings look. */
export interface RankingConfig {
  rank_images?: string
  rank_name?: string
  rank_remark?: string
  select_color?: string
  no_color?: string
  select_bg_color_start?: string
  select_bg_color_end?: string
}

export const getRankingConfig = () => apiClient.get<RankingConfig>(path`shop/rank/getRankConfig`)

export const getRankings = () => apiClient.getList<Ranking>(path`shop/rank`)

export interface RankedGoods extends GoodsRow {
  rank_num: number
}

export const getRankedGoods = (query: PageQuery & { rank_id: number }) => apiClient.getPage<RankedGoods>(path`shop/rank/goods`, query)
