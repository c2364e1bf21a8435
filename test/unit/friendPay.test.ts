/*
 * Drives the friend-pay page with fake timers and counts the requests in the demo shop's log, to
 * check when the page reads again and when it stops.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { useFriendPay } from '@/app/pages/friendspay/friendPay'
import { openPage } from './support/framework'
import { shop } from './support/phone'

const PATH = 'pay/friendspay/info/shop/1'

// Only these two timers are faked. setImmediate stays real, because the test needs it to let the
// demo shop answer.
beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }))

it('an order in between is read every three seconds until it is settled, also after a broken answer', async () => {
  const { page, fire } = openPage(useFriendPay)
  const after = async (ms: number, status?: number) => {
    shop.trouble(status === undefined ? { path: PATH, status: 502, text: 'busy' } : { path: PATH, data: { status } })
    await vi.advanceTimersByTimeAsync(ms)
    // The demo shop answers in real time.
    await new Promise(setImmediate)
    return [shop.log(PATH).length, page.value?.status]
  }
  shop.trouble({ path: PATH, data: { status: 0 } })
  fire('onLoad', { type: 'shop', id: '1' })
  fire('onShow')
  await vi.waitFor(() => expect(page.value?.status).toBe(0))
  expect(await after(2900)).toEqual([1, 0])
  // 2900 and 100 make the three seconds. This second answer is broken, and the status stays 0.
  expect(await after(100)).toEqual([2, 0])
  fire('onHide')
  expect(await after(9000, 0)).toEqual([2, 0])
  fire('onShow')
  await after(0, 0)
  await after(3000, 2)
  await vi.waitFor(() => expect(page.value?.status).toBe(2))
  // Being shown caused the third reading and the timer the fourth, which found status 2 and ended
  // the polling.
  expect(await after(9000, 2)).toEqual([4, 2])
})
