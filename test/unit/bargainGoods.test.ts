/*
 * Checks the prices, tags and shared launch that the goods page and the lists of friend_help show.
 * The cases are built from two SKUs, the large at twice the prices of the small, so that a price
 * taken from the wrong SKU shows up in the saving.
 */
import { beforeEach, expect, it } from 'vitest'
import { friendHelp, type FriendHelpGoods } from '@/addon/friend_help/activity'
import { offerOf, offerOfRow, savingOf } from '@/addon/friend_help/offers'

beforeEach(() => uni.navigateTo({ url: '/addon/friend_help/pages/goods/detail' }))

const help = [{ member_num: 4, price: '60.00' }, { member_num: 2, price: '90.00' }]
const small = { id: 1, sku_id: 1, stock: 3, price_config: { original: '100.00', help } }
/**
 * Doubles each level to 120 and 180. The prices go through Number and String, which is why the
 * page is expected to show "120" without decimals.
 */
const large = { id: 2, sku_id: 2, stock: 3, price_config: { original: '200.00', help: help.map(({ member_num, price }) => ({ member_num, price: String(Number(price) * 2) })) } }
const withoutLevels = (sku: typeof small) => ({ ...sku, price_config: { ...sku.price_config, help: [] } })

/**
 * The prices of the goods itself are those of the small SKU. Beside the large one's 200.00 they
 * would give a saving of 140, which belongs to nobody.
 */
const goodsOf = (type: string, sku_list: object[], chosen?: number) => ({
  linked: '', chosen,
  friend_help_info: { id: 5, type, status: 'process', goods: { title: '云朵深睡窝', friend_help_price: '60.00', original_price: '100.00', sku_list, default_sku: sku_list[0] } },
}) as unknown as FriendHelpGoods

it.each([
  ['help', [small, large], undefined, '60.00', '100.00', '4人助力', '最高省40元'],
  ['help', [small, large], 2, '120', '200.00', '4人助力', '最高省80元'],
  // What cuts bring another SKU to isn't known: its regular price would make a saving of it that nobody gets.
  ['bargain', [small, large].map(withoutLevels), 2, '60.00', '100.00', '砍后价', '最高省40元'],
])('the page of a %s shows prices that belong together', (type, skus, chosen, price, oldPrice, mark, priceTag) => {
  expect(friendHelp.view(goodsOf(type, skus, chosen))).toMatchObject({ price, oldPrice, mark, priceTag })
})

// The member's own launch wins while it is in process. When it is locked, the linked 102 is passed
// on, provided that launch_info is still in process; an invalid one leaves no id at all.
it.each([
  ['the member\'s own launch', { process_launch: { id: 7, status: 'process' }, launch_info: { status: 'process' } }, 7],
  ['the friend\'s that they came for', { process_launch: { id: 7, status: 'lock' }, launch_info: { status: 'process' } }, '102'],
  ['none that is over', { launch_info: { status: 'invalid' } }, undefined],
])('who shares a goods passes on %s', (_, launches, launch_id) => {
  expect(friendHelp.view({ ...goodsOf('help', [small]), linked: '102', ...launches } as FriendHelpGoods).page.param?.launch_id).toBe(launch_id)
})

it('a goods in lists tells how it gets cheaper, and no saving where there is none', () => {
  // One price is a number and the other a string, so they have to be compared by value: 20 and
  // "20.00" leave no saving, 32.50 leaves 12.5.
  const item = { id: 5, status: 'process' as const, goods: { title: '碗', friend_help_price: 20, original_price: '20.00' } }
  expect([savingOf(offerOf(item)), savingOf(offerOf({ ...item, goods: { ...item.goods, original_price: '32.50' } }))]).toEqual([[], ['最高省12.5元']])
  // A row without a type gets the wording of a bargain; with type help the tag comes from
  // show_diff_price.
  const row = { friend_help_id: 5, title: '碗', show_friend_help_price: 20, show_diff_price: '12.50' }
  expect([offerOfRow(row).tags, offerOfRow({ ...row, friend_help: { type: 'help' } }).tags]).toEqual([['最低可砍至'], ['最高省12.5元']])
})
