/*
 * Pairs three transfer paths with field names, as one text per path. The names of the first are
 * broken into lines by subject: switches and wording, directions, fees, rates.
 */
import type { PromisedTable } from '../plain'

export default {
  'xk_transfer/config': `
    is_sms is_password balance_text point_text commission_text coupon_text
    is_transfer_balance is_transfer_point is_transfer_coupon is_transfer_commission is_point_balance is_balance_point is_commission_balance
    transfer_balance_fee transfer_commission_fee transfer_point_fee transfer_point_fee_unit transfer_point_fee_type
    point_balance_rate commission_balance_rate`,
  'xk_transfer/checkmember': 'headimg nickname',
  'xk_transfer/transfer_point': 'trade_type trade_id',
} satisfies PromisedTable
