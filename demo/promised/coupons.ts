/*
 * Maps coupon request paths to the fields their answers hold; one shared string serves both the
 * coupon list, nested under data, and the single coupon at top level.
 */
import type { PromisedTable } from '../plain'

const coupon = `
  id title type_name coupon_price min_condition_money coupon_min_price valid_type length valid_end_time
  receive_type sum_count receive_count limit_count member_receive_count is_receive`

export default {
  'GET shop/coupon': `data { ${coupon} }`,
  'shop/coupon_type': 'label value',
  'shop/coupon/*': coupon,
  'shop/member/coupon': 'total data { id coupon_id title type_name coupon_price min_condition_money coupon_min_price expire_time }',
  'shop/member/coupon/status_count': 'status status_name count',
} satisfies PromisedTable
