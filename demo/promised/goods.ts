/*
 * Maps goods request paths, including rankings, newcomer offers and discounts, to the fields their
 * answers hold. It also exports two fragments, label and promotion, which the exchange and order
 * tables splice into their own strings, so a change to either reaches beyond goods.
 */
import type { PromisedTable } from '../plain'

/**
 * Holds only the inner fields; the user supplies the name and braces, here goods_label_name and in
 * the exchange table goods_label.
 */
export const label = 'label_name style_type icon color_json'

/**
 * Kept apart because promotion needs the same fields twice.
 */
const rule = `
  limit is_show is_discount discount_type discount_money is_free_shipping is_give_point point is_give_balance balance
  is_give_coupon coupon { num coupon_name } is_give_goods goods { goods_id goods_name sku_name sku_image num }`
/**
 * Expands rule under two names, rule_json and rule, so a field added to rule shows up in both
 * places.
 */
export const promotion = `manjian_id manjian_name is_join condition_type rule_json { ${rule} } rule { ${rule} }`

/**
 * Ranked goods put rank_num in front of this inside data, giving rank_num goods_id sku_id and so
 * on for one row.
 */
const row = `
  goods_id sku_id goods_name sub_title goods_cover_thumb_mid goods_brand { brand_name color_json } goods_label_name { ${label} }
  goodsSku { sku_id show_price show_type sale_price price }`

/**
 * The detail answer uses this twice: once at top level beside type and goods, and once inside
 * skuList. A field that belongs to only one of them has to be written there instead.
 */
const sku = 'sku_id sku_name sku_spec_format sku_image sku_image_thumb_mid stock price sale_price market_price show_price show_type'

/**
 * Newcomer and discount goods spell out their own goodsSku instead of using row, since they need
 * newcomer_price or discount_price there.
 */
export default {
  'shop/goods/category/config': 'page_title search! level template',
  'shop/goods/category/tree': 'category_id category_name image child_list { category_id category_name image }',
  'shop/goods/pages': `data { ${row} }`,
  'GET shop/goods/collect': `data { ${row} }`,
  'GET shop/goods/browse': `data { ${row} }`,
  'shop/goods/components': 'goods_id goods_name goods_cover_thumb_small goodsSku { show_price market_price price }',
  'shop/goods/detail': `
    type ${sku} skuList { ${sku} }
    goods {
      goods_id goods_name sub_title goods_cover_thumb_mid goods_image goods_desc delivery_type_list unit form_id poster_id
      stock is_limit max_buy min_buy limit_type goods_label_name { ${label} }
      goods_video attr_format service sale_num is_collect
    }
    diy_detail_info { id mode title value share }`,

  'svip_card/guide': '*',
  'svip_card/goods/price_compare': 'current_type show_guide min_svip_price',

  'shop/rank/getRankConfig': 'rank_images rank_name rank_remark select_color no_color select_bg_color_start select_bg_color_end',
  'shop/rank': 'rank_id name goods_source',
  'shop/rank/goods': `data { rank_num ${row} }`,
  'shop/newcomer/config': 'active_status active_desc banner_list { imageUrl toLink! }',
  'shop/newcomer/goods': 'validity_time data { goods_name goods_cover goods_cover_thumb_mid goodsSku { sku_id newcomer_price } }',
  'shop/newcomer/goods/components': 'validity_time goods_list { sku_id sku_image newcomer_price goods { goods_name goods_cover } }',
  'shop/discount/config': 'imageUrl toLink!',
  'shop/discount': 'discount_id remark status status_name',
  'shop/discount/goods': `
    data {
      goods_name sub_title goods_cover goods_cover_thumb_mid goods_label_name { ${label} } discount_status discount_status_name
      goodsSku { sku_id discount_price discount_rate reduce_money }
    }`,
} satisfies PromisedTable
