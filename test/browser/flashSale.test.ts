/*
 * Takes goods of a flash sale from their page through the sheet of sizes to the checkout. The
 * tests cover the limit and the price of an order, the second at which a sale starts, and a choice
 * that outlasts a login. The start is tested with a fake clock, which must be installed before the
 * page loads.
 */
import type { Page } from '@playwright/test'
import { button, expect, signIn, test, top } from './support/app'

const DETAIL = '/addon/seckill/pages/goods/detail'

const sheet = (page: Page) => page.getByRole('dialog')

test('a goods is bought within its limits, at the price of the sale', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto(`${DETAIL}?seckill_id=1&time_id=2`)
  await button(page, '立即抢购').click()
  await expect(sheet(page).getByText('每单限购2个')).toBeVisible()
  // No other size of this colour is in the sale.
  await sheet(page).getByRole('button', { name: '燕麦白' }).click()
  await expect(button(page, '已售罄')).toHaveAttribute('aria-disabled', 'true')
  await sheet(page).getByRole('button', { name: '雾蓝' }).click()
  await sheet(page).getByRole('button', { name: 'L 80cm' }).click()
  // The number goes from 1 to 2, which is just what the limit of two per order still allows.
  await sheet(page).getByRole('button', { name: '增加' }).click()
  await sheet(page).getByRole('button', { name: '确定' }).click()

  await expect(top(page).getByText('x2')).toBeVisible()
  await expect(top(page).getByText('雾蓝,L 80cm')).toBeVisible()
  await button(page, '提交订单').click()
  await page.getByText('余额支付').click()
  await page.getByText('确认支付').click()
  await button(page, '完成').click()
  await expect(top(page).getByText('秒杀场次')).toBeVisible()
  // The server lists the latest order first, so the first entry is the one just paid.
  const [order] = await shop.api<{ data: { num: number; pay_money: string }[] }>('GET', 'seckill/order', undefined, 1).then(({ data }) => data)
  expect(order).toMatchObject({ num: 2, pay_money: '169.00' })
})

test('who waits for the start can buy at that second, on a phone that is ten minutes fast', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  // An answer while time flies would tell the page the real one.
  await shop.trouble({ path: 'poster', noAnswer: true })
  // 600,000 ms are ten minutes. The countdown below must still show one or two minutes, so the
  // page has to reckon with the server's time and not with the phone's.
  await page.clock.install({ time: Date.now() + 600_000 })
  await page.goto(`${DETAIL}?seckill_id=5&time_id=3`)
  await expect(top(page).getByText('距离开抢还剩')).toBeVisible()
  await expect(top(page).getByRole('timer')).toHaveText(/^00:0[12]:\d\d$/)
  await expect(button(page, '即将开抢')).toHaveAttribute('aria-disabled', 'true')
  // The log is emptied here so that the empty list expected below speaks only of the time after
  // this point.
  await shop.clearLog()

  await page.clock.runFor(120_000)
  await expect(top(page).getByText('活动结束还剩')).toBeVisible()
  // The page went from waiting to selling by its own timer, without asking for the goods again.
  expect(await shop.log('seckill/goods/detail')).toEqual([])
  await button(page, '立即抢购').click()
  await sheet(page).getByRole('button', { name: '确定' }).click()
  await expect(page).toHaveURL(/order\/payment/)
})

test('a guest logs in on the way, and finds the goods again that was chosen', async ({ page }) => {
  await page.goto(`${DETAIL}?seckill_id=1&time_id=2`)
  await top(page).getByText('已选', { exact: true }).click()
  await sheet(page).getByRole('button', { name: 'S 45cm' }).click()
  await sheet(page).getByRole('button', { name: '确定' }).click()
  await expect(top(page).getByText('雾蓝,S 45cm', { exact: true })).toBeVisible()

  await button(page, '原价购买').click()
  // At the original price the limit of the sale doesn't apply, so the sheet doesn't mention it.
  await expect(sheet(page).getByText('每单限购')).toBeHidden()
  await sheet(page).getByRole('button', { name: '确定' }).click()
  await signIn(page, 'linxia')
  // The first address had no sku_id. The chosen size, 1801, was added on the way, and that is how
  // the page finds it after the login.
  await expect(page).toHaveURL(/goods\/detail\?sku_id=1801&time_id=2&seckill_id=1/)
  await expect(top(page).getByText('雾蓝,S 45cm', { exact: true })).toBeVisible()
})
