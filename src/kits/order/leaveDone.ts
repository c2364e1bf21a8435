import { markPage } from '@/routing/currentPage'
import { singleFlight } from '@/utils/async'

/** For a page whose step the server refuses: another phone may have taken it, and nothing is left to do here. `find` looks for that, and gives what leads on. */
export const leaveDone = (find: () => Promise<(() => unknown) | undefined>) => singleFlight('leaveDone', async () => {
  const isHere = markPage()
  const leave = await find().catch(() => undefined)
  if (!leave || !isHere()) return
  // The server's own words say less.
  uni.hideToast()
  await leave()
})
