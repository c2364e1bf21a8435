import type { GoodsLabel } from '@/kits/goods/labels'
import { translate } from '@/locale'
import type { Amount } from '@/utils/money'
import { apiClient, path, type RequestOptions } from '@/utils/request'

/** What a goods says about how many of it may be bought. */
export interface BuyLimits {
  /** Pieces of all its SKUs together. */
  stock?: number | string
  is_limit?: number | string
  max_buy?: number | string
  min_buy?: number | string
  /** 1: `max_buy` counts for one order, else for one member. */
  limit_type?: number | string
}

/** One level of a full-reduction promotion. */
export interface ManjianRule {
  limit: Amount
  /** Absent or true: shown. */
  is_show?: boolean
  is_discount?: number
  discount_type?: number
  discount_money?: Amount
  is_free_shipping?: number
  is_give_point?: number
  point?: number | string
  is_give_balance?: number
  balance?: Amount
  is_give_coupon?: number
  coupon?: { num: number; coupon_name: string }[]
  is_give_goods?: number
  goods?: ManjianGift[]
}

export interface ManjianGift {
  goods_id: number
  goods_name: string
  sku_name?: string
  sku_image?: string
  num: number
}

export interface ManjianPromotion {
  manjian_id?: number
  manjian_name: string
  is_join?: number
  /** "over_n_yuan": levels count money, else pieces. */
  condition_type?: string
  /** All levels, as the cart knows them. */
  rule_json?: ManjianRule[]
  /** The one level that an order has reached. */
  rule?: ManjianRule
}

/** A row of the cart page. */
export interface CartItem {
  id: number
  goods_id: number
  sku_id: number
  num: number
  goods: BuyLimits & {
    goods_name: string
    status: number | string
    delete_time: number | string
    goods_label_name?: GoodsLabel[]
  }
  goodsSku?: {
    stock: number | string
    sale_price: Amount
    show_price: Amount
    sku_name?: string
    sku_image_thumb_mid?: string
  }
  manjian_info?: ManjianPromotion[]
}

export interface CartPrices {
  goods_money: Amount
  order_money: Amount
  promotion_money: Amount
  match_list?: {
    goods_id: number
    sku_id: number
    /** `level` counts from 0. */
    manjian?: { manjian_id: number; level: number }[]
  }[]
}

export type CartNumber = Pick<CartItem, 'sku_id' | 'num'>

export const cartApi = {
  getCart: (options?: RequestOptions) => apiClient.getList<CartItem>(path`shop/cart`, {}, options),
  getCartGoods: () => apiClient.getList<CartItem>(path`shop/cart/goods`),
  calculateCart: (sku_ids: CartNumber[]) => apiClient.get<CartPrices>(path`shop/cart/calculate`, { sku_ids }),
  /** `num` is the whole new quantity, not what is added. */
  addCart: (row: CartNumber & { goods_id: number }) => apiClient.post(path`shop/cart`, row),
  editCart: (row: CartNumber & { id: number; goods_id: number }) => apiClient.put(path`shop/cart`, row),
  deleteCart: (ids: number | number[]) => apiClient.delete(path`shop/cart`, { ids }),
}

export interface QuantityLimits { min: number; max: number }

/** How many pieces of a SKU may be bought at once; `max` is never below 1. */
export function quantityLimits(goods: BuyLimits, skuStock: number | string | undefined): QuantityLimits {
  const most = goods.is_limit && Number(goods.max_buy) ? [Number(goods.max_buy), Number(goods.stock ?? Infinity)] : []
  const max = Math.max(1, Math.min(Number(skuStock) || 1, ...most))
  return { min: Math.min(max, Math.max(1, Number(goods.min_buy) || 1)), max }
}

/** Why no more, or no fewer, than `num` pieces can be bought; empty where nothing is to be said. */
export function limitText(end: 'min' | 'max', goods: BuyLimits, skuStock: number | string | undefined, num: number): string {
  if (end === 'min') {
    return goods.is_limit && Number(goods.min_buy) && num <= Number(goods.min_buy)
      ? translate('shop.common.cart.atLeast', { n: Number(goods.min_buy) })
      : ''
  }
  if (num >= Math.min(Number(skuStock ?? Infinity), Number(goods.stock ?? Infinity))) return translate('shop.common.cart.outOfStock')
  if (!goods.is_limit || !Number(goods.max_buy) || num < Number(goods.max_buy)) return ''
  return translate(Number(goods.limit_type) === 1 ? 'shop.common.cart.mostPerOrder' : 'shop.common.cart.mostPerMember', { n: Number(goods.max_buy) })
}
