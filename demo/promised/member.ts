/*
 * Lists the fields answered for a member, the account movements, point tasks and the check before
 * cancelling.
 */
import type { PromisedTable } from '../plain'

/**
 * One shape for whatever account the path names; pointcount has its own entry with totals instead.
 */
const movements = 'data { id from_type_name create_time account_data account_type }'

export default {
  'member/member': 'member_id nickname headimg mobile sex_name birthday balance money point commission wx_openid form_id form_record_id',
  'member/account/*': movements,
  'member/account/pointcount': 'point point_get use',
  'task/point': 'icon title desc button { text wap_redirect }',
  'member/cancel/check': `
    is_open is_allow desc notice items { key is_check passed value paid gift } asset_rules { type title handle }
    ai_point_policy { is_show refund_contact rule_url }`,
} satisfies PromisedTable
