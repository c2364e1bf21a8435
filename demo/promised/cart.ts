import type { PromisedTable } from '../plain'
import { label, promotion } from './goods'

export default {
  'GET shop/cart': 'id goods_id sku_id num goods { status delete_time } goodsSku { stock show_price }',
  'shop/cart/goods': `
    id goods_id sku_id num
    goods { goods_name status delete_time stock is_limit max_buy min_buy limit_type goods_label_name { ${label} } }
    goodsSku { stock sale_price show_price sku_name sku_image_thumb_mid }
    manjian_info { ${promotion} }`,
  'shop/cart/calculate': 'goods_money order_money promotion_money match_list { goods_id sku_id manjian { manjian_id level } }',
} satisfies PromisedTable
