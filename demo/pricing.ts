import { categories } from './data/categories'
import { promotions, type Coupon, type Promotion } from './data/coupons'
import type { Goods, Sku } from './data/goods'

/** Money is counted in fen: sums of yuan drift. */
export const fen = (yuan: number) => Math.round(yuan * 100)
export const yuan = (amount: number) => (amount / 100).toFixed(2)

export interface Line {
  goods: Goods
  sku: Sku
  num: number
  /** What all pieces of this line cost together, in fen. */
  money: number
}

export const sum = (numbers: number[]) => numbers.reduce((total, number) => total + number, 0)

/** Whether a goods lies in one of these categories of either level; no categories mean all. */
export const isIn = (goods: Goods, ids: number[]) =>
  !ids.length || ids.includes(goods.category)
  || categories.some(category => ids.includes(category.id) && category.children.some(child => child.id === goods.category))

export const promotionsOf = (goods: Goods) => promotions.filter(promotion => isIn(goods, promotion.categories))

export interface Reached {
  promotion: Promotion
  /** Position of the level among the promotion's levels. */
  level: number
  off: number
}

/** The promotions that these lines meet, each with its highest level. */
export const reachPromotions = (lines: Line[]): Reached[] => promotions.flatMap((promotion) => {
  const joined = lines.filter(line => isIn(line.goods, promotion.categories))
  const money = sum(joined.map(line => line.money))
  const size = promotion.by === 'money' ? money : sum(joined.map(line => line.num))
  const level = promotion.levels.findLastIndex(({ limit }) => size >= (promotion.by === 'money' ? fen(limit) : limit))
  const rule = promotion.levels[level]
  if (!rule || !joined.length) return []
  const off = rule.rate ? Math.round(money * (10 - rule.rate) / 10) : Math.min(fen(rule.off ?? 0), money)
  return [{ promotion, level, off }]
})

/** What a coupon takes off these lines, or why it can't be used on them. */
export const tryCoupon = (coupon: Coupon, lines: Line[]): { off: number, error: string } => {
  const joined = lines.filter(line => isIn(line.goods, coupon.categories))
  if (!joined.length) return { off: 0, error: '订单中没有可用此券的商品' }
  const money = sum(joined.map(line => line.money))
  const missing = fen(coupon.minMoney) - money
  return missing > 0
    ? { off: 0, error: `还差${yuan(missing)}元可用` }
    : { off: Math.min(fen(coupon.price), money), error: '' }
}
