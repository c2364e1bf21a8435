/*
 * Plays purchases through a fake StoreKit plugin against the demo shop, and follows each one from
 * Apple's answer through the hand-in to the server to `finish`. The shared `apple` object sets how
 * the store behaves and keeps the unfinished transactions. The rule behind most cases is that a
 * paid transaction stays in that list until its order is fulfilled, because it is the one trace of
 * the money that outlives a crash, a failed request or a change of member.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createApplePayment } from '@/addon/ai_member_card/applePurchase'
import { addCardOrder, getCardOrder } from '@/api/cards'
import { useMemberStore } from '@/stores/member'
import { phone, shop } from './support/phone'

type Transaction = { id: string; signed: string; accountToken: string }

/** The App Store of this phone: what it sells, what it answers to a purchase, and what nobody has finished yet. */
const apple = { available: true, price: 9.9 as number | undefined, answer: 'purchased', unfinished: [] as Transaction[], silent: false }
/**
 * Everything follows from the account token: `order-5` gives the transaction `t-order-5`, whose
 * signed text holds that token as JSON.
 */
const signed = (accountToken: string): Transaction => ({ id: `t-${accountToken}`, signed: JSON.stringify({ accountToken }), accountToken })

const plugin = {
  isAvailable: (done: (answer: object) => void) => done({ available: apple.available }),
  // Without a price the answer is an empty product list, as for a plan that isn't on sale.
  getProducts: (_: object, done: (answer: object) => void) => done({ products: apple.price ? [{ price: apple.price, displayPrice: `¥${apple.price}` }] : [] }),
  purchase: vi.fn(({ accountToken }: { accountToken: string }, done: (answer: object) => void) => {
    const transaction = signed(accountToken)
    // The answer can contradict the list: `purchased, but failed` adds a transaction, yet reports
    // its last word, `failed`, as the state. `cancelled` adds none.
    if (apple.answer.startsWith('purchased')) apple.unfinished.push(transaction)
    done(apple.answer === 'purchased' ? { state: 'purchased', transaction } : { state: apple.answer.split(' ').at(-1) })
  }),
  // When silent it never calls back, so the payment has to give up waiting by itself.
  getUnfinished: (done: (answer: object) => void) => void (apple.silent || done({ transactions: [...apple.unfinished] })),
  startUpdates: () => {},
  stopUpdates: () => {},
  finish: ({ id }: { id: string }, done: () => void) => {
    // `finish` takes the transaction off the list, so an empty list later shows that the app has
    // called it.
    apple.unfinished = apple.unfinished.filter(transaction => transaction.id !== id)
    done()
  },
}

/**
 * Store and storage change together, so both name the same member whichever the code reads.
 */
function login(id: number) {
  useMemberStore().token = `member-${id}-test`
  phone.storage.set('wapToken', `member-${id}-test`).set('wap_member_id', id)
}
const order = async () => (await addCardOrder('ai_member_card', { card_id: 1, spec_id: 12 })).data.order_id
const sent = () => shop.log('ai_member_card/iap/transaction').length
const pay = async () => {
  const payment = createApplePayment()!
  const id = await order()
  // Ends when `open` does, which can be before the server has confirmed the purchase. Tests that
  // need the outcome poll for it with `until`.
  await payment.open('ai_member_card', id)
  return { payment, id }
}
/** Time runs while the demo shop answers in its own. */
const until = (check: () => void) => vi.waitFor(check, { timeout: 20_000, interval: 5 })

let quick: ReturnType<typeof setInterval>
beforeEach(() => {
  vi.stubEnv('UNI_PLATFORM', 'app')
  // `setInterval` stays real, as the next line uses it to push the faked clock: 200 ms every 5 ms,
  // about forty times as fast. `Date` is faked too, so that time limits measured by the clock
  // agree with the timers.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  quick = setInterval(() => vi.advanceTimersByTime(200), 5)
  phone.answers.getSystemInfoSync = { platform: 'ios' }
  phone.pages[0]!.route = 'addon/ai_member_card/pages/card/purchase'
  Object.assign(uni, { requireNativePlugin: () => plugin })
  Object.assign(apple, { available: true, price: 9.9, answer: 'purchased', unfinished: [], silent: false })
  plugin.purchase.mockClear()
  login(3)
})
// The interval has to stop before the real timers return, since it advances the faked clock.
afterEach(() => {
  clearInterval(quick)
  vi.useRealTimers()
})

it('brings the card, and finishes the purchase only once the server has it', async () => {
  const { payment, id } = await pay()
  await until(() => expect(payment.text).toBe('Apple 交易正在核验，请勿重复购买'))
  // Paid but not confirmed: the member is made to wait and the transaction is still unfinished.
  expect([payment.waits, apple.unfinished.length, payment.payInfo]).toEqual([true, 1, { status: 2 }])
  await until(() => expect(phone.toasts()).toEqual(['开通成功']))
  expect([payment.text, payment.waits, apple.unfinished]).toEqual(['', false, []])
  expect((await getCardOrder('ai_member_card', id)).data).toMatchObject({ status: 1, iap_phase: 'fulfilled' })
})

it.each(['pending_dispatch', 'pending_review', 'pending_recovery'])('leaves a purchase unfinished as long as its order is "%s"', async (iap_phase) => {
  const { id } = await pay()
  const reads = () => shop.log(`ai_member_card/order/${id}`).length
  shop.trouble({ path: `ai_member_card/order/${id}`, data: { id, iap_phase } })
  const before = reads()
  // More than two further reads show that the app keeps asking. Through all of them the purchase
  // must stay unfinished and no success be announced.
  await until(() => expect(reads()).toBeGreaterThan(before + 2))
  expect([apple.unfinished.length, phone.toasts()]).toEqual([1, []])
  shop.trouble()
  await until(() => expect(apple.unfinished).toEqual([]))
})

// The columns are the change to the fake store, the toasts and the number of purchases started. In
// the price row the store asks 12, the dialog is declined, and so `purchase` is never called.
// Every row must end with no waiting and status 1, or the order would stay blocked.
it.each([
  ['given up in Apple\'s dialog', { answer: 'cancelled' }, [], 1],
  ['a failure', { answer: 'failed' }, ['购买失败，请稍后重试'], 1],
  ['another price, which the member doesn\'t want', { price: 12 }, [], 0],
  ['a plan that the App Store doesn\'t have', { price: undefined }, ['App Store 购买暂时不可用，请稍后重试'], 0],
  ['a phone that is too old', { available: false }, ['当前 iOS 系统暂不支持 StoreKit 2 购买'], 0],
  ['no word about earlier purchases', { silent: true }, ['App Store 购买暂时不可用，请稍后重试'], 0],
])('after %s the same order can be bought again', async (_, changes, toasts, purchases) => {
  phone.answers.showModal = { confirm: false }
  Object.assign(apple, changes)
  const { payment } = await pay()
  expect([phone.toasts(), plugin.purchase.mock.calls.length, payment.text, payment.waits, payment.payInfo]).toEqual([toasts, purchases, '', false, { status: 1 }])
})

it('takes no failure for one when Apple has signed the purchase', async () => {
  // The plugin reports a failure although a signed transaction is in the unfinished list. The list
  // has to win, or the member would have paid for nothing.
  apple.answer = 'purchased, but failed'
  await pay()
  await until(() => expect(phone.toasts()).toEqual(['开通成功']))
})

it.each([
  ['an answer is missing', { text: '', status: 502 }],
  ['the server refuses what was paid', { code: 0, msg: '稍后再试' }],
])('lets nobody buy twice while %s, and hands the purchase in again when asked', async (_, trouble) => {
  shop.trouble({ path: 'ai_member_card/iap/transaction', ...trouble })
  const { payment } = await pay()
  await until(() => expect(payment.text).toBe('交易正在确认，请勿重复购买，可稍后返回查看会员状态'))
  await payment.restore()
  // A fresh order, not the old one: the unsettled purchase must block this too, so the count of
  // purchases stays at 1.
  await payment.open('ai_member_card', await order())
  expect([plugin.purchase.mock.calls.length, payment.waits, apple.unfinished.length]).toEqual([1, true, 1])
  shop.trouble()
  // Not awaited, because the outcome is polled for in the next line.
  void payment.restore()
  await until(() => expect(phone.toasts().at(-1)).toBe('恢复购买成功'))
  expect([payment.waits, apple.unfinished]).toEqual([false, []])
})

it('finds what was paid before the app crashed', async () => {
  const { accountToken } = signed(`order-${await order()}`)
  // This payment object never saw the purchase, and `startUpdates` does nothing here, so `watch`
  // can learn of it only from `getUnfinished`.
  apple.unfinished = [signed(accountToken)]
  const payment = createApplePayment()!
  payment.watch()
  await until(() => expect([payment.changes > 0, apple.unfinished]).toEqual([true, []]))
})

it('neither shows nor sends anything of a purchase to the next member, and leaves it to its owner', async () => {
  // The member changes while Apple's dialog is open, so the answer reaches an app where member 2
  // is logged in.
  plugin.purchase.mockImplementationOnce(({ accountToken }, done) => {
    apple.unfinished = [signed(accountToken)]
    login(2)
    done({ state: 'purchased', transaction: apple.unfinished[0] })
  })
  const { payment } = await pay()
  expect([sent(), payment.text, phone.toasts()]).toEqual([0, '', []])
  await payment.restore()
  // For member 2 the restore ends normally, but the other member's transaction must remain in the
  // list. It is finished once member 3 is back and restores.
  expect([payment.waits, phone.toasts(), apple.unfinished.length]).toEqual([false, ['会员状态已同步'], 1])

  login(3)
  void payment.restore()
  await until(() => expect(apple.unfinished).toEqual([]))
})
