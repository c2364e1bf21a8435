import { reactive, ref, shallowReactive } from 'vue'
import { getToken } from '@/routing/currentPage'
import { isShopFile } from '@/utils/address'
import type { ApiResponse, Paged } from '@/utils/request'
import type { CommunityComment, CommunityMember, CommunityPost } from './api'
import { lastWord, markMoment } from './marks'

/*
 * Each post, comment and member is one record, on however many pages they stand: a like, a new comment or another count
 * shows on all of them, and what is read anew goes into the same record. So nobody copies a post or writes it back.
 */

export type PostRow = Partial<CommunityPost> & { content_id: number }
/** In lists of those whom somebody follows, `member_id` is the one who follows. */
export type MemberRow = Partial<CommunityMember> & { follow_member_id?: number }

export const noPost: Omit<CommunityPost, 'content_id'> = {
  content_type: 1, content_title: '', content: '', content_image: '', content_image_thumb_mid: [], image_num: 0, content_video: '',
  content_cover: '', content_cover_width: 0, content_cover_height: 0, member_id: 0, is_self: false, is_follow: false, is_like: false,
  like_num: 0, comment_num: 0, view_num: 0, community_comments_status: false, comment_moderation_status: false, status: 0,
  refuse_reason: '', create_time: '', category_id: 0, category_name: '', topic_list: [], treasure_list: [],
}
const noMember: Omit<CommunityMember, 'member_id'> = { is_self: false, is_follow: false, follow_num: 0, fans_num: 0, like_num: 0, content_num: 0, content_list: [] }
const noComment: Omit<CommunityComment, 'comment_id'> = {
  content_id: 0, parent_comment_id: 0, first_comment_id: 0, member_id: 0, level: 0, comment_content: '', like_num: 0, is_like: false,
  reply_num: 0, child_list: [], create_time: '',
}

/** What the row tells, each value of the kind that the model has: the server writes flags and numbers as texts, too. */
function made<Row extends object>(row: object, model: Row): Partial<Row> {
  const told = Object.entries(row).filter(([, value]) => value !== null && value !== undefined)
  return Object.fromEntries(told.map(([name, value]) => {
    const kind = name.endsWith('_id') ? 'number' : typeof model[name as keyof Row]
    if (kind === 'boolean') return [name, value === true || Number(value) === 1]
    return [name, kind === 'number' ? Number(value) || 0 : value]
  })) as Partial<Row>
}

/** More than the open pages hold; the one read longest ago goes first. */
const MOST = 3000

function createRecords<Row extends object>(blank: object) {
  const records = new Map<number, Row>()
  return {
    keep(id: number, told: Partial<Row>): Row {
      const record = Object.assign(records.get(id) ?? (reactive({ ...blank }) as Row), told)
      records.delete(id)
      records.set(id, record)
      if (records.size > MOST) records.delete(records.keys().next().value!)
      return record
    },
    all: () => [...records.values()],
  }
}

const posts = createRecords<CommunityPost>(noPost)
const members = createRecords<CommunityMember>(noMember)
const comments = createRecords<CommunityComment>(noComment)

/** Posts that have been deleted in this run of the app: lists leave them out. */
export const deletedPosts = shallowReactive(new Set<number>())
/** How many posts have been sent in this run of the app: their author's home reads its list again. */
export const newPosts = ref(0)
export const deletedComments = shallowReactive(new Set<number>())

interface Liked { is_like: boolean; like_num: number }

export function showLike(row: Liked, on: boolean) {
  if (row.is_like === on) return
  row.is_like = on
  row.like_num = Math.max(0, row.like_num + (on ? 1 : -1))
}

/** On their home, in lists, and on everything that they have written. */
export function showFollow(id: number, on: boolean) {
  for (const record of [...posts.all(), ...members.all()]) if (record.member_id === id) record.is_follow = on
}

type Files = Pick<CommunityPost, 'content_image' | 'content_image_thumb_mid' | 'content_video' | 'content_cover'>

/** Of the pictures and films that a member named, those on the shop's file host. */
function withShopFiles<Row extends Partial<Files>>(row: Row): Row {
  const { content_image: images, content_image_thumb_mid: thumbs, content_video: video, content_cover: cover } = row
  return {
    ...row,
    ...(images && { content_image: images.split(',').filter(isShopFile).join() }),
    ...(thumbs && { content_image_thumb_mid: thumbs.filter(isShopFile) }),
    ...(video && { content_video: isShopFile(video) ? video : '' }),
    ...(cover && { content_cover: isShopFile(cover) ? cover : '' }),
  }
}

const postTold = (row: object) => withShopFiles(made<CommunityPost>(row, { content_id: 0, ...noPost }))

/** An answer leaves out what a post has none of. Only whom the member follows isn't told everywhere. */
const { is_follow: _, ...emptyPost } = noPost

export function postReader() {
  const moment = markMoment()
  return (row: PostRow): CommunityPost => {
    const told = { ...emptyPost, ...(!getToken() && { is_follow: false }), ...postTold(row) }
    const { content_id: id = 0, member_id: author } = told
    const like = lastWord(`like:${id}`, moment)
    if (like !== undefined && told.is_like !== undefined) showLike(told as Liked, like)
    const follow = lastWord(`follow:${author}`, moment)
    if (follow !== undefined) told.is_follow = follow
    return posts.keep(id, told)
  }
}

export function memberReader() {
  const moment = markMoment()
  return ({ follow_member_id, ...row }: MemberRow): CommunityMember => {
    const told = made<CommunityMember>({ ...row, member_id: follow_member_id ?? row.member_id }, { member_id: 0, ...noMember })
    const { member_id: id = 0, content_list: posts } = told
    if (posts) told.content_list = posts.map(postTold) as CommunityPost[]
    const follow = lastWord(`follow:${id}`, moment)
    if (follow !== undefined) told.is_follow = follow
    return members.keep(id, told)
  }
}

export function commentReader() {
  const moment = markMoment()
  return function read(row: Partial<CommunityComment>): CommunityComment {
    const told = { ...noComment, ...made<CommunityComment>(row, { comment_id: 0, ...noComment }) }
    const { comment_id: id = 0, child_list: replies = [] } = told
    const like = lastWord(`comment:${id}`, moment)
    if (like !== undefined && told.is_like !== undefined) showLike(told as Liked, like)
    return comments.keep(id, { ...told, child_list: replies.map(read) })
  }
}

type Rows<Row> = Promise<ApiResponse<Paged<Row>>>

async function readRows<Told, Row>(ask: () => Rows<Told>, read: (row: Told) => Row): Rows<Row> {
  const reply = await ask()
  return { ...reply, data: { ...reply.data, data: (reply.data?.data ?? []).map(read) } }
}

/** `known` is what all of them share by what was asked. */
export async function postRows(ask: () => Rows<PostRow>, known: Partial<PostRow> = {}): Rows<CommunityPost> {
  const read = postReader()
  const reply = await readRows(ask, row => read({ ...row, ...known }))
  return { ...reply, data: { ...reply.data, data: reply.data.data.filter(post => !deletedPosts.has(post.content_id)) } }
}

export const memberRows = (ask: () => Rows<MemberRow>) => readRows(ask, memberReader())
/** Of those who follow somebody: there `follow_member_id` is whom they follow. */
export function fanRows(ask: () => Rows<MemberRow>) {
  const read = memberReader()
  return readRows(ask, row => read({ ...row, follow_member_id: undefined }))
}
export const commentRows = (ask: () => Rows<Partial<CommunityComment>>) => readRows(ask, commentReader())
