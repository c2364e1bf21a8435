import type { HeldCard, HeldCardGoods, SkuNumber } from './api'

/** SKU → pieces that the member has chosen. */
export type Choice = Record<number, number>

const whole = (value: unknown) => Math.max(0, Math.floor(Number(value ?? 0)) || 0)

/** What is left of a card, or of one of its goods. */
export const piecesLeft = ({ total_num, use_num }: Pick<HeldCard, 'total_num' | 'use_num'>) => Math.max(0, whole(total_num) - whole(use_num))

/** The holder chooses among the goods; else each of them has a number of its own. */
export const isFree = ({ giftcard }: HeldCard) => giftcard.card_goods_type === 'diy'

/** Whatever is left has to be taken in one order. */
export const takesAll = ({ giftcard }: HeldCard) => giftcard.delivery_way === 'all'

export const countOf = (choice: Choice) => Object.values(choice).reduce((sum, num) => sum + num, 0)

/** Why one of the goods can't be had now, by the name of its text; empty when it can. */
export const goodsFault = ({ stock, status }: HeldCardGoods) => (!Number(stock) ? 'goodsSellOut' : !Number(status) ? 'goodsRemove' : '')

/** How many pieces of one of the goods can be chosen beside the others. */
export function mostOf(card: HeldCard, goods: HeldCardGoods, choice: Choice): number {
  const left = isFree(card) ? piecesLeft(card) - countOf({ ...choice, [goods.sku_id]: 0 }) : piecesLeft(goods)
  return Math.max(0, Math.min(left, whole(goods.stock)))
}

/** What still holds of a choice after the card was read again. */
export function fitChoice(card: HeldCard, choice: Choice): Choice {
  const fitted: Choice = {}
  for (const goods of card.cardGoods ?? []) fitted[goods.sku_id] = Math.min(choice[goods.sku_id] ?? 0, mostOf(card, goods, fitted))
  return fitted
}

/** Why a choice can't be exchanged, by the name of its text. */
export function choiceFault(card: HeldCard, choice: Choice) {
  if (!countOf(choice)) return 'saveTipsOne'
  if (isFree(card) && takesAll(card) && countOf(choice) < piecesLeft(card)) return 'saveTipsTwo'
}

export const chosenGoods = (choice: Choice): SkuNumber[] =>
  Object.entries(choice).filter(([, num]) => num).map(([sku_id, num]) => ({ sku_id: Number(sku_id), num }))

/** All that is left of a card whose goods have numbers of their own. */
export const allGoods = ({ cardGoods }: HeldCard): SkuNumber[] =>
  (cardGoods ?? []).map(goods => ({ sku_id: goods.sku_id, num: piecesLeft(goods) })).filter(({ num }) => num)
