/*
 * Browser tests of orders for bargain goods: buying alone, typed details, a price that is no
 * longer held, store codes and refunds. Member 1 is logged in before each test, and the API calls
 * use the same member, so page and shop show the same orders. Several taps are doubled or lose
 * their answer on purpose, and the shop's own lists then prove that just one order or refund came
 * of it.
 */
import type { Page } from '@playwright/test'
import { button, expect, pay, playAnswer, test, top } from './support/app'

const PAGES = '/addon/friend_help/pages'
const answer = (page: Page, text: string) => page.locator('uni-modal').getByText(text, { exact: true }).click()

/**
 * `launch_id` is "" for an order that was bought alone, without a bargain.
 */
interface Order { order_id: number; order_no: string; order_status: string; order_money: string; launch_id: number | ''; num: number }
interface Shop { api: <T>(method: string, path: string, data?: unknown, member?: number) => Promise<T> }
/**
 * Asks for up to 50, so that comparing the number of orders before and after isn't cut short by a
 * small page.
 */
const ordersOf = async (shop: Shop) => (await shop.api<{ data: Order[] }>('GET', 'friend_help/order/list?limit=50', undefined, 1)).data

test.beforeEach(async ({ loginAs }) => loginAs(1))

test('alone, at the regular price, ordered and paid once though an answer is lost', async ({ page, shop }) => {
  // Triples the time limit, as this test goes all the way from the goods to the payment.
  test.slow()
  const before = await ordersOf(shop)
  await page.goto(`${PAGES}/goods/detail?friend_help_id=1`)
  await button(page, '单独购买').click()
  const sheet = page.getByRole('dialog')
  await expect(sheet).toContainText('￥239.00')
  await expect(sheet).toContainText('每单限购2件')
  // The second tap must not get in the way of the order page that the first one opens.
  await sheet.getByRole('button', { name: '确定' }).dblclick()
  await expect(top(page).getByText('价格明细')).toBeVisible()
  await playAnswer(page, 'friend_help/order/create', 'lost')
  // Two taps and a lost answer: the order exists in the shop, while the page only knows that it
  // heard nothing.
  await button(page, '提交订单').dblclick()
  await expect(page.getByText('没有收到结果，可能已经成功，请先核对')).toBeVisible()
  // Instead of ordering again, the button now asks, and the answer leads to the list of orders.
  await button(page, '提交订单').click()
  await answer(page, '去看看')
  await expect(page).toHaveURL(/friend_help\/pages\/order\/list/)

  // The newest order comes first. If the others are as many as there were before, exactly one was
  // added.
  const [mine, ...others] = await ordersOf(shop)
  expect(others).toHaveLength(before.length)
  expect(mine).toMatchObject({ order_status: 'wait_pay', order_money: '239.00', num: 1, launch_id: '' })
  await button(page, '支付').first().click()
  await pay(page, 'balance')
  // The payment has to return to the very order that was created above.
  await expect(page).toHaveURL(new RegExp(`order/detail\\?order_no=${mine!.order_no}`))
  await expect(top(page).getByText('已付款')).toBeVisible()
})

test('what was typed for a goods stands in its order', async ({ page }) => {
  await page.goto(`${PAGES}/goods/detail?friend_help_id=3`)
  await button(page, '单独购买').click()
  // The field is found by its length limit, which it has in the sheet as well as on the order
  // page.
  await page.getByRole('dialog').locator('input[maxlength="8"]').fill('豆豆')
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await expect(top(page).getByText('价格明细')).toBeVisible()
  await expect(top(page).locator('input[maxlength="8"]')).toHaveValue('豆豆')
})

test('an order whose price isn\'t held any more isn\'t paid, and can be closed', async ({ page, shop }) => {
  // The check before paying answers with an error in its data, not with a failed request.
  await shop.trouble({ path: 'friend_help/order/pay_check/*', data: { error: '购买时间已过，请重新发起' } })
  await page.goto(`${PAGES}/order/list?status=wait_pay`)
  await button(page, '支付').click()
  await expect(page.getByText('购买时间已过，请重新发起')).toBeVisible()
  await top(page).getByText('猫薄荷小鱼抱枕').click()
  // The first message has to be gone, or the same text expected after the next tap would be found
  // at once.
  await expect(page.getByText('购买时间已过，请重新发起')).toBeHidden()
  await button(page, '去支付').click()
  await expect(page.getByText('购买时间已过，请重新发起')).toBeVisible()
  // No payment may even be prepared; the log is read after both tries, from the list and from the
  // order.
  expect((await shop.log()).filter(({ path }) => path.startsWith('pay/info'))).toEqual([])
  // A refused payment must not leave the button locked.
  await expect(button(page, '去支付')).toHaveAttribute('aria-disabled', 'false')
  await button(page, '关闭订单').click()
  await answer(page, '确定')
  await expect(top(page).getByText('已关闭')).toBeVisible()
})

test('the codes for a store, and which of them are used', async ({ page, shop }) => {
  const { order_id, order_no } = (await ordersOf(shop)).find(({ order_status }) => order_status === 'wait_use')!
  // The code is fetched from the shop, so the page is compared with the real one and not with a
  // fixed text.
  const [{ code }] = await shop.api<[{ code: string }]>('GET', `verify?type=friendHelpGoods&data[order_id]=${order_id}`, undefined, 1)
  await page.goto(`${PAGES}/order/detail?order_no=${order_no}`)
  await expect(top(page).getByText(/^核销信息 0\/ 1/)).toBeVisible()
  await expect(top(page).getByText(code)).toBeVisible()
  await top(page).getByText('核销记录').click()
  await expect(page).toHaveURL(/order\/card_record/)
})

test('a refund is asked for once, though its answer is lost, and taken back', async ({ page, shop }) => {
  await page.goto(`${PAGES}/order/list?status=payment`)
  await top(page).getByText('剑麻猫爬架 三层').click()
  await button(page, '申请退款').click()
  await top(page).getByText('退款原因').click()
  await page.getByRole('radio', { name: '质量问题' }).click()
  await playAnswer(page, 'friend_help/order/refund/apply', 'lost')
  await button(page, '提交').dblclick()
  // Although the answer is lost, the page has to find its way to the new refund.
  await expect(page).toHaveURL(/refund\/detail\?order_refund_no=HL/)
  await expect(top(page).getByText('待商家处理')).toBeVisible()
  const states = async () => (await shop.api<{ data: { status: string }[] }>('GET', 'friend_help/order/refund/list', undefined, 1)).data.map(({ status }) => status)
  // The whole list is compared: one new refund in front of the older refused one, so a second from
  // the double tap would show.
  expect(await states()).toEqual(['refund_wait', 'refund_refuse'])
  await button(page, '取消退款').click()
  await answer(page, '确定')
  await expect(top(page).getByText('已取消')).toBeVisible()
  // Taking it back changes the state of that refund and leaves the older one alone.
  expect(await states()).toEqual(['refund_close', 'refund_refuse'])
})
