/*
 * Checks the sums and step states that progressOf derives from a rebate round, and how bigMoney
 * writes amounts, including ones that are no number.
 */
import { expect, it } from 'vitest'
import { bigMoney, progressOf } from '@/addon/tq_newman/components/rebate'

const rule = (...values: (number | string)[]) => values.map((value, index) => ({ count: index + 1, value }))
const states = (done: number, now: number, open: number) => [...Array(done).fill('已完成'), ...Array(now).fill('当前'), ...Array(open).fill('未完成')]

it.each([
  ['in the middle', { current_num: 2, max_count: 5, reward_rule: rule(1, 2, 3, 4, 5) }, { percent: 40, missing: 3, ahead: 12 }, states(1, 1, 3)],
  ['just begun', { current_num: 0, max_count: 2, reward_rule: rule('0.1', '0.2') }, { percent: 0, missing: 2, ahead: 0.3 }, states(0, 0, 2)],
  ['full', { current_num: 3, max_count: 3, reward_rule: rule(1, 2, 3) }, { percent: 100, missing: 0, ahead: 0 }, states(2, 1, 0)],
  ['that nobody described', {}, { percent: NaN, missing: 0, ahead: 0 }, []],
])('tells how far a round is that is %s', (_, round, told, steps) => {
  // With 2 of 5 reached, percent is 40, 3 are missing and 3 + 4 + 5 = 12 lies ahead; the step just
  // reached is the current one. '0.1' and '0.2' must add up to exactly 0.3, which plain floating
  // point misses.
  const progress = progressOf({ activity_id: 1, ...round })
  expect(progress).toMatchObject(told)
  expect(progress.steps.map(({ state }) => state)).toEqual(steps)
})

it.each([[1500000, '1,500,000.00'], ['999.5', '999.50'], [-1234.5, '-1,234.50'], ['none', '0.00'], [undefined, '0.00']])('writes %s as %s', (amount, text) => {
  expect(bigMoney(amount)).toBe(text)
})
