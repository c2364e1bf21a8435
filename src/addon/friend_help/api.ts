import type { Buyer } from '@/kits/activity/activity'
import { withInner, type SoldActivity, type SoldSku } from '@/kits/activity/groupsAndBargains/record'
import type { ServiceSettings } from '@/kits/effects/onlineService'
import type { Amount } from '@/utils/money'
import { apiClient, path, type PageQuery, type RequestOptions } from '@/utils/request'

/** 1 or "1"; all else means no. */
type Flag = number | string | null

export const FRIEND_HELP_GOODS = '/addon/friend_help/pages/goods/detail'

/** "help": friends bring the price down from level to level. "bargain": each of them cuts a piece off. */
export type HelpKind = 'help' | 'bargain'

/** A price, and how many friends have to help for it. */
export interface HelpLevel { member_num: Amount; price: Amount }

/** `help`: the highest level first. */
export type FriendHelpSku = SoldSku<{ help?: HelpLevel[] | null }>

export interface FriendHelpInfo extends SoldActivity<FriendHelpSku> {
  type?: HelpKind
  /** The lowest price that can be reached. */
  goods: SoldActivity<FriendHelpSku>['goods'] & { friend_help_price: Amount }
  poster_id?: Amount
  /** Who starts a launch may help it, too. */
  is_help_self?: Flag
}

export interface Person { headimg?: string; nickname?: string }
export interface ShareText { title?: string; desc?: string }
/** For a launch, and for a link to the goods alone. */
export interface ShareTexts { launch?: ShareText; common?: ShareText }

/**
 * "process": friends help. "lock": they have done it, and the price is held for a while. "order": it is ordered, and
 * not paid yet, or never was. "bought": paid.
 */
export type LaunchStatus = 'process' | 'lock' | 'order' | 'bought' | 'invalid'

/** One member's try at a lower price. */
export interface FriendHelpLaunch {
  id: number
  friend_help_id: number
  goods_id: number
  sku_id: number
  status: LaunchStatus
  status_name?: string
  create_time?: string
  /** Until when friends can help, and until when the price is held. */
  expire_time?: string
  price_expire_time?: string
  original_price: Amount
  min_price: Amount
  current_price: Amount
  help_member_num?: Amount
  /** Cuts that it takes; with cuts only. */
  help_member_max?: Amount
  /** With levels only, the highest first. */
  process_list?: HelpLevel[] | null
  helpers?: { id: number; member?: Person | null; create_time?: string; cut_price?: Amount }[] | null
  is_launcher?: Flag
  /** 1: who asks has helped. 2: they have no help left. */
  is_help?: Flag
  /** In lists: bought alone at the regular price. */
  is_single_buy?: Flag
  invalid_type_name?: string
  friend_help?: { type?: HelpKind; is_help_self?: Flag; poster_id?: Amount } | null
  goods: { title: string; sub_title?: string; cover_thumb_big?: string; cover_thumb_mid?: string; cover_thumb_small?: string }
  sku?: { sku_name?: string } | null
  order_info?: { id: number; order_no: string; status: string; status_name?: string; refund_status_name?: string }
  share_config?: ShareTexts
}

export interface FriendHelpReply {
  friend_help_info: FriendHelpInfo
  /** The member's own launch that is still under way. */
  process_launch?: { id: number; status?: LaunchStatus }
  /** The launch that was asked for; a guest may hear nothing of it. */
  launch_info?: Pick<FriendHelpLaunch, 'is_launcher' | 'is_help' | 'status'>
  share_config?: ShareTexts
}

export interface FriendHelpConfig extends ServiceSettings {
  /** Picture above the list of goods. */
  banner?: string
  /** The rules of each kind. */
  friend_help_brief?: string
  friend_help_bargain_brief?: string
}

export const getFriendHelpConfig = () => apiClient.get<FriendHelpConfig>(path`friend_help/config`)

/** Nothing when there is no such activity. */
export const getFriendHelpDetail = async (query: { friend_help_id?: Amount; launch_id?: Amount }, options?: RequestOptions) =>
  withInner(await apiClient.get<FriendHelpReply>(path`friend_help/detail`, query, options), 'friend_help_info')

export const getFriendHelpBuyers = (query: { friend_help_id: Amount; limit: number; is_unique?: 1 }) => apiClient.getList<Buyer>(path`friend_help/buyer`, query)

/** What friends can help with now. */
export async function getFriendHelpLaunches(friend_help_id: Amount) {
  interface Open { id: number; expire_time?: string; launcher?: Person | null }
  const { data: launches, total = launches.length } = (await apiClient.getPage<Open>(path`friend_help/launchs`, { friend_help_id })).data
  return { launches, total }
}

export interface LaunchWish { friend_help_id: Amount; sku_id: Amount; goods_id: Amount }
export interface LaunchId { friend_help_id: Amount; launch_id: Amount }

export const postLaunch = (wish: LaunchWish) => apiClient.post<{ launch_id: Amount }>(path`friend_help/launch/launch`, wish)
export const helpFriendHelpLaunch = (launch: LaunchId) => apiClient.post(path`friend_help/launch/help`, launch)

/** `error`: what the member should know about it. */
export const getFriendHelpLaunchProcess = ({ launch_id, friend_help_id }: LaunchId, options?: RequestOptions) =>
  apiClient.get<{ error?: string[] | null; info: FriendHelpLaunch }>(path`friend_help/launch/process/${launch_id}`, { friend_help_id }, options)

export const getOwnLaunches = (query: PageQuery & { launch_status: string; goods_name: string }) => apiClient.getPage<FriendHelpLaunch>(path`friend_help/launch/list`, query)
export const getLaunchStates = () => apiClient.get<{ status_list?: Record<string, string> }>(path`friend_help/launch/init`)

/** Why an order can't be paid now. */
export const checkFriendHelpOrderPay = async (order_no: string) => (await apiClient.post<{ error?: string } | null>(path`friend_help/order/pay_check/${order_no}`, {}, { write: false })).data?.error

/** An activity on the pages that a shop designs. */
export type FriendHelpItem = Pick<FriendHelpInfo, 'id' | 'type' | 'status' | 'end_time'> & { goods: Partial<FriendHelpInfo['goods']> & { title: string } }

/** Which of them a widget wants: so many of all, or chosen ones. What it doesn't use is the empty text. */
export interface FriendHelpChoice { num: Amount; friend_help_ids: Amount[] | '' }

export const getFriendHelpComponents = (choice: FriendHelpChoice & { type?: string; has_join?: 1 }) => apiClient.getList<FriendHelpItem>(path`friend_help/components`, choice)

/** How many people have taken part, with the latest of them. */
export const getFriendHelpTotal = () => apiClient.get<{ num?: Amount; member_list?: { launcher?: Person | null }[] | null }>(path`friend_help/components/total`)

/** An activity in the list of all. */
export interface FriendHelpRow {
  friend_help_id: number
  title: string
  sub_title?: string
  cover_thumb_mid?: string
  friend_help?: { type?: HelpKind } | null
  /** The most that can be saved. */
  show_diff_price?: Amount
  show_friend_help_price: Amount
  show_original_price?: Amount
}

export const getFriendHelpPage = (page: PageQuery) => apiClient.getPage<FriendHelpRow>(path`friend_help/pages`, page)
