/*
 * Checks the words and numbers that are worked out from a promotion task: its cards of facts, the
 * member's progress, the moment its clock runs to, and the ranks of reward tiers. Each row is
 * spread over one running task and tells just what differs. The spread is shallow, so a row with
 * rules replaces the whole list of them.
 */
import { beforeEach, expect, it } from 'vitest'
import type { FenxiaoTask } from '@/addon/shop_fenxiao/api'
import { ranksOf } from '@/addon/shop_fenxiao/components/sale'
import { progressOf, taskCards, turnOf } from '@/addon/shop_fenxiao/components/task'

beforeEach(() => uni.reLaunch({ url: '/addon/shop_fenxiao/pages/task_detail' }))

const orders = { title: '推广订单', util: '单', end_data: 10 }
const money = { title: '推广金额', util: '元', end_data: '100' }
/**
 * The rows below give the codes their meaning: status 1 hasn't begun, 2 runs and 3 has ended;
 * time_type 2 has no end; times 0 sets no limit; level_type 1 admits all levels.
 */
const running: FenxiaoTask = {
  id: 1, name: '推广赛', status: 2, time_type: '1', start_time: '2025-01-01 00:00:00', end_time: '2025-02-01 00:00:00', type: 1, times: 0, level_type: 1,
  rules: [{ condition: { type: ['order_num'], order_num: 10, order_money: '0.00', child_num: 0 }, reward: { commission: '6.6' } }], task_data: orders,
}
/**
 * Here the condition's type is a plain string and not a list, and both forms have to work. Three
 * completed rounds at 8 each make the 24.00 in the card of rewards.
 */
const paidByMoney: Partial<FenxiaoTask> = {
  rules: [{ condition: { type: 'order_money', order_num: 0, order_money: '100.00' }, reward: { commission: 8 } }],
  task_member: { complete_num: 3, task_data: { ...money, now_data: 35.5, show_progress: { rate: '35.5' } } }, times: '5',
}

it.each<[string, Partial<FenxiaoTask>, string[], string[]]>([
  ['without a first step', {}, ['任务内容：推广订单达10单', '参与次数：不限次', '活动时间：2025-01-01 至 2025-02-01（已开始）', '奖励说明：推广订单达10单即可获得6.60元佣金', '参与等级：全部等级'], ['完成次数']],
  ['that counts money', paidByMoney, ['完成金额：推广金额已达 35.50 元', '完成次数：3/5次', '领取奖励：累计领取3次奖励共计24.00元', '任务内容：推广金额达100.00元'], []],
  ['without an end, for some levels', { time_type: '2', end_time: '', level_type: '2', level_data: { 2: '银牌', 3: '金牌' }, type: 2 }, ['活动时间：2025-01-01 至 长期有效（已开始）', '参与等级：银牌,金牌'], ['参与次数']],
  ['that hasn\'t begun', { ...paidByMoney, status: 1 }, ['活动时间：2025-01-01 至 2025-02-01（未开始）'], ['完成进度', '完成次数']],
  ['that counts people, and tells little', { rules: [{ condition: { child_num: 5 } }], task_data: { title: '新增会员', util: '人' }, start_time: '' }, ['任务内容：新增会员达5人', '活动时间：-- 至 2025-02-01（已开始）'], []],
])('tells all about a task %s', (_, task, said, unsaid) => {
  // Titles and facts become one flat list with each label joined to its text, so a row can name
  // either, in any order.
  const text = taskCards({ ...running, ...task }).flatMap(({ title, facts }) => [title, ...facts.map(({ label, text }) => label + text)])
  expect(text).toEqual(expect.arrayContaining(said))
  for (const words of unsaid) expect(text.join()).not.toContain(words)
})

// Money keeps two decimals and a count has none. Without task data the target is '--' and the
// percentage 0.
it.each<[string, Partial<FenxiaoTask>, object]>([
  ['none yet', {}, { reached: '0', target: '10', percent: 0 }],
  ['money', paidByMoney, { reached: '35.50', target: '100.00', percent: 35.5 }],
  ['what nobody told', { task_data: undefined }, { reached: '0', target: '--', percent: 0 }],
])('shows how far the member is: %s', (_, task, progress) => {
  expect(progressOf({ ...running, ...task })).toMatchObject(progress)
})

it.each<[string, Partial<FenxiaoTask>, string | undefined]>([
  ['to its beginning', { status: '1' }, '2025-01-01T00:00:00+08:00'],
  ['to its end', {}, '2025-02-01T00:00:00+08:00'],
  ['nowhere without an end', { time_type: '2' }, undefined],
  ['nowhere once it has ended', { status: 3 }, undefined],
])('a task\'s clock runs %s', (_, task, moment) => {
  // The server's times name no zone and are read as +08:00, whatever zone the machine is in. A row
  // without a moment expects undefined.
  expect(turnOf({ ...running, ...task })).toBe(moment && Date.parse(moment))
})

// A tier starts one past the end of the tier before: ends of 1, 3 and 10 give 1, 2-3 and 4-10. The
// '3' is text and must still count as a number, so that the next start is 4. A first tier that
// ends beyond 1 is named as the top ranks, and a tier of one rank by that rank alone.
it.each([
  [[1, '3', 10], ['第 1', '第 2-3', '第 4-10']],
  [['3', 5, 6], ['前 3', '第 4-5', '第 6']],
  [[5], ['前 5']],
])('names the ranks of tiers that end at %j', (ends, ranks) => {
  uni.reLaunch({ url: '/addon/shop_fenxiao/pages/sale_detail' })
  expect(ranksOf(ends.map(end => ({ end })))).toEqual(ranks)
})
