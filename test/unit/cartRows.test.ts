/*
 * Checks the rows of the cart page from a quantity being tapped to the checkout. Quantities change
 * on the page first and are written later: after a moment, when the page hides, or when the member
 * settles. Settling waits for writes and removals, and hands the row ids over through storage only
 * if all went well. Most tests delay or refuse a request to make these steps overlap, then compare
 * what was written with what is shown. The last two groups check the purchase limits and the
 * wording of full reductions.
 */
import { getActivePinia } from 'pinia'
import { describe, expect, it, vi } from 'vitest'
import type { CartItem } from '@/addon/shop/cart'
import { cartApi, limitText, quantityLimits } from '@/addon/shop/cart'
import { readPromotions } from '@/addon/shop/components/zu-goods-manjian/levels'
import { useCartRows } from '@/addon/shop/pages/goods/cartRows'
import { useCartStore } from '@/addon/shop/stores/cart'
import { openPage } from './support/framework'
import { phone, shop } from './support/phone'

async function openCart(member = 1) {
  phone.storage.set('wapToken', `member-${member}-test`)
  // The page shares the active pinia, so a store that a test takes itself is the one the page is
  // watching.
  const opened = openPage(useCartRows, app => app.use(getActivePinia()!))
  await opened.page.load()
  shop.clearLog()
  return { ...opened, cart: opened.page }
}

/**
 * Pairs of row id and quantity, in the order of the requests: [2, 3] means that row 2 was set to
 * 3.
 */
const written = () => shop.log('shop/cart').filter(({ method }) => method === 'PUT').map(({ body }) => {
  const { id, num } = body as CartItem
  return [id, num]
})
/**
 * What the checkout page finds in storage; undefined as long as the cart page has handed nothing
 * over.
 */
const handedOver = () => phone.storage.get('orderCreateData')

describe('the cart page', () => {
  it('writes all quick changes in turn before the checkout gets the rows', async () => {
    const { cart } = await openCart()
    shop.trouble({ path: 'shop/cart', method: 'PUT', late: 20 })
    const [dogFood, litter] = cart.rows.value
    cart.setNum(dogFood!, 2)
    cart.setNum(dogFood!, 3)
    cart.setNum(litter!, 1)
    const settled = cart.settle()
    // The writes have just begun, so the checkout must not have the rows yet.
    expect(handedOver()).toBeUndefined()
    await settled
    // The step to 2 was overtaken by 3 before it was sent, so each row is written once, with its
    // last quantity.
    expect([written(), handedOver()]).toEqual([[[2, 3], [1, 1]], { cart_ids: [2, 1] }])
    expect(phone.asked('navigateTo')).toMatchObject([{ url: '/addon/shop/pages/order/payment' }])
  })

  it('writes and prices a change by itself after a moment', async () => {
    const { cart } = await openCart()
    cart.setNum(cart.rows.value[0]!, 2)
    await vi.waitFor(() => expect(cart.prices.value?.order_money).toEqual('345.80'), 2000)
    expect(written()).toEqual([[2, 2]])
  })

  it('takes along what is changed during a write, and keeps it when the list comes anew', async () => {
    const { cart, fire } = await openCart()
    shop.trouble({ path: 'shop/cart', method: 'PUT', late: 40 })
    cart.setNum(cart.rows.value[0]!, 2)
    // Hiding the page sends the change at once instead of after the usual moment.
    fire('onHide')
    await vi.waitFor(() => expect(written()).toHaveLength(1), { interval: 2 })
    // The PUT for 2 is still out here. The 4 has to survive both its answer and the list read
    // next, which knows nothing of it, and then go out in a write of its own.
    cart.setNum(cart.rows.value[0]!, 4)
    await cart.load()
    expect(cart.rows.value[0]!.num).toBe(4)
    await vi.waitFor(() => expect(written()).toEqual([[2, 2], [2, 4]]))
  })

  it('puts a refused quantity back, prices again and stays', async () => {
    const { cart } = await openCart()
    shop.trouble({ path: 'shop/cart', method: 'PUT', code: 0, msg: '商品库存不足' })
    cart.setNum(cart.rows.value[0]!, 5)
    await cart.settle()
    expect([cart.rows.value[0]!.num, phone.toasts(), handedOver()]).toEqual([1, ['商品库存不足'], undefined])
    // The prices asked for last must be those of the restored quantities, 1 and 2, not of the
    // refused 5.
    await vi.waitFor(() => expect(shop.log('shop/cart/calculate').at(-1)?.query).toMatchObject({ sku_ids: [{ num: '1' }, { num: '2' }] }))
  })

  it('lowers a quantity to the stock and writes that before the checkout', async () => {
    phone.storage.set('wapToken', 'member-1-test')
    const { cart } = await openCart()
    // A deep copy, so lowering the stock doesn't touch the rows the page is showing.
    const rows = JSON.parse(JSON.stringify(cart.rows.value)) as CartItem[]
    rows[1]!.goodsSku!.stock = 1
    shop.trouble({ path: 'shop/cart/goods', data: rows })
    await cart.load()
    // Reading lowers the 2 to the stock of 1 on the page but writes nothing yet. The checkout goes
    // by row ids, so settling has to write the 1 first.
    expect([cart.rows.value[1]!.num, written()]).toEqual([1, []])
    await cart.settle()
    expect([written(), handedOver()]).toEqual([[[1, 1]], { cart_ids: [2, 1] }])
  })

  it('sets apart what is sold out or gone, and clears it only when the server has', async () => {
    const { cart } = await openCart(2)
    expect([cart.rows.value, cart.invalidRows.value].map(rows => rows.map(({ sku_id }) => sku_id))).toEqual([[602], [2601, 603]])
    await cart.removeInvalid()
    // Without a confirmed question nothing is sent.
    expect([phone.asked('showModal').length, shop.log('shop/cart')]).toEqual([1, []])
    phone.answers.showModal = { confirm: true }
    shop.trouble({ path: 'shop/cart', method: 'DELETE', code: 0, times: 1 })
    await cart.removeInvalid()
    // The server refused, so both rows stay in sight; the next try, which it accepts, clears them.
    expect(cart.invalidRows.value).toHaveLength(2)
    await cart.removeInvalid()
    expect([cart.rows.value.length, cart.invalidRows.value.length]).toEqual([1, 0])
  })

  it('keeps what was unticked, and ticks what is new', async () => {
    const { cart } = await openCart()
    const ticked = () => cart.rows.value.map(({ id, checked }) => [id, checked])
    cart.toggle(cart.rows.value[0]!)
    await cartApi.addCart({ goods_id: 8, sku_id: 801, num: 1 })
    await cart.load()
    // Row 6 is new and starts ticked, while row 2 keeps the tick it lost before the list was read
    // again.
    expect(ticked()).toEqual([[6, true], [2, false], [1, true]])
    await cart.removeChosen()
    phone.answers.showModal = { confirm: true }
    // The first question wasn't confirmed, so it comes again with the same count. Only the two
    // ticked rows go.
    await cart.removeChosen()
    expect([phone.asked('showModal').map(({ content }) => content), ticked()]).toEqual([Array(2).fill('确定从购物车删除这2种商品吗？'), [[2, false]]])
  })

  it('has no sum while nobody has told it, and asks for it again', async () => {
    const { cart } = await openCart()
    shop.trouble({ path: 'shop/cart/calculate', noAnswer: true, times: 1 })
    cart.toggle(cart.rows.value[0]!)
    // The old sum belongs to another choice, so it is dropped rather than left standing. With the
    // dogFood unticked, the next answer is the 159.80 of the litter.
    await vi.waitFor(() => expect([cart.priceLost.value, cart.prices.value]).toEqual([true, undefined]))
    await cart.price()
    expect([cart.priceLost.value, cart.prices.value?.order_money]).toEqual([false, '159.80'])
  })

  it('never brings a row back that is being removed', async () => {
    const { cart, fire } = await openCart()
    shop.trouble({ path: 'shop/cart', method: 'DELETE', late: 20 })
    const [dogFood, litter] = cart.rows.value
    // Both changes are waiting when the first row is removed. Hiding the page then sends what
    // waits, and a PUT for the leaving row could bring it back.
    cart.setNum(dogFood!, 4)
    cart.setNum(litter!, 1)
    const removed = cart.removeRow(dogFood!)
    fire('onHide')
    await removed
    expect(cart.rows.value.map(({ id }) => id)).toEqual([1])
    await vi.waitFor(() => expect(written()).toEqual([[1, 1]]))
  })

  it('settles without what is being removed, and not at all when that stays', async () => {
    const { cart } = await openCart()
    const [dogFood, litter] = cart.rows.value
    shop.trouble({ path: 'shop/cart', method: 'DELETE', late: 20, code: 0, msg: '请稍后再试', times: 1 })
    void cart.removeRow(dogFood!)
    // The row is marked as leaving as soon as the removal starts, long before the answer.
    expect(cart.leaving.value).toEqual([dogFood!.id])
    await cart.settle()
    // The refused removal leaves both rows, so the choice isn't what the member meant and the
    // checkout isn't opened.
    expect([cart.rows.value.length, cart.leaving.value, handedOver()]).toEqual([2, [], undefined])

    shop.trouble({ path: 'shop/cart', method: 'DELETE', late: 20 })
    void cart.removeRow(dogFood!)
    await cart.settle()
    // The removal is still out when settling starts. It is waited for, and only the other row is
    // handed over.
    expect(handedOver()).toEqual({ cart_ids: [litter!.id] })
  })

  it('stays after a quantity was cut, until the next tap', async () => {
    const { cart } = await openCart()
    cart.noteCut()
    await cart.settle()
    expect(handedOver()).toBeUndefined()
    // The tap that cut the quantity may be the same one that hit the checkout button, so settling
    // is blocked for a short time. After 320 ms it works again.
    await new Promise(resolve => setTimeout(resolve, 320))
    await cart.settle()
    expect(handedOver()).toBeDefined()
  })

  it('shows all pieces that come in while the rows are read', async () => {
    const { cart } = await openCart()
    const store = useCartStore()
    // Changes the server directly and then raises the flag, as an add elsewhere in the app would.
    const put = async (num: number) => {
      await cartApi.editCart({ id: 2, goods_id: 1, sku_id: cart.rows.value[0]!.sku_id, num })
      store.isAddCartRecommend = true
    }
    // Holds the first answer back, so the third piece arrives while the rows are being read. That
    // list may still say 2, and the flag raised meanwhile has to lead to another read.
    shop.trouble({ path: 'shop/cart/goods', done: true, late: 60, times: 1 })
    await put(2)
    await vi.waitFor(() => expect(shop.log('shop/cart/goods')).toHaveLength(1), { interval: 2 })
    await put(3)
    await new Promise(resolve => setTimeout(resolve, 100))
    expect(cart.rows.value[0]!.num).toBe(3)
  })

  it('explains the level that is reached, and all levels once it no longer is', async () => {
    const { cart } = await openCart()
    const levels = () => readPromotions(cart.promotionsOf(cart.rows.value[0]!), 'rule_json')[0]!.levels.map(({ limit }) => limit)
    // 287.80 reaches 199 but not 399, so one level is shown. Without the litter 128.00 remain,
    // which reach none, and all three are listed.
    expect(levels()).toEqual(['门槛满199.00元'])
    cart.toggle(cart.rows.value[1]!)
    await vi.waitFor(() => expect(levels()).toEqual(['门槛满199.00元', '门槛满399.00元', '门槛满699.00元']))

    // A late answer for an older choice doesn't take the place of the newer one.
    const total = cart.prices.value?.order_money
    // Only the first request is slow, so its answer comes after the second. The two toggles cancel
    // out, which is why the total must be the one from before.
    shop.trouble({ path: 'shop/cart/calculate', late: 30, times: 1 })
    cart.toggle(cart.rows.value[1]!)
    cart.toggle(cart.rows.value[1]!)
    await new Promise(resolve => setTimeout(resolve, 60))
    expect(cart.prices.value?.order_money).toBe(total)
  })

  it('asks nothing for a guest, and nothing about prices without a choice', async () => {
    const guest = openPage(useCartRows, app => app.use(getActivePinia()!)).page
    await guest.load()
    expect([shop.log(), guest.loading.value]).toEqual([[], false])
    await guest.settle()
    // Nobody is logged in, so there are no rows, and settling ends with a hint instead of a
    // checkout.
    expect(phone.toasts()).toEqual(['还没有选择商品'])
  })

  it('tells a failed list from an ended login', async () => {
    const { cart } = await openCart()
    shop.trouble({ path: 'shop/cart/goods', noAnswer: true, times: 1 })
    await cart.load()
    expect(cart.failed.value).toBe(true)
    shop.trouble({ path: 'shop/cart/goods', code: 401, times: 1 })
    await cart.load()
    // An ended login isn't an error to retry: the rows go and the page counts as empty, whereas an
    // unanswered request sets failed.
    expect([cart.failed.value, cart.rows.value]).toEqual([false, []])
  })
})

describe('purchase limits', () => {
  const limited = { is_limit: 1, max_buy: 5, min_buy: 2, stock: 10 }
  // The stock of the SKU caps the limit: with 3 left, a limit of 5 gives 3. When the stock is
  // below the minimum, that gives way too, so the one last piece can still be bought. The stock
  // may come as a string.
  it.each([
    ['the stock', {}, 7, { min: 1, max: 7 }],
    ['a minimum without a limit', { min_buy: 3 }, 7, { min: 3, max: 7 }],
    ['a limit', limited, 8, { min: 2, max: 5 }],
    ['a limit above the stock of the SKU', limited, 3, { min: 2, max: 3 }],
    ['one piece left', limited, '1', { min: 1, max: 1 }],
  ])('%s', (_, goods, stock, limits) => expect(quantityLimits(goods, stock)).toEqual(limits))

  // The stock is 8 throughout. At 5 pieces the purchase limit is what stops the member, at 8 the
  // stock is. A minimum without is_limit gives no text, and limit_type 1 changes the wording from
  // per person to per order.
  it.each([
    ['min', limited, 2, '该商品起购2件'],
    ['min', { min_buy: 2 }, 2, ''],
    ['max', limited, 5, '该商品每人限购5件'],
    ['max', { ...limited, limit_type: 1 }, 5, '该商品单次限购5件'],
    ['max', limited, 8, '商品库存不足'],
  ] as const)('at the %s of %j with %i pieces: %s', (end, goods, num, text) => expect(limitText(end, goods, 8, num)).toBe(text))
})

describe('full reductions in words', () => {
  // The limit of 99 comes before the spread, so a case can replace it by naming its own.
  const level = (rule: object, condition_type = 'over_n_yuan') =>
    readPromotions([{ manjian_name: '满减', condition_type, rule: { limit: 99, ...rule } }], 'rule')[0]!.levels[0]!

  it.each([
    [{ is_discount: 1, discount_type: 1, discount_money: 10 }, '订单金额减10.00元'],
    [{ is_discount: 1, discount_type: 2, discount_money: 9.5 }, '订单金额打9.5折'],
    [{ is_free_shipping: 1 }, '商品包邮'],
    [{ is_give_point: 1, point: 100 }, '送100积分'],
    [{ is_give_balance: 1, balance: 5 }, '送5.00余额'],
  ])('%j', (rule, content) => expect(level(rule).give.map(line => line.content)).toEqual([content]))

  it('counts money or pieces', () => {
    // The same field is an amount with two decimals for over_n_yuan and a plain count for
    // over_n_piece.
    expect([level({}).limit, level({ limit: 3 }, 'over_n_piece').limit]).toEqual(['门槛满99.00元', '门槛满3件'])
  })
})
