/*
 * Follows a member's orders through the list and the detail page: closing, removing, paying,
 * receiving, tracking and searching. Most tests start at the list, act through a button and the
 * platform's confirmation, then check what both pages show afterwards. Where the screen can't
 * tell, the server's log of requests does, for instance that a declined question sent nothing.
 * Several tests end with going back, since the list must then fit what happened on the detail
 * page.
 */
import type { Page } from '@playwright/test'
import { button, expect, pay, playAnswer, test, top } from './support/app'

const LIST = '/addon/shop/pages/order/list'
const detail = (id: number) => `/addon/shop/pages/order/detail?order_id=${id}`

/** The platform's own question. */
const answer = (page: Page, text: '确定' | '取消') => page.locator('uni-modal').getByText(text, { exact: true }).click()

test.beforeEach(async ({ loginAs }) => loginAs(1))

test('an unpaid order is closed from the list, then removed on its page', async ({ page, shop }) => {
  await page.goto(`${LIST}?status=1`)
  const close = button(page, '关闭订单').first()
  await close.click()
  await answer(page, '取消')
  // Declining must not reach the server at all, which the page alone wouldn't show.
  expect(await shop.log('shop/order/close/1')).toEqual([])
  await close.click()
  await answer(page, '确定')
  await expect(top(page).getByText('冻干双拼狗粮')).toBeHidden()

  await top(page).getByRole('tab', { name: '全部' }).click()
  await top(page).getByText('买家关闭').click()
  await button(page, '删除订单').click()
  await answer(page, '确定')
  await expect(page).toHaveURL(new RegExp(LIST))
  // Waits for rows of the loaded list first; on an empty page the next check would pass for the
  // wrong reason.
  await expect(top(page).getByText('待收货').nth(1)).toBeVisible()
  await expect(top(page).getByText('买家关闭')).toBeHidden()
  // The removed order's page must not be waiting in the history.
  await page.goBack()
  await expect(page).not.toHaveURL(/order\/detail/)
})

test('the list of orders stays while one is closed, also without a network', async ({ page, shop, context }) => {
  await page.goto(LIST)
  // An order that isn't touched serves as the witness: if the list were emptied while it loads
  // again, this row would vanish.
  const others = top(page).getByText('待发货').last()
  await expect(others).toBeVisible()
  const close = async () => {
    await button(page, '关闭订单').first().click()
    await answer(page, '确定')
  }
  await context.setOffline(true)
  await close()
  await expect(page.getByText('网络已断开，还没有提交，请联网后再试')).toBeVisible()
  await context.setOffline(false)
  // Holds back the list's next answer until `release` is called, which gives time to look at the
  // list in between.
  const release = await playAnswer(page, 'shop/order?*', 'late')
  await close()
  // The last request being for the list means that the closing is done and the list is asking
  // again, with its answer still out.
  await expect.poll(async () => (await shop.log()).at(-1)?.path).toBe('shop/order')
  await expect(others).toBeVisible()
  await release()
  await expect(top(page).getByText('买家关闭').first()).toBeVisible()
  // One request for two attempts: the one made offline was neither sent nor kept to be sent later.
  expect((await shop.log()).filter(({ path }) => path.startsWith('shop/order/close/'))).toHaveLength(1)
})

test('who comes back from an order far down finds their place again', async ({ page, shop }) => {
  // Fetches all 29 orders at once to know the creation time of the one at index 20, the first on
  // the third page of ten.
  const { data } = await shop.api<{ data: { create_time: string }[] }>('GET', 'shop/order?page=1&limit=29', undefined, 1)
  await page.goto(LIST)
  const times = top(page).getByText(/^20\d\d-\d\d-\d\d \d\d:/)
  // Each scroll to the last row loads the next page: 10, then 20, then 29, as the last page has
  // nine.
  for (const count of [10, 20, 29]) {
    await expect(times).toHaveCount(count)
    await times.last().scrollIntoViewIfNeeded()
  }
  const order = top(page).getByText(data[20]!.create_time)
  await order.scrollIntoViewIfNeeded()
  // The height on the screen is kept, because being in view alone would allow a shift by some
  // rows.
  const place = (await order.boundingBox())!.y
  await order.click()
  await expect(page).toHaveURL(/order\/detail/)
  // Emptied so that the pages counted below come from the way back alone: page 3, which holds the
  // order, is asked for before page 2.
  await shop.clearLog()
  await page.goBack()
  // The order that was opened doesn't wait for those above it.
  await expect.poll(async () => (await shop.log('shop/order')).map(({ query }) => query.page)).toEqual(['1', '3', '2', '3'])
  await expect(times).toHaveCount(29)
  await expect(order).toBeInViewport()
  // A bit of each row above it would add up, way back by way back.
  expect((await order.boundingBox())!.y).toBeCloseTo(place, 1)
  // A flick of the finger would run past rows that are still to be drawn.
  await expect(top(page).locator('[style*="content-visibility"]')).toHaveCount(0)
  expect((await order.boundingBox())!.y).toBeCloseTo(place, 1)
})

test('an order is paid from the list and shows as paid on its page', async ({ page }) => {
  await page.goto(LIST)
  await button(page, '支付').first().click()
  await pay(page, 'balance')
  // The `$` keeps an id such as 10 from passing for 1.
  await expect(page).toHaveURL(new RegExp('order/detail\\?order_id=1$'))
  await expect(top(page).getByText('待发货')).toBeVisible()
  await expect(top(page).getByText('余额支付')).toBeVisible()
})

test('a delivered order: its parcels step by step, then received', async ({ page }) => {
  await page.goto(`${LIST}?status=3`)
  await top(page).getByText('循环活水饮水机 静音').click()
  await button(page, '查看物流').click()
  const sheet = page.getByRole('dialog', { name: '详细信息' })
  await expect(sheet.getByText('快件正在派送')).toBeVisible()
  await sheet.getByRole('tab', { name: '包裹2' }).click()
  await expect(sheet.getByText('FY1480026620715')).toBeVisible()
  // The first parcel's steps must go when the second is chosen, not stand beside them.
  await expect(sheet.getByText('快件正在派送')).toBeHidden()
  await sheet.getByRole('button', { name: '关闭' }).click()

  await button(page, '确认收货').click()
  await answer(page, '确定')
  await expect(top(page).getByText('已完成')).toBeVisible()
  await expect(button(page, '确认收货')).toBeHidden()
  await page.goBack()
  // The list shows orders on their way, so a received one has to be gone from it after going back.
  await expect(top(page).getByText('循环活水饮水机 静音')).toBeHidden()
})

test('an order of several goods shows the code with which it is collected', async ({ page }) => {
  await page.goto(detail(2))
  await expect(top(page).getByText('620700021358')).toBeVisible()
  await expect(top(page).locator('uni-swiper img')).toBeVisible()
})

test('a local delivery on its way; without a track the page looks like any other', async ({ page, shop }) => {
  await page.goto(detail(5))
  await expect(top(page).getByText('骑手正在配送')).toBeVisible()
  await top(page).getByText(/^预计.*送达$/).click()
  await expect(page.getByText('骑手已接单，配送员：陈师傅')).toBeVisible()

  // The server now answers without a track; the page must fall back to the plain state and the
  // address.
  await shop.trouble({ path: 'shop/delivery/track_of_local', data: null })
  await page.goto(detail(5))
  await expect(top(page).getByText('待收货')).toBeVisible()
  await expect(top(page).getByText('榆荫路18号 蓝庭小区3幢502室')).toBeVisible()
})

test('orders are found by the name of their goods; clearing the field alone changes nothing', async ({ page }) => {
  await page.goto(LIST)
  const other = top(page).getByText(/^冻干双拼狗粮/).first()
  await expect(other).toBeVisible()
  const field = top(page).locator('input')
  await field.fill('饮水机')
  await field.press('Enter')
  await expect(top(page).getByText('循环活水饮水机 静音').first()).toBeVisible()
  await expect(other).toBeHidden()
  await top(page).getByRole('button', { name: '清空' }).click()
  await expect(field).toHaveValue('')
  // The earlier result stays, because emptying the field is not a search in itself.
  await expect(other).toBeHidden()
})
