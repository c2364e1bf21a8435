import { markPage } from '@/routing/currentPage'
import { singleFlight } from '@/utils/async'

/** For a checkout that can't order at its price: another phone may have ordered the same, and nothing is left to do here. `find` looks for that, and gives what leads on. */
export const leaveOrdered = (find: () => Promise<(() => unknown) | undefined>) => singleFlight('leaveOrdered', async () => {
  const isHere = markPage()
  const leave = await find().catch(() => undefined)
  if (!leave || !isHere()) return
  // The server's own words say less.
  uni.hideToast()
  await leave()
})
