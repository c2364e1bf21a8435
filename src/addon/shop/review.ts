import { apiClient, type PageQuery, type Paged } from '@/utils/request'

/** What a member wrote about a goods. Pictures come in three sizes, in the same order. */
export interface Review {
  evaluate_id: number
  member?: { nickname?: string; headimg?: string }
  scores?: number
  content?: string
  images?: string[]
  image_mid?: string[]
  image_small?: string[]
  /** The shop's answer. */
  explain_first?: string
  create_time?: string
}

export const getReviews = (query: PageQuery & { goods_id: number | string }) =>
  apiClient.get<Paged<Review>>('shop/goods/evaluate/list', query)
