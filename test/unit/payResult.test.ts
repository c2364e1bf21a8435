/*
 * Follows the page that shows how a payment went: one read when it opens, further reads while the
 * payment is unconfirmed, and a final state. Time is faked, so a test moves the clock itself and
 * then counts the reads in the shop's log. The last test covers the way to this page from a
 * payment made on a web page.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { showWebPayment } from '@/app/paymentReturn'
import { createPayResult } from '@/app/pages/pay/payResult'
import { phone, shop } from './support/phone'

beforeEach(() => { vi.useFakeTimers() })
afterEach(() => { vi.useRealTimers() })

const reads = () => shop.log().filter(({ path }) => path.startsWith('pay/info/')).length
const trade = (data: object) => shop.trouble({ path: 'pay/info/*', data: { money: '9.00', ...data } })
const open = async () => {
  const result = createPayResult()
  // Not awaited, because the clock stands still until the next line moves it. Half a second lets
  // the first read end and is too short for a second one.
  void result.open('demo', '4')
  await vi.advanceTimersByTimeAsync(500)
  return result
}

it.each([
  ['paid', { status: 2, type: 'wechatpay' }],
  ['failed', { status: -1, type: 'wechatpay' }],
  ['closed', { status: -1, type: 'virtualpay' }],
  ['pending', { status: 0, type: 'virtualpay' }],
  ['pending', { status: 0, type: 'wechatpay' }],
  ['fetchFailed', { noAnswer: true }],
])('shows %s after one read', async (state, data) => {
  if ('noAnswer' in data) shop.trouble({ path: 'pay/info/*', noAnswer: true })
  else trade(data)
  const { state: shown, loading } = await open()
  // Ten more seconds would bring any repeated read, so the count of 1 shows that none of these
  // states is asked for again.
  await vi.advanceTimersByTimeAsync(10_000)
  expect([shown.value, loading.value, reads()]).toEqual([state, false, 1])
})

it('reads an unconfirmed payment six times, then waits for the member to ask again', async () => {
  trade({ status: 1 })
  const { state, loading, refresh } = await open()
  for (let read = 1; read < 6; read++) {
    expect([reads(), loading.value]).toEqual([read, true])
    // A refresh while reads are still going must not add one, or the count would run ahead of the
    // loop: the first read comes from open and one more with each second, up to 6.
    void refresh()
    await vi.advanceTimersByTimeAsync(1000)
  }
  await vi.advanceTimersByTimeAsync(10_000)
  expect([reads(), loading.value, state.value]).toEqual([6, false, 'pending'])

  trade({ status: 2 })
  // Both run side by side, since the refresh can't end unless the clock moves.
  await Promise.all([refresh(), vi.advanceTimersByTimeAsync(10)])
  expect([reads(), loading.value, state.value]).toEqual([7, false, 'paid'])
})

it('keeps what is known when a later read fails', async () => {
  trade({ status: 1 })
  const { state, payInfo, loading } = await open()
  // The first read has succeeded. The second fails and ends the series, but state and sum stay as
  // they were.
  shop.trouble({ path: 'pay/info/*', noAnswer: true })
  await vi.advanceTimersByTimeAsync(5000)
  expect([state.value, payInfo.value?.money, loading.value, reads()]).toEqual(['pending', '9.00', false, 2])
})

it('ends with the page', async () => {
  trade({ status: 1 })
  const { stop } = await open()
  stop()
  // No timer may outlive the page, or it would go on reading for nobody.
  expect(vi.getTimerCount()).toBe(0)
  await vi.advanceTimersByTimeAsync(5000)
  expect(reads()).toBe(1)
})

it('the result takes the place of the web page on which was paid, and lies on top of any other', () => {
  const back = () => {
    // showWebPayment learns from this record which trade to show.
    phone.storage.set('paymenting', { trade_type: 'demo', trade_id: '5' })
    showWebPayment()
    return [phone.pages.map(({ route }) => route.split('/').at(-1)), phone.storage.has('paymenting')]
  }
  uni.navigateTo({ url: '/app/pages/pay/browser' })
  // While the result can't open, the record has to stay, so that the next call can try again.
  phone.answers.redirectTo = new Error('busy')
  expect(back()).toEqual([['index', 'browser'], true])
  delete phone.answers.redirectTo
  expect(back()).toEqual([['index', 'result'], false])
  uni.navigateBack()
  expect(back()).toEqual([['index', 'result'], false])
  // The record went with the last result, so this call opens nothing.
  showWebPayment()
  expect(phone.pages).toHaveLength(2)
})
