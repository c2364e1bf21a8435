/*
 * Maps the request paths of two activities, pintuan and friend_help, to the fields their answers
 * hold. Plain strings hold what is the same wherever it is used, while small functions take the
 * parts that differ and return the finished string. The orders function goes a step further and
 * returns whole entries, whose keys start with the activity's name. All of it is put together
 * once, when the module loads, so the fragments have to stand above the table.
 */
import type { PromisedTable } from '../plain'

/**
 * One title and description pair for each way of sharing; the pintuan config answer spells out
 * common_title and common_desc instead.
 */
const text = 'title desc'
/**
 * Used for image_size in goods and banner_size in activity.
 */
const size = 'width height'
/**
 * Already wrapped in data, so both buyer entries use it as it stands.
 */
const buyer = 'data { member_id create_time member { nickname headimg } }'
/**
 * Opens the config answer of both activities.
 */
const service = 'customer_phone customer_qrcode customer_guided_words'

/**
 * The argument lands inside price_config after original. With 'help { member_num price }' the
 * result reads price_config { original help { member_num price } }, so nested prices must bring
 * their own balanced braces.
 */
const sku = (prices: string) => `id sku_id goods_id sku_image sku_spec_format stock price_config { original ${prices} } order_limit_buy member_limit_buy member_buy_num`
/**
 * Passes prices on to sku twice, for sku_list and default_sku, so both have the same shape. The
 * own part comes last, after default_sku has closed, and so lands on the goods themselves and not
 * on a sku.
 */
const goods = (prices: string, own: string) => `
  id title sub_title desc cover cover_thumb_small cover_thumb_mid cover_thumb_big image_thumb_big image_size { ${size} } video unit
  stock sale_num view_num member_num original_price poster_id spec_list { spec_name spec_values } sku_list { ${sku(prices)} } default_sku { ${sku(prices)} } ${own}`
/**
 * Starts both pintuan_info and friend_help_info; what only one of them has follows it in the
 * table.
 */
const activity = `
  id status end_time type form_id goods_type virtual_receive_type desc refund_type_name expire_desc banner banner_size { ${size} } bg_music_url bg_effect_child_type video diy_detail_info!`

/**
 * The member list closes its own braces at the end, so whatever is written after this fragment
 * belongs to the group. In my_list, for example, diff_num sits beside member_list inside
 * group_info.
 */
const group = `
  id status target_num current_num expire_time leader { headimg nickname } leader_id is_me is_join
  member_list { id role status member { member_id headimg nickname } }`
/**
 * Only pintuan answers use this; friend_help has launch and common in share_config where this has
 * normal and group.
 */
const invitation = `share_config { normal { ${text} } group { ${text} } }`
/**
 * Pintuan keeps the picture under member, whereas friend_help nests it under launcher, so its
 * entries write their own member_list.
 */
const portraits = 'member_list { member { headimg } }'

/**
 * The process answer wraps this in info with error beside it, and the launch list wraps it in
 * data. Each listed launch therefore carries all the helpers, order and sharing fields of a single
 * one.
 */
const launch = `
  id friend_help_id goods_id sku_id status status_name create_time expire_time price_expire_time original_price min_price current_price help_member_num help_member_max
  process_list { member_num price } helpers { id member { headimg nickname } create_time cut_price } is_launcher is_help is_single_buy invalid_type_name
  friend_help { type is_help_self poster_id } goods { title sub_title cover_thumb_big cover_thumb_mid cover_thumb_small } sku { sku_name }
  order_info { id order_no status status_name refund_status_name } share_config { launch { ${text} } common { ${text} } } launcher { headimg nickname }`

/** An order by itself; `own` is what only its activity has. */
const order = (own: string) => `
  id order_no order_type status status_name close_type source source_name detail_page refund_page is_enable_refund
  delivery_type delivery_type_config { verify_num verified_count custome_link! custome_pages { url } } verify_expire_time verify_expire_timestamp code_list { code expire_time }
  is_need_address taker_name taker_mobile taker_full_address taker_address sku_snapshot { goods { title cover_thumb_small cover_thumb_mid } sku_price sku_name }
  num goods_money point pay_money order_money third_cost_list { name amount } form_record_id out_trade_no create_time member_remark pay_time pay { type_name main_id status } member_id ${own}`
/**
 * Names the order by order_id and order_status, where the order fragment has id and status, so the
 * two can't stand in for each other.
 */
const row = 'order_no order_id order_type order_status order_status_name source_name create_time sku_snapshot { goods { cover_thumb_small title } sku_name } goods_money num pay_money'
/**
 * The own part goes inside order_info, after num. For pintuan that ends in num pintuan_id group_id
 * and the closing brace, so the sku_name the refund list adds afterwards lies outside order_info.
 */
const refund = (own: string) => `
  order_refund_no status status_name apply_money refund_type_name reason remark shop_reason create_time
  order_info { sku_snapshot { goods { title sub_title cover_thumb_big } } goods_money num ${own} }`

/** What the orders and refunds of both are asked with; `own` names their activity. */
const orders = (key: string, own: string): PromisedTable => ({
  [`${key}/order/calculate`]: `
    error order_key order_money goods_money third_cost_list { name amount } num sku_id address_info { id name mobile address full_address }
    sku_snapshot { goods { title cover is_need_address form_id } sku_name sku_image goods_money }`,
  [`${key}/order/create`]: 'order_id order_no trade_type',
  [`${key}/order/refund/list`]: `data { ${refund(own)} sku_name }`,
  [`${key}/order/refund/detail/*`]: refund(own),
})

/**
 * Each call to orders spreads in four entries; with 'pintuan' the first key is
 * pintuan/order/calculate. Its second argument reaches only the two refund entries. In an object
 * literal the last of two equal keys wins, so an entry written below a spread replaces one of the
 * same key from it, and one written above is replaced. The order list and order detail differ too
 * much between the activities and are written out here.
 */
export default {
  'pintuan/detail': `pintuan_info {
    ${activity} ${invitation} group_info { ${group} } target_num member_num_config { ladder { ladder member_num } } leader_discount check_ladder pintuan_current_num
    goods { ${goods('pintuan leader ladder { price }', `pintuan_id pintuan_price ${portraits}`)} } }`,
  'pintuan/group/process': `${group} check_ladder`,
  'pintuan/group/list/*': `data { ${group} check_ladder } total`,
  'pintuan/group/check': 'error',
  'pintuan/group/my_list': `data {
    pintuan_id group_id join_time group_status group_status_name success_group_num group_info { ${group} diff_num } ${invitation}
    order_info { order_no num pay_money sku_snapshot { sku_price sku_name goods { title cover_thumb_small cover_thumb_big } } pintuan_snapshot { poster_id } } }`,
  'pintuan/buyer': buyer,
  'pintuan/config': `${service} banner pintuan_brief share_config { common { common_title common_desc } }`,
  'pintuan/components': `
    id status target_num success_group_num goods { cover_thumb_mid title sub_title show_price original_price } is_me is_join
    process_group { id current_num diff_seconds ${portraits} }`,
  'pintuan/components/total': `num ${portraits}`,
  'pintuan/pages': 'data { pintuan_id title sub_title cover_thumb_mid pintuan { target_num } success_group_num show_diff_price show_pintuan_price show_original_price }',
  ...orders('pintuan', 'pintuan_id group_id'),
  'pintuan/order/list': `data {
    ${row} order_refund_status order_refund_status_name group_status group_info { diff_num expire_time ${portraits} } target_num success_group_num delivery_type pintuan_id group_id
    pintuan_snapshot { join_type poster_id } share_config { group { ${text} } } order_info { sku_snapshot { goods { cover title } } } }`,
  'pintuan/order/detail/*': `
    order_info { ${order('pintuan_id group_id pintuan_snapshot { join_type poster_id } is_single_buy group_is_success')} } order_detail { pintuan_snapshot { poster_id } }
    group_info { ${group} } goods_info { title cover cover_thumb_small cover_thumb_big pintuan_price original_price success_group_num } ${invitation} pay_info { type_name }`,

  'friend_help/detail': `
    friend_help_info { ${activity} poster_id is_help_self goods { ${goods('help { member_num price }', 'friend_help_id friend_help_price member_list { launcher { headimg } }')} } }
    process_launch { id } launch_info { is_launcher is_help status } share_config { launch { ${text} } common { ${text} } }`,
  'friend_help/config': `${service} banner friend_help_brief friend_help_bargain_brief`,
  'friend_help/buyer': buyer,
  'friend_help/launchs': 'data { id expire_time launcher { headimg nickname } } total',
  'friend_help/launch/launch': 'launch_id',
  'friend_help/launch/process/*': `info { ${launch} } error`,
  'friend_help/launch/list': `data { ${launch} }`,
  'friend_help/components': 'id type status end_time goods { cover_thumb_mid title friend_help_price original_price }',
  'friend_help/components/total': 'num member_list { launcher { headimg } }',
  'friend_help/pages': 'data { friend_help_id title sub_title cover_thumb_mid friend_help { type } show_diff_price show_friend_help_price show_original_price }',
  ...orders('friend_help', 'friend_help_id launch_id'),
  'friend_help/order/list': `data { ${row} friend_help_snapshot { type_name } order_money }`,
  'friend_help/order/detail/*': `order_info { ${order('friend_help_id')} }`,
  'friend_help/order/pay_check/*': 'error',
} satisfies PromisedTable
