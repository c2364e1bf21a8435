import type { Amount } from '@/utils/money'
import { apiClient, path, type PageQuery, type RequestOptions } from '@/utils/request'
import type { ManjianPromotion } from './cart'

/** 1 to pay, 2 to send, 3 sent, 5 done, -1 closed. The server tells them as text; what is shown is its own label. */
export type ShopOrderStatus = '1' | '2' | '3' | '5' | '-1'

export interface ShopOrderGoods {
  order_goods_id: number
  goods_id: number
  goods_name: string
  sku_name?: string
  goods_image_thumb_small?: string
  price: Amount
  goods_money: Amount
  num: number
  unit?: string
  /** "1": no refund. */
  status: string
  /** 1: a refund can be asked for. */
  is_enable_refund?: number
  order_refund_no?: string
  /** The most that can be refunded. Not every server tells. */
  refund_money?: Amount
  /** Came along with a full-reduction promotion. */
  is_gift?: boolean
  goods_type?: string
  is_verify?: number
  delivery_status?: string
  /** How many of its codes are used up. */
  verify_count?: number
  /** Empty: for ever. */
  verify_expire_time?: string
  manjian_info?: ManjianPromotion[] | null
  extend?: {
    point?: number
    /** The first piece costs `newcomer_price`. */
    is_newcomer?: number
    newcomer_price?: Amount
    /** Added at the checkout. */
    is_impulse_buy?: number
  } | null
  impulse_buy_tips?: string
  form_record_id?: number
}

/** A goods row as far as it is drawn: invoices tell no more of theirs. */
export type GoodsLine = Pick<ShopOrderGoods, 'goods_name' | 'price' | 'num'> & Partial<ShopOrderGoods>

export interface ShopOrderDelivery {
  id: number
  /** "express": a parcel. */
  delivery_type: string
  /** Of a parcel: "express" with a carrier, "none_express" without. */
  sub_delivery_type?: string
  /** Of a local delivery: the courier service and its courier. */
  third_delivery_name?: string
  third_delivery_info?: { transporter_name?: string; transporter_phone?: string; status_name?: string } | null
}

export interface DeliveryLogRow {
  operate_desc: string
  /** "rider": `main_name` is the rider. */
  main_type?: string
  main_name?: string
  create_time: string
}

export interface ShopOrder {
  order_id: number
  order_no: string
  /** Trade type for paying. */
  order_type: string
  out_trade_no?: string
  member_id: number
  create_time: string
  date?: string
  status: ShopOrderStatus
  status_name?: { name: string; status: string | number }
  close_type_name?: string
  /** "exchange": paid with points in the point mall. */
  activity_type?: string
  activity_type_name?: string
  /** The point mall's goods of an exchange. */
  relate_id?: number
  delivery_type: 'express' | 'store' | 'local_delivery' | 'virtual'
  delivery_type_name?: string
  taker_name?: string
  taker_mobile?: string
  taker_full_address?: string
  taker_address?: string
  taker_latitude?: Amount
  taker_longitude?: Amount
  buyer_ask_delivery_time?: string
  store?: { store_logo?: string; store_name?: string; trade_time?: string; full_address?: string } | null
  member_remark?: string
  pay?: {
    type_name?: string
    pay_time?: string
    /** 2: paid. */
    status?: number
    /** Who paid. */
    main_id?: number
    pay_member?: string
    pay_member_headimg?: string
  } | null
  invoice_id?: Amount
  invoice?: { is_invoice_name?: string } | null
  is_can_invoice?: number
  is_evaluate?: number
  /** There is a delivery to watch on the map. */
  show_local_delivery_info?: boolean
  local_delivery_order_log?: DeliveryLogRow[] | null
  order_delivery?: ShopOrderDelivery[] | null
  order_goods: ShopOrderGoods[]
  form_record_id?: number
  goods_money: Amount
  delivery_money?: Amount
  coupon_money?: Amount
  manjian_discount_money?: Amount
  order_money: Amount
  point?: number
}

export interface ShopOrderStatusTab {
  name: string
  status: string | number
}

export interface ShopOrderQuery extends PageQuery {
  /** The empty text: all. */
  status: string
  /** Words of a goods' name. */
  body?: string
  activity_type?: 'exchange'
}

export const shopOrderApi = {
  getShopOrderStatus: () => apiClient.get<Record<string, ShopOrderStatusTab>>(path`shop/order/status`),
  getShopOrderList: (query: ShopOrderQuery) => apiClient.getPage<ShopOrder>(path`shop/order`, query),
  getShopOrderDetail: (order_id: number | string, options?: RequestOptions) => apiClient.get<ShopOrder>(path`shop/order/${order_id}`, {}, options),
  closeShopOrder: (order_id: number | string) => apiClient.put(path`shop/order/close/${order_id}`),
  finishShopOrder: (order_id: number | string) => apiClient.put(path`shop/order/finish/${order_id}`),
  deleteShopOrder: (order_id: number | string) => apiClient.delete(path`shop/order/delete/${order_id}`),
}

export const readOrderTabs = async () => Object.values((await shopOrderApi.getShopOrderStatus()).data ?? {})

export interface EvaluateConfig {
  /** Reviews are shown at all. */
  evaluate_is_show?: number
  /** 1: members may write them. */
  is_evaluate?: number
}

export interface InvoiceConfig {
  /** 1: members may ask for invoices. */
  is_invoice?: number
  /** What an invoice can name as its content. */
  invoice_content?: string[]
}

export const shopOrderConfigApi = {
  getEvaluateConfig: () => apiClient.get<EvaluateConfig>(path`shop/goods/evaluate/config`),
  getInvoiceConfig: () => apiClient.get<InvoiceConfig>(path`shop/config/invoice`),
}
