/*
 * Checks the rules for gift cards that a member holds, as plain functions on made-up records. A
 * status and the right to give decide which actions a card or an entry of the bag offers. The
 * counts on a card limit which goods can be exchanged, and those on a gift limit how many cards a
 * friend may take.
 */
import { expect, it } from 'vitest'
import type { BagEntry, GiveRecord, HeldCard } from '@/addon/shop_giftcard/api'
import { allGoods, choiceFault, fitChoice, mostOf, type Choice } from '@/addon/shop_giftcard/exchange'
import { cardActions, entryActions, entryCount } from '@/addon/shop_giftcard/heldCards'
import { mayReceive } from '@/addon/shop_giftcard/receiving'

// is_give comes as a number, text or boolean. The text "0" means no, although a plain check would
// take it for true, and an unknown status offers nothing.
it.each<[status: string, is_give: unknown, actions: string[]]>([
  ['to_use', 1, ['giftToFriends', 'canUse']],
  ['to_use', '0', ['canUse']],
  ['can_use', 1, ['canUse']],
  ['used', 1, ['used']],
  ['invalid', true, ['invalid']],
  ['frozen', 1, []],
])('a card that is "%s" (to be given: %s) offers %j', (status, is_give, actions) => {
  expect(cardActions(status, is_give)).toEqual(actions)
})

/**
 * A base with no cards counted in any state; each row below lays its own counts over it.
 */
const none = { card_right_type: 'balance', status: '', total_count: 5, to_use_count: 0, can_use_count: 0, used_count: 0, invalid_count: 0, is_give: 1 } satisfies BagEntry

// A group counts what can still be used, 2 + 1 = 3 of 5. An entry with a status shows just the
// number in that state. Unlike a single card, an entry with an unknown status reads as used,
// without a count.
it.each<[entry: Partial<BagEntry>, actions: string[], count?: string]>([
  [{ tag: 'group', to_use_count: '2', can_use_count: '1' }, ['giftToFriends', 'seeCardBag'], '3/5'],
  [{ tag: 'group', status: 'used', used_count: 2 }, ['seeCardBag'], '2'],
  [{ to_use_count: 1 }, ['giftToFriends', 'canUse'], '1/5'],
  [{ to_use_count: 1, is_give: 0, status: 'to_use' }, ['canUse'], '1'],
  [{ invalid_count: 1, status: 'invalid' }, ['invalid'], '1'],
  [{ status: 'frozen' as 'used' }, ['used'], undefined],
])('an entry %j of the card bag offers %j', (entry, actions, count) => {
  expect([entryActions({ ...none, ...entry }), entryCount({ ...none, ...entry })]).toEqual([actions, count])
})

/** A card with three goods, of which the last is sold out. */
const cardFor = (card_goods_type: 'all' | 'diy', delivery_way = 'any') => ({
  total_num: 5, use_num: '2', giftcard: { card_goods_type, delivery_way },
  cardGoods: [{ sku_id: 1, total_num: 3, use_num: 0, stock: 9 }, { sku_id: 2, total_num: '5', use_num: 1, stock: '2' }, { sku_id: 3, total_num: 1, use_num: 0, stock: 0 }],
}) as unknown as HeldCard

// The card has 5 - 2 = 3 left. Goods 2 has 5 - 1 = 4 of its own but a stock of 2, and goods 3 is
// sold out. On a "diy" card the goods share the 3: with 2 of goods 1 chosen, 1 is left for goods
// 2. What is chosen of a goods doesn't lower its own limit.
it.each<[scope: 'all' | 'diy', choice: Choice, most: number[]]>([
  ['diy', {}, [3, 2, 0]],
  ['diy', { 1: 3 }, [3, 0, 0]],
  ['diy', { 1: 2 }, [3, 1, 0]],
  ['all', { 1: 3 }, [3, 2, 0]],
])('of a card "%s" with %j chosen, no more than is left of it and in stock can be taken', (scope, choice, most) => {
  const card = cardFor(scope)
  expect(card.cardGoods!.map(goods => mostOf(card, goods, choice))).toEqual(most)
})

it('a choice shrinks with the card, and a card that is taken at once takes all that is left', () => {
  // Fitted in turn: 2 of goods 1 leave 1 for goods 2 and nothing for goods 3, and goods 9, which
  // isn't on the card, drops out.
  expect(fitChoice(cardFor('diy'), { 1: 2, 2: 2, 3: 1, 9: 1 })).toEqual({ 1: 2, 2: 1, 3: 0 })
  // Counts what is left on the card and not the stock, so goods 2 has 4 here and the sold-out one
  // still has 1.
  expect(allGoods(cardFor('all'))).toEqual([{ sku_id: 1, num: 3 }, { sku_id: 2, num: 4 }, { sku_id: 3, num: 1 }])
  // With delivery "all" the 3 that are left have to go together: none and too few are different
  // faults, and 3 is right. With "any", a single one will do.
  expect([0, 2, 3].map(num => choiceFault(cardFor('diy', 'all'), { 1: num }))).toEqual(['saveTipsOne', 'saveTipsTwo', undefined])
  expect(choiceFault(cardFor('diy'), { 1: 1 })).toBeUndefined()
})

// The least of three bounds counts: the share, 3 - 1 = 2, what the gift has left, 5 - 3 = 2, and
// total_leave_num, 2. Each later row makes one of them smaller, down to 0.
it.each<[what: string, gift: Partial<GiveRecord>, left: number]>([
  ['what their share leaves', {}, 2],
  ['what the others have left', { total_receive_num: '4', total_leave_num: 1 }, 1],
  ['nothing beyond their share', { receive_num: 3 }, 0],
  ['nothing that its giver has used meanwhile', { total_leave_num: 0 }, 0],
])('a friend may take %s', (_, gift, left) => {
  const open = { give_num: 5, total_receive_num: 3, total_leave_num: 2, limit_num: '3', receive_num: 1 } as GiveRecord
  expect(mayReceive({ ...open, ...gift })).toBe(left)
})
