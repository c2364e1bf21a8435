import { watch } from 'vue'
import { translate } from '@/locale'
import { getToken, markPage } from '@/routing/currentPage'
import { type LoginBackTarget, setLoginBack } from '@/routing/loginBack'
import { goToPage } from '@/routing/navigation'
import { isRefusal } from '@/utils/request'
import { showToast } from '@/utils/toast'
import { type CommunityComment, type CommunityPost, type CommunityTopic, deleteContent, followMember, getContentDetail, likeComment, likeContent } from './api'
import { type MarkWays, setMark } from './marks'
import { deletedPosts, showFollow, showLike } from './records'

export const communityPages = {
  feed: '/addon/sow_community/pages/index',
  member: '/addon/sow_community/pages/member',
  topic: '/addon/sow_community/pages/topic_list',
  editor: '/addon/sow_community/pages/create',
  search: '/addon/sow_community/pages/search',
  follows: '/addon/sow_community/pages/follow',
  ofGoods: '/addon/sow_community/pages/sow_show',
  rewards: '/addon/sow_community/pages/reward',
  reward: '/addon/sow_community/pages/reward_detail',
}

type PostId = Pick<CommunityPost, 'content_id' | 'content_type'>

export const postPage = ({ content_type }: PostId) => `/addon/sow_community/pages/${content_type === 1 ? 'image' : 'video'}/detail`

export const openPost = (post: PostId) => goToPage({ url: postPage(post), param: { content_id: post.content_id } })
export const openMember = (id?: number | string) => goToPage({ url: communityPages.member, param: { member_id: id } })
export const openTopic = ({ topic_id, topic_name }: CommunityTopic) => goToPage({ url: communityPages.topic, param: { topic_id, topic_name } })

/** Whether a member is logged in. A guest is led to the login, and from there to `back`: the page on top without one. */
export function hasMember(back?: LoginBackTarget): boolean {
  if (getToken()) return true
  setLoginBack(back)
  return false
}

/** Sets a member's mark. Whose login turns out to be over is led on as a guest is: to the login, and from there to `back`. */
async function markAsMember(name: string, on: boolean, ways: MarkWays, back?: LoginBackTarget): Promise<boolean> {
  if (!hasMember(back)) return false
  const isOnTop = markPage()
  const stop = watch(getToken, (token) => { if (!token && isOnTop()) setLoginBack(back) }, { flush: 'sync' })
  return setMark(name, on, ways).finally(stop)
}

export const commentCount = (post: CommunityPost) => (post.community_comments_status ? post.comment_num : 0)

/** Something about it was refused: one that another phone has deleted leaves every list. */
export async function lookFor({ content_id }: CommunityPost) {
  if (!(await getContentDetail(content_id, { silentFailure: true }).catch(() => true))) deletedPosts.add(content_id)
}

/** True once it is so. */
export const toggleLike = (post: CommunityPost, back?: LoginBackTarget): Promise<boolean> =>
  markAsMember(`like:${post.content_id}`, !post.is_like, {
    show: on => showLike(post, on),
    send: on => likeContent(post.content_id, on).catch((failure) => {
      if (isRefusal(failure)) void lookFor(post)
      throw failure
    }),
  }, back)

export const toggleCommentLike = (comment: CommunityComment, back?: LoginBackTarget): Promise<boolean> =>
  markAsMember(`comment:${comment.comment_id}`, !comment.is_like, {
    show: on => showLike(comment, on),
    send: on => likeComment(comment.comment_id, on),
  }, back)

/** Follows a member or ends that; every page that shows them or their posts shows it, too. True once it is so. */
export const setFollow = (id: number, on: boolean, back?: LoginBackTarget): Promise<boolean> =>
  markAsMember(`follow:${id}`, on, { show: on => showFollow(id, on), send: on => followMember(id, on) }, back)

/** Deletes a member's own post and leads to their home, unless they have gone elsewhere meanwhile. */
export async function deletePost(post: CommunityPost) {
  const { content_id, member_id } = post
  const isOnTop = markPage()
  try {
    await deleteContent(content_id)
  } catch (failure) {
    // Without an answer it may have gone all the same. The request client has told the member of the rest.
    if (isRefusal(failure)) return lookFor(post)
    if (await getContentDetail(content_id).catch(() => true)) return
    if (isOnTop()) showToast(translate('write.found'))
  }
  deletedPosts.add(content_id)
  if (isOnTop()) goToPage({ url: communityPages.member, param: { member_id }, mode: 'redirectTo' })
}
