/*
 * Lists the fields answered for paying, both by oneself and through a friend; the friend's answer
 * also carries the page's config texts and the items being paid for.
 */
import type { PromisedTable } from '../plain'

export default {
  'pay/info/*/*': `
    trade_type trade_id money body pay_type_list { key name icon } status out_trade_no type
    weapp_bridge main_type main_id member_id`,
  'pay/friendspay/info/*/*': `
    trade_type trade_id money status body member { headimg nickname }
    config { pay_page_name pay_leave_message pay_button_name pay_explain_switch pay_explain_title pay_explain_content pay_info_switch }
    trade_info { item_list { item_image item_name item_sub_name item_price item_num } item_total }`,
  'weapp/getMsgJumpPath': 'path',
} satisfies PromisedTable
