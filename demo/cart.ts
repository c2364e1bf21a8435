/*
 * Keeps the cart rows of all members in one list and works on the current member's part of it.
 * Changes go through a check of sale status, number, stock and purchase limit, while reading a row
 * joins it with the goods, the SKU and the promotions of the catalogue.
 */
import { findSku, goodsRow, promotionRecords, skuRecord, stockOf } from './catalogue'
import { fail, member, worldState, type Call } from './kit'

export interface CartRow { id: number, member_id: number, sku_id: number, num: number }

const carts = worldState((): CartRow[] => [
  { id: 1, member_id: 1, sku_id: 302, num: 2 },
  { id: 2, member_id: 1, sku_id: 102, num: 1 },
  { id: 3, member_id: 2, sku_id: 602, num: 1 },
  // Sold out, and no longer made.
  { id: 4, member_id: 2, sku_id: 603, num: 1 },
  { id: 5, member_id: 2, sku_id: 2601, num: 1 },
])

export const cartOf = (call: Call) => {
  const { member_id } = member(call)
  return carts(call).filter(row => row.member_id === member_id)
}

/**
 * Ids of other members' rows are ignored, because only the caller's rows are searched. The array
 * is emptied and refilled in place, since it is the shared one that `carts` hands out; a new array
 * would leave the cart as it was.
 */
export const dropRows = (call: Call, ids: number[]) => {
  const mine = cartOf(call).filter(({ id }) => ids.includes(id))
  const all = carts(call)
  all.splice(0, all.length, ...all.filter(row => !mine.includes(row)))
}

/** Whether so many pieces of a SKU may be bought; ends the request with the reason when not. */
export function checkNumber(call: Call, skuId: unknown, num: number) {
  const found = findSku(skuId)
  if (!found?.goods.onSale) throw fail('商品已下架')
  const { goods: { limit, unit }, sku } = found
  // Refuses zero, negatives, fractions and NaN before the number is compared with stock and limit.
  // A `limit.max` of 0 means no limit.
  if (!Number.isInteger(num) || num < 1) throw fail('购买数量不正确')
  if (num > stockOf(call, sku)) throw fail('商品库存不足')
  if (limit.max && num > limit.max) throw fail(`该商品${limit.per === 'order' ? '每单' : '每人'}限购${limit.max}${unit}`)
  return found
}

export function setNumber(call: Call, skuId: unknown, num: number) {
  // Checked first, so that a refusal leaves the cart untouched.
  const { sku } = checkNumber(call, skuId, num)
  const row = cartOf(call).find(({ sku_id }) => sku_id === sku.id)
  // The number replaces the old one and isn't added to it: a row of 2 set to 3 holds 3. This keeps
  // one row per member and SKU.
  if (row) return void (row.num = num)
  const all = carts(call)
  // The 0 covers an empty list, where `Math.max` would otherwise give -Infinity; the first id is
  // then 1.
  all.push({ id: Math.max(0, ...all.map(({ id }) => id)) + 1, member_id: member(call).member_id, sku_id: sku.id, num })
}

export function cartRecord(call: Call, { id, sku_id, num }: CartRow) {
  const { goods, sku } = findSku(sku_id)!
  // `goodsRow` brings the SKU that the goods opens with. It is dropped here because the row may be
  // about another one, whose record is added below.
  const { goodsSku: _, ...record } = goodsRow(call, goods)
  // The labels name promotions, which the cart tells of by themselves.
  return { id, goods_id: goods.id, sku_id, num, goods: { ...record, goods_label_name: [] }, goodsSku: skuRecord(call, goods, sku), manjian_info: promotionRecords(goods) }
}
