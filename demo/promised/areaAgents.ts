import type { PromisedTable } from '../plain'

const agent = 'member { headimg nickname } hasLevel { level_name } create_time area_count_money full_area'
const level = 'level_id level_name level_area'

export default {
  'tq_area/agent/info': `is_agent show_apply ${agent} settle_count_money amount_withdraw order_money order_goods_id`,
  'tq_area/agent/area_order_stat': 'order_num order_money pay_order finish_order',
  'tq_area/agent/reward': 'data { buyMember { headimg nickname } create_time status dividend_amount agent_area }',
  'tq_area/agent/lower_list': 'all_agent_num city_agent_num district_agent_num',
  'tq_area/agent/teamAgent': agent,
  'tq_area/level/lists': level,
  'tq_area/level/*': `${level} up_type order_money order_goods_id`,
  'tq_area/config': 'area_config { is_agreement apply_backimg }',
} satisfies PromisedTable
