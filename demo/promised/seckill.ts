/*
 * Maps the seckill request paths to the fields their answers hold, from time slots and goods
 * through ordering to refunds. The fragments are spliced into the table when the module loads.
 * Some of them, such as order, serve a list and a single record at once, so a change to one has to
 * suit both.
 */
import type { PromisedTable } from '../plain'

/**
 * This file's own copy of the three customer fields; the groups and bargains table doesn't share
 * it.
 */
const service = 'customer_phone customer_qrcode customer_guided_words'
/**
 * Stands at top level in the list of times and inside seckill_time in the goods answers.
 */
const slot = 'id name start_time end_time start_time_format end_time_format status status_name'
/**
 * Barrage and buyer answer alike, both under data.
 */
const buyers = 'data { member_id create_time member { nickname headimg } }'
/**
 * Shared by image_size and bg_image_size.
 */
const size = 'width height'

/**
 * Its defaultSku is a short one, without the images, limits and is_join that the detail's
 * defaultSku takes from sku.
 */
const row = 'goods_cover_thumb_small name sub_title unit seckill_id defaultSku { sku_id price seckill_price order_num sum_stock sum_num } discount_status'
/**
 * Goes into both skuList and defaultSku of the goods detail, so the default can be read just like
 * any other sku there.
 */
const sku = 'sku_id sku_spec_format sku_image price seckill_show_price seckill_price seckill_stock order_num sum_stock sum_num member_order_num once_num is_join'

/**
 * Order and refund fields live in one string because the refund list uses it too, with the same
 * rows that the order detail gives singly.
 */
const order = `
  id order_no order_type status status_name create_time member_id member_remark num goods_money order_money pay_money point out_trade_no
  source source_order_id third_name third_desc { name url } third_order_refund_page seckill_id time_id sku_id time { name }
  goods { goods_cover_thumb_small goods_cover_thumb_mid } goods_name sku_name sku { price } is_need_address taker_name taker_mobile taker_address taker_full_address
  delivery_type delivery_type_config { verify_num verified_count verify_expire_time verify_expire_time_format code_list { code code_expire_time } code_express_time link! page { url } }
  pay { main_id pay_time status type_name } is_enable_refund form_record_id
  refund_status refund_status_name refund_no refund_type_name refund_reason refund_remark close_remark goods_price refund_money money`

/**
 * The plain order list writes out a shorter row of its own instead of the order fragment, so a
 * field added to that fragment reaches the detail and the refund list but not this one.
 */
export default {
  'seckill/time': slot,
  'seckill/timeGoods/*': `data { ${row} }`,
  'seckill/getGoods': `${row} seckill_time { ${slot} }`,
  'seckill/statGoods': 'member_num headimg',
  'seckill/config': `${service} title desc active_desc adv_image`,
  'seckill/goods/detail': `
    goods_id seckill_id name sub_title unit goods_type virtual_receive_type cover goods_cover goods_cover_thumb_mid goods_image_thumb_big goods_video image_size { ${size} } bg_image_size { ${size} }
    views member_num order_num desc refund_type_name expire_desc form_id spec { spec_name spec_values } skuList { ${sku} } defaultSku { ${sku} }
    seckill { status bg_image bg_music_url bg_effect_child_type seckill_remark } seckill_time { ${slot} } goods { poster_id } share_keyword diy_detail_info!`,
  'seckill/goods/barrage': buyers,
  'seckill/goods/buyer': buyers,
  'seckill/order/calculate': `
    order_money goods_money sku_id is_need_address take_info { id name mobile address full_address } source delivery_money
    goods_data { name sku_image sku_name price num form_id }`,
  'seckill/order/create': 'order_id trade_type',
  'seckill/order': 'data { id order_type status status_name third_name create_time goods { goods_cover_thumb_small } goods_name sku_name goods_money num pay_money order_money }',
  'seckill/order/detail/*': order,
  'seckill/order/refund': `data { ${order} }`,
  'seckill/order/getBarCode': 'barcode',
  'seckill/refund/log': 'type_name main_type_name main_name create_time',
} satisfies PromisedTable
