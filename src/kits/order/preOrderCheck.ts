import { getMemberInfo, getReferralConfig } from '@/api/referral'
import { translate } from '@/locale'
import { useSystemStore } from '@/stores/system'
import { showToast } from '@/utils/toast'

/** Nobody shall wait longer for an answer that only a few shops need. */
const QUIET = { silentFailure: true, timeout: 5000 }

/**
 * Asked just before an order is created. Some shops want every buyer to name who brought them: then it opens the
 * dialog for the code (`BindReferral`, which the page has to hold) and says no. What it can't find out is a yes.
 */
export async function preOrderCheck(): Promise<boolean> {
  if (!useSystemStore().siteAddons.includes('shop_fenxiao')) return true
  try {
    const { data: config } = await getReferralConfig(QUIET)
    if (!Number(config?.fenxiao_config?.is_bind_required)) return true
    const { data: member } = await getMemberInfo(QUIET)
    if (Number(member?.is_bind)) return true
  } catch {
    return true
  }
  showToast(translate('referralBindRequired'))
  uni.$emit('bindReferral:show')
  return false
}
