/*
 * Keeps the gift cards that members hold and the orders that paid for them. A card's state isn't
 * stored but worked out from `used` and `expired`, so taking pieces or putting them back changes
 * it at once. For an exchange, `checkPieces` has to come before `takePieces`, which checks nothing
 * itself. Cards point to their order by `order_id` and to their bag by `bag`, and the record
 * functions turn all this into what the app reads. Both lists belong to one world and are changed
 * in place.
 */
import { findSku, stockOf } from './catalogue'
import { giftcards, type Giftcard } from './data/giftcards'
import { fail, member, moment, picture, worldState, type Call } from './kit'
import { sum } from './pricing'

/** A card that somebody holds. */
export interface Held {
  card_id: number
  member_id: number
  giftcard: number
  /**
   * A picture's name, which `picture` turns into an address; empty for none.
   */
  cover: string
  /** 0 for cards that are exchanged for goods. */
  balance: number
  /** Cards that came together lie in one bag; 0: alone. */
  bag: number
  /** The buyer's order. */
  order_id: number
  /** SKU → pieces taken; a value that was credited stands under 0. */
  used: Record<number, number>
  /**
   * Outweighs `used`: an expired card is invalid even if nothing was taken from it.
   */
  expired?: boolean
}

export const CARD_STATES = { to_use: '待使用', can_use: '可使用', used: '已使用', invalid: '已失效' }
type CardState = keyof typeof CARD_STATES

export const KIND_NAMES = { balance: '储值卡', goods: '兑换卡' }
/**
 * Having `values` is what makes a balance card; `stateOf` goes by the same sign.
 */
export const kindOf = ({ values }: Giftcard) => values ? 'balance' as const : 'goods' as const

export const findGiftcard = (id: unknown) => giftcards.find(giftcard => giftcard.id === Number(id))

/**
 * With `pieces`, the member chooses freely up to that total; without it, the total is the sum over
 * the listed goods.
 */
const piecesOf = ({ pieces, goods = {} }: Giftcard) => pieces ?? sum(Object.values(goods))
const usedOf = ({ used }: Held) => sum(Object.values(used))

/**
 * A balance card is used up by its first credit, whatever the amount. A goods card passes through
 * `can_use`: with 1 of 3 pieces taken it is still usable, with 3 of 3 it is used.
 */
export function stateOf(card: Held): CardState {
  const giftcard = findGiftcard(card.giftcard)!
  if (card.expired) return 'invalid'
  if (!usedOf(card)) return 'to_use'
  return giftcard.values || usedOf(card) >= piecesOf(giftcard) ? 'used' : 'can_use'
}

/** Cards, bags, orders and gifts count from numbers of their own: none of them can pass for another one. */
export const FIRST = { card: 1001, bag: 3001, order: 4001, give: 5001, given: 6001 }

/** All cards of this world that somebody holds. A card that is given away changes its `member_id`. */
export const heldCards = worldState((): Held[] => {
  const list: Held[] = []
  // The number comes from the length before the push, so the first card is 1001. The balance is
  // the first key of `values`, or 0 for goods cards; `more` comes last and overrides all of it.
  const add = (giftcard: number, more: Partial<Held> = {}) => list.push({
    card_id: FIRST.card + list.length, member_id: 1, giftcard, cover: findGiftcard(giftcard)!.covers[0] ?? '', balance: Number(Object.keys(findGiftcard(giftcard)!.values ?? {})[0] ?? 0), bag: 0, order_id: 0, used: {}, ...more,
  })
  // These three belong to the first seeded order, which has `num: 3` and a balance of 100.
  for (let i = 0; i < 3; i++) add(1, { bag: FIRST.bag, order_id: FIRST.order })
  add(1, { balance: 200, cover: 'card/gift-blue.svg', order_id: FIRST.order + 1 })
  add(2)
  add(2, { used: { 801: 1, 1001: 1 } })
  add(3)
  add(6)
  // The 0 is no SKU but the mark of a credited balance.
  add(1, { used: { 0: 1 } })
  add(5, { used: { 2301: 1 } })
  add(4, { expired: true })
  add(7)
  // Another member's bag, with the next number, 3002.
  for (let i = 0; i < 5; i++) add(1, { member_id: 2, bag: FIRST.bag + 1 })
  add(2, { member_id: 3 })
  return list
})

/** Puts new cards into a member's bag: one alone, several together. */
export function addCards(call: Call, num: number, card: Omit<Held, 'card_id' | 'bag' | 'used'>) {
  const all = heldCards(call)
  // One above the highest bag in the world, whoever holds it: after the seeded 3001 and 3002 comes
  // 3003.
  const bag = num > 1 ? Math.max(FIRST.bag, ...all.map(({ bag }) => bag)) + 1 : 0
  // The highest number is looked up again in each round, because the card just pushed has raised
  // it. Each card also needs its own `used`, or pieces taken from one would count for the whole
  // bag.
  for (let i = 0; i < num; i++) all.push({ ...card, bag, used: {}, card_id: Math.max(FIRST.card, ...all.map(({ card_id }) => card_id)) + 1 })
}

/** The member's cards, the latest first. */
export const cardsOf = (call: Call) => {
  const { member_id } = member(call)
  // `filter` gives a new array, so `reverse` leaves the order of the world's list alone.
  return heldCards(call).filter(card => card.member_id === member_id).reverse()
}

/** One of the member's cards that isn't used up or past its date; else the request ends. */
export function usableCard(call: Call, id: unknown) {
  // Looks only among the member's own cards, so another member's card is reported as not existing.
  const card = cardsOf(call).find(({ card_id }) => card_id === Number(id))
  if (!card) throw fail('礼品卡不存在')
  const state = stateOf(card)
  if (state === 'used' || state === 'invalid') throw fail(`该礼品卡${CARD_STATES[state]}`)
  return card
}

/** Whether a card can be exchanged for these goods, for nothing. */
export function checkPieces(call: Call, id: unknown, wanted: { sku_id: unknown, num: unknown }[]) {
  const card = usableCard(call, id)
  const giftcard = findGiftcard(card.giftcard)!
  const { goods = {}, pieces, atOnce } = giftcard
  const taken = sum(wanted.map(({ num }) => Number(num)))
  // A SKU that isn't listed is refused. The amount for a single SKU is limited only on cards
  // without `pieces`: where 1 of 801 is included and already taken, 1 - 1 leaves 0, and one more
  // is over.
  const isOver = wanted.some(({ sku_id, num }) => goods[Number(sku_id)] === undefined || (!pieces && Number(num) > goods[Number(sku_id)]! - (card.used[Number(sku_id)] ?? 0)))
  const left = piecesOf(giftcard) - usedOf(card)
  if (isOver || taken > left) throw fail('超出礼品卡可兑换的数量')
  // Such a card has to be emptied in one go, so asking for less than what is left is refused.
  if (atOnce && taken < left) throw fail('该礼品卡必须全部提货')
}

/** Takes pieces from a card; a negative number puts them back. */
export function takePieces(call: Call, id: number, rows: { sku_id: number, num: number }[], sign = 1) {
  // Searches all held cards, not just the caller's, and the card must exist. `used` is the stored
  // record itself, so the change stays. Putting back the only piece leaves an entry of 0, and as
  // the sum is then 0 the card is `to_use` again.
  const { used } = heldCards(call).find(({ card_id }) => card_id === id)!
  for (const { sku_id, num } of rows) used[sku_id] = (used[sku_id] ?? 0) + sign * num
}

const cover = ({ cover }: Held) => cover ? picture(cover) : ''
const balance = ({ balance }: Held) => balance ? balance.toFixed(2) : ''
/**
 * Worked out from `card_id` alone, so it stays the same for a card: 1001 × 7919 = 7926919, padded
 * to eight digits, gives LYS100107926919.
 */
export const cardNumber = ({ card_id }: Held) => `LYS${String(card_id).padStart(4, '0')}${String(card_id * 7919 % 100000000).padStart(8, '0')}`

export const giftcardTexts = ({ atOnce, own }: Giftcard) => ({
  instruction: `<p>购买后立即放入卡包，自购买之日起三年内有效。</p>${atOnce ? '<p>卡内商品需一次全部兑换。</p>' : ''}${own ? '<p>本卡仅供本人使用，不可转赠。</p>' : '<p>未使用的卡可以赠送给好友。</p>'}`,
  card_desc: '<p>把一份心意送给爱宠物的人。卡面由蓝榆舍插画师手绘。</p>',
})

export function cardRecord(call: Call, card: Held) {
  const giftcard = findGiftcard(card.giftcard)!
  const { name, goods = {}, pieces, atOnce, own } = giftcard
  const kind = kindOf(giftcard)
  return {
    card_id: card.card_id, card_no: cardNumber(card), card_cover: cover(card), balance: balance(card), status: stateOf(card),
    total_num: pieces ?? 0, use_num: pieces ? usedOf(card) : 0,
    giftcard: {
      card_name: name, card_right_type: kind, card_right_type_name: KIND_NAMES[kind], card_goods_type: pieces ? 'diy' : 'all',
      delivery_way: atOnce ? 'all' : 'any', is_give: own ? 0 : 1, ...giftcardTexts(giftcard),
    },
    cardGoods: Object.entries(goods).map(([id, num]) => {
      // From here `goods` is the product from the catalogue, no longer the card's record of SKUs
      // and pieces.
      const { goods, sku } = findSku(id)!
      return {
        sku_id: sku.id, sku_image: picture(goods.picture), goods_name: goods.name, sku_name: sku.values.join(), price: sku.price.toFixed(2),
        total_num: num, use_num: card.used[sku.id] ?? 0, stock: stockOf(call, sku), status: goods.onSale ? 1 : 0,
      }
    }),
  }
}

/** The entries of the card bag: what lies in one bag counts as one. */
export function bagEntries(call: Call, status: string) {
  // A Map keeps the order of insertion, so the entries follow `cardsOf`: a bag stands where its
  // latest card does.
  const groups = new Map<string, Held[]>()
  for (const card of cardsOf(call)) {
    const key = card.bag ? `bag ${card.bag}` : `card ${card.card_id}`
    groups.set(key, [...groups.get(key) ?? [], card])
  }
  // One fitting card is enough to keep a whole bag, so a partly used bag turns up under several
  // states. An empty `status` keeps everything.
  return [...groups.values()].filter(cards => !status || cards.some(card => stateOf(card) === status)).map((cards) => {
    // The first card speaks for its bag in cover, balance and kind; a group has at least one.
    const [card] = cards as [Held]
    const giftcard = findGiftcard(card.giftcard)!
    const kind = kindOf(giftcard)
    const count = (state: CardState) => cards.filter(card => stateOf(card) === state).length
    // `status` goes back as it was asked for; the real states of the cards are in the counts.
    return {
      ...card.bag ? { tag: 'group', card_bag_id: card.bag } : { tag: 'single', card_id: card.card_id, card_no: cardNumber(card) },
      card_cover: cover(card), balance: balance(card), card_right_type: kind, card_right_type_name: KIND_NAMES[kind], status, is_give: giftcard.own ? 0 : 1,
      total_count: cards.length, to_use_count: count('to_use'), can_use_count: count('can_use'), used_count: count('used'), invalid_count: count('invalid'),
    }
  })
}

export interface GiftcardOrder {
  order_id: number
  member_id: number
  /** 1 unpaid, 2 done, -1 closed */
  status: 1 | 2 | -1
  giftcard: number
  cover: string
  balance: number
  /** Of one card, in yuan. */
  price: number
  num: number
  create_time: string
  member_remark: string
  /**
   * Null until paid; `orderRecord` sends an empty list instead.
   */
  pay: { type_name: string, pay_time: string } | null
  out_trade_no: string
}

/**
 * A lookup with the number -1 finds the key '-1', since property keys are strings.
 */
export const ORDER_STATES: Record<number, string> = { 1: '待付款', 2: '已完成', '-1': '已关闭' }

export const giftcardOrders = worldState(() => {
  const list: GiftcardOrder[] = []
  // Only status 2 gets a payment, dated 0.001 days, about 86 seconds, after the order.
  const add = (status: GiftcardOrder['status'], days: number, giftcard: number, price: number, more: Partial<GiftcardOrder> = {}) => list.push({
    order_id: FIRST.order + list.length, member_id: 1, status, giftcard, price, num: 1, cover: findGiftcard(giftcard)!.covers[0] ?? '', balance: 0, create_time: moment(days), member_remark: '',
    ...status === 2 ? { pay: { type_name: '微信支付', pay_time: moment(days + 0.001) }, out_trade_no: `P${moment(days).replace(/\D/g, '')}${list.length + 1}` } : { pay: null, out_trade_no: '' },
    ...more,
  })
  add(2, -12, 1, 95, { num: 3, balance: 100, member_remark: '给三位小区里的铲屎官，谢谢大家照顾豆豆' })
  add(2, -9, 1, 188, { balance: 200, cover: 'card/gift-blue.svg' })
  add(2, -6, 3, 168)
  add(-1, -3, 2, 99, { num: 2 })
  add(1, -0.01, 2, 99)
  return list
})

/**
 * `have_count` counts the cards of this order that its buyer still holds: of three bought, two are
 * left after one is given away, because that card's `member_id` changes.
 */
export function orderRecord(call: Call, order: GiftcardOrder) {
  const giftcard = findGiftcard(order.giftcard)!
  const kind = kindOf(giftcard)
  const { order_id, member_id, status, cover, balance, price, num, create_time, pay, out_trade_no, member_remark } = order
  return {
    order_id, order_no: `LK${create_time.replace(/\D/g, '').slice(0, 12)}${String(order_id).padStart(4, '0')}`, order_type: 'giftcard',
    status, status_name: ORDER_STATES[status], giftcard_id: giftcard.id, card_right_type: kind, card_right_type_name: KIND_NAMES[kind], body: giftcard.name,
    card_cover: cover ? picture(cover) : '', balance: balance ? balance.toFixed(2) : '', card_price: price.toFixed(2), num, order_money: (price * num).toFixed(2),
    create_time, out_trade_no, pay: pay ?? [], member_remark,
    have_count: heldCards(call).filter(card => card.order_id === order_id && card.member_id === member_id).length,
  }
}
