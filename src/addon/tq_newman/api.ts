import type { Amount } from '@/utils/money'
import { apiClient, path } from '@/utils/request'

const PAGES = '/addon/tq_newman/pages'
export const REBATE_ACTIVITIES = `${PAGES}/activity`
export const REBATE_ACTIVITY = `${PAGES}/detail`
export const REBATE_PROGRESS = `${PAGES}/process`
export const REBATE_REWARDS = `${PAGES}/reward`
export const REBATE_FRIENDS = `${PAGES}/promotion`

/** What the orders of a round give, one after the other. */
export interface RebateStep { count: number; value: Amount }

/** Rewards are a share of the order (0, in percent) or amounts in yuan. */
interface Rewarding { reward_type?: Amount }

export interface NewmanActivity extends Rewarding {
  activity_id: number
  activity_name: string
  /** 1: runs, 2: has ended, 3: hasn't begun. */
  activity_status: Amount
  activity_status_text?: string
  image?: string
  /** Orders in a round, and the highest reward among them. */
  max_count?: Amount
  max_value?: Amount
  start_time?: string
  end_time?: string
}

export interface NewmanPeriodStat { new_members?: Amount; new_orders?: Amount; order_amount?: Amount; rebate_amount?: Amount }

export interface NewmanHome {
  /** A guest has none. */
  member?: { headimg?: string; nickname?: string } | null
  total_reward?: Amount
  total_num?: Amount
  total_round?: Amount
  data_stat?: { today?: NewmanPeriodStat; week?: NewmanPeriodStat; month?: NewmanPeriodStat }
  my_activity?: NewmanActivity[]
  reward_list?: { create_time?: string; amount?: Amount; activity?: { activity_name?: string } | null }[]
  promotion_list?: { headimg?: string; nickname?: string; create_time?: string }[]
}

export interface NewmanActivityDetail extends Rewarding {
  activity_id: number
  activity_name?: string
  start_time?: string
  end_time?: string
  image?: string
  rule_list?: RebateStep[]
  goods?: { goods_id: number; goods_name: string; goods_cover?: string; price?: Amount; sale_price?: Amount }[]
  /** The order with which the next round begins. */
  next_count?: Amount
}

/** How far a member has come in an activity. */
export interface NewmanProgress extends Rewarding {
  activity_id: number
  activity_name?: string
  start_time?: string
  end_time?: string
  current_round?: Amount
  /** Orders that count in this round so far. */
  current_num?: Amount
  max_count?: Amount
  max_value?: Amount
  total_num?: Amount
  total_reward?: Amount
  finish_round?: Amount
  reward_rule?: RebateStep[]
}

export interface NewmanReward {
  activity_name?: string
  order_sn?: string
  order_id?: Amount
  /** 0: pending. */
  is_settled?: Amount
  reward_round?: Amount
  reward_round_num?: Amount
  /** In percent; 0 where the reward is a fixed amount. */
  reward_rate?: Amount
  amount?: Amount
  create_time?: string
}

export interface NewmanRewardSummary {
  total_reward?: Amount
  total_unsettled?: Amount
  total_settled?: Amount
  total_orders?: Amount
  list?: NewmanReward[]
}

/** Who came by the member's invitation. */
export interface NewmanPromotion { headimg?: string; nickname?: string; mobile?: string; create_time?: string }

export const tqNewmanApi = {
  getNewmanIndex: () => apiClient.get<NewmanHome>(path`tq_newman/index`, {}, { failureText: '网络异常，请稍后重试' }),
  getNewmanActivityList: () => apiClient.getList<NewmanActivity>(path`tq_newman/activity/list`, {}, { failureText: '获取活动列表失败' }),
  getNewmanActivityDetail: (id: Amount) => apiClient.get<NewmanActivityDetail>(path`tq_newman/activity/detail/${id}`, {}, { failureText: '获取活动详情失败' }),
  getNewmanProcess: (id: Amount) => apiClient.get<NewmanProgress>(path`tq_newman/activity/process/${id}`, {}, { failureText: '获取推广进度失败' }),
  /** Without an activity those of all. */
  getNewmanReward: (activity_id?: Amount) => apiClient.get<NewmanRewardSummary>(path`tq_newman/activity/reward`, Number(activity_id) ? { activity_id } : {}, { failureText: '获取奖励详情失败' }),
  getNewmanPromotion: () => apiClient.getList<NewmanPromotion>(path`tq_newman/promotion`),
}
