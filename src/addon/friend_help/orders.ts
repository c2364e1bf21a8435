import type { ActivityOrders } from '@/kits/activity/orders'
import { soldOrders, type SoldOrder } from '@/kits/activity/groupsAndBargains/orders'
import { checkFriendHelpOrderPay, FRIEND_HELP_GOODS, getFriendHelpLaunchProcess } from './api'

/** An order from a bargain: at the price that friends have brought about, or alone at the regular one. */
export interface BargainOrder extends SoldOrder {
  friend_help_id: number
  /** Empty for a purchase alone. */
  launch_id?: number | string
  /** "好友助力", "好友砍价" */
  friend_help_snapshot?: { type_name?: string } | null
}

const orders = soldOrders<BargainOrder>({
  key: 'friend_help',
  page: ({ friend_help_id }) => ({ url: FRIEND_HELP_GOODS, param: { friend_help_id } }),
  codes: 'friendHelpGoods',
  activity: ({ friend_help_id }) => ({ friend_help_id }),
  refusal: ({ order_no }) => checkFriendHelpOrderPay(order_no),
})

export const friendHelpOrders: ActivityOrders<BargainOrder> = {
  ...orders,
  async ordered({ friend_help_id, launch_id }) {
    if (!friend_help_id || !launch_id) return undefined
    const order = (await getFriendHelpLaunchProcess({ friend_help_id, launch_id }, { silentFailure: true })).data?.info.order_info
    return order?.status === 'close' ? undefined : order?.order_no
  },
  view(order) {
    const view = orders.view(order)
    return { ...view, goods: { ...view.goods, tag: order.friend_help_snapshot?.type_name } }
  },
}
