import type { Amount } from '@/utils/money'
import { apiClient, path, type PageQuery } from '@/utils/request'

const PAGES = '/addon/tq_area/pages'
export const AREA_AGENT = `${PAGES}/index`
export const AREA_REWARDS = `${PAGES}/sale`
export const AREA_TEAM = `${PAGES}/team`
export const AREA_APPLICATION = `${PAGES}/apply`

interface Person { headimg?: string; nickname?: string }

/** Who the member is to the shop's areas, agent or not. */
export interface AreaAgentInfo {
  is_agent?: number | boolean
  /** 1: an agent may apply for another area. */
  show_apply?: Amount
  member?: Person
  hasLevel?: { level_name?: string } | null
  /** Since when they are an agent. */
  create_time?: string
  full_area?: string
  area_count_money?: Amount
  settle_count_money?: Amount
  amount_withdraw?: Amount
  /** What the member has ordered themselves: the sum, and which goods. */
  order_money?: Amount
  order_goods_id?: Amount[]
}

/** What was ordered in the agent's area. */
export interface AreaOrderStat { order_num?: Amount; order_money?: Amount; pay_order?: Amount; finish_order?: Amount }

/** The agents below one. */
export interface AreaTeamStat { all_agent_num?: Amount; city_agent_num?: Amount; district_agent_num?: Amount }

export type AreaTeamAgent = Pick<AreaAgentInfo, 'member' | 'hasLevel' | 'create_time' | 'area_count_money' | 'full_area'>

/** For an order in the area. */
export interface AreaAgentReward {
  buyMember?: Person | null
  create_time?: string
  /** 1: settled, 0: pending. */
  status: Amount
  dividend_amount?: Amount
  agent_area?: string
}

export interface AreaAgentLevel {
  level_id: number
  level_name: string
  /** What its agents get: 1 a province, 2 a city, 3 a district. */
  level_area?: Amount
}

/** What a level asks of its agents. */
export interface AreaLevelTerms extends AreaAgentLevel {
  /** 0: one of the two conditions is enough. */
  up_type?: Amount
  order_money?: Amount
  order_goods_id?: Amount[]
}

export interface AreaAgentConfig {
  area_config?: { is_agreement?: number | boolean; apply_backimg?: string }
}

export interface AreaAgentApplyPayload {
  province_id: Amount
  city_id: Amount
  district_id: Amount
  level_area: Amount
  level_id: Amount
  /** Whether the agreement was accepted. */
  checked: boolean
  /** "浙江省-杭州市" */
  apply_area: string
}

export const tqAreaAgentApi = {
  getAgentInfo: () => apiClient.get<AreaAgentInfo>(path`tq_area/agent/info`),
  getAreaOrderStat: () => apiClient.get<AreaOrderStat>(path`tq_area/agent/area_order_stat`),
  getAgentReward: (query: PageQuery) => apiClient.getPage<AreaAgentReward>(path`tq_area/agent/reward`, query),
  getAgentLowerList: () => apiClient.get<AreaTeamStat>(path`tq_area/agent/lower_list`),
  getTeamAgents: () => apiClient.getList<AreaTeamAgent>(path`tq_area/agent/teamAgent`),
  getAgentLevelList: () => apiClient.getList<AreaAgentLevel>(path`tq_area/level/lists`),
  getAgentLevel: (id: Amount) => apiClient.get<AreaLevelTerms>(path`tq_area/level/${id}`),
  getAreaConfig: () => apiClient.get<AreaAgentConfig>(path`tq_area/config`),
  applyAreaAgent: (application: AreaAgentApplyPayload) => apiClient.post(path`tq_area/apply`, application, { failureText: '申请失败，请重试' }),
}
