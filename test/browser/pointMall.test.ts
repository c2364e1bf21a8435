/*
 * Tests the exchange of points for goods, from the mall and its sorted list through the checkout
 * to the order, its payment and its closing. The tests act in the page and then compare account
 * before and after, so an order counts only if the server has it and the points have moved with
 * it. Member 1 is logged in before each test; the one about a guest has to undo that first. The
 * numbers rest on the 1280 points and the orders that this member starts with.
 */
import type { Page } from '@playwright/test'
import { button, expect, playAnswer, signIn, test, top } from './support/app'

const DETAIL = '/addon/shop/pages/point/detail'
const ORDERS = '/addon/shop/pages/point/order_list'
const CREATE = 'shop/exchange_order/create'

/**
 * The points are a number but the money is a string. A closed order has the status -1 and keeps
 * its points as a record of what it cost.
 */
interface Order { order_id: number; order_no: string; status: string; point: number; order_money: string }

/** What the server has of 林小满: her exchanges, the latest first, and her points. */
async function account(shop: { api: <T>(method: string, path: string, data?: unknown, member?: number) => Promise<T> }) {
  // The limit has to stay above the number of her exchanges: the tests compare lengths, and a list
  // cut off at 50 would hide a new order.
  const { data: orders } = await shop.api<{ data: Order[] }>('GET', 'shop/order?limit=50&activity_type=exchange', undefined, 1)
  const { point } = await shop.api<{ point: number }>('GET', 'member/member', undefined, 1)
  return { orders, point }
}

/**
 * Returns once the price details are there, so the caller can choose a delivery or submit at once.
 * It needs a logged-in member, since a guest is sent to the login after 确定.
 */
async function openCheckout(page: Page, id: number) {
  await page.goto(`${DETAIL}?id=${id}`)
  await button(page, '立即兑换').click()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(top(page).getByText('价格明细')).toBeVisible()
}

test.beforeEach(async ({ loginAs }) => loginAs(1))

test('from the mall to an order for points alone; a double tap places one', async ({ page, shop }) => {
  const before = await account(shop)
  await page.goto('/addon/shop/pages/point/index')
  await expect(top(page).getByText('1280', { exact: true })).toBeVisible()
  await top(page).getByText('斜口陶瓷碗 护颈高脚').click()
  await button(page, '立即兑换').click()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(top(page).getByText('合计：600积分')).toBeVisible()
  // Both taps may come before the page has changed; the counts below show that only one becomes an
  // order.
  await button(page, '提交订单').dblclick()

  await expect(page).toHaveURL(/order\/detail\?order_id=/)
  await expect(top(page).getByText('待发货')).toBeVisible()
  // An order that costs no money must not ask for a payment.
  await expect(page.getByText('支付订单')).toBeHidden()
  const after = await account(shop)
  // One more order and 600 points fewer, which leaves the 680 that the mall shows below.
  expect([after.orders.length - before.orders.length, before.point - after.point]).toEqual([1, 600])

  await page.goBack()
  // Pages further back were loaded before the exchange, so the new numbers prove that they ask
  // again on return.
  await expect(top(page).getByText('已兑 188')).toBeVisible()
  await page.goBack()
  await expect(top(page).getByText('680', { exact: true })).toBeVisible()
  await top(page).getByText('积分兑换记录').click()
  await expect(top(page).getByText(after.orders[0]!.order_no)).toBeVisible()
})

test('points and money: the payment is left, and the closed order gives the points back', async ({ page, shop }) => {
  await page.goto(`${DETAIL}?id=2`)
  await button(page, '立即兑换').click()
  const sheet = page.getByRole('dialog')
  await sheet.getByRole('button', { name: '3m' }).click()
  await expect(sheet.getByText('+9.90元')).toBeVisible()
  await sheet.getByRole('button', { name: '增加' }).click()
  await sheet.getByRole('button', { name: '确定' }).click()
  // Two pieces: twice 9.90 is 19.80 in money, and the 920 points are 460 for each piece.
  await expect(top(page).getByText('合计：920积分+19.80元')).toBeVisible()
  await button(page, '提交订单').click()

  await expect(page.getByText('余额支付')).toBeVisible()
  await expect(page.getByText('找朋友帮忙付')).toBeHidden()
  // The points go with the order and not with the payment: 1280 less 920 leaves 360 while the
  // money is still owed.
  expect((await account(shop)).point).toBe(360)
  await page.getByRole('button', { name: '关闭' }).last().click()
  await expect(page).toHaveURL(/order\/detail\?order_id=/)
  await expect(top(page).getByText('待付款')).toBeVisible()

  await page.goto(`${ORDERS}?status=1`)
  await button(page, '关闭订单').first().click()
  await page.locator('uni-modal').getByText('确定', { exact: true }).click()
  await expect(top(page).getByText('920积分')).toBeHidden()
  // The points are back at 1280. The list has to hold exactly eight orders with the closed one
  // first; the empty objects accept whatever the other seven are.
  expect(await account(shop)).toMatchObject({ point: 1280, orders: [{ status: '-1', point: 920 }, {}, {}, {}, {}, {}, {}, {}] })
})

test('each way of delivery asks for what it needs, a service for nothing', async ({ page, shop }) => {
  await openCheckout(page, 1)
  await top(page).getByRole('tab', { name: '同城配送' }).click()
  await expect(top(page).getByText('配送费用')).toBeVisible()
  await top(page).getByText(/配送时间|预约配送/).click()
  // Tomorrow's evening slot is still ahead at whatever hour the test runs; today's might be over.
  await page.getByRole('tab', { name: /明天/ }).click()
  await page.getByText('20:00-21:00').click()
  await expect(top(page).getByText('预约配送')).toBeVisible()

  await top(page).getByRole('tab', { name: '门店自提' }).click()
  await expect(top(page).getByText('蓝榆舍 未来科技城店')).toBeVisible()
  await button(page, '提交订单').click()
  await expect(page.getByText('请选择自提时间')).toBeVisible()
  // The missing time is noticed in the page, before any order is sent.
  expect(await shop.log(CREATE)).toEqual([])

  await openCheckout(page, 4)
  await expect(top(page).getByText('门店洗护体验')).toBeVisible()
  // A service needs no address, so the receiver isn't shown and the order goes through without
  // further choices.
  await expect(top(page).getByText('林小满')).toBeHidden()
  await button(page, '提交订单').click()
  await expect(page).toHaveURL(/order\/detail/)
})

test('too few points are the server\'s word, and the page can be used on', async ({ page, shop }) => {
  const before = await account(shop)
  await openCheckout(page, 8)
  await button(page, '提交订单').click()
  await expect(page.getByText('积分不足')).toBeVisible()
  await top(page).getByRole('tab', { name: '门店自提' }).click()
  await expect(top(page).getByText('蓝榆舍 未来科技城店')).toBeVisible()
  // Compares all orders and the points, so a refused exchange may leave no trace of any kind.
  expect(await account(shop)).toEqual(before)
})

test('a lost answer leaves one order, and the next try asks first', async ({ page, shop }) => {
  const before = await account(shop)
  await openCheckout(page, 1)
  // The server places the order, but the page doesn't get the answer. It therefore can't know the
  // result and must not speak of a failure.
  await playAnswer(page, CREATE, 'lost')
  await button(page, '提交订单').click()
  await expect(page.getByText('没有收到结果，可能已经成功，请先核对')).toBeVisible()
  await expect(page.getByText('失败')).toBeHidden()

  await button(page, '提交订单').click()
  await expect(page.getByText('上次没有收到结果')).toBeVisible()
  await page.locator('uni-modal').getByText('去看看').click()
  await expect(page).toHaveURL(new RegExp(ORDERS))
  const after = await account(shop)
  // Submit was tapped twice, yet there is one order: the second tap asked before sending anything.
  expect([after.orders.length - before.orders.length, before.point - after.point]).toEqual([1, 600])
  await expect(top(page).getByText(after.orders[0]!.order_no)).toBeVisible()
})

test('the goods belong to the heading that is marked, however late the answers come', async ({ page, shop }) => {
  await page.goto('/addon/shop/pages/point/list')
  const names = top(page).getByText(/已兑\d+人/)
  await expect(names).toHaveCount(10)
  const tap = (name: string) => top(page).getByRole('button', { name, exact: true }).click()
  // Drops the request that filled the list, so that the log holds only what the taps and the
  // search ask for.
  await shop.clearLog()
  let answers = 0
  // The question mark keeps other paths that begin alike, such as that of the orders, out of the
  // count.
  page.on('requestfinished', (request) => { if (request.url().includes('shop/exchange?')) answers++ })
  // Each delay serves one request. The first tap's answer takes 900 ms and the second's 50, so an
  // old answer arrives after newer ones and could overwrite the list.
  await shop.trouble({ path: 'shop/exchange', late: 900, times: 1 }, { path: 'shop/exchange', late: 50, times: 1 }, { path: 'shop/exchange', late: 600, times: 1 }, { path: 'shop/exchange', late: 100, times: 1 })
  for (const name of ['价格', '价格', '价格', '销量']) await tap(name)
  await expect(names.first()).toHaveText('已兑12人')
  await expect.poll(() => answers).toBe(4)
  // The same check again after all four answers are in: the late ones must not have changed what
  // the last tap shows.
  await expect(names.first()).toHaveText('已兑12人')

  const field = top(page).locator('input')
  await field.fill('抱枕')
  await field.press('Enter')
  await expect(names).toHaveCount(1)
  // A search starts with the default order, so the heading tapped before is no longer marked.
  await expect(button(page, '销量')).toHaveAttribute('aria-pressed', 'false')
  // Joined as words, order and direction; without a search the first part is empty, as in
  // ",price,asc". Repeated taps on the price turn the direction round: asc, desc, asc.
  const asked = (await shop.log('shop/exchange')).map(({ query: { names, order, sort } }) => [names, order, sort].join())
  // The browser holds back a request for an address that it is waiting for already.
  expect(asked.sort()).toEqual([',price,asc', ',price,asc', ',price,desc', ',total_exchange_num,asc', '抱枕,all,asc'])
  await shop.clearLog()
  // It goes on from where it stood.
  await tap('销量')
  // The first tap on 销量 asked for asc, so this one asks for desc: the search in between hasn't
  // reset the direction.
  await expect.poll(async () => (await shop.log('shop/exchange')).map(({ query: { order, sort } }) => `${order},${sort}`)).toEqual(['total_exchange_num,desc'])
})

test('a guest who confirms goes to the login and back to the goods; one who has had theirs can\'t have more', async ({ page, context }) => {
  await page.goto(`${DETAIL}?id=6`)
  await expect(button(page, '已达每人限购1件')).toHaveAttribute('aria-disabled', 'true')

  // An app that has just started writes its login down again.
  await page.goto('about:blank')
  // Pages of one context share the storage, so clearing it here logs out the whole context. It has
  // to happen on a page of the same site and before the shop page opens.
  const guest = await context.newPage()
  await guest.goto('/demo/log')
  await guest.evaluate(() => localStorage.clear())
  await guest.goto(`${DETAIL}?id=6&from=goods`)
  await button(guest, '立即兑换').click()
  await guest.getByRole('button', { name: '确定' }).click()
  await expect(guest).toHaveURL(/auth/)
  await signIn(guest, 'linxia')
  await expect(guest).toHaveURL(new RegExp(`${DETAIL}.*id=6`))
  // The limit belongs to the member, so the guest could go as far as 确定, and only the login shows
  // that nothing is left.
  await expect(button(guest, '已达每人限购1件')).toBeVisible()
})
