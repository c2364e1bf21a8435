import { modifyMemberField, type MemberField } from '@/api/member'
import type { MemberProfile } from '@/stores/member'
import { takeIdentity } from '@/stores/identity'
import { isRefusal } from '@/utils/request'

/** Changes one field of the member. The app shows it once the server has taken it; true when that is so. */
export async function changeProfile(field: MemberField, value: string | number, shown: Partial<MemberProfile>): Promise<boolean> {
  const identity = takeIdentity()
  try {
    await modifyMemberField({ field, value })
  } catch (failure) {
    // The request client has told the member why.
    if (!isRefusal(failure)) void identity.store.getMemberInfo(null, true)
    return false
  }
  const { info } = identity.store
  if (identity.holds() && info) Object.assign(info, shown)
  return true
}
