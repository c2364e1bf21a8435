/*
 * Lists the fields answered for recharge orders; the list and the single order share one string.
 */
import type { PromisedTable } from '../plain'

const order = 'order_id order_no order_money create_time order_status_info { status name } item { item_name }'

export default {
  'recharge/config': 'is_use',
  'recharge/recharge/status': 'status name',
  'GET recharge/recharge': `data { ${order} }`,
  'recharge/recharge/*': order,
} satisfies PromisedTable
