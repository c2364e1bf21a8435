/*
 * Sets up the refunds of group-buying orders by telling the shared `soldRefunds` their key and the
 * page of their goods.
 */
import { soldRefunds } from '@/kits/activity/groupsAndBargains/refunds'
import { PINTUAN_GOODS } from './api'
import type { GroupOrder } from './orders'

export const { refunds: pintuanRefunds, asked: newPintuanRefund, changed: changedPintuanRefund } = soldRefunds<GroupOrder>({
  key: 'pintuan',
  // Without a group, `group_id` is left out of the link instead of standing there empty.
  page: ({ pintuan_id, group_id }) => ({ url: PINTUAN_GOODS, param: { pintuan_id, ...(group_id && { group_id }) } }),
})
