import type { CardKey } from '@/api/cards'
import type { SaleRewardTier } from '@/api/referral'
import type { Amount } from '@/utils/money'
import { apiClient, path, type PageQuery, type RequestOptions } from '@/utils/request'

// Whether the site has promotion at all, and whether a member takes part in it, shared code asks too: src/api/referral.ts.

type PageName =
  | 'index' | 'level' | 'apply' | 'goods' | 'zone' | 'promote' | 'promote_code'
  | 'team' | 'child_fenxiao' | 'order' | 'agent_list' | 'team_dividend' | 'card_order_list' | 'card_secret_list'
  | 'task_rewards' | 'task_detail' | 'task_rewards_detail' | 'sale' | 'sale_detail' | 'sale_ranking'

/** One of the pages: `fenxiaoPage('team')`. */
export const fenxiaoPage = (name: PageName) => `/addon/shop_fenxiao/pages/${name}`

/** For pages that only distributors have: the server tells everybody else so. */
export const distributorsOnly = { url: '/app/pages/member/index', title: '' }

export interface Person { nickname?: string; username?: string; headimg?: string }

export const nameOf = (person?: Person | null) => person?.nickname || person?.username || ''

/** How a member came: by a shared goods, an invitation, a post, a card. */
export type ReferralSource = 'goods' | 'invite' | 'community' | CardKey

interface DistributorLevel { level_name?: string; /** Their share of what the team sells, in percent. */ team_rate?: Amount }

export interface FenxiaoInfo {
  member_id?: number
  member?: Person & { /** All commission so far. */ commission_get?: Amount }
  fenxiao_level?: DistributorLevel | null
}

export interface FenxiaoDetail {
  member?: Person
  /** None: no channel agent. `discount` is in 折. */
  agent_level?: { name?: string; discount?: Amount } | null
}

export interface FenxiaoAccount {
  /** Can be withdrawn. */
  commission?: Amount
  commission_cash_outing?: Amount
  unsettlement?: Amount
  commission_get?: Amount
}

export interface FenxiaoAgreement { is_sign?: Amount | boolean; title?: string; /** HTML */ content?: string }

export interface FenxiaoLevel { level_id: number; level_name?: string; is_current?: Amount | boolean; is_unlock?: Amount | boolean }

export interface LevelCondition { title?: string; /** Its unit. */ util?: string; now_data?: Amount; end_data?: Amount }

export interface FenxiaoLevelTerms {
  level_id: number
  level_name?: string
  /** 1: any of the conditions is enough, 2: all are needed. */
  upgrade_type?: Amount
  condition?: LevelCondition[]
}

/** Whether this member may apply, else why not. */
export interface ApplyCheck { is_apply?: Amount | boolean; reason?: string }

export interface Application {
  /** 0 being looked at, 1 accepted, -1 refused. */
  status: Amount
  reason?: string
  create_time?: string
}

export interface FenxiaoGoods {
  goods_id: number
  goods_name: string
  sub_title?: string
  goods_cover_thumb_mid?: string
  goodsSku?: { sku_id: number; show_price?: Amount; show_type?: string }
  /** What a sale earns. */
  commission?: Amount
}

export interface FenxiaoTeamMember extends Person {
  is_fenxiao?: Amount | boolean
  /** Of a distributor their own record, of others that of the distributor whom they belong to. */
  fenxiao?: { fenxiao_level?: DistributorLevel | null; member?: Person | null } | null
  create_time?: string
  source?: ReferralSource | ''
}

export interface FenxiaoTeam { direct?: FenxiaoTeamMember[]; /** Those whom the member's distributors brought. */ indirect?: FenxiaoTeamMember[] }

/** A distributor under the member. */
export interface ChildFenxiao {
  member?: Person
  fenxiao_level?: DistributorLevel | null
  create_time?: string
  child_fenxiao_num?: Amount
  fenxiao_order_num?: Amount
  fenxiao_total_order?: Amount
}

/** What one goods in a buyer's order earns; three kinds of it follow. */
export interface CommissionRecord {
  order_no: string
  is_settlement?: Amount
  order_goods?: {
    goods_image_thumb_mid?: string
    goods_name?: string
    goods_money?: Amount
    /** 1: no refund; else `status_name` tells how it stands. */
    status?: Amount
    status_name?: string
  } | null
  shop_order?: { member?: Person | null } | null
  commission?: Amount
}

export interface FenxiaoOrder extends CommissionRecord {
  /** What the commission is worked out from. */
  order_goods_money?: Amount
  /** 1: by the rate, in percent; another one: a fixed amount. */
  calculate_type?: Amount
  calculate_type_name?: string
  commission_rate?: Amount
  commission_status?: Amount
  commission_status_name?: string
}

export interface AgentOrder extends CommissionRecord { /** In 折. */ agent_discount?: Amount; order_original_goods_money?: Amount }

export interface TeamDividendOrder extends CommissionRecord {
  commission_rate?: Amount
  /** Above 0: the rate between two of the same level, which holds in place of the other one. */
  team_flat_rate?: Amount
}

/** Settled and pending commission. */
export interface FenxiaoOrderStat { fenxiao_commission?: Amount; unsettlement?: Amount }
export interface AgentOrderStat { agent_commission?: Amount; unsettlement?: Amount }
export interface TeamOrderStat { team_commission?: Amount; unsettlement?: Amount }
export interface CardOrderStat { settlement?: Amount; unsettlement?: Amount }

export interface FenxiaoCardOrder {
  card_name?: string
  card_type_name?: string
  spec_name?: string
  member?: Person | null
  order_money?: Amount
  commission?: Amount
  is_settlement?: Amount
  create_time?: string
}

/** A card that the distributor gives away: whoever has its number and password activates it. */
export interface FenxiaoCardSecret {
  id: number
  card_no: string
  password: string
  is_used?: Amount
  is_expired?: Amount
  /** Who has received it, if anybody. */
  member_name?: string
  member_mobile?: string
  receive_time?: string
}

export interface FenxiaoCardSecretShare { share_code: string; h5_url?: string }

/** "all", or 1 settled and 0 pending. */
export type Settlement = 'all' | 0 | 1

/** Whether a part of promotion is switched on. */
interface Switch { is_open?: Amount }

/** Only the server's own 0 says that something is off; what couldn't be read says nothing. */
export const isOff = (value?: Amount | boolean | null) => String(value) === '0'

/** What a task counts. */
export interface TaskMeasure { title?: string; /** "元", "单" or "人" */ util?: string; end_data?: Amount }

export interface TaskProgress extends TaskMeasure { now_data?: Amount; show_progress?: { /** In percent. */ rate?: Amount } }

export interface FenxiaoTask {
  id: number
  name: string
  /** 1 hasn't begun, 2 runs, 3 has ended. */
  status: Amount
  status_name?: string
  /** 2: without an end. */
  time_type?: Amount
  start_time?: string
  end_time?: string
  cover_thumb_mid?: string
  /** 1: tells how many times it can be completed. */
  type?: Amount
  /** 0: any number. */
  times?: Amount
  /** 2: only for the levels in `level_data`. */
  level_type?: Amount
  level_data?: Record<string, string> | null
  /** The first one counts. */
  rules?: {
    condition?: { /** Names which of the three it is. */ type?: string | string[]; order_num?: Amount; order_money?: Amount; child_num?: Amount }
    reward?: { commission?: Amount }
  }[]
  task_data?: TaskMeasure
  /** How far the member has come; none before the first step. */
  task_member?: { complete_num?: Amount; task_data?: TaskProgress } | null
  remark?: string
}

export interface FenxiaoTaskReward {
  reward_money?: Amount
  is_send?: Amount
  send_time?: string
  /** When it is to be paid, in unix seconds. */
  send_timer?: Amount
}

/** The member's sales in one period. */
export interface SaleMemberRecord {
  period_id: number
  is_settlement?: Amount
  sale_end_time?: string
  order_money?: Amount
  is_send?: Amount
  reward_money?: Amount
}

export interface RunningSale { id?: number; total_order_money?: Amount; total_reward_money?: Amount; sale_end_time?: string; is_settlement?: Amount; is_send?: Amount }

export interface SaleCommission { sale_commission?: Amount; wait_sale_commission?: Amount; sale_commission_send?: Amount }

type SaleMember = Person & { member_id: number }

export interface SaleMemberDetail {
  is_settlement?: Amount
  order_money?: Amount
  reward_money?: Amount
  /** How the member stands before the period is settled, and what `diff_order_money` more would earn. */
  diff_data?: { now_reward?: Amount; diff_order_money?: Amount; prev_reward?: Amount } | null
  sale_start_time?: string
  sale_end_time?: string
  member?: SaleMember
}

export interface SaleRankingEntry { member?: SaleMember | null; order_money?: Amount }

export const fenxiaoApi = {
  getFenxiaoInfo: () => apiClient.get<FenxiaoInfo>(path`shop_fenxiao/fenxiao/info`),
  getFenxiaoDetail: () => apiClient.get<FenxiaoDetail>(path`shop_fenxiao/fenxiao/detail`),
  getAccount: () => apiClient.get<FenxiaoAccount>(path`shop_fenxiao/fenxiao/account`),
  /** The code that brings new members to this one. */
  getReferralCode: (member_id: Amount) => apiClient.get<{ referral_code?: string }>(path`shop_fenxiao/referral_code`, { member_id }, { showErrorMessage: false }),
  getFenxiaoAgreement: (options?: RequestOptions) => apiClient.get<FenxiaoAgreement>(path`shop_fenxiao/fenxiao/agreement`, {}, options),
  signFenxiaoAgreement: () => apiClient.post(path`shop_fenxiao/fenxiao/agreement/sign`),

  getLevelList: () => apiClient.getList<FenxiaoLevel>(path`shop_fenxiao/level`),
  getLevelInfo: (id: Amount) => apiClient.get<FenxiaoLevelTerms>(path`shop_fenxiao/level/${id}`),

  applyInfo: () => apiClient.get<{ referrer?: Person | null }>(path`shop_fenxiao/apply/info`),
  applyCheck: () => apiClient.get<ApplyCheck>(path`shop_fenxiao/apply/check`),
  getCheck: (options?: RequestOptions) => apiClient.get<Application>(path`shop_fenxiao/apply/get_check`, {}, options),
  apply: () => apiClient.post(path`shop_fenxiao/apply`),

  getFenxiaoGoodsList: (query: PageQuery) => apiClient.getPage<FenxiaoGoods>(path`shop_fenxiao/goods/pages_of_share`, query),
  getFenxiaoComponents: (query: { num?: Amount; goods_ids?: Amount[] }) => apiClient.getList<FenxiaoGoods>(path`shop_fenxiao/goods/components`, query),
  /** Without a source the whole team. */
  getFenxiaoTeam: (query: { source?: ReferralSource } = {}) => apiClient.get<FenxiaoTeam>(path`shop_fenxiao/fenxiao/team`, query),
  getChildFenxiao: () => apiClient.getList<ChildFenxiao>(path`shop_fenxiao/fenxiao/child_fenxiao`),

  /** `commission_filter` "has" leaves out what earned nothing. */
  getFenxiaoOrder: (query: PageQuery & { is_settlement: Settlement; commission_filter: 'has' | 'all' }) => apiClient.getPage<FenxiaoOrder>(path`shop_fenxiao/order/fenxiao`, query),
  getFenxiaoStat: () => apiClient.get<FenxiaoOrderStat>(path`shop_fenxiao/order/fenxiao/stat`),
  getAgentOrderConfig: () => apiClient.get<Switch>(path`shop_fenxiao/order/agent/config`),
  getAgentOrderList: (query: PageQuery & { is_settlement: Settlement }) => apiClient.getPage<AgentOrder>(path`shop_fenxiao/order/agent`, query),
  getAgentOrderStat: () => apiClient.get<AgentOrderStat>(path`shop_fenxiao/order/agent/stat`),
  getTeamOrderConfig: () => apiClient.get<Switch>(path`shop_fenxiao/order/team/config`),
  getTeamOrderList: (query: PageQuery & { is_settlement: Settlement }) => apiClient.getPage<TeamDividendOrder>(path`shop_fenxiao/order/team`, query),
  getTeamOrderStat: () => apiClient.get<TeamOrderStat>(path`shop_fenxiao/order/team/stat`),
  getCardOrderList: (query: PageQuery & { is_settlement: Settlement }) => apiClient.getPage<FenxiaoCardOrder>(path`shop_fenxiao/card_order/lists`, query),
  getCardOrderStat: () => apiClient.get<CardOrderStat>(path`shop_fenxiao/card_order/stat`),

  getFenxiaoCardSecretList: (card: CardKey, query: PageQuery) => apiClient.getPage<FenxiaoCardSecret>(path`${card}/card_secret/fenxiao_lists`, query),
  shareFenxiaoCardSecret: (card: CardKey, id: number) => apiClient.post<FenxiaoCardSecretShare>(path`${card}/card_secret/fenxiao_share`, { id }),

  getTaskConfig: () => apiClient.get<Switch>(path`shop_fenxiao/task/config`),
  getTaskList: (query: PageQuery & { status: Amount }) => apiClient.getPage<FenxiaoTask>(path`shop_fenxiao/task/lists`, query),
  getTaskDetail: (id: Amount) => apiClient.get<FenxiaoTask>(path`shop_fenxiao/task/detail/${id}`),
  getTaskRewardList: (id: Amount) => apiClient.getList<FenxiaoTaskReward>(path`shop_fenxiao/task_reward_list/${id}`),

  getSaleConfig: () => apiClient.get<Switch & { reward?: SaleRewardTier[] }>(path`shop_fenxiao/sale/config`),
  /** "0": not paid yet, "1": paid. */
  getSaleMemberList: (query: PageQuery & { is_send: 'all' | '0' | '1' }) => apiClient.getPage<SaleMemberRecord>(path`shop_fenxiao/sale_member`, query),
  getSaleRankingNow: () => apiClient.get<RunningSale>(path`shop_fenxiao/sale_ranking_now`),
  getSaleMemberCommission: () => apiClient.get<SaleCommission>(path`shop_fenxiao/sale_member_commission`),
  getSaleMemberDetail: (id: Amount) => apiClient.get<SaleMemberDetail>(path`shop_fenxiao/sale_member/${id}`),
  getSaleRanking: (id: Amount) => apiClient.getList<SaleRankingEntry>(path`shop_fenxiao/sale_ranking/${id}`),
}
