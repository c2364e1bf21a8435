import { translate } from '@/locale'
import { askConfirm, showToast } from '@/utils/toast'
import type { CommunityMember, CommunityPost } from './api'
import { setFollow } from './posts'

/** The button beside a member's name: follows at once, and asks before it ends that. */
export async function toggleFollow({ member_id, is_follow }: Pick<CommunityMember | CommunityPost, 'member_id' | 'is_follow'>, back?: Parameters<typeof setFollow>[2]) {
  if (is_follow && !(await askConfirm({ content: translate('unfollowTips') }))) return
  if ((await setFollow(member_id, !is_follow, back)) && !is_follow) showToast(translate('nowFollowed'))
}
