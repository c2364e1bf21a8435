import { bindReferralCode } from '@/api/referral'
import { readySharer, sharerId } from '@/hooks/useShare'
import { takeIdentity } from '@/stores/identity'
import { useSystemStore } from '@/stores/system'
import { singleFlight } from '@/utils/async'
import { apiClient, path } from '@/utils/request'
import { readScene } from '@/utils/scene'

/** Keeps who sent somebody here, and by what, until a login tells the server. */
function keepReferrer({ mid, from }: { mid?: string; from?: string }) {
  try {
    // The reason why somebody else's link was opened says nothing about this one.
    if (mid && mid !== String(uni.getStorageSync('pid') ?? '')) uni.removeStorageSync('fenxiao_source')
    if (mid) uni.setStorageSync('pid', mid)
    if (from) uni.setStorageSync('fenxiao_source', from)
  } catch {
    // A full phone must not keep anybody from the page.
  }
}

/** Remembers who sent the member here, and tells the server once the member is logged in: once for each referrer. */
export function captureReferrer({ query = {} }: { query?: Record<string, string | undefined> } = {}) {
  const scene = readScene(query.scene)
  keepReferrer({ mid: scene.mid || query.mid, from: scene.from || query.from })
  return bindReferrer()
}

/** Also for who has come by a link and logs in on the way. */
export async function bindReferrer() {
  const pid = Number(uni.getStorageSync('pid'))
  const login = takeIdentity()
  /** Names the member: another one on this phone is bound, too. */
  const done = `fenxiao_pid_bind_done_${pid}`
  const isDone = () => !!sharerId() && String(uni.getStorageSync(done)) === String(sharerId())
  if (!(pid > 0) || !login.token || isDone()) return
  await singleFlight(`${done}:${login.token}`, async () => {
    const source = String(uni.getStorageSync('fenxiao_source') ?? '')
    await apiClient.post(path`shop_fenxiao/fenxiao_member/bind_pid`, { pid, source }, { silentFailure: true })
    if (await readySharer() && login.holds()) uni.setStorageSync(done, sharerId())
  }).catch(() => {})
}

/** Whether members of this site bring friends. */
export const takesReferralCode = () => useSystemStore().siteAddons.includes('shop_fenxiao')

/** Binds the friend whose code a new member typed, once they are logged in. A refusal shows and holds nobody up. */
export function bindTypedReferrer(code: string) {
  if (code) bindReferralCode(code).then(() => uni.$emit('bindReferral:success'), () => {})
}
