import type { PromisedTable } from '../plain'
import { promotion } from './goods'

const shownStore = 'store_name full_address store_mobile trade_time time_interval time_week trade_time_json'
const store = `store_id ${shownStore} distance time_is_open`
const delivery = `
  delivery_type delivery_type_list { * { key name } } take_address { id name mobile full_address address } take_store_list { ${store} }`

const extra = `
  impulse_buy_goods_id goods_id sku_id stock impulse_buy_price limit_buy member_price
  sku { sku_name stock price member_price }`

export default {
  'shop/order_create/calculate': `
    order_key form_id discount { coupon { id title } manjian }
    goods_data { * {
      sku_id num price sku_name sku_image is_impulse_buy is_newcomer newcomer_price not_support_delivery manjian_info { ${promotion} }
      goods { goods_name unit delivery_type form_id }
    } }
    basic { has_goods_types goods_money delivery_money coupon_money manjian_discount_money order_money }
    delivery { ${delivery} take_store { ${store} } error }
    gift_goods { * { sku_image sku_name num goods { goods_name } } }
    config { local_delivery { is_local_delivery_store_select } }`,
  'shop/order_create/create': 'order_id trade_type',
  'shop/order_create/coupon': 'id title price min_condition_money create_time expire_time is_normal error',
  'shop/order_create/store': store,
  'shop_impulse_buy/config': 'type title title_image sub_title rule',
  'shop_impulse_buy/list': `is_show_change list { ${extra} goods { goods_name goods_cover member_discount } }`,
  'shop_impulse_buy/detail/*': `${extra} goods { goods_name goods_cover member_discount unit goods_desc goods_image_thumb_big }`,

  'shop/order_create/local': 'time_is_open time_interval time_type time_week delivery_time most_day advance_day',
  'shop/exchange_order/calculate': `
    order_key basic { has_goods_types point_sum goods_money delivery_money discount_money order_money }
    delivery { ${delivery} take_store { ${shownStore} } }
    goods_data { * { sku_image sku_name goods { goods_name } not_support_delivery exchange_info { point } price num } }`,
  'shop/exchange_order/create': 'order_id trade_type',
} satisfies PromisedTable
