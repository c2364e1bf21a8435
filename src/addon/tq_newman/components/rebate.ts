import { formatMoney } from '@/utils/money'
import { type NewmanActivity, type NewmanProgress, REBATE_ACTIVITIES } from '../api'

/** For the pages of one activity. */
export const missingActivity = { url: REBATE_ACTIVITIES, title: '活动不存在', noId: '缺少活动id' }

/** What an activity gives: "8%" of an order, or "5.00元". */
export const rewardText = ({ reward_type }: Pick<NewmanActivity, 'reward_type'>, value: number | string = 0) =>
  (Number(reward_type ?? 0) === 0 ? `${Number(value)}%` : `${formatMoney(value)}元`)

/** How an activity rewards: "每推广3单循环奖励，最高返8%". */
export const roundText = (activity: Pick<NewmanActivity, 'max_count' | 'max_value' | 'reward_type'>) =>
  `每推广${activity.max_count ?? 0}单循环奖励，最高返${rewardText(activity, activity.max_value)}`

/** An amount to be read at a glance: "1,500,000.00". */
export const bigMoney = (amount: number | string | undefined) => (formatMoney(amount) || '0.00').replace(/\B(?=(\d{3})+\.)/g, ',')

/** The round that is under way: how much of it is done, and what the orders that are missing will give. */
export function progressOf({ current_num, max_count, reward_rule }: NewmanProgress) {
  const [done, all] = [Number(current_num) || 0, Number(max_count) || 0]
  const steps = Array.isArray(reward_rule) ? reward_rule : []
  const ahead = steps.filter(({ count }) => count > done).reduce((sum, { value }) => sum + (Number(value) || 0), 0)
  return {
    done,
    all,
    percent: (done / all) * 100,
    missing: Math.max(0, all - done),
    /** 0.1 and 0.2 are 0.3. */
    ahead: Number(formatMoney(ahead)),
    steps: steps.map(({ count, value }) => ({ count, value, state: count < done ? '已完成' : Number(count) === done ? '当前' : '未完成' })),
  }
}

export const hasEnded = ({ activity_status }: NewmanActivity) => Number(activity_status) === 2
