/*
 * Moves the clock by hand to check what lives by time: the server's time as learned from its
 * answers, the shop's calendar day, count-downs, and lists that are read again when their rows
 * end. `answer` plays one exchange with the server, and `beforeEach` begins at NOON with an exact
 * one, so that no offset is carried over from the test before. Setting the system time moves the
 * date alone, whereas advancing the timers also fires what falls due.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { rereadEnded, rereadWhile } from '@/hooks/rereadWhile'
import { useCountDown } from '@/hooks/useCountDown'
import { usePagedRows } from '@/hooks/usePagedRows'
import { askTime, serverNow } from '@/utils/clock'
import { shopDay, shopDayText, shopMoment } from '@/utils/time'
import { openPage } from './support/framework'

const DAY = 86_400_000
const NOON = Date.UTC(2025, 8, 15, 4) // 12:00 in the shop

/** An answer that the server wrote so many milliseconds off this phone's clock. */
function answer(off: number, took = 100) {
  const tell = askTime()
  vi.setSystemTime(Date.now() + took)
  // `toUTCString` drops the milliseconds, so even an exact server is known only to the second.
  tell({ Date: new Date(Date.now() + off).toUTCString() })
}
const off = () => serverNow() - Date.now()

beforeEach(() => {
  vi.useFakeTimers({ now: NOON })
  answer(0)
})
afterEach(() => void vi.useRealTimers())

describe('the server\'s time', () => {
  it('is this phone\'s own while that is right', () => {
    answer(300)
    // 300 ms ahead and 400 behind both lie within that second, so neither counts as an offset.
    answer(-400, 900)
    expect(off()).toBe(0)
  })

  it.each([2 * DAY, -2 * DAY])('is told by the answers on a phone that is %d ms off', (wrong) => {
    answer(wrong)
    // The header loses up to 999 ms and the trip takes 100, together just under 1100.
    expect(Math.abs(off() - wrong)).toBeLessThanOrEqual(1100)
  })

  it('isn\'t told by an answer that is old, or came while the clock was set back', () => {
    const before = off()
    // Four answers to pass over: one that took more than ten seconds, one during which the clock
    // went back by five, one whose date can't be read, and one without headers.
    answer(DAY, 10_001)
    answer(DAY, -5000)
    askTime()({ date: 'soon' })
    askTime()()
    expect(off()).toBe(before)
  })
})

describe('the shop\'s day', () => {
  const zone = process.env.TZ
  afterEach(() => void (process.env.TZ = zone))

  it.each(['Asia/Shanghai', 'America/New_York', 'Pacific/Auckland'])('is the same for a member in %s', (place) => {
    // Node takes up a new zone at once, so local dates shift under the code while the shop's must
    // not.
    process.env.TZ = place
    expect(shopMoment('2025-09-15 12:00:00')).toBe(NOON)
    expect(shopMoment('2025/9/15')).toBe(shopDay())
    expect([shopDayText(), shopDayText(16)]).toEqual(['2025-09-15', '2025-10-01'])
    // Twelve hours after noon is the shop's midnight, and two seconds more are surely the next
    // day.
    vi.setSystemTime(NOON + DAY / 2 + 2000)
    expect(shopDayText()).toBe('2025-09-16')
    expect(shopMoment('长期有效')).toBeUndefined()
  })
})

describe('a count-down', () => {
  const open = (end: () => number | undefined, over = vi.fn()) => ({ ...openPage(() => useCountDown(end, over)), over })

  it('runs by the server\'s time to its end, tells it once, and stops', async () => {
    answer(DAY)
    // One day, one hour and 1.5 seconds by the server, shown rounded down as 01 seconds. Counted
    // by the phone, which is a day behind, it would show two days.
    const end = serverNow() + DAY + 3_601_500
    const { page: left, over, close } = open(() => end)
    expect(left.value).toMatchObject({ days: '1', hours: '01', allHours: '25', minutes: '00', seconds: '01', over: false })
    await vi.advanceTimersByTimeAsync(1000)
    expect(left.value.seconds).toBe('00')
    // Jumps without firing a tick. Of the day, hour and half second then left, 1500 ms remain: one
    // tick later 500 ms are still to go, and the next one passes the end.
    vi.setSystemTime(Date.now() + DAY + 3_599_000)
    await vi.advanceTimersByTimeAsync(1000)
    expect(over).not.toHaveBeenCalled()
    await vi.advanceTimersByTimeAsync(1000)
    expect(left.value.over).toBe(true)
    expect(over).toHaveBeenCalledOnce()
    expect(vi.getTimerCount()).toBe(0)
    close()
  })

  it('rests while its page is covered, and tells the end when it shows again', async () => {
    const covered = open(() => NOON + 60_000)
    const above = open(() => NOON + DAY)
    // Two count-downs share a single timer, which stops once no visible page needs it.
    expect(vi.getTimerCount()).toBe(1)
    covered.fire('onHide')
    above.close()
    await vi.advanceTimersByTimeAsync(0)
    expect(vi.getTimerCount()).toBe(0)
    await vi.advanceTimersByTimeAsync(90_000)
    expect(covered.over).not.toHaveBeenCalled()
    covered.fire('onShow')
    await vi.advanceTimersByTimeAsync(0)
    expect(covered.over).toHaveBeenCalledOnce()
    expect(covered.page.value.over).toBe(true)
    covered.close()
  })
})

it('what never settles is asked for ever less often', async () => {
  const read = vi.fn(async () => {})
  openPage(() => rereadWhile(() => true, read))
  await vi.advanceTimersByTimeAsync(30_000)
  // More than eight reads in half a minute would make over 960 in an hour at a steady pace. The
  // bound of 120 below holds only if the pauses grow.
  expect(read.mock.calls.length).toBeGreaterThan(8)
  await vi.advanceTimersByTimeAsync(DAY / 24)
  expect(read.mock.calls.length).toBeLessThan(120)
})

describe('a list over which time passes', () => {
  /** Three rows: one stays as it is for an hour, one for two, one for ever. The shop says how they ended a moment later. */
  const ends = [1, 2, Infinity].map(hours => NOON + hours * DAY / 24)
  const SETTLED_MS = 5000
  // For five seconds after its end a row still comes with an `until` that has passed, so one
  // reading at the end isn't enough. The third row never has one.
  const load = vi.fn(async () => ({ rows: ends.map((end, id) => ({ id, until: end + SETTLED_MS <= Date.now() || end === Infinity ? undefined : end })) }))
  const open = () => openPage(() => {
    const list = usePagedRows(load, { open: true, id: row => row.id })
    rereadEnded(() => list.rows.value, row => row.until, list.reread)
    return list
  })
  const running = ({ rows }: ReturnType<typeof open>['page']) => rows.value.filter(row => row.until).map(row => row.id)

  it('reads what has ended again until the shop tells how, and nothing in between', async () => {
    const { page: list } = open()
    // 57.6 minutes, just short of the first end. The same again makes 115.2, after the first end
    // and before the second at 120.
    await vi.advanceTimersByTimeAsync(DAY / 25)
    expect([running(list), load.mock.calls.length]).toEqual([[0, 1], 1])
    await vi.advanceTimersByTimeAsync(DAY / 25)
    expect(running(list)).toEqual([1])
    const asked = load.mock.calls.length
    expect(asked).toBeLessThan(5)
    await vi.advanceTimersByTimeAsync(DAY)
    expect(running(list)).toEqual([])
    expect(load.mock.calls.length - asked).toBeLessThan(4)
  })

  it('is read again when it shows after a while, not after a glance at another page', async () => {
    const { fire } = open()
    await vi.advanceTimersByTimeAsync(100)
    load.mockClear()
    // The calls add up over both rounds: none after a minute away, one in all after a day.
    for (const [away, reads] of [[60_000, 0], [DAY, 1]] as const) {
      fire('onHide')
      vi.setSystemTime(Date.now() + away)
      fire('onShow')
      await vi.advanceTimersByTimeAsync(100)
      expect(load).toHaveBeenCalledTimes(reads)
    }
  })
})
