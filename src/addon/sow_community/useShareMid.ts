import { ref, watch } from 'vue'
import { getMemberInfo, getReferralConfig } from '@/api/referral'
import { SHARER_MS, sharerId } from '@/hooks/useShare'
import { getToken } from '@/routing/currentPage'
import { createTicket, withDeadline } from '@/utils/async'
import { isRefusal } from '@/utils/request'
import type { CommunityPost } from './api'

type Authored = Pick<CommunityPost, 'member_id'>

const isOne = (value: unknown) => Number(value) === 1

/** Whether a link to a post may name the member who shares it, so that newcomers count as brought by them. */
export function useShareMid() {
  const fenxiaoEnabled = ref(false)
  const communityShareOnlySelf = ref(true)
  const isFenxiaoMember = ref(false)

  const reads = createTicket()
  let known = Promise.resolve(false)

  /** False when an outage hides who may be named; a refusal is an answer. */
  async function loadShareMidConfig() {
    const isLatest = reads.take()
    const silent = { silentFailure: true }
    let came = true
    const nothing = (failure: unknown) => {
      came &&= isRefusal(failure)
      return null
    }
    const [site, member] = await Promise.all([
      getReferralConfig(silent).catch(nothing),
      getToken() ? getMemberInfo(silent).catch(nothing) : null,
    ])
    if (!isLatest()) return known
    const { is_fenxiao, community_share_only_self: onlySelf } = site?.data?.fenxiao_config ?? {}
    fenxiaoEnabled.value = isOne(is_fenxiao)
    communityShareOnlySelf.value = String(onlySelf) !== '0'
    isFenxiaoMember.value = isOne(member?.data?.is_fenxiao)
    return came
  }
  const load = () => (known = loadShareMidConfig())
  watch(getToken, load, { immediate: true })

  /** Waits until it is known whom a link may name, and asks again after an outage. A guest's link names nobody. */
  const readyMid = async () => !getToken() || withDeadline(known.then(came => came || load()), SHARER_MS, false)

  /** The member's own post, which earns them something where others don't. */
  const onlySelf = (post?: Authored) => {
    const id = sharerId()
    return fenxiaoEnabled.value && communityShareOnlySelf.value && isFenxiaoMember.value && !!id && Number(id) === post?.member_id
  }
  const shareWithMid = (post?: Authored) => !communityShareOnlySelf.value || onlySelf(post)

  return { onlySelf, shareWithMid, readyMid }
}
