import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { planEffect, useEffectRuns } from '@/components/effects/plan'
import { withOpacity } from '@/diy/widget/style'
import { openPage } from './support/framework'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

describe('the runs of an effect', () => {
  it.each([
    ['gift_box', 3, 'red-packet-rain', [0, 6000, 12000], 8000],
    ['something new', 1, 'red-packet-rain', [0], 8000],
    ['firecrackers', 3, 'simple-firework', [0, 12000, 24000], 10000],
    ['', 3, undefined, [], undefined],
  ])('%s, %i times', (key, runs, type, starts, duration) => {
    const plan = planEffect(key, runs)
    expect(plan.map(run => run.start)).toEqual(starts)
    expect(plan.every(run => run.type === type && run.duration === duration)).toBe(true)
  })

  it('ends for good when the page is left', () => {
    const show = vi.fn()
    const { page: over, fire } = openPage(() => useEffectRuns(planEffect('red_packet', 3), show))
    vi.advanceTimersByTime(7000)
    expect(show).toHaveBeenCalledTimes(2)
    fire('onHide')
    expect(over.value).toBe(true)
    expect(vi.getTimerCount()).toBe(0)
    fire('onShow')
    vi.advanceTimersByTime(20_000)
    expect(show).toHaveBeenCalledTimes(2)
    expect(over.value).toBe(true)
  })
})

it.each([
  ['#FF0000', 5, '#FF000080'],
  ['#ff0000', '10', '#ff0000FF'],
  ['#FF0000', 0, '#FF000000'],
  ['#FF0000', 12, '#FF0000FF'],
  ['#FF0000', undefined, '#FF0000'],
  ['rgba(0,0,0,.5)', 5, 'rgba(0,0,0,.5)'],
  ['', 5, undefined],
])('the colour %s with opacity %s is %s', (color, opacity, result) => {
  expect(withOpacity(color, opacity)).toBe(result)
})
