import { translate } from '@/locale'
import { formatMoney } from '@/utils/money'
import { apiClient, path } from '@/utils/request'

export interface RewardCoupon {
  coupon_id: number
  price: number | string
  title: string
  type_name?: string
  /** 0: for any sum. */
  min_condition_money?: number | string
  num?: number | string
  /** 1: for `length` days after it was received, else until `valid_end_time`. */
  valid_type?: number | string
  valid_end_time?: string | null
  length?: number | string
}

export interface RewardJoinScope { name?: string; sub?: { name?: string }[]; sub_all?: boolean }

export interface Reward { point?: number | string; balance?: number | string; coupon?: RewardCoupon[] }

/** A task: who posts, likes or comments so often in its time gets a reward. */
export interface RewardRule {
  rule_id: number
  /** 1: posts, 2: likes, 3: comments. */
  type: number
  activity_name?: string
  num?: number
  my_num?: number
  /** 0: running, 1: done and waiting for the reward, 2: the reward was issued, 3: still to come, 4: over. */
  reward_status: number
  /** Only false keeps the member out. */
  is_join?: boolean
  /** Who may take part; everybody without one. */
  join_type?: RewardJoinScope[] | null
  start_time?: string
  end_time?: string
  reward_json?: Reward | null
  rewarded_detail?: Reward & { coupon_json?: RewardCoupon[]; create_time?: string } | null
}

export const getRewards = () => apiClient.get<{ list?: RewardRule[] }>(path`sow_community/reward/list`)
export const getReward = (rule_id: number | string) => apiClient.get<RewardRule>(path`sow_community/reward/detail`, { rule_id })

const types: Record<number, { key: string; icon: string }> = {
  1: { key: 'typePublish', icon: 'i-ri-edit-line' },
  2: { key: 'typeLike', icon: 'i-ri-heart-3-line' },
  3: { key: 'typeComment', icon: 'i-ri-chat-3-line' },
}
const statuses: Record<number, { key: string; tone: string }> = {
  0: { key: 'statusDoing', tone: '' },
  1: { key: 'statusWait', tone: 'bg-notice! text-notice-ink!' },
  2: { key: 'statusRewarded', tone: 'bg-success! text-white!' },
  3: { key: 'statusNotStart', tone: 'bg-ground! text-ink-2!' },
  4: { key: 'statusEnded', tone: 'bg-ground! text-ink-2!' },
}
const textOf = (known?: { key: string }) => (known ? translate(known.key) : '')

export const rewardTypeIcon = (type: number) => types[type]?.icon ?? ''
export const rewardStatusText = (status: number) => textOf(statuses[status])
export const rewardStatusTone = (status: number) => statuses[status]?.tone ?? ''
export const rewardTaskTitle = ({ activity_name, type, num }: RewardRule) => activity_name || `${textOf(types[type])} x${num ?? 0}`

export function rewardProgressPercent({ my_num, num }: RewardRule) {
  const percent = 100 * Number(my_num) / Number(num)
  return Number.isFinite(percent) ? Math.min(100, Math.floor(percent)) : 0
}

export function joinScopeText({ sub, sub_all }: RewardJoinScope): string {
  const names = sub_all ? [] : (sub ?? []).map(({ name }) => name).filter(Boolean)
  return names.join('、') || translate('joinAll')
}

export const joinScopes = ({ join_type }: RewardRule) => (Array.isArray(join_type) ? join_type : [])

export function joinScopeLines(rule: RewardRule): string[] {
  const lines = joinScopes(rule).map(scope => `${scope.name ?? ''}-${joinScopeText(scope)}`)
  return lines.length ? lines : [translate('joinAllCanJoin')]
}

export const isIssued = ({ reward_status }: RewardRule) => Number(reward_status) === 2

/** What a task promises, or has brought once that was issued. */
export function shownReward(rule: RewardRule): Reward {
  if (!isIssued(rule)) return rule.reward_json ?? {}
  return { ...rule.rewarded_detail, coupon: rule.rewarded_detail?.coupon_json }
}

/** The sums of a reward that there are, each with its name. */
export const rewardSums = ({ point, balance }: Reward) => [
  { text: translate('point'), sum: Number(point), icon: 'i-ri-copper-coin-line' },
  { text: translate('balance'), sum: formatMoney(balance), icon: 'i-ri-wallet-3-line' },
].filter(({ sum }) => Number(sum) > 0)

export const couponCount = ({ coupon }: Reward) => (coupon ?? []).reduce((count, { num }) => count + (Number(num) || 0), 0)

/** What `CouponCard` shows of it. */
export const rewardTicket = ({ price, title, type_name, min_condition_money, valid_type, valid_end_time, length }: RewardCoupon) => ({
  price,
  title,
  kind: type_name,
  condition: Number(min_condition_money) > 0 ? translate('fullAmount', { amount: Number(min_condition_money) }) : translate('noThreshold'),
  validity: Number(valid_type) === 1 ? translate('validAfterReceive', { days: length ?? '' }) : translate('validUntil', { time: valid_end_time?.slice(0, 10) ?? '' }),
})
