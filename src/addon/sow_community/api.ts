import { apiClient, type PageQuery, type Paged } from '@/utils/request'

export interface CommunityPost {
  content_id: number
  /** 1: pictures, 2: a video. */
  content_type: number
  content_title?: string
  content_cover?: string
  member?: { nickname?: string; headimg?: string }
  like_num?: number
}

/** The posts that link to a goods; `count` of all of them. */
export const getGoodsPosts = (query: PageQuery & { treasure_id: number | string }) =>
  apiClient.get<{ treasure_info?: { count?: number }; list?: Paged<CommunityPost> }>('sow_community/treasure/content', query, { showErrorMessage: false })
