/*
 * Maps the request paths for promoting goods, earning commission, tasks and sales rankings to the
 * fields their answers hold. Small fragments for a person, a level or a measure are built into
 * larger ones, which the table then wraps in data or extends. Order matters among them: teamMember
 * needs person, and task needs measure, to be declared first.
 */
import type { PromisedTable } from '../plain'

/**
 * Placed inside member in most entries, but teamMember puts it at the top of a row.
 */
const person = 'nickname username headimg'
/**
 * Includes team_rate; teamMember spells out a fenxiao_level of its own without it.
 */
const level = 'fenxiao_level { level_name team_rate }'
/**
 * Listed under data when paged for sharing, bare for components.
 */
const goods = 'goods_id goods_name sub_title goods_cover_thumb_mid goodsSku { sku_id show_price show_type } commission'
/**
 * The outer reward holds end and an inner reward with the commission, so the repeated name is two
 * levels and not a slip.
 */
const tiers = 'reward { end reward { commission } }'

/**
 * Direct and indirect team members share this, so both sides of the team answer stay alike.
 */
const teamMember = `${person} is_fenxiao fenxiao { fenxiao_level { level_name } member { nickname } } create_time source`

/**
 * The three order lists, fenxiao, agent and team, start with this and add their own rates after
 * commission.
 */
const earned = `order_no is_settlement order_goods { goods_image_thumb_mid goods_name goods_money status status_name }
  shop_order { member { nickname } } commission`

/**
 * Used twice in task: alone for the task, and with now_data and show_progress for the member's
 * standing.
 */
const measure = 'title util end_data'
/**
 * The list and the detail promise the same fields, including the member's own progress in
 * task_member.
 */
const task = `id name status status_name time_type start_time end_time cover_thumb_mid type times level_type level_data remark
  rules { condition { type order_num order_money child_num } reward { commission } } task_data { ${measure} }
  task_member { complete_num task_data { ${measure} now_data show_progress { rate } } }`

/**
 * The two card_secret keys have a star as their first segment, where the other keys name the
 * module.
 */
export default {
  'shop_fenxiao/config': `fenxiao_config { is_fenxiao community_share_only_self } sale_config { condition { order_money } ${tiers} }`,
  'shop_fenxiao/fenxiao_member': 'is_bind referrer_mobile referrer_referral_code is_fenxiao',
  'shop_fenxiao/fenxiao/info': `member_id member { ${person} commission_get } ${level}`,
  'shop_fenxiao/fenxiao/detail': `member { ${person} } agent_level { name discount }`,
  'shop_fenxiao/fenxiao/child_fenxiao': `member { ${person} } ${level} create_time child_fenxiao_num fenxiao_order_num fenxiao_total_order`,
  'shop_fenxiao/fenxiao/team': `direct { ${teamMember} } indirect { ${teamMember} }`,
  'shop_fenxiao/goods/pages_of_share': `data { ${goods} }`,
  'shop_fenxiao/goods/components': goods,

  'shop_fenxiao/order/fenxiao': `data { ${earned} order_goods_money calculate_type calculate_type_name commission_rate commission_status commission_status_name }`,
  'shop_fenxiao/order/fenxiao/stat': 'fenxiao_commission unsettlement',
  'shop_fenxiao/order/agent': `data { ${earned} agent_discount order_original_goods_money }`,
  'shop_fenxiao/order/agent/stat': 'agent_commission unsettlement',
  'shop_fenxiao/order/agent/config': 'is_open',
  'shop_fenxiao/order/team': `data { ${earned} commission_rate team_flat_rate }`,
  'shop_fenxiao/order/team/stat': 'team_commission unsettlement',
  'shop_fenxiao/order/team/config': 'is_open',
  'shop_fenxiao/card_order/lists': 'data { card_name card_type_name spec_name member { nickname } order_money commission is_settlement create_time }',
  'shop_fenxiao/card_order/stat': 'settlement unsettlement',
  '*/card_secret/fenxiao_lists': 'data { id card_no password is_used is_expired member_name member_mobile receive_time }',
  '*/card_secret/fenxiao_share': 'share_code h5_url',

  'shop_fenxiao/task/config': 'is_open',
  'shop_fenxiao/task/lists': `data { ${task} }`,
  'shop_fenxiao/task/detail/*': task,
  'shop_fenxiao/task_reward_list/*': 'reward_money is_send send_time send_timer',
  'shop_fenxiao/sale/config': `is_open ${tiers}`,
  'shop_fenxiao/sale_member': 'data { period_id is_settlement sale_end_time order_money is_send reward_money }',
  'shop_fenxiao/sale_ranking_now': 'id total_order_money total_reward_money sale_end_time is_settlement is_send',
  'shop_fenxiao/sale_member_commission': 'sale_commission wait_sale_commission sale_commission_send',
  'shop_fenxiao/sale_member/*': `is_settlement order_money reward_money diff_data { now_reward diff_order_money prev_reward }
    sale_start_time sale_end_time member { member_id ${person} }`,
  'shop_fenxiao/sale_ranking/*': `member { member_id ${person} } order_money`,
} satisfies PromisedTable
