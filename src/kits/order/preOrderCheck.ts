import { getMemberInfo, getReferralConfig } from '@/api/referral'
import { bindReferrer } from '@/hooks/bindReferrer'
import { translate } from '@/locale'
import { markPage } from '@/routing/currentPage'
import { useSystemStore } from '@/stores/system'
import { showToast } from '@/utils/toast'

/** Nobody shall wait longer for an answer that only a few shops need. */
const QUIET = { silentFailure: true, timeout: 5000 }

/** What can't be found out is a no. */
async function lacksReferrer(): Promise<boolean> {
  if (!useSystemStore().siteAddons.includes('shop_fenxiao')) return false
  try {
    const { data: config } = await getReferralConfig(QUIET)
    if (!Number(config?.fenxiao_config?.is_bind_required)) return false
    // The friend's link may not have got through yet.
    await bindReferrer()
    const { data: member } = await getMemberInfo(QUIET)
    return !Number(member?.is_bind)
  } catch {
    return false
  }
}

/**
 * Asked just before an order is created. Some shops want every buyer to name who brought them: then it opens the
 * dialog for the code (`BindReferral`, which the page has to hold) and says no, as it does to who has left the page meanwhile.
 */
export async function preOrderCheck(): Promise<boolean> {
  const isHere = markPage()
  const mayOrder = !(await lacksReferrer())
  if (!isHere()) return false
  if (!mayOrder) {
    showToast(translate('referralBindRequired'))
    uni.$emit('bindReferral:show')
  }
  return mayOrder
}
