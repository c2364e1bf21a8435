import { ref, watch } from 'vue'
import { getMemberInfo, getReferralConfig } from '@/api/referral'
import { useMemberStore } from '@/stores/member'
import { getToken } from '@/routing/currentPage'
import type { CommunityPost } from './api'

type Authored = Pick<CommunityPost, 'member_id'>

const isOne = (value: unknown) => Number(value) === 1

/** Whether a link to a post may name the member who shares it, so that newcomers count as brought by them. */
export function useShareMid() {
  const fenxiaoEnabled = ref(false)
  const communityShareOnlySelf = ref(true)
  const isFenxiaoMember = ref(false)

  async function loadShareMidConfig() {
    const silent = { silentFailure: true }
    const [site, member] = await Promise.all([
      getReferralConfig(silent).catch(() => null),
      getToken() ? getMemberInfo(silent).catch(() => null) : null,
    ])
    const { is_fenxiao, community_share_only_self: onlySelf } = site?.data?.fenxiao_config ?? {}
    fenxiaoEnabled.value = isOne(is_fenxiao)
    communityShareOnlySelf.value = String(onlySelf) !== '0'
    isFenxiaoMember.value = isOne(member?.data?.is_fenxiao)
  }
  watch(getToken, () => void loadShareMidConfig(), { immediate: true })

  /** The member's own post, which earns them something where others don't. */
  const onlySelf = (post?: Authored) => {
    const id = useMemberStore().info?.member_id
    return fenxiaoEnabled.value && communityShareOnlySelf.value && isFenxiaoMember.value && !!id && Number(id) === post?.member_id
  }
  const shareWithMid = (post?: Authored) => !communityShareOnlySelf.value || onlySelf(post)

  return { onlySelf, shareWithMid }
}
