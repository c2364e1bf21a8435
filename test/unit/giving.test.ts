/*
 * Drives the gift page of the gift card addon through its page events and checks what it sends to
 * the demo shop and what it keeps. A gift starts on the shop's side as soon as the page shows: a
 * request with give_id 0 begins one, and a later request with the id from the answer goes on with
 * it. New numbers, a shared link or cards taken by friends decide whether the next request
 * continues or begins anew. The request log and the phone's answers are shared state, so each test
 * reads them after its own steps.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { giftcardApi } from '@/addon/shop_giftcard/api'
import { useGiving } from '@/addon/shop_giftcard/giving'
import { useMemberStore } from '@/stores/member'
import { openPage } from './support/framework'
import { phone, shop } from './support/phone'

const BATCH = 'shop_giftcard/card/give_batch'

/** The page of a gift, for the bag of three or for one card. */
async function open(query: object) {
  const opened = openPage(() => useGiving())
  opened.fire('onLoad', query)
  opened.fire('onShow')
  const { page } = opened.page
  // A load can end with a gift or with a refusal, so the wait accepts either flag; waiting for a
  // fresh page alone would time out in the tests where there is nothing to give.
  await vi.waitFor(() => expect(page.fresh || page.failed).toBe(true))
  return { giving: opened.page, show: () => opened.fire('onShow') }
}
const sent = (path = BATCH) => shop.log(path).map(({ body }) => body as Record<string, unknown>)

beforeEach(async () => {
  await useMemberStore().setToken('member-1-test')
  // The log is emptied after the login, so that the counts below begin with what the page itself
  // sends.
  shop.clearLog()
})

it('a page that shows again goes on with its gift; new numbers begin one, and it is the one that stays', async () => {
  const { giving, show } = await open({ card_bag_id: '3001' })
  const { give_id } = giving.page.value!
  // The answer to the second show comes 60 ms late, which leaves it open while the numbers change
  // below.
  shop.trouble({ path: BATCH, done: true, late: 60, times: 1 })
  show()
  await vi.waitFor(() => expect(sent()).toHaveLength(2))
  // Not awaited on purpose: the new numbers, the chosen wish and another load all overlap here,
  // and the gift with two cards has to win.
  void giving.setNumbers({ give_num: 2, limit_num: 1 })
  const second = giving.presets[1]!.id
  giving.chosen = second
  await giving.page.load()

  const { give_id: next, blessing } = giving.page.value!
  // Traced by request: 0 begins the first gift, the second show sends its give_id, new numbers
  // begin another with 0 and 2, and the load goes on with the id from that answer.
  expect(sent().map(give => [give.give_id, give.give_num])).toEqual([[0, ''], [give_id, ''], [0, 2], [next, 2]])
  expect([next === give_id, blessing]).toEqual([false, '生日快乐，也祝它健康长大'])
  expect(sent().at(-1)).toMatchObject({ blessing_id: second, limit_num: 1 })
})

// In the first row the refusal passes after one request, so the 2 stays and sharing sends it
// again. In the second, 4 is more than the three cards of the bag, and the number drops to 3.
it.each([
  ['while it is busy stay, and are given with the next tap', 2, { path: BATCH, code: 0, msg: '系统繁忙', times: 1 }, '系统繁忙', 2],
  ['as too many are as many as there are', 4, undefined, '只有3张卡可以赠送', 3],
])('numbers that the shop refuses %s', async (_, give_num, trouble, told, given) => {
  const { giving } = await open({ card_bag_id: '3001' })
  if (trouble) shop.trouble(trouble)
  await giving.setNumbers({ give_num, limit_num: 1 })
  expect([phone.toasts(), giving.numbers]).toEqual([[told], { give_num: given, limit_num: 1 }])
  giving.chosen = 1
  const gift = await giving.share()
  // Reads the gift back from the shop, since the page's own number wouldn't show what was really
  // given.
  expect((await giftcardApi.getGive(gift!.give_id)).data).toMatchObject({ give_num: given })
})

it('a gift that was shared stays its friend\'s; the next one is new, and asks when there may be too few cards', async () => {
  const { giving, show } = await open({ card_bag_id: '3001' })
  await giving.setNumbers({ give_num: 2, limit_num: 1 })
  const share = async (wish: number) => {
    giving.chosen = wish
    return (await giving.share())?.give_id
  }
  const asked = () => phone.asked('showModal').length
  const first = await share(1)
  giving.chosen = 2
  show()
  // Showing the page again and sharing with the same wish gives the same id without a question,
  // although another wish was chosen in between.
  expect([await share(1), asked()]).toEqual([first, 0])
  phone.answers.showModal = { confirm: false }
  // Another wish needs another gift. Two cards are promised already and two more make 4 of 3, so
  // the member is asked, and a "no" leaves nothing shared.
  expect([await share(2), asked()]).toEqual([undefined, 1])
  phone.answers.showModal = { confirm: true }
  const second = await share(2)
  // Both gifts are read at the end, to see that the second didn't overwrite the wish of the first.
  const gifts = await Promise.all([first, second].map(async id => (await giftcardApi.getGive(id!)).data))
  expect(gifts).toMatchObject([{ blessing: '愿你和毛孩子每天都开心' }, { blessing: '生日快乐，也祝它健康长大' }])
})

it('a card whose link a friend has is promised to another only after a question, also by who comes back to the page', async () => {
  const share = async () => {
    // Each share opens a new page, so the second can't know of the first link from the state of
    // the page before.
    const { giving } = await open({ card_id: '1004' })
    giving.chosen = 1
    return (await giving.share())?.give_id
  }
  phone.answers.showModal = { confirm: false }
  expect([await share(), phone.asked('showModal').length]).toEqual([expect.any(Number), 0])
  expect([await share(), phone.asked('showModal').length]).toEqual([undefined, 1])
})

it('when friends have taken some of the cards, the next gift has those that are left', async () => {
  const { giving } = await open({ card_bag_id: '3001' })
  await giving.setNumbers({ give_num: 3, limit_num: 3 })
  const { give_id } = giving.page.value!
  // Another member takes a card by a direct request with their own token, which leaves the login
  // of the page as it is.
  await uni.request({ url: '/api/shop_giftcard/card/receive', method: 'POST', header: { token: 'member-2-x' }, data: { give_id } })
  await giving.page.load()
  // The load first goes on with the old gift and its 3 cards. One is gone, so a new gift begins
  // with 3 - 1 = 2, and the limit of 3 comes down to 2 with it.
  expect(sent().slice(-2).map(give => [give.give_id, give.give_num, give.limit_num])).toEqual([[give_id, 3, 3], [0, 2, 2]])
  expect([giving.page.fresh, giving.page.value!.give_id === give_id]).toEqual([true, false])
})

it('words of the member\'s own are cut, and blanks are none', async () => {
  const { giving } = await open({ card_id: '1008' })
  expect([giving.isOwn, giving.presets]).toEqual([true, []])
  giving.words = '   '
  expect(await giving.share()).toBeUndefined()
  // The blank goes before the cut: cutting first would count it and leave 19 characters in place
  // of 20.
  giving.words = ` ${'祝'.repeat(30)}`
  expect((await giving.share())?.blessing).toBe('祝'.repeat(20))
})

it.each([
  ['a card that a friend has taken', { card_id: '1018' }, ''],
  ['a card that was used', { card_id: '1009' }, '没有可以赠送的礼品卡'],
])('%s is nothing to give', async (_, query, refusal) => {
  const { giving } = await open(query)
  expect([giving.page.value, giving.page.refusal, phone.toasts().at(-1)]).toEqual([undefined, refusal, '没有可以赠送的礼品卡'])
})
