import { afterEach, describe, expect, it, vi } from 'vitest'
import { readSlot, slotStages } from '@/addon/seckill/slots'
import { stageAt } from '@/components/activity/stages'

afterEach(() => { vi.useRealTimers() })

/** The shop's clock is eight hours ahead of UTC. */
const at = (clock: string, day = 10) => new Date(`2026-05-${day}T${clock}+08:00`).getTime()
const hours = (start: number, end: number, status: number) =>
  ({ id: 1, name: '', start_time: start * 3600, end_time: end * 3600, start_time_format: '', end_time_format: '', status })

describe('a slot goes on from the state that the server gave', () => {
  it.each([
    ['to come, then on, then over', '09:59:50', hours(10, 12, 1), [['09:59:59', 'soon'], ['10:00:00', 'on'], ['12:00:00', 'over']]],
    ['on until its end', '11:00:00', hours(10, 12, 2), [['11:59:59', 'on'], ['12:00:00', 'over']]],
    ['over, whatever its times say', '11:00:00', hours(10, 12, 0), [['11:00:00', 'over']]],
    ['an answer that comes a moment late', '10:00:01', hours(10, 12, 1), [['10:00:01', 'on']]],
    ['the whole day', '01:00:00', hours(0, 24, 2), [['23:59:59', 'on']]],
    ['begun before midnight', '00:30:00', hours(23, 1, 2), [['00:59:59', 'on'], ['01:00:00', 'over']]],
  ] as const)('%s', (_, read, slot, expected) => {
    vi.useFakeTimers({ now: at(read) })
    const stages = slotStages(readSlot(slot))
    expect(expected.map(([clock]) => [clock, stageAt(stages, at(clock))?.state])).toEqual(expected)
  })

  it('beyond midnight', () => {
    vi.useFakeTimers({ now: at('23:50:00') })
    const [tonight, tomorrow] = [hours(20, 24, 2), hours(0, 2, 1)].map(slot => slotStages(readSlot(slot)))
    expect([stageAt(tonight!, at('00:00:00', 11))?.state, stageAt(tomorrow!, at('23:59:59'))?.state, stageAt(tomorrow!, at('00:00:00', 11))?.state]).toEqual(['over', 'soon', 'on'])
  })
})
