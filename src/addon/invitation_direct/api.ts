import type { Amount } from '@/utils/money'
import { apiClient, path, type PageQuery, type RequestOptions } from '@/utils/request'

const PAGES = '/addon/invitation_direct/pages/invitation'
export const INVITATION_HOME = `${PAGES}/index`
export const INVITATION_RULE = `${PAGES}/detail`
export const INVITATION_LANDING = `${PAGES}/landing`
export const INVITATION_RECORDS = `${PAGES}/record`
export const INVITATION_AWARDS = `${PAGES}/award`

/** The activity that runs now. */
export interface InvitationInfo {
  invitation_id: number
  poster_id?: Amount
  /** How it works, in HTML. */
  remark?: string
}

/** What a member gets for so many newcomers. */
export interface InvitationRule {
  rules_name: string
  rules_icon?: string
  nominal_value?: { nominal?: string }
  rules_award_type_name?: string
  /** Newcomers that it asks for; 0: as many as come. */
  max_fetch?: Amount
  /** 1: runs, 2: has ended. */
  status: Amount
  /** Of a single rule only. */
  coupon?: { price: Amount; type_name: string }[] | null
  /** 1: always the same coupons, else they are drawn. */
  issuing_rules?: Amount
  rules_remark?: string
}

export interface ListedRule extends InvitationRule {
  rules_id: number
  /** Milliseconds that were left when the server answered. */
  countdown?: Amount
}

export interface InvitationRecord {
  member_info?: { headimg?: string; mobile?: string; username?: string; member_no?: string; create_time?: string } | null
}

export interface InvitationAward {
  rules_icon?: string
  rules_name: string
  remark?: string
  created_at?: string
  /** 1 points, 2 balance, 3 coupons, 4 a game. */
  reward_method: Amount
}

/** Somebody has just got something. */
export interface InvitationMessage {
  headImg?: string
  content?: string
  /** Where the next one is asked for. */
  newPos: number
}

/** Without ids it is about all activities. */
export interface InvitationQuery { invitation_id?: Amount; rules_id?: Amount }

export const invitationDirectApi = {
  getInvitationInfo: () => apiClient.get<InvitationInfo>(path`invitation_direct/invitationInfo`),
  getInvitationSite: () => apiClient.get<{ logo?: string; site_name?: string }>(path`invitation_direct/site`),
  getInvitationRules: (query: PageQuery & InvitationQuery) => apiClient.getPage<ListedRule>(path`invitation_direct/invitationRulesList`, query),
  getInvitationRule: (id: Amount) => apiClient.get<InvitationRule>(path`invitation_direct/rules/init/${id}`),
  closeInvitationRule: (id: Amount) => apiClient.put(path`invitation_direct/rules/close/${id}`, {}, { silentFailure: true }),
  getInvitationMessage: (query: { last_pos: number }, options?: RequestOptions) => apiClient.get<InvitationMessage>(path`invitation_direct/message`, query, options),
  getInvitationRecordList: (query: PageQuery & InvitationQuery) => apiClient.getPage<InvitationRecord>(path`invitation_direct/getInvitationRecordList`, query),
  getInvitationAwards: (query: PageQuery & InvitationQuery) => apiClient.getPage<InvitationAward>(path`invitation_direct/invitationRulesAwardList`, query),
}
