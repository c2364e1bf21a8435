/*
 * Puts a checkout through pricing, ordering and payment with a server that prices when the test
 * says so, and with a phone that holds the storage and records toasts, dialogs and page moves.
 * Showing the page asks for a price, the price brings an `order_key`, and submitting sends that
 * key with the payload. Checkouts opened in one test share the phone's storage, which is how they
 * learn of an order that is placed or in doubt. The last two groups cover the referrer check that
 * runs before an order, and the lines of an address.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { settleOrder } from '@/hooks/doubt'
import { createCheckout, type CheckoutOptions, type OrderPayload, type PricedOrder } from '@/kits/order/checkout'
import { preOrderCheck } from '@/kits/order/preOrderCheck'
import { addressLines, addressText } from '@/kits/order/address'
import { useMemberStore } from '@/stores/member'
import { useSystemStore } from '@/stores/system'
import { phone, shop } from './support/phone'

interface Payload extends OrderPayload { goods: string; coupon?: number }
interface Priced extends PricedOrder { money: string; goods: string }

/** Answers when the test says so, in whatever order. */
function lateServer() {
  const asked: { payload: Payload; answer: (money: string | Error) => Promise<void> }[] = []
  const calculate = (payload: Payload) => new Promise<{ code: number; msg: string; data: Priced }>((resolve, reject) => {
    // Numbered by request, so the key tells whose answer was used: `key-3` belongs to `asked[2]`.
    const order_key = `key-${asked.length + 1}`
    asked.push({
      payload,
      async answer(money) {
        // An Error is turned into a refusal by the server, with code 0 and the message of the
        // Error, not into a lost connection.
        if (money instanceof Error) reject({ code: 0, msg: money.message })
        else resolve({ code: 1, msg: '', data: { order_key, money, goods: payload.goods } })
        // Lets the checkout deal with the answer before the test goes on.
        await new Promise(resolve => setTimeout(resolve))
      },
    })
  })
  return { asked, calculate }
}

const DETAIL = '/addon/shop/pages/order/detail'
const LIST = '/addon/shop/pages/order/list'

function openCheckout(more: Partial<CheckoutOptions<Payload, Priced>> = {}) {
  const server = lateServer()
  const create = vi.fn(async (_: Payload) => ({ code: 1, msg: '', data: { order_id: 12, order_no: 'A12', trade_type: 'shop' } }))
  // Kept if something is there already. A test can hand over its own goods first, and a second
  // checkout finds what the first has left in storage.
  if (!phone.storage.has('orderCreateData')) phone.storage.set('orderCreateData', { goods: 'bowl' })
  const checkout = createCheckout<Payload, Priced>({
    handover: 'orderCreateData',
    defaults: { goods: 'bowl', order_key: '', member_remark: '' },
    calculate: server.calculate,
    create,
    goods: priced => [priced.goods],
    money: priced => priced.money,
    records: LIST,
    page: DETAIL,
    everyShow: true,
    ...more,
  })
  const open = vi.fn()
  // Takes the place of the payment component, which no template mounts here.
  checkout.payment.value = { open, payInfo: null }
  return { checkout, ...server, create, open }
}

/**
 * Works where showing the page asks for a price right away. A checkout that first asks the member
 * something, or leads to an existing order, has no `asked[0]`.
 */
async function openPriced(money = '20.00', more?: Partial<CheckoutOptions<Payload, Priced>>) {
  const opened = openCheckout(more)
  opened.checkout.show()
  await opened.asked[0]!.answer(money)
  return opened
}

describe('a checkout', () => {
  // The requests are for bowl, lamp and leash. The answer for the lamp comes first but is out of
  // date, so there is still no price and submitting creates nothing. The leash is taken with
  // `key-3`, and the bowl's late answer changes nothing.
  it('shows and creates what was priced last, however late and mixed up the answers come', async () => {
    const { checkout, asked, create } = openCheckout()
    checkout.show()
    for (const goods of ['lamp', 'leash']) {
      checkout.payload.goods = goods
      void checkout.price()
    }
    await asked[1]!.answer('2.00')
    expect(checkout.priced.value).toBeUndefined()
    await checkout.submit()
    await asked[2]!.answer('3.00')
    await asked[0]!.answer('1.00')
    expect([checkout.priced.value, checkout.payload.order_key]).toEqual([{ order_key: 'key-3', money: '3.00', goods: 'leash' }, 'key-3'])
    await checkout.submit()
    expect(create.mock.calls).toEqual([[{ goods: 'leash', order_key: 'key-3', member_remark: '' }]])
  })

  it('lays what was handed over across its defaults, and keeps it for the next visit', () => {
    phone.storage.set('orderCreateData', { goods: 'cart', form_data: [] })
    const defaults = { goods: 'bowl', order_key: '', form_data: {} }
    // `goods` replaces its default, but an empty array doesn't displace a default that is an
    // object, so `form_data` can still be filled by key.
    expect(openCheckout({ defaults }).checkout.payload).toEqual({ goods: 'cart', order_key: '', form_data: {} })
    expect(phone.storage.has('orderCreateData')).toBe(true)
  })

  it('can be tried again when no price came, and asks for one before it submits after a failure', async () => {
    const { checkout, asked, create } = openCheckout()
    checkout.show()
    await asked[0]!.answer(new Error())
    expect(checkout.failed.value).toBe(true)
    void checkout.price()
    await asked[1]!.answer('5.00')
    // A failure after a good price leaves that price on show and doesn't count as failed. It isn't
    // good enough to order by, though: the next submit asks for a price, shows 6.00 and creates
    // nothing yet.
    void checkout.price()
    await asked[2]!.answer(new Error())
    expect([checkout.failed.value, checkout.money.value]).toEqual([false, '5.00'])
    void checkout.submit()
    await asked[3]!.answer('6.00')
    expect([create.mock.calls.length, checkout.money.value]).toEqual([0, '6.00'])
  })

  it('has failed with a price that it can\'t read, and can ask for another', async () => {
    const told = vi.spyOn(console, 'error').mockImplementation(() => {})
    // The first reading of the price throws and the later ones work. The throw must end in
    // `failed` with nothing left unsettled, or the page would wait for a price that has already
    // come.
    const money = vi.fn((priced: Priced) => priced.money).mockImplementationOnce(() => { throw new TypeError() })
    const { checkout, asked } = await openPriced('20.00', { money })
    expect([checkout.failed.value, checkout.unsettled.value, told.mock.calls.length]).toEqual([true, false, 1])
    void checkout.price()
    await asked[1]!.answer('20.00')
    expect([checkout.failed.value, checkout.money.value]).toEqual([false, '20.00'])
    told.mockRestore()
  })

  it('gives a price that overtakes another a name of its own', async () => {
    const { checkout, asked } = await openPriced()
    void checkout.price()
    void checkout.price()
    await asked[2]!.answer('20.00')
    await asked[1]!.answer('30.00')
    void checkout.price()
    // The second request carries on with `key-1`. The third overtakes it while that key is in use
    // and goes out without one. Its answer brings `key-3`, which the fourth can use.
    expect(asked.map(({ payload }) => payload.order_key)).toEqual(['', 'key-1', '', 'key-3'])
  })

  it('prices quick changes together, with what they need sent until a price has come', async () => {
    const { checkout, asked } = await openPriced()
    // The two calls end in one request, which reads the payload when it goes out and so contains
    // the goods changed in between. The extra `again` is sent once more after a failure and
    // dropped after a price has come.
    checkout.priceSoon({ again: 1 })
    checkout.payload.goods = 'two bowls'
    checkout.priceSoon()
    expect(checkout.unsettled.value).toBe(true)
    await vi.waitFor(() => expect(asked).toHaveLength(2), 2000)
    expect(asked[1]!.payload).toMatchObject({ goods: 'two bowls', again: 1 })
    await asked[1]!.answer(new Error())
    void checkout.price()
    await asked[2]!.answer('40.00')
    void checkout.price()
    expect(asked.map(({ payload }) => 'again' in payload)).toEqual([false, true, true, false])
  })

  it('drops the price that was on its way when something changed', async () => {
    const { checkout, asked } = await openPriced()
    void checkout.price()
    checkout.priceSoon()
    // This request left before the change, so its 99.00 is ignored. The old sum stays on show,
    // marked as unsettled.
    await asked[1]!.answer('99.00')
    expect([checkout.money.value, checkout.unsettled.value]).toEqual(['20.00', true])
    // Ends the wait, which would price in the middle of the next tests.
    void checkout.price()
  })

  it('creates one order, whatever is tapped, and leads to its payment again', async () => {
    const { checkout, create, open, asked } = await openPriced()
    // Two taps at once create one order. The third finds the order there and opens its payment
    // again, which makes two openings and one creation. From then on neither showing the page nor
    // pricing asks the server.
    await Promise.all([checkout.submit(), checkout.submit()])
    await checkout.submit()
    expect(create).toHaveBeenCalledTimes(1)
    expect(open.mock.calls).toEqual(Array(2).fill(['shop', 12, `${DETAIL}?order_id=12`]))
    checkout.show()
    void checkout.price()
    expect(asked).toHaveLength(1)
    await checkout.openOrder()
    expect(phone.asked('redirectTo')).toMatchObject([{ url: `${DETAIL}?order_id=12` }])
  })

  // Both checkouts have their price before the first one orders. The later one finds the order
  // when it is shown again, goes there, and doesn't create a second one on submit.
  it('leads to the order when an earlier page has placed it meanwhile, and offers it no second time', async () => {
    const { checkout } = await openPriced()
    const later = await openPriced()
    await checkout.submit()
    void later.checkout.show()
    await vi.waitFor(() => expect(phone.asked('redirectTo')).toMatchObject([{ url: `${DETAIL}?order_id=12` }]))
    await later.checkout.submit()
    expect([later.asked.length, later.create.mock.calls.length]).toEqual([1, 0])
  })

  describe('that is opened again after its order', () => {
    // Storage and store have to agree on who is logged in, so both are set.
    const logIn = (member: number) => {
      phone.storage.set('wapToken', `member-${member}-x`).set('wap_member_id', member)
      Object.assign(useMemberStore(), { token: `member-${member}-x` })
    }
    // Opens a new checkout on the same phone, as after a restart. It gives the number of price
    // requests and the redirects recorded so far, not just those of this visit.
    const openAgain = async () => {
      const { checkout, asked } = openCheckout()
      // It comes up with the first price.
      checkout.payment.value = undefined
      void checkout.show()
      await new Promise(resolve => setTimeout(resolve))
      return { prices: asked.length, opened: phone.asked('redirectTo').map(({ url }) => url) }
    }
    beforeEach(async () => {
      logIn(1)
      const { checkout } = await openPriced()
      await checkout.submit()
      // Even an order that is settled stays noted with the goods that were handed over, and the
      // tests below rely on that note.
      settleOrder(`${DETAIL}?order_id=12`)
    })

    it('leads there, and neither prices nor orders anything', async () => {
      expect(await openAgain()).toEqual({ prices: 0, opened: [`${DETAIL}?order_id=12`] })
    })

    it('has nothing for another member, and leads its own one there after them', async () => {
      logIn(2)
      // The other member isn't shown the first one's order and is taken elsewhere, by either of
      // two kinds of page move. The note survives this, so the first member is still led to the
      // order afterwards.
      expect([await openAgain(), phone.asked('reLaunch').length + phone.asked('switchTab').length]).toEqual([{ prices: 0, opened: [] }, 1])
      logIn(1)
      expect(await openAgain()).toEqual({ prices: 0, opened: [`${DETAIL}?order_id=12`] })
    })

    it('waits to learn who has logged in, and looks again then', async () => {
      phone.pages.push({ route: 'addon/shop/pages/order/payment', options: {}, $page: { fullPath: '' } })
      // A new token without a member id: whose order it was can't be told yet. The page therefore
      // opens itself again instead of leading to the order.
      phone.storage.set('wapToken', 'member-1-y').delete('wap_member_id')
      Object.assign(useMemberStore(), { token: 'member-1-y' })
      await openAgain()
      await vi.waitFor(() => expect(phone.asked('redirectTo')).toMatchObject([{ url: '/addon/shop/pages/order/payment' }]))
      // Index 0 is the redirect of the page to itself, index 1 the one to the order.
      expect((await openAgain()).opened[1]).toBe(`${DETAIL}?order_id=12`)
    })

    it('orders the same goods once more when they were chosen anew', async () => {
      // Choosing writes the handover anew and with that wipes the note about the order, so the
      // same goods are priced again.
      phone.storage.set('orderCreateData', { goods: 'bowl' })
      expect(await openAgain()).toEqual({ prices: 1, opened: [] })
    })
  })

  it.each([
    ['the same goods', { goods: 'bowl' }, true],
    ['others, chosen since', { goods: 'lamp' }, false],
  ])('a late order, while the phone holds %s', async (_, chosen, isKept) => {
    const { checkout, create } = await openPriced()
    // Calls the mock directly to get its usual answer, which the replacement below hands out after
    // it has changed the phone.
    const answer = await create({ goods: '' })
    create.mockImplementationOnce(async () => {
      phone.pages.push({ ...phone.pages[0]! })
      phone.storage.set('orderCreateData', chosen)
      return answer
    })
    await checkout.submit()
    // The note goes into the storage only if that still holds the goods that were ordered. Put on
    // the lamp chosen since, it would lead the member to the order for the bowl.
    expect('ordered' in (phone.storage.get('orderCreateData') as object)).toBe(isKept)
  })

  // Nothing is to be paid, so the payment isn't opened. The link takes the field that `pageKey`
  // names, here `order_no` with A12.
  it.each(['0.00', '0'])('goes straight to an order of %s', async (money) => {
    const { checkout, open } = await openPriced(money, { pageKey: 'order_no' })
    await checkout.submit()
    expect([open.mock.calls, phone.asked('redirectTo')]).toMatchObject([[], [{ url: `${DETAIL}?order_no=A12` }]])
  })

  it('says why it refuses, and may be submitted again after a refusal of the server', async () => {
    let fault = '请选择收货地址'
    const { checkout, asked, create, open } = await openPriced('20.00', { fault: () => fault })
    await checkout.submit()
    expect([create.mock.calls.length, phone.toasts()]).toEqual([0, [fault]])
    fault = ''
    // A refusal with code 0 is a clear answer: no order exists. The checkout asks for a new price
    // by itself, and the order that succeeds goes out with `key-2`.
    create.mockRejectedValueOnce({ code: 0, msg: '库存不足' })
    await checkout.submit()
    expect([open.mock.calls.length, checkout.busy.value]).toEqual([0, false])
    // What made the server refuse may have changed the price too.
    expect(asked[1]!.payload.order_key).toBe('')
    await asked[1]!.answer('21.00')
    await checkout.submit()
    expect([open.mock.calls.length, create.mock.calls[1]![0].order_key]).toEqual([1, 'key-2'])
  })

  // None of these tells whether the order was placed, so no new price is asked for by itself. The
  // next submit asks the member first. Confirming fetches a new price, and as the sum is still
  // 20.00 the order goes out without another tap.
  it.each([{ errMsg: 'request:fail timeout' }, { code: 502 }, '<html>'])('offers a look at the orders before a second one, after %j', async (lost) => {
    const { checkout, create, asked } = await openPriced()
    create.mockRejectedValueOnce(lost)
    await checkout.submit()
    expect([asked.length, checkout.busy.value]).toEqual([1, false])
    phone.answers.showModal = { confirm: true }
    const again = checkout.submit()
    await vi.waitFor(() => expect(asked).toHaveLength(2))
    await asked[1]!.answer('20.00')
    await again
    // The first attempt may have used up the name of the price.
    expect([create.mock.calls.map(([{ order_key }]) => order_key), phone.asked('showModal').length]).toEqual([['key-1', 'key-2'], 1])
  })

  it('shows a sum that has changed before it orders a second time', async () => {
    const { checkout, create, asked } = await openPriced()
    create.mockRejectedValueOnce({ code: 502 })
    await checkout.submit()
    phone.answers.showModal = { confirm: true }
    const again = checkout.submit()
    await vi.waitFor(() => expect(asked).toHaveLength(2))
    await asked[1]!.answer('25.00')
    await again
    // The sum went from 20.00 to 25.00 during the confirmed submit, so that submit stops at
    // showing it. The next one orders without asking a second time.
    expect([create.mock.calls.length, checkout.money.value, checkout.busy.value]).toEqual([1, '25.00', false])
    await checkout.submit()
    expect([create.mock.calls.length, phone.asked('showModal').length]).toEqual([2, 1])
  })

  it('asks before it prices what may be ordered already, also when it is opened again', async () => {
    const { checkout, create, asked } = await openPriced()
    create.mockRejectedValueOnce({ code: 500 })
    await checkout.submit()
    phone.answers.showModal = { confirm: false }
    await checkout.show()
    // Declining leads to the list of orders, and nothing is priced.
    expect([asked.length, phone.asked('redirectTo')]).toMatchObject([1, [{ url: LIST }]])

    const again = openCheckout()
    await again.checkout.show()
    // The doubt is in storage, so a new checkout asks as well. Declined there too, it has no price
    // and counts as failed, which leaves it open to another try.
    expect([again.asked.length, again.checkout.failed.value]).toEqual([0, true])
    phone.answers.showModal = { confirm: true }
    void again.checkout.price()
    await vi.waitFor(() => expect(again.asked).toHaveLength(1))
    await again.asked[0]!.answer(new Error('请选择要购买的商品'))
    void again.checkout.submit()
    await vi.waitFor(() => expect(again.asked).toHaveLength(2))
    await again.asked[1]!.answer('20.00')
    // The dialogs were one for `show`, one for the second checkout and one for its `price`. The
    // consent given last holds through the refused price and the submits after it.
    await again.checkout.submit()
    // Who wants another one isn't asked again, neither for its price nor for its order.
    expect([again.create.mock.calls.length, phone.asked('showModal').length]).toEqual([1, 3])
    // Once the order is settled its doubt is gone, so the same goods are priced with no fourth
    // dialog.
    settleOrder(`${DETAIL}?order_id=12`)
    phone.storage.set('orderCreateData', { goods: 'bowl' })
    const next = await openPriced()
    expect([next.asked.length, phone.asked('showModal').length]).toEqual([1, 3])
  })

  // In the second row the handover differs from the lost one by `num`, so pricing raises no
  // question. On submit the goods turn out to be the same, and then the member is asked.
  it.each([
    ['other goods, and says nothing', { goods: 'lamp' }, 0],
    ['the same from another page, and asks', { goods: 'bowl', num: 1 }, 1],
  ])('orders %s after a lost answer', async (_, chosen, questions) => {
    const { checkout, create } = await openPriced()
    create.mockRejectedValueOnce({ code: 500 })
    await checkout.submit()
    phone.storage.set('orderCreateData', chosen)
    phone.answers.showModal = { confirm: true }
    const next = await openPriced()
    expect(phone.asked('showModal')).toEqual([])
    await next.checkout.submit()
    expect([next.create.mock.calls.length, phone.asked('showModal').length]).toEqual([1, questions])
  })

  it.each([
    ['asks', 'the app had ended at its payment', false],
    ['says nothing', 'the member has read how that went', true],
  ])('%s before the same goods are ordered anew, when %s', async (_, _when, hasRead) => {
    // The order exists but its payment wasn't settled, which is doubt enough to ask before the
    // same goods are priced again. `settleOrder` removes it.
    const { checkout } = await openPriced()
    await checkout.submit()
    if (hasRead) settleOrder(`${DETAIL}?order_id=12`)
    phone.storage.set('orderCreateData', { goods: 'bowl' })
    phone.answers.showModal = { confirm: false }
    const next = openCheckout()
    void next.checkout.show()
    await vi.waitFor(() => expect([next.asked.length, phone.asked('showModal').length]).toEqual(hasRead ? [1, 0] : [0, 1]))
  })

  it('keeps showing what is being ordered, and prices what was changed meanwhile when that fails', async () => {
    const { checkout, create, asked } = await openPriced()
    create.mockImplementationOnce(async () => {
      // A price asked for while the order is being created isn't fetched, or the sum on show would
      // no longer be that of the order. After the failure the confirmed submit prices again, finds
      // 25.00 instead of 20.00 and places no order.
      void checkout.price()
      throw { errMsg: 'request:fail timeout' }
    })
    await checkout.submit()
    expect(asked).toHaveLength(1)
    phone.answers.showModal = { confirm: true }
    void checkout.submit()
    await vi.waitFor(() => expect(asked).toHaveLength(2))
    await asked[1]!.answer('25.00')
    expect([create.mock.calls.length, checkout.money.value]).toEqual([1, '25.00'])
  })

  it('shows the order on top of the page to which the member has turned back meanwhile', async () => {
    const { checkout, create } = await openPriced()
    const answer = await create({ goods: '' })
    create.mockImplementationOnce(async () => {
      // Takes the checkout off the stack while the order is being created. `redirectTo` would now
      // replace the page the member went back to, so the order has to be opened with `navigateTo`.
      phone.pages.pop()
      checkout.payment.value = undefined
      return answer
    })
    phone.pages.push({ ...phone.pages[0]!, route: 'addon/shop/pages/goods/detail' })
    await checkout.submit()
    expect([phone.asked('redirectTo'), phone.asked('navigateTo')]).toMatchObject([[], [{ url: `${DETAIL}?order_id=12` }]])
  })

  it('goes home when the login has ended', async () => {
    const { checkout, create } = await openPriced()
    create.mockRejectedValueOnce({ code: 401 })
    await checkout.submit()
    expect([phone.toasts(), phone.asked('switchTab')]).toMatchObject([['登录过期，请重新登录'], [{ url: '/app/pages/index/index' }]])
  })

  it('opens anew for another login, and goes back when nothing was chosen', async () => {
    const { checkout, asked } = await openPriced()
    phone.pages.push({ route: 'addon/shop/pages/order/payment', options: {}, $page: { fullPath: '' } })
    Object.assign(useMemberStore(), { token: 'member-2-x' })
    // Vue runs watchers after the current turn, so the old member's price is still there until
    // then.
    await nextTick()
    expect(checkout.priced.value).toBeUndefined()
    await checkout.show()
    expect([asked.length, phone.asked('redirectTo')]).toMatchObject([1, [{ url: '/addon/shop/pages/order/payment' }]])
    // An empty handover means that no goods were chosen: nothing is priced, and the page goes
    // back.
    phone.storage.set('orderCreateData', [])
    const opened = openCheckout()
    await opened.checkout.show()
    expect([opened.asked.length, phone.asked('navigateBack').length]).toEqual([0, 1])
  })

  it('takes the address that the member saved meanwhile, and nothing when there is none', async () => {
    const setAddress = vi.fn((payload: Payload, address: object) => Object.assign(payload, address))
    const { checkout, asked } = await openPriced('20.00', { setAddress, everyShow: false })
    // With `everyShow` off, showing the page again prices only for a reason. Without an
    // `address_id` there is none: the address isn't touched, yet the entry is removed so that it
    // can't take effect later.
    phone.storage.set('selectAddressCallback', { back: '/a', delivery: 'express' })
    checkout.show()
    expect([setAddress.mock.calls.length, asked.length, phone.storage.has('selectAddressCallback')]).toEqual([0, 1, false])
    phone.storage.set('selectAddressCallback', { back: '/a', delivery: 'express', address_id: 7 })
    checkout.choosingAddress.value = true
    checkout.show()
    // The new address goes into the payload before pricing, and the key of the old price isn't
    // sent along.
    expect(asked[1]!.payload).toMatchObject({ address_id: 7, delivery: 'express', order_key: '' })
    expect(checkout.choosingAddress.value).toBe(false)
  })

  it('checks all forms, sends them by SKU, and forgets them once the order is there', async () => {
    const form = (data: object) => ({ verify: vi.fn(() => true), getData: () => data, clearStorage: vi.fn() })
    const [order, engraving, none] = [form({ form_id: 1 }), form({ form_id: 2 }), form({})]
    const { checkout, asked, create } = await openPriced('20.00', { defaults: { goods: 'bowl', form_data: {} } })
    // Without an argument this is the form of the whole order, with one it is the form of that
    // SKU.
    checkout.keepForm()(order)
    checkout.keepForm(101)(engraving)
    checkout.keepForm(102)(none)
    engraving.verify.mockReturnValueOnce(false)
    await checkout.submit()
    // The engraving form fails before the order's form is looked at, so the latter has no calls
    // yet.
    expect([create.mock.calls.length, order.verify.mock.calls.length]).toEqual([0, 0])
    create.mockRejectedValueOnce({ code: 0 })
    await checkout.submit()
    expect(order.clearStorage).not.toHaveBeenCalled()
    await asked[1]!.answer('20.00')
    await checkout.submit()
    // The form of SKU 102 has no data and is left out. The refusal before this had to leave the
    // stored input alone, since the member still needed it.
    expect(create.mock.calls[1]![0].form_data).toEqual({ order: { form_id: 1 }, goods: { 101: { form_id: 2 } } })
    expect([order, engraving].map(({ clearStorage }) => clearStorage.mock.calls.length)).toEqual([1, 1])
  })
})

describe('shops that ask for a referrer', () => {
  const required = (is_bind_required: number) => ({ path: 'shop_fenxiao/config', data: { fenxiao_config: { is_bind_required } } })
  const bound = (is_bind: number) => ({ path: 'shop_fenxiao/fenxiao_member', data: { is_bind } })
  const opened = vi.fn()

  beforeEach(() => {
    opened.mockClear()
    uni.$on('bindReferral:show', opened)
    useSystemStore().siteAddons = ['shop_fenxiao']
  })

  it('ask a member without one for the code', async () => {
    shop.trouble(required(1), bound(0))
    expect([await preOrderCheck(), opened.mock.calls.length, phone.toasts()]).toEqual([false, 1, ['请先绑定推荐码再下单']])
  })

  // The order is held back only when the shop is known to require a referrer and the member is
  // known to have none. If either can't be found out, it passes without a toast.
  it.each([
    ['nothing is required', [required(0), bound(0)]],
    ['the member has one', [required(1), bound(1)]],
    ['the shop can\'t tell', [{ path: 'shop_fenxiao/config', code: 0, msg: '繁忙' }]],
    ['nobody knows about the member', [required(1), { path: 'shop_fenxiao/fenxiao_member', noAnswer: true }]],
  ])('let the order pass when %s', async (_, troubles) => {
    shop.trouble(...troubles)
    expect([await preOrderCheck(), phone.toasts()]).toEqual([true, []])
  })

  type Opened = Awaited<ReturnType<typeof openPriced>>
  it.each([
    ['a new price', async ({ checkout, asked }: Opened) => {
      void checkout.price()
      await asked[1]!.answer('21.00')
    }, { prices: 2, orders: 1 }],
    ['another coupon', async ({ checkout }: Opened) => { checkout.payload.coupon = 3 }, { prices: 2, orders: 0 }],
  ])('never let %s slip into the order while they are asked', async (_, change, next) => {
    // Delays the answer about the referrer, so that `change` happens while the submit is still
    // waiting for it. What the member saw when tapping is then no longer what would be ordered,
    // and that submit creates nothing.
    shop.trouble({ ...required(0), late: 30 })
    const opened = await openPriced()
    const submitted = opened.checkout.submit()
    await change(opened)
    await submitted
    expect([opened.create.mock.calls.length, opened.checkout.busy.value]).toEqual([0, false])
    // After a new price the second submit can order at once. A changed coupon hasn't been priced,
    // so it fetches a price first and creates nothing yet.
    void opened.checkout.submit()
    await vi.waitFor(() => expect({ prices: opened.asked.length, orders: opened.create.mock.calls.length }).toEqual(next))
  })
})

describe('the lines of an address', () => {
  // The street is cut from the end of the full address and what precedes it is the region. In the
  // second row the street's name occurs twice, and just the last one goes. If the full address
  // doesn't end with the street, it is the region as it stands; without a street the whole of it
  // is the second line.
  it.each([
    [{ full_address: '浙江省杭州市榆荫路18号', address: '榆荫路18号' }, { region: '浙江省杭州市', street: '榆荫路18号' }],
    [{ full_address: '上海市上海路上海路', address: '上海路' }, { region: '上海市上海路', street: '上海路' }],
    [{ full_address: '浙江省杭州市', address: '榆荫路18号' }, { region: '浙江省杭州市', street: '榆荫路18号' }],
    [{ full_address: '浙江省杭州市' }, { region: '', street: '浙江省杭州市' }],
  ])('%j', (address, lines) => expect([addressLines(address), addressText(address)]).toEqual([lines, lines.region + lines.street]))
})
