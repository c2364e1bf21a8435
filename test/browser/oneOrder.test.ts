/*
 * Checks that one checkout leaves one order behind, whatever cuts its payment short: an ended
 * login, a reload, or the member's other phone. A table gives the steps of each way to the
 * checkout and the server list that holds its orders; `order` walks such a way up to the payment
 * popup. `account` then asks the server itself for orders, points and usable coupons. The tests
 * take such a snapshot, disturb the payment or the checkout, and compare again, so a second order
 * shows as a difference even when the page looks right.
 */
import type { Page } from '@playwright/test'
import { button, expect, pay, phoneOf, playAnswer, type Shop, signIn, test, top } from './support/app'

const confirm = (page: Page) => page.getByRole('dialog').getByRole('button', { name: '确定' }).click()

/** Every way to an order: from the goods to the checkout, and what the server then has of it. */
const checkouts = {
  'the cart': {
    orders: 'shop/order?limit=100',
    async open(page: Page) {
      await page.goto('/addon/shop/pages/goods/cart')
      await page.getByText('结算').click()
      // The coupon has to be applied before anyone submits: the test with the changed cart expects
      // this order to use one up.
      await expect(top(page).getByText('新粮尝鲜券')).toBeVisible()
    },
  },
  'a goods page': {
    orders: 'shop/order?limit=100',
    async open(page: Page) {
      await page.goto('/addon/shop/pages/goods/detail?goods_id=10')
      await top(page).getByText('立即购买').click()
      await confirm(page)
    },
  },
  'the point mall': {
    orders: 'shop/order?limit=100',
    async open(page: Page) {
      await page.goto('/addon/shop/pages/point/detail?id=2')
      await button(page, '立即兑换').click()
      await page.getByRole('dialog').getByRole('button', { name: '3m' }).click()
      await confirm(page)
    },
  },
  'a flash sale': {
    orders: 'seckill/order?limit=100',
    async open(page: Page) {
      await page.goto('/addon/seckill/pages/goods/detail?sku_id=1801&seckill_id=1&time_id=2')
      await button(page, '立即抢购').click()
      await confirm(page)
    },
  },
  'group buying': {
    orders: 'pintuan/order/list?limit=100',
    async open(page: Page) {
      await page.goto('/addon/pintuan/pages/goods/detail?pintuan_id=8')
      await button(page, '发起拼团').click()
      await confirm(page)
    },
  },
  'a bargain': {
    orders: 'friend_help/order/list?limit=100',
    async open(page: Page) {
      await page.goto('/addon/friend_help/pages/goods/detail?friend_help_id=1')
      await button(page, '单独购买').click()
      await confirm(page)
    },
  },
  'gift cards': {
    orders: 'shop_giftcard/order?limit=100',
    // Unlike the goods pages, this one leads on without a dialog, so there is nothing to confirm.
    async open(page: Page) {
      await page.goto('/addon/shop_giftcard/pages/detail?giftcard_id=2')
      await button(page, '立即购买').click()
    },
  },
} as const

type Kind = keyof typeof checkouts

/** What the shop has of a member: orders of this kind, points, and coupons that can be used. */
async function account(shop: Shop, kind: Kind, member = 1) {
  // Orders and coupons are counted by the length of one answer, so the numbers are exact as long
  // as a member has no more than the 100 asked for.
  const { data: orders } = await shop.api<{ data: unknown[] }>('GET', checkouts[kind].orders, undefined, member)
  const { point } = await shop.api<{ point: number }>('GET', 'member/member', undefined, member)
  const { data: coupons } = await shop.api<{ data: unknown[] }>('GET', 'shop/member/coupon?limit=100&status=1', undefined, member)
  return { orders: orders.length, point, coupons: coupons.length }
}

/** From the goods to the payment of the order. */
async function order(page: Page, kind: Kind) {
  await checkouts[kind].open(page)
  await button(page, '提交订单').click()
  // Once the popup shows, the server has the order, which lets callers take their snapshot right
  // after this.
  await expect(page.getByText('支付订单')).toBeVisible()
}

const isAtOrder = async (page: Page) => {
  // The parts of the shop name their pages differently: both `order/detail?order_id=` and
  // `order_detail?order_no=` match, and so do the mixed forms.
  await expect(page).toHaveURL(/(order\/|order_)detail\?order_(id|no)=/)
  await expect(top(page).getByText(/待付款|待支付/).first()).toBeVisible()
}

test.beforeEach(({ loginAs }) => loginAs(1))

for (const kind of Object.keys(checkouts) as Kind[]) {
  test(`a login that ends at the payment of an order from ${kind} leads back to that order`, async ({ page, shop }) => {
    await order(page, kind)
    // Taken after ordering, so the new order is already counted, and equality at the end means
    // that the way back through the login created no other.
    const ordered = await account(shop, kind)
    // Just the first attempt to pay is refused; with `times` left out, requests after the new
    // login would fail as well.
    await shop.trouble({ path: 'pay', code: 401, times: 1 })
    await page.getByRole('button', { name: '确认支付' }).click()
    await signIn(page, 'linxia')
    await isAtOrder(page)
    expect(await account(shop, kind)).toEqual(ordered)
  })
}

for (const kind of ['the cart', 'gift cards'] as const) {
  test(`who opens the page anew while they pay an order from ${kind} comes to that order`, async ({ page, shop }) => {
    await order(page, kind)
    const ordered = await account(shop, kind)
    await page.reload()
    await isAtOrder(page)
    expect(await account(shop, kind)).toEqual(ordered)
  })
}

for (const [how, state] of [['leave it unpaid', '待付款'], ['pay it', '待发货']] as const) {
  test(`whose app ends while they ${how} is told of that order, and led to it, before they order the same again`, async ({ page, shop }) => {
    await order(page, 'the point mall')
    const ordered = await account(shop, 'the point mall')
    if (how === 'pay it') {
      await page.getByText('余额支付').click()
      // The answer is held back and not released in this test, so the app is left without knowing
      // that it has paid, while the server does know.
      await playAnswer(page, 'pay', 'late')
      await page.getByRole('button', { name: '确认支付' }).click()
      // The request must have reached the server before the next step loads a new page, which
      // could otherwise cut it off.
      await expect.poll(() => shop.posts('pay')).toBe(1)
    }
    await checkouts['the point mall'].open(page)
    await expect(page.getByText('同样的商品您已经下过单')).toBeVisible()
    await page.getByText('查看订单').click()
    await expect(page).toHaveURL(/order\/detail\?order_id=/)
    await expect(top(page).getByText(state).first()).toBeVisible()
    // The snapshot leaves out the balance, so the same comparison holds for the unpaid and the
    // paid case.
    expect(await account(shop, 'the point mall')).toEqual(ordered)
    // Who knows that and orders again wants another one.
    await order(page, 'the point mall')
  })
}

test('the next member gets nothing of an order whose login has ended, and buys on their own', async ({ page, shop }) => {
  await order(page, 'a goods page')
  // Both members are recorded, since a mix-up could give the second one the order or take points
  // or coupons from either.
  const before = [await account(shop, 'a goods page'), await account(shop, 'a goods page', 2)]
  await shop.trouble({ path: 'pay', code: 401, times: 1 })
  await page.getByRole('button', { name: '确认支付' }).click()
  await signIn(page, 'zhouyi')
  await expect(page).toHaveURL(/goods\/detail/)
  await top(page).getByText('立即购买').click()
  await confirm(page)
  // The checkout is ready but not submitted, so neither member's numbers may have moved.
  await expect(button(page, '提交订单')).toHaveAttribute('aria-disabled', 'false')
  expect([await account(shop, 'a goods page'), await account(shop, 'a goods page', 2)]).toEqual(before)
})

for (const agrees of [true, false]) {
  test(`a cart that the member's other phone has changed meanwhile: the new sum is ${agrees ? 'agreed to' : 'refused'} before anything is paid`, async ({ page, shop, context, browser }) => {
    // Taken before the order here, which is why the end expects one order more and one coupon
    // less.
    const before = await account(shop, 'the cart')
    await checkouts['the cart'].open(page)
    await expect(top(page).getByText('245')).toBeVisible()

    // A context of its own with a copy of the stored login acts as a second phone of the same
    // member.
    const other = await (await browser.newContext({ storageState: await context.storageState() })).newPage()
    await other.goto('/addon/shop/pages/goods/cart')
    // The waiting starts before the tap, as a quick answer could otherwise be missed. The method
    // is checked too, because the same address may serve other requests.
    const saved = other.waitForResponse(response => response.url().endsWith('/shop/cart') && response.request().method() === 'PUT')
    await top(other).getByRole('button', { name: '增加' }).first().click()
    await saved

    await button(page, '提交订单').click()
    // The first page still shows 245.80 while the server now reckons with 325.80, the 80.00 that
    // the other phone added.
    await expect(page.getByText('需支付￥325.80，与提交时显示的￥245.80不同')).toBeVisible()
    await page.getByText(agrees ? '继续支付' : '先不支付').click()
    if (agrees) await pay(page, 'WeChat')
    await expect(page).toHaveURL(/order\/detail/)
    await expect(top(page).getByText(agrees ? '待发货' : '待付款').first()).toBeVisible()
    expect((await shop.log('pay')).length).toBe(agrees ? 1 : 0)
    // The order is created before the question is asked, so it exists and holds its coupon even
    // when the member declines to pay.
    expect(await account(shop, 'the cart')).toEqual({ ...before, orders: before.orders + 1, coupons: before.coupons - 1 })
  })
}

test('a cart that the other phone has ordered meanwhile leads to its order', async ({ page, shop, context, browser }) => {
  await checkouts['the cart'].open(page)
  const other = await phoneOf(1, browser, context)
  await order(other, 'the cart')
  const ordered = await account(shop, 'the cart')

  await button(page, '提交订单').click()
  await expect(page.getByText('这些商品已不在购物车里')).toBeVisible()
  await page.getByText('查看订单').click()
  await expect(page).toHaveURL(/order\/list/)
  // Going back must reach the cart and not the checkout, whose goods are already ordered.
  await page.goBack()
  await expect(page).toHaveURL(/goods\/cart/)
  expect(await account(shop, 'the cart')).toEqual(ordered)
})

test('a payment whose order the other phone has closed gives way to that order', async ({ page, shop }) => {
  const closeElsewhere = async () => {
    // Asks for a single order and takes it as the latest, so this has to run right after ordering.
    const { data: [latest] } = await shop.api<{ data: { order_id: number }[] }>('GET', 'shop/order?limit=1', undefined, 1)
    await shop.api('PUT', `shop/order/close/${latest!.order_id}`, {}, 1)
    await page.getByRole('button', { name: '确认支付' }).click()
    await expect(page.getByText('支付订单')).toBeHidden()
    await expect(top(page).getByText('已关闭').first()).toBeVisible()
  }
  await order(page, 'a goods page')
  await closeElsewhere()

  await order(page, 'a goods page')
  // The second round opens the popup from the order's own page instead of the checkout; both must
  // give way to the closed order.
  await page.getByRole('button', { name: '关闭' }).last().click()
  await isAtOrder(page)
  await button(page, '去支付').click()
  await closeElsewhere()
})
