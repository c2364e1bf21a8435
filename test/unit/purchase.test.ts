/*
 * Follows a choice from the tap to its order and its payment popup, with the phone and the shop
 * played by the test support. openPage joins a purchase to a popup; the tests then count the
 * orders in the shop's log and read which trade id the popup holds. The rule behind them is that a
 * member's choice keeps leading to the same order until that order is paid and its result read, is
 * closed, or is given up for another. Between two calls of buy the tests change the member, the
 * page or the shop's answers.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { createPayResult } from '@/app/pages/pay/payResult'
import { createPurchase } from '@/kits/order/purchase'
import { createPayment } from '@/kits/pay/payment'
import { useMemberStore } from '@/stores/member'
import { apiClient, path } from '@/utils/request'
import { phone, shop } from './support/phone'

const RECORD = '/addon/recharge/pages/recharge_record_detail'

/** A top-up page: an amount, a button and the popup. */
function openPage() {
  const purchase = createPurchase({
    name: 'recharge',
    choice: JSON.stringify,
    things: ({ money }) => [String(money)],
    send: (given: { money: number }) => apiClient.post<{ order_id: number; trade_type: string }>(path`recharge/recharge`, given),
    records: '/addon/recharge/pages/recharge_record',
    trade: ({ order_id, trade_type }) => ({ trade_type, trade_id: order_id, page: `${RECORD}?id=${order_id}` }),
  })
  const popup = createPayment({}, () => {})
  // payInfo is a getter so that the purchase sees what the popup holds at that moment; a plain
  // property would keep the value from when the page was opened.
  purchase.payment.value = { open: popup.open, get payInfo() { return popup.payInfo.value } }
  return { ...purchase, popup }
}

/** The demo shop has some already. */
const FIRST = 705
const orders = () => shop.log('recharge/recharge').length
const balance = async () => (await apiClient.get<{ balance: string }>(path`member/member`)).data!.balance

function nextMember() {
  phone.storage.set('wapToken', 'member-2-test').set('wap_member_id', 2)
  useMemberStore().token = 'member-2-test'
}

beforeEach(() => {
  vi.stubEnv('UNI_PLATFORM', 'app')
  phone.storage.set('wapToken', 'member-1-test')
  useMemberStore().token = 'member-1-test'
})

it('makes one order for a choice, whatever is tapped, and another one for another choice', async () => {
  const { buy, popup } = openPage()
  // The second tap comes while the first is under way and ends as 'none', so one order reaches the
  // shop.
  const taps = await Promise.all([buy({ money: 50 }), buy({ money: 50 })])
  expect([taps.map(({ end }) => end), popup.shown.value, popup.payInfo.value?.money]).toEqual([['done', 'none'], true, '50.00'])
  // Closing the popup pays nothing, so the same choice opens order 705 again; 20 instead of 50 is
  // another choice and gets 706.
  popup.close()
  await buy({ money: 50 })
  expect([orders(), popup.payInfo.value?.trade_id]).toEqual([1, FIRST])
  popup.close()
  await buy({ money: 20 })
  expect([orders(), popup.payInfo.value?.trade_id]).toEqual([2, FIRST + 1])
})

it('takes the same choice for a new order once the first is paid', async () => {
  const { buy, popup } = openPage()
  const before = Number(await balance())
  await buy({ money: 50 })
  // The shop is told of the payment before success is called, so the order already counts as paid
  // when confirm goes on.
  uni.requestPayment = (options: UniApp.RequestPaymentOptions) =>
    void apiClient.post(path`pay/notify/recharge/${FIRST}`).then(() => options.success?.({}))
  await popup.confirm()
  expect([Number(await balance()) - before, phone.storage.get('payReturn')]).toEqual([50, encodeURIComponent(`${RECORD}?id=${FIRST}`)])
  // Opening the result marks the payment as seen; a case in the table below shows a paid order
  // coming up again as long as nobody has done this.
  await createPayResult().open('recharge', String(FIRST))
  await buy({ money: 50 })
  expect([orders(), popup.payInfo.value?.trade_id]).toEqual([2, FIRST + 1])
})

const pay = () => apiClient.post(path`pay`, { trade_type: 'recharge', trade_id: FIRST, type: 'wechatpay' }).then(() => apiClient.post(path`pay/notify/recharge/${FIRST}`))

function refuse(confirm: boolean) {
  shop.trouble({ path: 'pay/info/*', code: 0, msg: '订单不存在', times: 1 })
  phone.answers.showModal = { confirm }
}

// Each outcome lists the number of orders, the trade id in the popup and the addresses given to
// redirectTo.
it.each<[string, () => unknown, unknown[]]>([
  ['still to be paid: its payment opens', () => {}, [1, FIRST, []]],
  ['paid, but nobody has read so: it comes up as paid', pay, [1, undefined, [expect.stringContaining('pay/result')]]],
  ['paid, and the result was read: a new one', () => pay().then(() => createPayResult().open('recharge', String(FIRST))), [2, FIRST + 1, []]],
  ['closed: a new one', () => shop.trouble({ path: `pay/info/recharge/${FIRST}`, data: { status: -1 } }), [2, FIRST + 1, []]],
  ['not to be read: nothing is ordered', () => shop.trouble({ path: 'pay/info/*', noAnswer: true }), [1, undefined, []]],
  ['refused: nothing is ordered', () => refuse(false), [1, undefined, []]],
  ['refused, and the member wants another: a new one', () => refuse(true), [2, FIRST + 1, []]],
  ['another member\'s: a new one', () => nextMember(), [2, FIRST + 1, []]],
])('after a restart of the app the same choice finds its order %s', async (_, happens, outcome) => {
  phone.storage.set('wap_member_id', 1)
  await openPage().buy({ money: 50 })
  await happens()
  // A second openPage stands for the restart: its purchase and popup are new, while phone.storage
  // keeps what the first one left.
  const { buy, popup } = openPage()
  await buy({ money: 50 })
  expect([orders(), popup.payInfo.value?.trade_id, phone.asked('redirectTo').map(({ url }) => url)]).toEqual(outcome)
})

it('neither pays the order of a former member nor orders again after a lost answer', async () => {
  const { buy } = openPage()
  await buy({ money: 50 })
  nextMember()
  // With done the shop makes the order although its answer is lost, hence two orders, one for each
  // member. The next tap orders nothing: the question is answered with no, and the list of records
  // opens.
  shop.trouble({ path: 'recharge/recharge', done: true, text: '', status: 502, times: 1 })
  expect(await buy({ money: 50 })).toEqual({ end: 'unknown' })
  phone.answers.showModal = { confirm: false }
  expect([await buy({ money: 50 }), orders(), phone.asked('navigateTo')]).toMatchObject([{ end: 'none' }, 2, [{ url: '/addon/recharge/pages/recharge_record' }]])
})

it('is no order of the next member when its answer comes after their login', async () => {
  const { buy } = openPage()
  shop.trouble({ path: 'recharge/recharge', late: 20, times: 1 })
  phone.storage.set('wap_member_id', 1)
  // Not awaited yet, so that the late answer finds another login: this order ends as 'unknown',
  // and the second member's buy makes one of its own.
  const first = buy({ money: 50 })
  nextMember()
  expect([await first, await buy({ money: 50 }), orders()]).toMatchObject([{ end: 'unknown' }, { end: 'done', here: true }, 2])
})

it('asks nothing about an order that was answered on another page, once its payment was seen', async () => {
  const { buy, popup } = openPage()
  const first = buy({ money: 50 })
  // With another page on top the answer arrives out of sight of its own page; after the pop the
  // same choice opens order 705 without asking.
  phone.pages.push({ ...phone.pages[0]! })
  await first
  phone.pages.pop()
  await buy({ money: 50 })
  expect([orders(), popup.payInfo.value?.trade_id]).toEqual([1, FIRST])
  popup.close()
  await buy({ money: 20 })
  expect([orders(), phone.asked('showModal')]).toEqual([2, []])
})

it('leaves what costs nothing to the page', async () => {
  // trade gives undefined, so there is nothing to pay: buy ends as 'done' and payment.open stays
  // uncalled.
  const { buy, payment } = createPurchase({ name: 'transfer', send: async () => ({ code: 1, msg: '', data: null }), trade: () => undefined })
  payment.value = { payInfo: null, open: vi.fn() }
  expect([await buy({ number: 1 }), vi.mocked(payment.value.open).mock.calls]).toEqual([{ end: 'done', data: null, here: true }, []])
})
