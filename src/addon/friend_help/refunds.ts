/*
 * Sets up refunds for these orders on the shared refund kit, adding only their key and the way
 * back to the goods.
 */
import { soldRefunds } from '@/kits/activity/groupsAndBargains/refunds'
import { FRIEND_HELP_GOODS } from './api'
import type { BargainOrder } from './orders'

export const { refunds: friendHelpRefunds, asked: newFriendHelpRefund, changed: changedFriendHelpRefund } = soldRefunds<BargainOrder>({
  key: 'friend_help',
  // An empty launch_id, as after a purchase alone, spreads to nothing and stays out of the link.
  page: ({ friend_help_id, launch_id }) => ({ url: FRIEND_HELP_GOODS, param: { friend_help_id, ...(launch_id && { launch_id }) } }),
})
