/*
 * Checks the helpers that put a reward task into words and numbers: its progress, its title, who
 * may join, and what the reward and its coupons amount to. Each case spreads the fields it is
 * about over one bare task, so the helpers also have to cope with the many fields left out.
 */
import { beforeEach, expect, it } from 'vitest'
import '@/locale/pageMessages'
import { couponCount, joinScopeLines, type RewardRule, rewardProgressPercent, rewardTaskTitle, rewardTicket, shownReward } from '@/addon/sow_community/rewards'
import { phone } from './support/phone'

const task: RewardRule = { rule_id: 1, type: 1, reward_status: 0 }

beforeEach(() => { phone.pages[0]!.route = 'addon/sow_community/pages/reward_detail' })

// The result is capped (7 of 5 gives 100) and rounded down (2 of 3 gives 66). 29 of 100 guards
// that rounding: 29 / 100 * 100 is 28.999999999999996 in floating point, so a plain floor would
// show 28.
it.each([
  [7, 5, 100], [1, 3, 33], [2, 3, 66], [29, 100, 29], [4, 0, 0], [undefined, undefined, 0],
])('%s of %s are %i%%', (my_num, num, percent) => {
  expect(rewardProgressPercent({ ...task, my_num, num })).toBe(percent)
})

it('a task is called by its name, else by what it asks for', () => {
  expect(rewardTaskTitle({ ...task, activity_name: '合照', num: 2 })).toBe('合照')
  expect(rewardTaskTitle({ ...task, type: 3, activity_name: '', num: 2 })).toBe('评论 x2')
})

it.each<[RewardRule['join_type'], string[]]>([
  [null, ['全员可参加']],
  [[], ['全员可参加']],
  [[{ name: '等级', sub: [{ name: '银卡' }, { name: '' }, { name: '金卡' }] }, { name: '标签', sub: [{ name: '新' }], sub_all: true }, { name: '城市' }], ['等级-银卡、金卡', '标签-全部', '城市-全部']],
])('who may take part: %o', (join_type, lines) => {
  expect(joinScopeLines({ ...task, join_type })).toEqual(lines)
})

it('what was issued counts, not what was promised', () => {
  const coupon = { coupon_id: 1, title: '券', price: 5, num: '2' }
  const promised = { ...task, reward_json: { point: 10, coupon: [coupon] } }
  expect(couponCount(shownReward(promised))).toBe(2)
  // Once reward_status is 2 the promise in reward_json no longer counts, even if no detail of the
  // issue came with it.
  expect(shownReward({ ...promised, reward_status: 2, rewarded_detail: null })).toEqual({ coupon: undefined })
  expect(shownReward({ ...promised, reward_status: 2, rewarded_detail: { point: 3, coupon_json: [coupon] } })).toMatchObject({ point: 3, coupon: [coupon] })
})

it.each([
  [{ min_condition_money: '59.00', valid_type: 1, length: 30 }, '满59元可用', '领取后30天内有效'],
  [{ min_condition_money: '0.00', valid_type: 2, valid_end_time: '2027-01-26 10:00:00' }, '无门槛', '有效期至 2027-01-26'],
])('a coupon says when it can be used: %o', (coupon, condition, validity) => {
  expect(rewardTicket({ coupon_id: 1, title: '券', price: 5, ...coupon })).toMatchObject({ condition, validity })
})
