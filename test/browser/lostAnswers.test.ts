/*
 * Checks what buyers meet when the answer to an order or a payment is lost, late, empty or an
 * error, or when the network is gone. Most tests set the fault with `playAnswer` just before the
 * tap that sends the request, go on as a buyer might, and then ask the server how many orders or
 * payments there are. A late answer is held until the function that `playAnswer` returns is
 * called, so a test can choose what is open when it comes.
 */
import type { Page } from '@playwright/test'
import { type AnswerFault, button, expect, playAnswer, test, top } from './support/app'

const CREATE = 'shop/order_create/create'
const GOODS = '/addon/shop/pages/goods/detail?goods_id=10'

/**
 * Needs an open goods page. Waiting for the checkout's address keeps the caller's next tap from
 * landing on the page before.
 */
async function buy(page: Page) {
  await top(page).getByText('立即购买').click()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(page).toHaveURL(/order\/payment/)
}

test.describe('an order whose answer is', () => {
  // Each row tells how the answer goes, what the buyer does next and how the app reacts. The two
  // late rows differ in that `goBack` keeps the app running, so the answer still finds it, while
  // `goto` loads it afresh and it has to ask.
  for (const [how, next, leads] of [
    ['lost', 'tapped again', 'asks'],
    ['a code 502', 'opened again', 'asks'],
    ['empty', 'tapped again', 'asks'],
    ['late', 'opened again', 'opens the order'],
    ['late', 'opened after a restart', 'asks'],
  ] satisfies [AnswerFault, string, string][]) {
    test(`${how}, then ${next}: ${leads}, and is there once`, async ({ page, shop, loginAs }) => {
      await loginAs(1)
      await page.goto(GOODS)
      await buy(page)
      const release = await playAnswer(page, CREATE, how)
      // Two quick taps must still make one order, which the count at the end confirms.
      await button(page, '提交订单').dblclick()
      // A late answer brings no message to wait for, so the server's log tells that the order got
      // there. Leaving the page sooner could cancel the request.
      if (how === 'late') await expect.poll(() => shop.log(CREATE)).toHaveLength(1)
      else await expect(page.getByText('没有收到结果，可能已经成功，请先核对')).toBeVisible()

      if (next === 'tapped again') {
        await button(page, '提交订单').click()
      } else {
        if (next === 'opened again') await page.goBack()
        else await page.goto(GOODS)
        await buy(page)
      }
      // For a late answer this comes when the second checkout is already open, so the app has to
      // link it to an order from an earlier page.
      release()
      if (leads === 'asks') {
        await expect(page.getByText('上次没有收到结果，可能已经成功。请先核对，确定要再提交一次吗？')).toBeVisible()
        await page.getByText('去看看').click()
        await expect(page).toHaveURL(/order\/list/)
        await top(page).getByText('羽毛逗猫棒').first().click()
      }
      await expect(page).toHaveURL(/order\/detail/)
      await expect(top(page).getByText('待付款')).toBeVisible()
      await expect(page.getByText('重新提交')).toBeHidden()
      // One unpaid order for these goods means that the first was made and no second followed. It
      // holds only while the test data has no such order beforehand.
      expect((await shop.api<{ data: unknown[] }>('GET', 'shop/order?limit=100&body=羽毛逗猫棒&status=1', undefined, 1)).data).toHaveLength(1)
    })
  }
})

test('who orders without a network reads that nothing was sent, and simply taps again', async ({ page, shop, context, loginAs }) => {
  await loginAs(1)
  await page.goto(GOODS)
  // The wait is set up before `buy`, because the coupons may arrive while `buy` is still running.
  const coupons = page.waitForResponse('**/order_create/coupon**')
  await buy(page)
  // Only an order that is known whole is sent.
  await coupons
  await expect(top(page).getByText('不需要发票')).toBeVisible()
  await context.setOffline(true)
  await button(page, '提交订单').click()
  await expect(page.getByText('网络已断开，还没有提交，请联网后再试')).toBeVisible()
  await context.setOffline(false)
  await button(page, '提交订单').click()
  await expect(page.getByText('支付订单')).toBeVisible()
  expect(await shop.posts(CREATE)).toBe(1)
})

test('whose network goes with the order can open its page when they are online again', async ({ page, context, loginAs }) => {
  await loginAs(1)
  await page.goto(GOODS)
  await buy(page)
  // The order of these steps matters: the server makes the order first, then the network goes, and
  // then the page gets its answer. The page thus knows of an order it can't load.
  await page.route(`**/api/${CREATE}`, async (route) => {
    const response = await route.fetch()
    await context.setOffline(true)
    await route.fulfill({ response })
  })
  await button(page, '提交订单').click()
  await expect(page).toHaveURL(/order\/detail/)
  const again = button(page, '重新加载')
  await again.click()
  await expect(page.getByText('加载失败')).toHaveCount(2)
  await context.setOffline(false)
  await again.click()
  await expect(top(page).getByText('待付款')).toBeVisible()
})

test('who orders again after a lost answer does so with one tap', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto('/addon/shop/pages/goods/detail?goods_id=10')
  await top(page).getByText('立即购买').click()
  await page.getByRole('button', { name: '确定' }).click()
  await playAnswer(page, 'shop/order_create/create', 'lost')
  await button(page, '提交订单').click()
  await expect(page.getByText('没有收到结果，可能已经成功，请先核对')).toBeVisible()
  // The routes are dropped and the trouble is cleared, so the second order gets its ordinary
  // answer.
  await page.unrouteAll()
  await shop.trouble()
  await button(page, '提交订单').click()
  await page.getByText('重新提交').click()
  await expect(page.getByRole('button', { name: '确认支付' })).toBeVisible()
  // Two are right here: the one whose answer was lost and the one that was ordered again on
  // purpose.
  expect((await shop.api<{ data: unknown[] }>('GET', 'shop/order?limit=100&body=羽毛逗猫棒&status=1', undefined, 1)).data).toHaveLength(2)
})

test('a lost order is asked about for its own goods only, and no more once it turned up in the list', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto(GOODS)
  await buy(page)
  await playAnswer(page, CREATE, 'lost')
  await button(page, '提交订单').click()
  await expect(page.getByText('没有收到结果，可能已经成功，请先核对')).toBeVisible()

  // Expects the payment straight after the tap, so a question about an earlier order would fail
  // it.
  const order = async (goods: string) => {
    await page.goto(goods)
    await buy(page)
    await button(page, '提交订单').click()
    await expect(page.getByText('支付订单')).toBeVisible()
  }
  await order('/addon/shop/pages/goods/detail?goods_id=22')
  await page.goto('/addon/shop/pages/order/list?status=1')
  await expect(top(page).getByText('羽毛逗猫棒').first()).toBeVisible()
  await order(GOODS)
  // The three are the lost order, the one for goods 22 and the second one for goods 10.
  expect(await shop.posts(CREATE)).toBe(3)
})

test('a cart that is being ordered while the page is opened anew: its order is looked for first', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto('/addon/shop/pages/goods/cart')
  await page.getByText('结算').click()
  await playAnswer(page, CREATE, 'late')
  await button(page, '提交订单').click()
  // The reload has to wait until the order was sent. The answer is not released in this test, so
  // the new page can't learn of the order that way.
  await expect.poll(() => shop.posts(CREATE)).toBe(1)
  await page.reload()
  await page.getByText('去看看').click()
  await expect(page).toHaveURL(/order\/list/)
  expect(await shop.posts(CREATE)).toBe(1)
})

test.describe('a payment whose answer is', () => {
  for (const how of ['lost', 'a code 502', 'late'] as const) {
    test(`${how}, is made once and shown as made, on top of what is open by then`, async ({ page, shop, loginAs }) => {
      const balance = async () => Number((await shop.api<{ balance: string }>('GET', 'member/member', undefined, 1)).balance)
      const before = await balance()
      await loginAs(1)
      await page.goto('/addon/shop/pages/order/list?status=1')
      const openOrder = () => top(page).getByText('冻干双拼狗粮').first().click()
      await openOrder()
      await button(page, '去支付').click()
      await page.getByText('余额支付').click()
      const release = await playAnswer(page, 'pay', how)
      await page.getByRole('button', { name: '确认支付' }).dblclick()
      if (how === 'late') {
        await expect.poll(() => shop.log('pay')).toHaveLength(1)
        // The first step back closes the payment.
        await page.goBack()
        // The paid order is then opened from the tab of all orders, as the list began with status
        // 1. It already reads as paid while the answer is still held, and the success message must
        // appear on top of it.
        await expect(page.getByText('支付订单')).toBeHidden()
        await page.goBack()
        await top(page).getByRole('tab', { name: '全部' }).click()
        await openOrder()
        await expect(top(page).getByText('待发货')).toBeVisible()
      }
      release()
      await expect(page.getByText('支付成功')).toBeVisible()
      await page.getByRole('button', { name: '完成', exact: true }).click()
      await expect(top(page).getByText('待发货')).toBeVisible()
      await page.goBack()
      await expect(page).toHaveURL(/order\/list/)
      // One request and 136 off the balance; a payment made twice would show 272.
      expect([(await shop.log('pay')).length, before - await balance()]).toEqual([1, 136])
    })
  }
})
