/*
 * Maps gift card request paths to the fields their answers hold, from browsing and ordering cards
 * to holding, giving and receiving them. Each value is a string of field names in which braces
 * nest further fields. The fragments are spliced in while the module loads, so each has to be
 * declared before its first use, and editing one changes the answers built on it.
 */
import type { PromisedTable } from '../plain'

/**
 * The components answer has these at top level, the goods list under data.
 */
const listed = 'giftcard_id card_name card_right_type cover'

/**
 * Spliced into the four fragments below, sometimes at top level and sometimes inside giftcard, so
 * it brings no braces of its own.
 */
const kind = 'card_right_type card_right_type_name'
/** In lists; a card's own answer tells more. */
const held = `card_id card_no card_cover balance status giftcard { ${kind} is_give }`

/**
 * Serves the order list and the single order alike, so a field added here for one order also joins
 * each row of the list.
 */
const order = `order_id order_no order_type status status_name giftcard_id ${kind} body card_cover balance card_price num order_money
  create_time out_trade_no pay { type_name pay_time } member_remark have_count`

/**
 * Giving one card and giving a batch promise the same fields.
 */
const prepared = `give_id card_cover balance status to_use_count giftcard { ${kind} is_give blessing_json { id blessing } poster_id }`

/**
 * A list row and a single given card share this.
 */
const given = `member_card_id card_info { card_cover card_no balance giftcard { card_name ${kind} } } give { blessing } giveMember { headimg nickname }`

/**
 * Using satisfies checks the table's shape while its type keeps the keys written here.
 */
export default {
  'shop_giftcard/giftcard/components': listed,
  'shop_giftcard/category': '* { category_id category_name }',
  'shop_giftcard/giftcard': `data { ${listed} }`,
  'shop_giftcard/giftcard/*': `giftcard_id card_name ${kind} material_list { material_id url } balance_json { balance price } card_price
    card_goods_type card_goods_count goods_sku_list { sku_id num sku { sku_image sku_name price } goods { goods_name } }
    instruction card_desc status validity_type validity_time is_give delivery_way blessing_json { id blessing } poster_id`,
  'shop_giftcard/order_create/calculate': 'order_key goods_data { card_name card_cover card_right_type balance card_price num } basic { order_money }',
  'shop_giftcard/order_create/create': 'order_id trade_type',
  'shop_giftcard/order/status': '* { name status }',
  'shop_giftcard/order': `data { ${order} }`,
  'GET shop_giftcard/order/*': order,
  'shop_giftcard/card/status': '*',
  'shop_giftcard/card/bag': `data { tag card_id card_bag_id card_cover ${kind} balance card_no status
    total_count to_use_count can_use_count used_count invalid_count is_give }`,
  'shop_giftcard/card/list': `data { ${held} }`,
  'GET shop_giftcard/card/*': `card_id card_no card_cover balance status total_num use_num
    giftcard { card_name ${kind} card_goods_type delivery_way is_give instruction card_desc }
    cardGoods { sku_id sku_image goods_name sku_name price total_num use_num stock status }`,
  'shop_giftcard/config': 'banner tips',
  'POST shop_giftcard/card/give': prepared,
  'shop_giftcard/card/give_batch': prepared,
  'shop_giftcard/card/give/*': `give_status message member { headimg nickname } card_info { card_cover giftcard { card_name card_right_type } }
    blessing give_num limit_num total_receive_num total_leave_num receive_num to_have card_bag_id`,
  'shop_giftcard/member_records/give': `data { ${given} }`,
  'shop_giftcard/member_records/give/*': given,
  'shop_giftcard/member_records/receive': `data { ${held} record_info { fromMember { headimg nickname } } }`,
} satisfies PromisedTable
