import type { Amount } from '@/utils/money'
import { apiClient, path } from '@/utils/request'

export interface ImpulseBuyConfig {
  /** "image": the heading is a picture. */
  type: 'text' | 'image'
  title?: string
  title_image?: string
  sub_title?: string
  /** HTML */
  rule?: string
}

/** Goods offered on top of an order, at a price of their own. */
export interface ImpulseBuyGoods {
  impulse_buy_goods_id: number
  goods_id: number
  sku_id: number
  stock: number | string
  impulse_buy_price: Amount
  /** How many pieces have that price; all when empty. */
  limit_buy?: number | string
  member_price?: Amount
  goods: { goods_name: string; goods_cover?: string; member_discount?: string }
  sku: { sku_name?: string; stock?: number | string; price: Amount; member_price?: Amount }
}

export interface ImpulseBuyDetail extends ImpulseBuyGoods {
  goods: ImpulseBuyGoods['goods'] & { unit?: string; goods_desc?: string; goods_image_thumb_big?: string[] }
}

export interface ImpulseBuyQuery {
  /** 1 from the first "换一换" on. */
  is_change: 0 | 1
  order_key: string
  delivery_type: string
  buy_sku_id: number[]
}

export const getImpulseBuyConfig = () => apiClient.get<ImpulseBuyConfig>(path`shop_impulse_buy/config`)

export const getImpulseBuyList = (query: ImpulseBuyQuery) =>
  apiClient.get<{ list?: ImpulseBuyGoods[] | null; is_show_change?: number | boolean }>(path`shop_impulse_buy/list`, query)

export const getImpulseBuyDetail = (impulse_buy_goods_id: number) =>
  apiClient.get<ImpulseBuyDetail>(path`shop_impulse_buy/detail/${impulse_buy_goods_id}`, { impulse_buy_goods_id })

/** What a piece costs this member beyond the limit. */
export const normalPrice = ({ goods, sku, member_price }: ImpulseBuyGoods): Amount =>
  (goods.member_discount && member_price !== sku.price && sku.member_price) || sku.price
