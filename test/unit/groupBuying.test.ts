/*
 * Checks the rules of buying in a group, mostly on made-up goods and without a page. A purpose
 * says how the member buys: opening a group, perhaps a larger one, joining a friend's, or alone.
 * From it come the price and the most pieces on offer, and then the order that is stored for the
 * checkout. The later tests read what the server tells of a group, in its different shapes, and
 * derive whether a visitor who comes by its link can still join.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { pintuan, type PintuanGoods } from '@/addon/pintuan/activity'
import { getPintuanDetail, type PintuanSku } from '@/addon/pintuan/api'
import { readGroup, standOf } from '@/addon/pintuan/groups'
import type { Purpose } from '@/kits/activity/activity'
import { useSkuChoice } from '@/kits/sku/choice'
import { translate } from '@/locale'
import { phone, shop } from './support/phone'

/**
 * The ladder goes by level from 1, so level 2 finds its price of 70 in the second place. Buying
 * alone costs the original 100.
 */
const sku = { id: 7, sku_id: 7, stock: 10, price_config: { original: 100, pintuan: 80, leader: 75, ladder: [{ price: 80 }, { price: 70 }] } }
const goodsWith = (more: Partial<PintuanSku> = {}, type = 'ladder') => {
  // The same object is the default SKU and the one entry of the list, so a limit set by a test
  // counts wherever the code looks for it.
  const default_sku = { ...sku, ...more }
  return { linked: '', pintuan_info: { id: 1, status: 'process', type, target_num: 2, member_num_config: { ladder: [{ ladder: 1, member_num: 2 }, { ladder: 2, member_num: 4 }] }, goods: { id: 18, sku_list: [default_sku], default_sku } } } as unknown as PintuanGoods
}
const group = { id: 101, level: 2 }

// The last column counts the requests that check the group: one for each purchase in a group and
// none for one made alone. A level of 9 isn't in the ladder and falls back to 1, and whoever joins
// takes the level of the group, here 2.
it.each<[string, Purpose, object, checks: number]>([
  ['that opens a group', { type: 'buy_now' }, { group_id: '', ladder: 1, join_type: 'open_group', is_need_recalculate: 0, is_single_buy: 0 }, 1],
  ['that opens a larger group', { type: 'buy_now', level: 2 }, { group_id: '', ladder: 2, join_type: 'open_group', is_need_recalculate: 0, is_single_buy: 0 }, 1],
  ['that names a size there isn\'t', { type: 'buy_now', level: 9 }, { group_id: '', ladder: 1, join_type: 'open_group', is_need_recalculate: 0, is_single_buy: 0 }, 1],
  ['that joins one', { type: 'buy_now', group }, { group_id: 101, ladder: 2, join_type: 'join_group', is_need_recalculate: 1, is_single_buy: 0 }, 1],
  ['made alone', { type: 'buy_now_single' }, { group_id: '', ladder: 1, join_type: 'open_group', is_need_recalculate: 0, is_single_buy: 1 }, 0],
])('a purchase %s', async (_, purpose, order, checks) => {
  phone.storage.set('wapToken', 'member-1-test')
  // The stock of 1 is less than the 2 pieces wanted, and the purchase still goes through: limits
  // belong to the offer, and the order takes just the id and the number from the choice.
  expect(await pintuan.buy(goodsWith(), { sku: { id: 7, spec: '', price: 0, stock: 1 }, num: 2 }, purpose)).toBe(true)
  expect(phone.storage.get('pintuan0rderCreateData')).toEqual({ pintuan_id: 1, sku_data: { id: 7, num: 2 }, ...order })
  expect(shop.log('pintuan/group/check')).toHaveLength(checks)
})

// The smallest bound wins, and limits may come as text. In the second row 3 - 2 = 1 piece is left
// of the member's own share, below the 2 of one order. Alone, the order limit of 2 doesn't count
// and the stock of 10 does.
it.each<[string, Partial<PintuanSku>, Purpose, type: string, price: number, most: number]>([
  ['one order', { order_limit_buy: '2', member_limit_buy: 3 }, { type: 'buy_now' }, 'normal', 80, 2],
  ['what is left of their own', { order_limit_buy: 2, member_limit_buy: 3, member_buy_num: '2' }, { type: 'buy_now' }, 'normal', 80, 1],
  ['the stock, in a larger group', {}, { type: 'buy_now', level: 2 }, 'ladder', 70, 10],
  ['the stock, in a friend\'s larger group', {}, { type: 'buy_now', group }, 'ladder', 70, 10],
  ['the stock, alone', { order_limit_buy: 2 }, { type: 'buy_now_single' }, 'ladder', 100, 10],
])('a member can take %s', (_, limits, purpose, type, price, most) => {
  const { max, shown } = useSkuChoice(() => pintuan.offer(goodsWith(limits, type), purpose))
  expect([shown.value?.price, max.value]).toEqual([price, most])
})

// A group of the member's own comes before the linked one, and a linked group counts while its
// status is "process". The id keeps the type it came with, text from a link and a number from the
// shop.
it.each([
  ['the group of their link', { linked: '101', group_info: { status: 'process' } }, '101'],
  ['their own before that', { linked: '101', group_info: { status: 'process' }, own: { id: 102 } }, 102],
  ['no group that is full', { linked: '101', group_info: { status: 'success' } }, undefined],
])('a member invites friends into %s', (_, more, group_id) => {
  expect(pintuan.view({ ...goodsWith(), ...more } as PintuanGoods).page.param?.group_id).toBe(group_id)
})

// The server may put the group within pintuan_info or next to it; callers find it next to it in
// both cases.
it.each([
  ['in the activity', { group_info: { id: 101 } }, {}],
  ['beside it', {}, { group_info: { id: 101 } }],
])('the group of a link counts %s', async (_, inside, beside) => {
  shop.trouble({ path: 'pintuan/detail', data: { pintuan_info: { id: 1, ...inside }, ...beside } })
  expect((await getPintuanDetail({ pintuan_id: '1' })).data).toMatchObject({ group_info: { id: 101 } })
})

// The goods here have no end time at all, so the stage has just its state and no time to count
// down to.
it('an activity that runs is on, also where nobody tells its end', () => {
  expect(pintuan.view(goodsWith()).stages[0]).toEqual({ state: 'on' })
})

it('who has had their share reads that, and no more', () => {
  // 2 - 2 leaves nothing to buy although 10 are in stock, so the message has to be about the limit
  // and not about the stock.
  const choice = useSkuChoice(() => pintuan.offer(goodsWith({ member_limit_buy: 2, member_buy_num: 2 }), { type: 'buy_now' }))
  expect(translate(choice.getFault())).toBe('超出限购数量')
})

describe('who comes by the link of a group', () => {
  // The clock stands half an hour before the group of base ends; with the real time it would count
  // as over.
  beforeEach(() => { vi.useFakeTimers({ now: new Date('2026-05-10T10:00:00+08:00') }) })
  afterEach(() => { vi.useRealTimers() })
  const base = { status: 'process' as const, target_num: 3, current_num: 1, expire_time: '2026-05-10 10:30:00' }
  // The server's refusal can outweigh the numbers: 1 of 3 still reads as full when it says so. A
  // member who is in the group gets no stand, and neither does one refused for a reason that isn't
  // about the group. Empty numbers don't make a group full, and one second past the end is over.
  it.each([
    ['can join it', {}, '', 'open'],
    ['is in it already, also when it is full', { current_num: 3, status: 'success' as const }, '您已参与当前拼团', undefined],
    ['can join it where the server leaves out its numbers', { diff_num: '', current_num: '' }, '', 'open'],
    ['finds it full', { current_num: 3 }, '', 'full'],
    ['finds it full since the page came', {}, '抱歉，当前团人数已满', 'full'],
    ['hears that it failed', { status: 'failed' as const }, '', 'failed'],
    ['comes after its time', { expire_time: '2026-05-10 09:59:59' }, '', 'over'],
    ['isn\'t asked in when the server has another reason', {}, '活动已结束', undefined],
  ])('%s', (_, change, refusal, stand) => {
    expect(standOf(readGroup({ ...base, ...change }), refusal)).toBe(stand)
  })
})
