/*
 * Tests the payment popup from opening to result. open reads the trade and either shows the popup
 * or ends at once; confirm sends the pay request, hands over to WeChat, Alipay or a page, and
 * leads to the result. The first groups go through this with a fake phone and shop, whose trades
 * are told apart by their numbers. The last table plays overlapping events, such as taps, closes,
 * logins and late answers, in an exact order. Throughout, no trade may be paid twice, and a late
 * answer may not disturb what is shown now.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import * as api from '@/api/pay'
import { createPayment, type PaymentOptions } from '@/kits/pay/payment'
import { useMemberStore } from '@/stores/member'
import { phone, shop } from './support/phone'

/**
 * told collects what the popup reports to its page, in order, so a test sees double or missing
 * events too.
 */
const popup = (options: PaymentOptions = {}) => {
  const told: string[] = []
  return { ...createPayment(options, event => told.push(event)), told }
}
/**
 * Counts only results that replace the page; those laid on top go through navigateTo and are
 * checked apart.
 */
const pages = () => phone.asked('redirectTo').map(({ url }) => url)
const result = (id: number) => `/app/pages/pay/result?trade_type=demo&trade_id=${id}`
/**
 * A timer fires after the promise callbacks that are already waiting, so a chain of resolved
 * promises has run to its end by then.
 */
const settle = () => new Promise(resolve => setTimeout(resolve))

beforeEach(() => {
  vi.stubEnv('UNI_PLATFORM', 'app')
  Object.assign(useMemberStore(), { token: 'member-1-x' })
  // Vitest runs a function that beforeEach returns after the test, which takes the spies off
  // again.
  return () => vi.restoreAllMocks()
})

describe('opening', () => {
  it.each([
    ['nothing to pay', 1, [result(1)], ['confirm'], []],
    ['paid already', 6, [result(6)], ['confirm'], ['已经付过款了，不用再付']],
    ['closed', 7, [], ['close'], ['支付已关闭']],
    ['a trade that the server doesn\'t know', 99, [], ['close'], ['未获取到支付信息']],
  ])('%s', async (_, id, opened, told, toasts) => {
    const payment = popup()
    // A leftover of an earlier payment on a web page. It has to go with every outcome in the
    // table, also when nothing is paid.
    phone.storage.set('paymenting', { trade_type: 'demo', trade_id: 5 })
    await payment.open('demo', id, '/order?id=1&a=b')
    expect([pages(), payment.told, phone.toasts(), payment.shown.value]).toEqual([opened, told, toasts, false])
    expect([phone.storage.get('payReturn'), phone.storage.has('paymenting')]).toEqual([encodeURIComponent('/order?id=1&a=b'), false])
  })

  // Number(null) is 0, so a careless check would take an unknown sum for nothing to pay and report
  // success.
  it.each([{ money: null }, {}])('nothing is paid, and nothing counts as paid, while nobody knows the sum: %j', async (sum) => {
    shop.trouble({ path: 'pay/info/*', data: { trade_type: 'demo', trade_id: 2, status: 1, pay_type_list: [{ key: 'balancepay', name: '余额支付' }], ...sum } })
    const payment = popup()
    await payment.open('demo', 2)
    expect([payment.shown.value, payment.told, phone.toasts(), pages()]).toEqual([false, ['close'], ['未获取到支付信息'], []])
  })

  it('a failed read leaves the word to the request and lets the page go on', async () => {
    shop.trouble({ path: 'pay/info/*', code: 0, msg: '系统繁忙' })
    const payment = popup()
    await payment.open('demo', 2)
    // One message only: the request has already shown the server's words, and the popup adds none
    // of its own.
    expect([payment.told, phone.toasts()]).toEqual([['close'], ['系统繁忙']])
  })

  it('offers what the page allows, the first one chosen', async () => {
    const payment = popup({ ignorePay: ['wechatpay', 'friendspay'] })
    await payment.open('demo', 2)
    expect(payment.payInfo.value?.pay_type_list.map(({ key }) => key)).toEqual(['alipay', 'balancepay'])
    expect([payment.shown.value, payment.selected.value]).toEqual([true, 'alipay'])
    // Closing hides the popup but keeps the trade that was read.
    payment.close()
    expect(payment.payInfo.value).not.toBeNull()
  })
})

describe('a page that says what is to be paid', () => {
  // The page's sum is compared as an amount: 25.8 equals the server's 25.80 and raises no
  // question. For '20.00' the question names both sums, the server's first, and a refusal closes
  // the popup.
  it.each([
    ['the same in another form', 25.8, undefined, [], true, []],
    ['another sum, and the member agrees', '20.00', true, ['￥25.80', '￥20.00'], true, []],
    ['another sum, and the member doesn\'t', '30', false, ['￥25.80', '￥30.00'], false, ['close']],
  ])('%s', async (_, sum, confirm, named, shown, told) => {
    phone.answers.showModal = { confirm }
    const payment = popup({ sum })
    await payment.open('demo', 2)
    // Without a question this is an empty text, which matches nothing and gives the empty list of
    // the first case.
    const question = phone.asked('showModal').map(({ content }) => content).join()
    expect(question.match(/￥[\d.]+/g) ?? []).toEqual(named)
    expect([payment.shown.value, payment.busy.value, payment.told]).toEqual([shown, false, told])
  })

  it('pays nothing before the member has agreed', async () => {
    // The answer has no confirm in it, so nobody has agreed yet. The popup is already on show at
    // that moment, and a tap must still send no pay request.
    uni.showModal = () => Promise.resolve({}) as never
    const payment = popup({ sum: '20.00' })
    void payment.open('demo', 2)
    await vi.waitFor(() => expect(payment.shown.value).toBe(true))
    await payment.confirm()
    expect(shop.log('pay')).toEqual([])
  })
})

describe('paying', () => {
  it.each([
    ['no way to pay is left', '', ['暂无可用的支付方式'], []],
    ['the mini-program is switched off', 'virtualpay', ['该订单暂时无法在微信小程序中继续支付'], []],
    ['a friend shall pay', 'friendspay', [], ['/app/pages/friendspay/share?id=2&type=demo']],
  ])('asks the server nothing when %s', async (_, type, toasts, opened) => {
    const payment = popup()
    await payment.open('demo', 2)
    // Set directly, so a way to pay can be tried that the popup may not offer; the empty text
    // stands for none at all.
    payment.selected.value = type
    await payment.confirm()
    expect([phone.toasts(), pages(), shop.log('pay')]).toEqual([toasts, opened, []])
  })

  it('hands WeChat the prepared record and keeps silent when it is given up', async () => {
    // Giving up isn't an error to the member: no message, no longer busy, and the popup stays open
    // for another try.
    phone.answers.requestPayment = new Error('cancel')
    const payment = popup()
    await payment.open('demo', 2)
    await payment.confirm()
    expect(phone.asked('requestPayment')).toMatchObject([{ provider: 'wxpay', orderInfo: { prepayid: 'wx2' } }])
    expect([phone.toasts(), payment.busy.value, payment.shown.value, payment.told]).toEqual([[], false, true, []])
  })

  // The code decides the text: -8 says that WeChat isn't installed, -1 gets the general advice to
  // try again.
  it.each([[-8, '未安装微信，请换一种支付方式'], [-1, '微信支付没有完成，请重试或换一种支付方式']])('tells why WeChat failed (%i)', async (code, text) => {
    phone.answers.requestPayment = Object.assign(new Error('General errors'), { code })
    const payment = popup()
    await payment.open('demo', 2)
    await payment.confirm()
    expect([phone.toasts(), payment.busy.value]).toEqual([[text], false])
  })

  it.each([['余额不足', '余额不足'], ['', '支付宝调起失败']])('tells why Alipay failed (%s)', async (reason, text) => {
    // Alipay's reason follows the fixed words requestPayment:fail. With nothing after them the
    // popup's own text has to step in.
    uni.requestPayment = (options: UniApp.RequestPaymentOptions) => void options.fail?.({ errMsg: `requestPayment:fail ${reason}` })
    const payment = popup()
    await payment.open('demo', 2)
    payment.selected.value = 'alipay'
    await payment.confirm()
    expect(phone.asked('showToast')).toMatchObject([{ title: text, duration: 4000 }])
    expect(payment.busy.value).toBe(false)
  })

  it.each([
    ['leads to the result when the trade is paid all the same', 2, [result(2)], ['confirm']],
    ['leaves the popup for another try when it isn\'t', 1, [], []],
    ['closes the popup when the trade was closed on another phone', -1, [], ['close']],
  ])('a lost answer %s', async (_, status, opened, told) => {
    const payment = popup()
    await payment.open('demo', 2)
    // Set up after the opening, so that the first read still finds the trade unpaid. The pay
    // request then gets no answer, and only a new read can tell what became of it.
    shop.trouble({ path: 'pay', noAnswer: true }, { path: 'pay/info/*', data: { status } })
    await payment.confirm()
    expect([pages(), payment.told, payment.shown.value, payment.payInfo.value?.status]).toEqual([opened, told, status !== -1, status])
    // Only the paid trade leaves the popup busy, which holds off another tap while the result
    // opens, and only there is a message taken back.
    expect([payment.busy.value, phone.asked('hideToast').length]).toEqual(status === 2 ? [true, 1] : [false, 0])
  })

  it.each(['wechatpay', 'alipay'])('believes the shop when %s reports a failure of a trade that is paid', async (type) => {
    uni.requestPayment = (options: UniApp.RequestPaymentOptions) => void options.fail?.({ errMsg: 'requestPayment:fail' })
    const payment = popup()
    await payment.open('demo', 2)
    payment.selected.value = type
    // The trade was unpaid when the popup opened. From here on the shop says paid, and its word
    // outweighs the failure that the app reports.
    shop.trouble({ path: 'pay/info/*', data: { status: 2 } })
    await payment.confirm()
    expect([pages(), phone.toasts()]).toEqual([[result(2)], []])
  })

  it.each([
    ['paid', 2, [[result(2)], true], [result(2)]],
    ['not yet paid, and pays after another visit there', 1, [[], false], [result(2)]],
  ])('a member who comes back from WeChat without an answer has %s', async (_, status, found, after) => {
    // Only setTimeout is faked, so that the wait after the return can be skipped by moving the
    // clock.
    vi.useFakeTimers({ toFake: ['setTimeout'] })
    let answer = (_result: unknown) => {}
    // The success callback is kept back, as if WeChat had never told how it went, and is called at
    // the very end.
    uni.requestPayment = (options: UniApp.RequestPaymentOptions) => { answer = result => options.success?.(result) }
    const comeBack = vi.fn<() => void>()
    uni.onAppShow = back => void comeBack.mockImplementation(back as () => void)
    const payment = popup()
    await payment.open('demo', 2)
    void payment.confirm()
    // Coming back makes sense only once the popup listens for it, which happens some steps after
    // the tap.
    await vi.waitFor(() => expect(comeBack.getMockImplementation()).toBeDefined())
    shop.trouble({ path: 'pay/info/*', data: { status } })
    comeBack()
    await vi.advanceTimersByTimeAsync(3000)
    vi.useRealTimers()
    await vi.waitFor(() => expect([pages(), payment.busy.value]).toEqual(found))
    // The late answer opens the result if the return found nothing paid. If the result is already
    // there, it must not open a second time.
    answer({})
    await vi.waitFor(() => expect(pages()).toEqual(after))
  })

  // A friend pays for someone else, so a trade that is paid already is no success of this person:
  // each attempt ends in close and opens no result.
  it('tells a friend of no success when somebody else was faster', async () => {
    const payment = popup()
    await payment.open('demo', 6, '', 'friendspay')
    expect(payment.told).toEqual(['close'])
    await payment.open('demo', 2, '', 'friendspay')
    shop.trouble({ path: 'pay', code: 0, msg: '该订单已支付' }, { path: 'pay/info/*', data: { status: 2 } })
    await payment.confirm()
    expect([payment.told, payment.shown.value, pages()]).toEqual([['close', 'close'], false, []])
  })

  it('shows one result when the popup, opened again, learns of the payment before its late answer', async () => {
    const payment = popup()
    await payment.open('demo', 2)
    payment.selected.value = 'balancepay'
    // The trade is to count as paid at once while the answer takes 50 ms, which leaves time to
    // close the popup and open it again.
    shop.trouble({ path: 'pay', done: true, late: 50 })
    const paying = payment.confirm()
    await vi.waitFor(() => expect(shop.log('pay')).toHaveLength(1))
    payment.close()
    await payment.open('demo', 2)
    await paying
    // The reopened popup has led to the result already, so the late answer may open none, neither
    // in place of the page nor on top of it.
    expect([pages(), phone.asked('navigateTo')]).toEqual([[result(2)], []])
  })

  it('leads on with the next tap, and pays no second time, when the result didn\'t open', async () => {
    const payment = popup()
    await payment.open('demo', 2)
    payment.selected.value = 'balancepay'
    // The payment goes through and only the step to the result fails. The second tap has to repeat
    // that step alone, hence two attempts to open it but one pay request.
    phone.answers.redirectTo = new Error('busy')
    await payment.confirm()
    delete phone.answers.redirectTo
    await payment.confirm()
    expect([pages(), shop.log('pay').length]).toEqual([[result(2), result(2)], 1])
  })

  it('opens the page on which the server wants it paid', async () => {
    const payment = popup()
    await payment.open('demo', 5)
    await payment.confirm()
    expect(pages()).toEqual([expect.stringMatching(/^\/app\/pages\/pay\/browser\?alipay=http%3A.*&trade_type=demo&trade_id=5$/)])
    // Opening the web page says nothing about the payment, so neither confirm nor close is told.
    expect(payment.told).toEqual([])
  })
})

/**
 * Answers come when the table says so: "read 1" is the answer about trade 1, "made 1" the answer to its pay request,
 * "wechat" the member's return from paying there. Trades of 100 and more have nothing to pay.
 */
async function play(events: string) {
  // Open promises by name. A second request of the same name replaces the first, so an answer
  // reaches the latest one only.
  const waiting: Record<string, (answer?: unknown) => void> = {}
  const wait = (name: string) => new Promise<never>((resolve) => { waiting[name] = resolve as () => void })
  vi.spyOn(api, 'getPayInfo').mockImplementation((_type, id) => wait(`read ${id}`))
  const request = vi.spyOn(api, 'startPayment').mockImplementation(({ trade_id }) => wait(`made ${trade_id}`))
  // Returns without an answer; the event wechat calls success later, and may come after any other
  // event.
  const wechat = vi.fn((options: UniApp.RequestPaymentOptions) => void (waiting.wechat = () => options.success?.({})))
  uni.requestPayment = wechat as unknown as typeof uni.requestPayment

  const first = popup()
  const second = popup()
  for (const event of events.split(', ')) {
    const [name, id] = event.split(' ')
    // None of the actions is awaited, as most of them can't end before an answer that stands
    // further on in the table.
    if (name === 'open') void first.open('demo', id!, `/order${id}`)
    else if (name === 'other') void second.open('demo', id!, `/order${id}`)
    else if (name === 'pay') void first.confirm()
    else if (name === 'otherPays') void second.confirm()
    else if (name === 'balance') first.selected.value = 'balancepay'
    else if (name === 'close') first.close()
    else if (name === 'leave') first.leave()
    else if (name === 'elsewhere') phone.pages.push({ ...phone.pages[0]! })
    else if (name === 'relogin') {
      // Storage and store change together, so the new login looks the same whichever of them is
      // read.
      phone.storage.set('wapToken', 'member-2-x').set('wap_member_id', 2)
      Object.assign(useMemberStore(), { token: 'member-2-x' })
    }
    else {
      const pay_type_list = [{ key: 'wechatpay' }, { key: 'balancepay' }]
      // Any other word is an answer and has to match a promise that is waiting: "read 2" resolves
      // the read of trade 2 with a sum of 9, "read 100" with 0.
      waiting[event]!(name === 'read' ? { trade_type: 'demo', trade_id: id, status: 1, money: Number(id) < 100 ? 9 : 0, pay_type_list } : { data: null })
    }
    // Each event is worked off before the next one starts, which makes the order in the table the
    // real order.
    await settle()
  }
  // Reduces the addresses to trade numbers, so two results would read as 1,1.
  const results = (name: string) => phone.asked(name).map(({ url }) => /trade_id=(\d+)/.exec(String(url))?.[1]).join()
  // shows is empty while the popup is shut. results took the place of the page, onTop was laid
  // over it.
  return {
    shows: first.shown.value ? first.payInfo.value?.trade_id : '',
    requests: request.mock.calls.map(([{ trade_id }]) => trade_id).join(),
    wechat: wechat.mock.calls.length,
    results: results('redirectTo'),
    onTop: results('navigateTo'),
    back: decodeURIComponent(String(phone.storage.get('payReturn'))),
    told: first.told.join(),
  }
}

// In "open 1, read 1, pay, made 1, close, wechat" the close tells close at once. WeChat's success
// arrives with the popup shut, so the result goes on top instead of replacing the page, and
// confirm follows: told is close,confirm. With trade 2 opened meanwhile, a payment of trade 1 also
// lands on top, trade 2 stays shown, and the way back is /order1 again, that of the trade that was
// paid. After another login the old answer opens and tells nothing.
it.each([
  ['two quick taps pay once', 'open 1, read 1, pay, pay, made 1, pay, wechat', { requests: '1', wechat: 1, results: '1', told: 'confirm' }],
  ['after the payment no tap pays again', 'open 1, read 1, balance, pay, made 1, pay', { requests: '1', results: '1' }],
  ['an open during the read is ignored', 'open 1, open 2, read 1', { shows: '1', back: '/order1' }],
  ['a read that comes after the close', 'open 1, read 1, open 2, close, read 2', { shows: '', told: 'close' }],
  ['reads in the wrong order', 'open 1, read 1, open 2, close, open 3, read 3, read 2', { shows: '3', back: '/order3' }],
  ['a read for an earlier login', 'open 1, relogin, read 1, open 2, read 2', { shows: '2', told: '' }],
  ['nobody is led on to the order of a former login', 'open 1, read 1, relogin, leave', { shows: '', told: '' }],
  ['paid for a member who has left', 'open 1, read 1, balance, pay, relogin, made 1', { requests: '1', results: '', told: '' }],
  ['nothing to pay, but the page is gone', 'open 100, leave, read 100', { results: '', told: 'close' }],
  ['the page is gone before the popup shows', 'open 1, leave, read 1', { shows: '', told: 'close' }],
  ['the page gives way to the result', 'open 1, read 1, balance, pay, made 1, leave', { results: '1', told: 'confirm' }],
  ['the page goes after the close', 'open 1, read 1, close, leave', { told: 'close' }],
  ['closed before WeChat opened', 'open 1, read 1, pay, close, made 1', { requests: '1', wechat: 0, results: '', told: 'close' }],
  ['WeChat must not open over another trade', 'open 1, read 1, pay, open 2, read 2, made 1', { shows: '2', wechat: 0, results: '' }],
  ['paid in WeChat after the close', 'open 1, read 1, pay, made 1, close, wechat', { results: '', onTop: '1', told: 'close,confirm' }],
  ['paid by the server after the close', 'open 1, read 1, balance, pay, close, made 1', { results: '', onTop: '1', told: 'close,confirm' }],
  ['paid while another trade is shown', 'open 1, read 1, balance, pay, open 2, read 2, made 1', { results: '', onTop: '1', shows: '2', back: '/order1' }],
  ['paid while the member looks at another page', 'open 1, read 1, balance, pay, elsewhere, made 1', { results: '', onTop: '1', shows: '' }],
  ['another popup waits for a pay request under way', 'open 1, read 1, balance, pay, other 1, read 1, otherPays, made 1', { requests: '1' }],
  ['the next member doesn\'t wait for it', 'open 1, read 1, balance, pay, relogin, open 2, read 2, pay, made 1', { requests: '1,2', results: '', shows: '2' }],
  ['WeChat never told how it went: close and pay again', 'open 1, read 1, pay, made 1, close, open 1, read 1, pay, made 1', { requests: '1,1', wechat: 2 }],
])('%s', async (_, events, outcome) => {
  // Only the fields named in a row are compared; the others are free to differ.
  expect(await play(events)).toMatchObject(outcome)
})
