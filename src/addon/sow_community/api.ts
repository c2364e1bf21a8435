import { apiClient, path, readPage, type ApiResponse, type PageQuery, type Paged, type RequestOptions, type SentRows } from '@/utils/request'
import { commentReader, commentRows, fanRows, memberReader, type MemberRow, memberRows, newPosts, postReader, type PostRow, postRows } from './records'

export { noPost } from './records'

export interface CommunityPost {
  content_id: number
  /** 1: pictures, 2: a video. */
  content_type: number
  content_title: string
  /** A stranger's text, which may hold markup: `MemberText` or `plainText` shows it. */
  content: string
  /** The pictures in full size, joined by ",". */
  content_image: string
  content_image_thumb_mid: string[]
  image_num: number
  content_video: string
  content_cover: string
  content_cover_width: number
  content_cover_height: number
  member_id: number
  /** The author. */
  member?: { nickname?: string; headimg?: string }
  is_self: boolean
  is_follow: boolean
  is_like: boolean
  like_num: number
  comment_num: number
  view_num: number
  /** Whether comments are on. */
  community_comments_status: boolean
  /** Whether a new comment waits for review before others see it. */
  comment_moderation_status: boolean
  /** 1: in review, 2 or 0: public, -1: refused, -2: taken off. */
  status: number
  refuse_reason: string
  create_time: string
  category_id: number
  category_name: string
  topic_list: CommunityTopic[]
  treasure_list: CommunityTreasure[]
}

/** A post as its author writes it. */
export interface WrittenPost extends Pick<CommunityPost, 'content_type' | 'content_title' | 'content' | 'content_image' | 'content_video' | 'content_cover' | 'content_cover_width' | 'content_cover_height' | 'category_id' | 'category_name'> {
  /** Empty for a new one. */
  content_id: number | ''
  topic_ids: number[]
  treasure_ids: number[]
}

export interface CommunityCategory { category_id: number; category_name: string }

export interface CommunityTopic { topic_id: number; topic_name: string }

/** A goods that a post names. */
export interface CommunityTreasure {
  treasure_id: number
  treasure_name: string
  treasure_sub_name?: string
  treasure_image?: string
  treasure_price: number | string
  /** The page of the goods, with its query. */
  treasure_url: string
}

/** A member as others see them; each request tells a part of it. */
export interface CommunityMember {
  member_id: number
  headimg?: string
  nickname?: string
  is_self: boolean
  is_follow: boolean
  follow_num: number
  fans_num: number
  /** Likes that their posts have got. */
  like_num: number
  content_num: number
  /** When they wrote last. */
  content_create_time?: string
  content_list: Pick<CommunityPost, 'content_id' | 'content_type' | 'content_cover'>[]
}

export interface CommunityComment {
  comment_id: number
  content_id: number
  /** Of a reply: the comment that it stands under. */
  parent_comment_id: number
  /** Of a comment: the reply that came with it. */
  first_comment_id: number
  member_id: number
  member?: { nickname?: string; headimg?: string }
  /** Whom a reply answers. */
  replyMember?: { nickname?: string }
  level: number
  comment_content: string
  like_num: number
  is_like: boolean
  reply_num: number
  child_list: CommunityComment[]
  create_time: string
}

export interface CommunityConfig {
  is_open_post?: number | string
  is_open_recommend?: number | string
  is_open_reward?: number | string
}

/** Topics to choose from. */
export interface TopicLists { recommend_list: CommunityTopic[]; list: CommunityTopic[] }

interface OfMember { member_id: number | string }

export const getCommunityConfig = () => apiClient.get<CommunityConfig>(path`sow_community/config`)
export const getCategoryList = async () => (await apiClient.getList<CommunityCategory>(path`sow_community/category/list`)).data

export interface PostQuery extends PageQuery {
  category_id?: number | string
  is_follow?: number
  content_type?: number
  start_id?: number | string
  /** A word in the title. */
  content_title?: string
  /** 0: the topic is found by its name. */
  topic_id?: number | string
  topic_name?: string
  type?: 'hot' | 'new'
}

export const getContentList = (query: PostQuery) =>
  postRows(() => apiClient.getPage<PostRow>(path`sow_community/content`, query), query.is_follow ? { is_follow: true } : {})
export const getMyContentList = (query: PageQuery & OfMember, options?: RequestOptions) =>
  postRows(() => apiClient.getPage<PostRow>(path`sow_community/content/my/list`, query, options))
export const getLikedContentList = (query: PageQuery & OfMember) => postRows(() => apiClient.getPage<PostRow>(path`sow_community/content/like/list`, query))

/** null for a post that isn't there. */
export async function getContentDetail(id: number | string, options?: RequestOptions): Promise<CommunityPost | null> {
  const read = postReader()
  const { data } = await apiClient.get<PostRow>(path`sow_community/content/${id}`, {}, options)
  return data && read(data)
}

/** Who has gone back meanwhile sees it on the pages that stand open. */
export async function savePost({ content_id, ...post }: WrittenPost) {
  if (!content_id) {
    const reply = await apiClient.post(path`sow_community/content`, { content_id, ...post })
    newPosts.value++
    return reply
  }
  const reply = await apiClient.put(path`sow_community/content/${content_id}`, { content_id, ...post })
  getContentDetail(content_id, { silentFailure: true }).catch(() => {})
  return reply
}

/** Topics whose names hold the word; all of them without one. */
export const getTopics = (topic_name: string) => apiClient.get<TopicLists>(path`sow_community/topic/list`, { topic_name })
/** The kinds of goods that a post can name, each with what it is called. */
export const getTreasureTypes = () => apiClient.get<Record<string, string>>(path`sow_community/treasure/type`)
export const getTreasures = (query: PageQuery & { keyword: string; relate_type: string }) => apiClient.getPage<CommunityTreasure>(path`sow_community/treasure`, query)

// What is said twice counts once: such a request may simply be sent again.
const again = { write: false }

export const likeContent = (id: number, on: boolean) => apiClient.put(path`sow_community/content/like/${id}`, { content_id: id, status: on ? 1 : 0 }, again)
export const deleteContent = (id: number) => apiClient.delete(path`sow_community/content/${id}`)
export const browseContent = (id: number) => apiClient.put(path`sow_community/content/browse/${id}`, {}, { silentFailure: true })
export const shareContent = (id: number) => apiClient.put(path`sow_community/content/share/${id}`, {}, { silentFailure: true })

/** The comments of a post, or with `parent_comment_id` the replies to one of them. */
export const getCommentList = (query: PageQuery & { content_id: number; parent_comment_id?: number; first_comment_id?: number }) =>
  commentRows(() => apiClient.getPage<Partial<CommunityComment>>(path`sow_community/comment`, { parent_comment_id: '', ...query }))

/** The comment as others see it, where the server hands it back. */
export async function addComment(comment: Pick<CommunityComment, 'content_id' | 'comment_content' | 'level'> & { parent_comment_id?: number; reply_member_id: number }) {
  const reply = await apiClient.post<Partial<CommunityComment> | null>(path`sow_community/comment`, comment, { showSuccessMessage: true })
  return { ...reply, data: reply.data && commentReader()(reply.data) }
}

export const deleteComment = (id: number) => apiClient.delete(path`sow_community/comment/${id}`, {}, { showSuccessMessage: true })
export const likeComment = (id: number, on: boolean) => apiClient.put(path`sow_community/comment/like/${id}`, { comment_id: id, status: on ? 1 : 0 }, again)

/** Whose list it is, the member's own without an id, and a word in the names. */
type PeopleQuery = PageQuery & Partial<OfMember> & { keyword?: string }

/** Whom a member follows. */
export const getFollowMemberList = (query: PeopleQuery) => memberRows(() => apiClient.getPage<MemberRow>(path`sow_community/follow/member`, query))
/** Who follows a member. */
export const getFansList = (query: PeopleQuery) => fanRows(() => apiClient.getPage<MemberRow>(path`sow_community/follow/fans`, query))
export const followMember = (id: number, on: boolean) => apiClient.post(path`sow_community/follow`, { follow_member_id: id, is_follow: on ? 1 : 0 }, again)
export const getRecommendedMembers = (query: PageQuery) => memberRows(() => apiClient.getPage<MemberRow>(path`sow_community/member/recommend`, query))

/** null for somebody who isn't there. */
export async function getCommunityMember(id: number | string): Promise<CommunityMember | null> {
  const read = memberReader()
  const { data } = await apiClient.get<MemberRow>(path`sow_community/member`, { member_id: id })
  if (!data) return null
  const { headimg = '', is_self = false, is_follow = false, ...member } = data
  return read({ ...member, headimg, is_self, is_follow })
}

export interface GoodsPosts {
  /** The goods, with the count of all posts that name it. */
  treasure_info?: { treasure_image?: string; treasure_name?: string; count?: number }
  list: Paged<CommunityPost>
}

/** The posts that name a goods. */
export async function getGoodsPosts(query: PageQuery & { treasure_id: number | string }, options?: RequestOptions): Promise<ApiResponse<GoodsPosts>> {
  const read = postReader()
  const reply = await apiClient.get<Omit<GoodsPosts, 'list'> & { list?: SentRows<PostRow> }>(path`sow_community/treasure/content`, query, options)
  const posts = readPage(reply.data?.list)
  return { ...reply, data: { ...reply.data, list: { ...posts, data: posts.data.map(read) } } }
}
