/*
 * Checks how friend_help launches are shown and carried out: the filled track of tiers, the
 * actions a launch offers, the greeting on the goods page, and requests that must take effect
 * once. The first tests work on plain records. The later ones store a token in phone.storage,
 * which decides who is asking, then change launches through the api and read them back.
 * shop.trouble spoils an answer and shop.log tells what was sent, so a lost answer can be told
 * apart from a request that was never made.
 */
import { effectScope, ref } from 'vue'
import { expect, it } from 'vitest'
import { friendHelp, type FriendHelpGoods } from '@/addon/friend_help/activity'
import { getFriendHelpDetail, getFriendHelpLaunchProcess, getOwnLaunches, helpFriendHelpLaunch, type FriendHelpLaunch } from '@/addon/friend_help/api'
import { greetedWith, launchActions, type Launch } from '@/addon/friend_help/launch'
import { helpTierProgress, tierPlaces } from '@/addon/friend_help/tiers'
import { useOrderActions } from '@/kits/order/actions'
import { useSkuChoice } from '@/kits/sku/choice'
import { filledRecord } from '@/utils/json'
import { phone, shop } from './support/phone'

// With more than two tiers, start and span set the places. Four tiers from 8 over 84 stand at 8,
// 36, 64 and 92, so 3 helps, halfway between the tiers of 2 and 4, fill 22. Three tiers from 6
// over 88 stand at 6, 50 and 94; 7 helps are two fifths of the way from 50 to 94, 67.6, expected
// as 68. One or two tiers have places of their own, such as 80 for a single one, and no tiers give
// 0.
it.each<[needs: number[], start: number, span: number, widths: Record<number, number>]>([
  [[5], 8, 84, { 0: 15, 5: 80, 10: 100, 20: 100 }],
  [[2, 5], 8, 84, { 0: 0, 1: 12.5, 2: 25, 5: 75, 10: 100 }],
  [[2, 4, 6, 8], 8, 84, { 0: 0, 1: 4, 3: 22, 5: 50, 8: 92, 9: 97, 10: 100 }],
  [[2, 5, 10], 6, 88, { 7: 68, 11: 97 }],
  [[], 8, 84, { 3: 0 }],
])('tiers of %j helps fill their track', (needs, start, span, widths) => {
  const tiers = needs.map(need => ({ need, amount: 0 }))
  for (const [helped, width] of Object.entries(widths)) expect(helpTierProgress(tiers, Number(helped), start, span)).toBeCloseTo(width, 5)
  expect(tierPlaces(tiers, start, span)).toHaveLength(needs.length)
})

const launch: Launch = { id: 1, friend_help_id: 2, goods_id: 3, sku_id: 4, status: 'process', original_price: '100', current_price: '100.00', min_price: 50 }
const help = { type: 'help' as const }
const unpaid = { id: 9, order_no: 'HL9', status: 'wait_pay' }
// The flags come as numbers or as text, and '0' has to count as no although JavaScript takes that
// string for true. An is_help of 2 offers no help either. Rows three and four both stand at 80,
// above the least price of 50; the one that carries the activity's record gets buyNow, the other
// alone.
it.each<[string, Partial<Launch>, string[]]>([
  ['the launcher, before anybody helped', { is_launcher: 1, friend_help: help }, ['alone', 'invite']],
  ['the launcher, who may help, too', { is_launcher: '1', is_help: '0', friend_help: { ...help, is_help_self: '1' } }, ['alone', 'helpSelf', 'invite']],
  ['the launcher, at a lower price', { is_launcher: 1, is_help: 1, current_price: 80, friend_help: { ...help, is_help_self: 1 } }, ['buyNow', 'invite']],
  ['the launcher, whose price isn\'t cut all the way', { is_launcher: 1, current_price: 80 }, ['alone', 'invite']],
  ['the launcher, for whom the price is held', { is_launcher: 1, status: 'lock' }, ['buy']],
  ['the launcher, with an order to pay', { is_launcher: 1, status: 'order', order_info: unpaid }, ['order', 'pay']],
  ['the launcher, whose order was closed', { is_launcher: 1, status: 'order', order_info: { ...unpaid, status: 'close' } }, ['order', 'again']],
  ['the launcher, who has bought', { is_launcher: 1, status: 'bought', order_info: { ...unpaid, status: 'payment' } }, ['order']],
  ['the launcher, out of time', { is_launcher: 1, status: 'invalid' }, ['again']],
  ['a friend', { is_launcher: '', is_help: '' }, ['join', 'help']],
  ['a friend who has helped', { is_launcher: 0, is_help: '1' }, ['join']],
  ['a friend without any help left', { is_help: 2 }, ['join']],
  ['a friend who comes late', { is_launcher: '0', is_help: 0, status: 'lock' }, ['join']],
])('%s finds what to do', (_, change, keys) => {
  const { actionsOf } = useOrderActions(launchActions({ popup: ref(), invite: () => {} }), () => {})
  // The keys are compared in order, so moving a button fails as well as losing one.
  expect(actionsOf({ ...launch, ...change }).map(({ key }) => key)).toEqual(keys)
})

// The same launches would otherwise offer buyNow, helpSelf, invite, buy and help. With isEnding
// true, just the actions that don't rest on the running launch remain, and a held price leaves
// none.
it('once its time is up, nobody is offered what the shop may have ended', () => {
  const { actionsOf } = useOrderActions(launchActions({ popup: ref(), invite: () => {}, isEnding: () => true }), () => {})
  const lower = { is_launcher: 1, is_help: 0, current_price: 80, friend_help: { ...help, is_help_self: 1 } }
  const offered = [lower, { is_launcher: 1, status: 'lock' as const }, { is_help: 0 }].map(change => actionsOf({ ...launch, ...change }).map(({ key }) => key))
  expect(offered).toEqual([['alone'], [], ['join']])
})

/**
 * linked holds the launch id from the page's link as text, and is empty when the page was opened
 * without one.
 */
const goodsFor = async (friend_help_id: number, launch_id: number | '' = '') =>
  ({ ...filledRecord((await getFriendHelpDetail({ friend_help_id, launch_id })).data)!, linked: String(launch_id) }) as FriendHelpGoods

// Member 0 stands for a guest, for whom no token is stored. Launch 107 is found as the member's
// own whether or not the link names it, while the ended launch 113 gives no greeting even when
// linked.
it.each<[string, member: number, offer: number, linked: number | '', greeted: unknown]>([
  ['their own, under way', 1, 6, '', { own: { launch_id: 107 } }],
  ['their own, also by its link', 1, 6, 107, { own: { launch_id: 107 } }],
  ['a friend\'s', 1, 1, 101, { friends: { id: 101, is_help: 0, status: 'process' } }],
  ['a friend\'s that is over', 1, 1, 106, { friends: { id: 106, status: 'invalid' } }],
  ['none, when their own has ended', 1, 11, 113, undefined],
  ['none, without any', 1, 1, '', undefined],
  // The server tells a guest nothing of it.
  ['a friend\'s, as a guest', 0, 2, 102, { friends: { id: 102, status: 'process' } }],
])('the goods page greets a member with %s', async (_, member, offer, linked, greeted) => {
  if (member) phone.storage.set('wapToken', `member-${member}-test`)
  const found = greetedWith(await goodsFor(offer, linked))
  if (greeted) expect(found).toMatchObject(greeted)
  else expect(found).toBeUndefined()
})

const read = async (friend_help_id: number, launch_id: number) => filledRecord((await getFriendHelpLaunchProcess({ friend_help_id, launch_id })).data?.info) as FriendHelpLaunch
/**
 * Runs the same help twice at once and gathers how the runs ended, both from the helped callback
 * and from the end that the action reports. A single entry in the result means that the second run
 * was dropped while the first was busy.
 */
const helpOnce = async (launch: Launch) => {
  const ends: string[] = []
  const { runOrderAction } = useOrderActions(launchActions({ popup: ref(), invite: () => {}, helped: () => void ends.push('helped') }), (_, __, end) => void ends.push(end))
  await Promise.all([runOrderAction(launch, 'help'), runOrderAction(launch, 'help')])
  return ends
}

it('a help is sent once, and one whose answer got lost isn\'t sent again', async () => {
  phone.storage.set('wapToken', 'member-1-test')
  const first = await read(1, 101)
  // With done the shop carries the help out and then answers 502 with no text, so the page can't
  // tell from the answer whether it counted.
  shop.trouble({ path: 'friend_help/launch/help', method: 'POST', done: true, text: '', status: 502 })
  expect(await helpOnce(first)).toEqual(['helped'])
  expect(shop.log('friend_help/launch/help')).toHaveLength(1)
  // The launch read anew shows the help was counted, which is why sending it again would be wrong.
  expect(await read(1, 101)).toMatchObject({ is_help: 1, help_member_num: 2, current_price: '179.30' })
  shop.trouble()
  // Refused: the page learns that the launch isn't what it shows.
  expect(await helpOnce(first)).toEqual(['refused'])
})

it('the last cut holds the price, and nobody cuts after it', async () => {
  phone.storage.set('wapToken', 'member-2-test')
  await helpFriendHelpLaunch({ friend_help_id: 9, launch_id: 109 })
  // The third help brings the price down to min_price, 59.00, and the status turns to lock in the
  // same step.
  expect(await read(9, 109)).toMatchObject({ status: 'lock', current_price: '59.00', min_price: '59.00', help_member_num: 3, is_launcher: 0 })
  phone.storage.set('wapToken', 'member-3-test')
  // A different member asks here, so the refusal comes from the lock and not from having helped
  // before.
  await expect(helpFriendHelpLaunch({ friend_help_id: 9, launch_id: 109 })).rejects.toMatchObject({ code: 0 })
})

it('a launch starts once, also when the answer got lost, and is for one piece', async () => {
  phone.storage.set('wapToken', 'member-1-test')
  const goods = await goodsFor(2)
  // The choice is made outside a component, so an effect scope has to own its computed values.
  const { max, shown } = effectScope().run(() => useSkuChoice(() => friendHelp.offer(goods, { type: 'buy_now' })))!
  expect([max.value, shown.value?.price]).toEqual([1, '139.00'])
  shop.trouble({ path: 'friend_help/launch/launch', method: 'POST', done: true, text: '', status: 502 })
  const order = { sku: shown.value!, num: 1 }
  // Both calls start before either has an answer. The first ends true despite the lost answer, the
  // second gives false, and the member's list then holds one launch of offer 2.
  const starts = await Promise.all([friendHelp.buy(goods, order, { type: 'buy_now' }), friendHelp.buy(goods, order, { type: 'buy_now' })])
  expect(starts).toEqual([true, false])
  // The ids are turned into numbers, since they may come as text.
  expect((await getOwnLaunches({ page: 1, limit: 50, launch_status: '', goods_name: '' })).data.data.filter(({ friend_help_id }) => Number(friend_help_id) === 2)).toHaveLength(1)
  expect(phone.pages.at(-1)?.route).toMatch('goods/bargain')
})

it('with one under way, a launch leads there, and a second one starts only for who wants it', async () => {
  phone.storage.set('wapToken', 'member-1-test')
  const order = { sku: { id: 71802, spec: '', price: 119, stock: 1 }, num: 1 }
  // The answer to the dialog is set before buying, because the question comes up during that call.
  // The number of launch requests adds up over both calls, from 0 to 1.
  const start = async (confirm: boolean) => {
    phone.answers.showModal = { confirm }
    await friendHelp.buy(await goodsFor(6), order, { type: 'buy_now' })
    return [phone.pages.at(-1)?.options.launch_id, shop.log('friend_help/launch/launch').length]
  }
  // Declining leads to the launch under way, 107, and sends nothing.
  expect(await start(false)).toEqual(['107', 0])
  const [second, sent] = await start(true)
  expect(second).not.toBe('107')
  expect(sent).toBe(1)
})
