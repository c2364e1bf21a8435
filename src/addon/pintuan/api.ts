import type { Buyer } from '@/kits/activity/activity'
import { withInner, type SoldActivity, type SoldSku } from '@/kits/activity/groupsAndBargains/record'
import type { ServiceSettings } from '@/kits/effects/onlineService'
import { translate } from '@/locale'
import type { Amount } from '@/utils/money'
import { apiClient, path, type PageQuery } from '@/utils/request'

export const PINTUAN_GOODS = '/addon/pintuan/pages/goods/detail'

/** What one piece costs with a group, its leader, and a group of each level. */
interface GroupPrices { pintuan: Amount; leader?: Amount; ladder?: { price: Amount }[] | null }
export type PintuanSku = SoldSku<GroupPrices>

export interface PintuanInfo extends SoldActivity<PintuanSku> {
  goods: SoldActivity<PintuanSku>['goods'] & { pintuan_price: Amount }
  /** Members that a group needs. */
  target_num: Amount
  /** "ladder": groups come in several sizes, each at its price. */
  type?: string
  member_num_config?: { ladder?: { ladder: Amount; member_num: Amount }[] | null } | null
  /** "on": who opens a group pays the leader's price. */
  leader_discount?: string
  /** Members in groups that can still be joined. */
  pintuan_current_num?: Amount
}

export interface GroupMember {
  id: number
  role?: string
  /** 2: the one who asks. */
  status?: Amount
  member?: { member_id: number; headimg?: string; nickname?: string } | null
}

export interface PintuanGroup {
  id: number
  status: 'process' | 'success' | 'failed'
  target_num: Amount
  current_num: Amount
  /** Members that it still needs; not everywhere. */
  diff_num?: Amount
  expire_time?: string
  leader?: { headimg?: string; nickname?: string } | null
  member_list?: GroupMember[] | null
  /** 1: opened by the one who asks, and joined by them. */
  is_me?: Amount
  is_join?: Amount
  /** The level of its size. */
  check_ladder?: Amount
}

export interface ShareText { title?: string; desc?: string }

export interface PintuanReply {
  pintuan_info: PintuanInfo
  /** The group that was asked for. */
  group_info?: PintuanGroup | null
  /** The level of that group's size. */
  check_ladder?: Amount
  /** For a link to the goods alone, and for one to a group. */
  share_config?: { normal?: ShareText; group?: ShareText } | null
}

export interface PintuanConfig extends ServiceSettings {
  /** Picture above the list of goods, and the rules. */
  banner?: string
  pintuan_brief?: string
  /** For invitations to activities without words of their own. */
  share_config?: { common?: { common_title?: string; common_desc?: string } } | null
}

export const getPintuanConfig = () => apiClient.get<PintuanConfig>(path`pintuan/config`)

/** Nothing when there is no such activity. */
export const getPintuanDetail = async (query: { pintuan_id?: string; group_id?: string }) =>
  withInner(await apiClient.get<PintuanReply>(path`pintuan/detail`, query), 'pintuan_info')

/** The member's own group that is still being filled. */
export const getOwnGroup = (pintuan_id: Amount) => apiClient.get<PintuanGroup>(path`pintuan/group/process`, { pintuan_id }, { silentFailure: true })

/** The groups that can be joined. */
export const getOpenGroups = async (pintuan_id: Amount) => (await apiClient.getList<PintuanGroup>(path`pintuan/group/list/${pintuan_id}`, { pintuan_id })).data

export interface GroupWish {
  pintuan_id: Amount
  group_id?: Amount
  join_type: 'open_group' | 'join_group'
  /** Of an order that is about to be paid. */
  order_no?: string
}

/** What the server says to somebody who isn't logged in. */
const GUEST = ['会员不存在', '账号不存在']

/** Its words for groups that can't be joined any more, and to who is in one already. */
export const REFUSALS = { full: '抱歉，当前团人数已满', failed: '抱歉，当前团组已拼团失败', joined: '您已参与当前拼团' }

/** Why no group can be opened or joined like this, in the server's words; empty when it can, and for guests. */
export async function refusalOfGroup({ group_id, ...wish }: GroupWish, silentFailure = false): Promise<string> {
  const { data } = await apiClient.post<{ error?: string } | null>(path`pintuan/group/check`, { ...wish, ...(group_id && { group_id }) }, { write: false, silentFailure, failureText: translate('group.checkFailed') })
  const error = data?.error ?? ''
  return GUEST.includes(error) ? '' : error
}

export const getPintuanBuyers = (query: { pintuan_id: Amount; limit: number; is_unique?: 1 }) => apiClient.getList<Buyer>(path`pintuan/buyer`, query)

/** An activity on the pages that a shop designs. */
export interface PintuanItem {
  id: number
  status?: PintuanInfo['status']
  goods: { title: string; sub_title?: string; cover_thumb_mid?: string; show_price: Amount; original_price?: Amount }
  target_num?: Amount
  /** Groups that were filled. */
  success_group_num?: Amount
  /** The group that the member can join now, or is in. */
  process_group?: (Pick<PintuanGroup, 'id' | 'current_num' | 'member_list'> & { target_num?: Amount; diff_seconds?: Amount }) | null
  is_me?: Amount
  is_join?: Amount
}

/** Which of them a widget wants: so many of all, or chosen ones. What it doesn't use is the empty text. */
export interface PintuanChoice { num: Amount; pintuan_ids: Amount[] | '' }

export const getPintuanItems = (choice: PintuanChoice & { has_join?: 1 }) => apiClient.getList<PintuanItem>(path`pintuan/components`, choice)

/** How many people have bought in groups, with the latest of them. */
export const getPintuanTotal = () => apiClient.get<{ num?: Amount; member_list?: Pick<GroupMember, 'member'>[] | null }>(path`pintuan/components/total`)

/** An activity in the list of all. */
export interface PintuanRow {
  pintuan_id: number
  title: string
  sub_title?: string
  cover_thumb_mid?: string
  pintuan?: { target_num?: Amount } | null
  success_group_num?: Amount
  show_diff_price?: Amount
  show_pintuan_price: Amount
  show_original_price?: Amount
}

export const getPintuanPage = (page: PageQuery) => apiClient.getPage<PintuanRow>(path`pintuan/pages`, page)
