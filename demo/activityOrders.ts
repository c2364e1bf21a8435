import { findSku } from './catalogue'
import type { Address } from './data/addresses'
import { members, moment, picture, type Call } from './kit'
import { yuan } from './pricing'

/** Kind of codes that pay for a service. */
export const SERVICE = '到店服务'

export interface UsedCode { code: string, create_time: string, store_name: string, verifier_name: string }

/** What the orders of all activities have in common: one SKU, so many pieces of it, each at `price` (in fen). */
export interface ActivityOrder {
  id: number
  member_id: number
  sku: number
  num: number
  price: number
  create_time: string
  address?: Address
  /** "verify" codes for the store, "exchange" codes for elsewhere, a "link" or a "page" to open, or "default" without any of these. */
  delivery_type: 'default' | 'verify' | 'exchange' | 'link' | 'page'
  /** Codes that a store has checked. */
  used: UsedCode[]
  member_remark: string
  form_record_id: number
  pay: { type_name: string, pay_time: string } | null
  out_trade_no: string
}

/** For `tradeKinds`: what is to be paid. */
export function tradeOf({ member_id, sku: id, num, price }: ActivityOrder, money: number) {
  const { goods, sku } = findSku(id)!
  return {
    member_id, money: yuan(money), body: goods.name,
    items: [{ item_image: picture(goods.picture), item_name: goods.name, item_sub_name: sku.values.join(), item_price: yuan(price), item_num: num }],
  }
}

/** The store's codes of an order, one for each piece; the prefix is the activity's own. */
export const codesOf = ({ id, num }: ActivityOrder, prefix: number) => Array.from({ length: num }, (_, index) => `${prefix}${String(id).padStart(4, '0')}${4021 + index * 1733}`)

/** For `claimKinds`: what a store does with these codes. `finish` comes with the last one. */
export function claimsOf(call: Call, order: ActivityOrder, codes: string[], finish: () => void) {
  const { goods, sku } = findSku(order.sku)!
  const { nickname, mobile } = members(call).find(({ member_id }) => member_id === order.member_id)!
  return codes.map(code => ({
    order_id: order.id, owner: order.member_id, code, type_name: SERVICE, member: { nickname, mobile },
    goods: [{ image: picture(goods.picture), name: goods.name, sku_name: sku.values.join(), num: 1 }],
    left: order.used.some(used => used.code === code) ? 0 : 1,
    expire_time: '',
    use(verifier_name: string) {
      order.used.unshift({ code, create_time: moment(), store_name: '蓝榆舍 未来科技城店', verifier_name })
      if (order.used.length === order.num) finish()
    },
  }))
}
