import type { ActivityOrders, OrderView } from '@/kits/activity/orders'
import { boughtIn, isPaid, soldOrders, type SnapshotGoods, type SoldOrder } from '@/kits/activity/groupsAndBargains/orders'
import { translate } from '@/locale'
import type { Amount } from '@/utils/money'
import { apiClient, path, type PageQuery } from '@/utils/request'
import { PINTUAN_GOODS, refusalOfGroup, type GroupWish, type PintuanGroup, type ShareText } from './api'
import { readGroup, type Group } from './groups'

type GroupStatus = PintuanGroup['status']

/** An order from group buying: alone, or as one of a group. */
export interface GroupOrder extends SoldOrder {
  pintuan_id: number
  /** Empty for a purchase alone, and before the one that opens a group is paid. */
  group_id?: Amount
  pintuan_snapshot?: { join_type?: GroupWish['join_type']; poster_id?: Amount }
  is_single_buy?: Amount
  group_is_success?: Amount
  group_info?: Partial<PintuanGroup>
  share_config?: { normal?: ShareText; group?: ShareText }

  /** In lists only. */
  group_status?: GroupStatus | ''
  target_num?: Amount
  success_group_num?: Amount
  order_refund_status?: string
  order_refund_status_name?: string
  order_info?: Pick<SoldOrder, 'sku_snapshot'> | null
  /** With a single order only. */
  order_detail?: { pintuan_snapshot?: GroupOrder['pintuan_snapshot'] }
  goods_info?: SnapshotGoods & { pintuan_price?: Amount; original_price?: Amount; success_group_num?: Amount }
}

export function groupOf(order: GroupOrder): Group | undefined {
  const group = order.group_info
  const status = order.group_status || group?.status
  return group && status ? readGroup({ ...group, status, target_num: group.target_num ?? order.target_num }) : undefined
}

/** The goods that a group buys: each kind of record tells another part of it, and in another place. */
export const goodsOf = (order: GroupOrder) => ({ ...boughtIn(order).goods, ...order.order_info?.sku_snapshot?.goods, ...order.goods_info })

/** Whose group still needs friends: it is paid, and nothing else is under way. */
export const isGathering = (order: GroupOrder) => groupOf(order)?.status === 'process' && ['payment', 'wait_use'].includes(order.status)

/** The member has a place in its group, or lost it with the group. Who paid too late or not at all never got one. */
export const isMember = (order: GroupOrder) => isPaid(order) || (order.status === 'close' && Number(order.pay_money) > 0 && groupOf(order)?.status === 'failed')

/** It is closed, and the member gets the money back. */
const isPaidBack = (order: GroupOrder) => order.status === 'close' && (isMember(order) || order.close_type === 'refund_close')

const orders = soldOrders<GroupOrder>({
  key: 'pintuan',
  page: ({ pintuan_id }) => ({ url: PINTUAN_GOODS, param: { pintuan_id } }),
  codes: 'pintuanGoods',
  activity: ({ pintuan_id }) => ({ pintuan_id }),
  isReleased: ({ is_single_buy, group_is_success }) => Number(is_single_buy) === 1 || Number(group_is_success) === 1,
  refusal: ({ pintuan_id, group_id, pintuan_snapshot, order_no }) =>
    refusalOfGroup({ pintuan_id, group_id, join_type: pintuan_snapshot?.join_type ?? 'open_group', order_no }),
  view: order => ({ until: groupOf(order)?.status === 'process' ? groupOf(order)?.ends : undefined, instead: isGathering(order), ...(isPaidBack(order) && { hint: translate('group.note.failed') }) }),
})

export const pintuanOrders: ActivityOrders<GroupOrder> = {
  ...orders,
  async ordered({ group_id }) {
    if (!group_id) return undefined
    const { data: latest } = (await orders.list({ page: 1, limit: 10, status: 'all', goods_name: '' })).data
    return latest.find(order => String(order.group_id) === String(group_id) && isMember(order))?.order_no
  },
}

const tones: Record<GroupStatus, OrderView['tone']> = { process: undefined, success: 'due', failed: 'past' }

/** What has become of an order, which its group decides once the member has paid. */
function outcome(order: GroupOrder): Pick<OrderView, 'state' | 'tone'> {
  if (order.order_refund_status === 'refunded') return { state: order.order_refund_status_name, tone: 'past' }
  // Who wants the money back follows that, not the group.
  const group = isMember(order) && order.status !== 'refund_ing' && groupOf(order)
  return group ? { state: translate(`group.${group.status}`), tone: tones[group.status] } : {}
}

/** The orders as their list shows them. */
export const listedOrders: ActivityOrders<GroupOrder> = {
  ...pintuanOrders,
  view: order => ({ ...pintuanOrders.view(order), ...outcome(order) }),
}

/** A group that the member has opened or joined. */
interface OwnGroup extends Pick<GroupOrder, 'pintuan_id' | 'group_id' | 'success_group_num' | 'share_config'> {
  join_time: string
  group_status: GroupStatus
  group_status_name?: string
  order_info: GroupOrder
  group_info: NonNullable<GroupOrder['group_info']>
  diff_num?: Amount
}

const getOwnGroups = (query: PageQuery & { group_status: string }) => apiClient.getPage<OwnGroup>(path`pintuan/group/my_list`, query)

/** The member's groups: the same orders, told by their groups. */
export const ownGroups: ActivityOrders<GroupOrder> = {
  ...listedOrders,
  all: '',
  tabs: async () => (['process', 'success', 'failed'] as const).map(status => ({ status, get name() { return translate(`group.${status}`) } })),
  async list({ status, page, limit }) {
    const reply = await getOwnGroups({ page, limit, group_status: status })
    const rows = reply.data.data.map(({ order_info, join_time, group_status_name, group_info, diff_num, ...row }): GroupOrder => ({
      // Only who has paid is in a group.
      ...order_info, ...row, status: order_info.status ?? 'payment', create_time: join_time, status_name: group_status_name,
      group_info: { ...group_info, ...(diff_num !== undefined && { diff_num }) },
    }))
    return { ...reply, data: { ...reply.data, data: rows } }
  },
  view: order => ({
    ...pintuanOrders.view(order),
    time: translate('group.started', { time: order.create_time }),
    state: order.status_name,
    tone: order.group_status ? tones[order.group_status] : undefined,
    source: undefined,
    opens: { url: '/addon/pintuan/pages/share', param: { order_no: order.order_no } },
  }),
}
