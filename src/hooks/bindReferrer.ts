import { takeIdentity } from '@/stores/identity'
import { singleFlight } from '@/utils/async'
import { apiClient, path } from '@/utils/request'
import { readySharer, sharerId } from './useShare'

/** Tells the server which friend's link the member came by, once for each friend; also for who logs in on the way. */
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
