/*
 * Lists the fields answered for the tq_newman activities: the index page, the activities, their
 * rewards and the people brought in.
 */
import type { PromisedTable } from '../plain'

/**
 * Also the start of listed, so an addition here reaches the list and the index page as well as the
 * detail and process answers.
 */
const activity = 'activity_id activity_name image reward_type start_time end_time'
const listed = `${activity} activity_status activity_status_text max_count max_value`
/**
 * Unlike the other fragments it includes its braces, so today, week and month each only need their
 * name in front.
 */
const period = '{ new_members new_orders order_amount rebate_amount }'

export default {
  'tq_newman/index': `member { headimg nickname } total_reward total_num total_round data_stat { today ${period} week ${period} month ${period} }
    my_activity { ${listed} } reward_list { create_time amount activity { activity_name } } promotion_list { headimg nickname create_time }`,
  'tq_newman/activity/list': listed,
  'tq_newman/activity/detail/*': `${activity} rule_list { count value } goods { goods_id goods_name goods_cover price sale_price } next_count`,
  'tq_newman/activity/process/*': `${activity} current_round current_num max_count max_value total_num total_reward finish_round reward_rule { count value }`,
  'tq_newman/activity/reward': `total_reward total_unsettled total_settled total_orders
    list { activity_name order_sn order_id is_settled reward_round reward_round_num reward_rate amount create_time }`,
  'tq_newman/promotion': 'headimg nickname mobile create_time',
} satisfies PromisedTable
