import { bindReferralCode } from '@/api/referral'
import { takeIdentity } from '@/stores/identity'
import { singleFlight } from '@/utils/async'
import { apiClient, isRefusal, path } from '@/utils/request'
import { typedReferrer } from '@/utils/typedReferrer'
import { readySharer, sharerId } from './useShare'

/** The code that was sent last, and under which login: the member has read what became of that. */
let told = ''

/** Binds the friend whose code was typed. Without an answer it waits for the next occasion; false after a refusal. */
async function bindTyped(code: string, token: string): Promise<boolean> {
  const attempt = `${code}:${token}`
  const silentFailure = attempt === told
  told = attempt
  const isBound = await bindReferralCode(code, { silentFailure }).then(() => true, (failure) => {
    if (isRefusal(failure)) return false
    throw failure
  })
  typedReferrer.value = ''
  if (isBound) uni.$emit('bindReferral:success')
  return isBound
}

/**
 * Tells the server who brought the member, also for who logs in on the way: the friend whose code they have typed, else
 * the one whose link they came by, once for each friend.
 */
export async function bindReferrer() {
  const pid = Number(uni.getStorageSync('pid'))
  const login = takeIdentity()
  /** Names the member: another one on this phone is bound, too. */
  const done = `fenxiao_pid_bind_done_${pid}`
  const needsLink = () => pid > 0 && !(sharerId() && String(uni.getStorageSync(done)) === String(sharerId()))
  if (!login.token || !(typedReferrer.value || needsLink())) return
  await singleFlight(`${done}:${login.token}`, async () => {
    const isBound = !!typedReferrer.value && (await bindTyped(typedReferrer.value, login.token))
    if (!needsLink()) return
    const source = String(uni.getStorageSync('fenxiao_source') ?? '')
    if (!isBound) await apiClient.post(path`shop_fenxiao/fenxiao_member/bind_pid`, { pid, source }, { silentFailure: true })
    if (await readySharer() && login.holds()) uni.setStorageSync(done, sharerId())
  }).catch(() => {})
}
