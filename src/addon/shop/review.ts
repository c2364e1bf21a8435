import { apiClient, path, type PageQuery } from '@/utils/request'
import type { GoodsLine } from './order'

/** What a member wrote about a goods. Pictures come in three sizes, in the same order. */
export interface Review {
  evaluate_id: number
  member?: { nickname?: string; headimg?: string } | null
  scores?: number | string
  content?: string
  images?: string[]
  image_mid?: string[]
  image_small?: string[]
  /** The shop's answer. */
  explain_first?: string
  create_time?: string
}

export const getReviews = (query: PageQuery & { goods_id: number | string }) =>
  apiClient.getPage<Review>(path`shop/goods/evaluate/list`, query)

/** A review of something bought, as its order shows it. */
export interface OrderReview extends Omit<Review, 'evaluate_id'> {
  goods_id: number
  order_goods?: GoodsLine & { goods_image_thumb_mid?: string }
}

export const getOrderEvaluate = (order_id: number | string) => apiClient.getList<OrderReview>(path`shop/order/evaluate/${order_id}`)

/** Of one goods row, as it is written. */
export interface GoodsEvaluateEntry {
  order_id: number
  order_goods_id: number
  goods_id: number
  content: string
  images: string[]
  /** 1 to 5 */
  scores: number
}

/** "1": nobody reads who has written it. */
export type Anonymity = '1' | '2'

export const addGoodsEvaluate = (data: { evaluate_array: (GoodsEvaluateEntry & { is_anonymous: Anonymity })[] }) =>
  apiClient.post(path`shop/goods/evaluate`, data, { showSuccessMessage: true })
