/*
 * Maps the request paths around a shop order to the fields their answers hold: the order itself,
 * its delivery, refunds, reviews and invoices. The four fragments each serve both a list, where
 * they sit under data, and a single record, where they stand at top level. The promotion fields
 * come from goods.ts.
 */
import type { PromisedTable } from '../plain'
import { promotion } from './goods'

/**
 * Nests promotion inside manjian_info of order_goods, so the rule fields turn up there twice,
 * under rule_json and under rule. Since the order list uses this whole string too, any field added
 * for the order page also widens each row of the list.
 */
const order = `
  order_id order_no order_type out_trade_no member_id create_time date status status_name { name status } close_type_name
  activity_type activity_type_name relate_id delivery_type delivery_type_name
  taker_name taker_mobile taker_full_address taker_address taker_latitude taker_longitude buyer_ask_delivery_time
  store { store_logo store_name trade_time full_address } member_remark
  pay { type_name pay_time status main_id pay_member pay_member_headimg }
  invoice_id invoice { is_invoice_name } is_can_invoice is_evaluate show_local_delivery_info
  local_delivery_order_log { operate_desc main_type main_name create_time }
  order_delivery { id delivery_type sub_delivery_type third_delivery_name third_delivery_info { transporter_name transporter_phone status_name } }
  order_goods {
    order_id order_goods_id goods_id goods_name sku_name goods_image_thumb_small price goods_money num unit status is_enable_refund order_refund_no
    is_gift goods_type is_verify delivery_status verify_count verify_expire_time manjian_info { ${promotion} }
    extend { point is_newcomer newcomer_price is_impulse_buy } impulse_buy_tips form_record_id
  }
  form_record_id goods_money delivery_money coupon_money manjian_discount_money order_money point`

/**
 * The single refund adds the return address, the delivery and the log after this; a list row stops
 * here.
 */
const refund = `
  order_refund_no status status_name refund_type_name apply_money money reason remark shop_reason create_time
  order_goods { goods_id goods_name sku_name price num goods_image_thumb_small sku_image }`

/**
 * The orders an invoice covers are nested with their own goods, which carry fewer fields than
 * order_goods in the order fragment.
 */
const invoice = `
  id header_type header_name type name tax_number telephone address bank_name bank_card_number money pay_voucher pay_voucher_thumb_small
  header_type_name is_invoice invoice_type_name invoice_number invoice_voucher invoice_time create_time remark email
  order_list {
    order_id order_no order_money
    order_goods { goods_image_thumb_small goods_name price sku_name num unit extend { is_newcomer newcomer_price } }
  }`

/**
 * A review in the goods list also names its member and create_time, which the answer for an order
 * leaves out.
 */
const review = 'goods_id order_goods { goods_name sku_name price num goods_image_thumb_mid } scores content image_mid images explain_first'

/**
 * Keys that begin with GET name the method as well as the path, as for the single order and the
 * single invoice; the other keys give only a path.
 */
export default {
  'shop/order/count': '*',
  'shop/order/status': '* { name status }',
  'shop/order': `data { ${order} }`,
  'GET shop/order/*': order,
  'shop/order/logistics': 'sub_delivery_type company { company_name } express_number traces { success list { remark datetime } }',
  'shop/delivery/track_of_local': `
    center { latitude longitude } points { latitude longitude icon_path callout } driving { routes { polyline } } expected_finish_time`,
  'shop/delivery/map_ticket': 'ticket',

  'shop/order/refund': `data { ${refund} }`,
  'shop/order/refund/*': `
    ${refund} refund_address { contact_name mobile full_address } delivery { express_company express_number remark }
    refund_log { type_name main_type_name main_name create_time }`,

  'shop/goods/evaluate/config': 'evaluate_is_show is_evaluate',
  'shop/goods/evaluate/list': `data { ${review} member { nickname headimg } create_time }`,
  'shop/order/evaluate/*': review,

  'shop/config/invoice': 'is_invoice invoice_content',
  'shop/order/invoice/calculate': 'invoice_money',
  'shop/order/invoice/list': `data { ${invoice} }`,
  'GET shop/order/invoice/*': invoice,
} satisfies PromisedTable
