/*
 * Follows goods from search and categories into the cart and on to the checkout. Where a number on
 * the page could be ahead of the server, the test reads the request log or the cart rows
 * themselves.
 */
import type { Page } from '@playwright/test'
import { expect, test, top } from './support/app'

/**
 * The text and the button are also inside all the views around a card. Those come earlier in the
 * document, so last() gives the innermost view that holds both.
 */
const card = (page: Page, name: string) => top(page).locator('uni-view', { hasText: name, has: page.getByRole('button', { name: '加入购物车' }) }).last()

test('search, sort, and put a goods into the cart from the list', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto('/addon/shop/pages/goods/search')
  await page.locator('input').fill('猫')
  await page.locator('input').press('Enter')
  await expect(page).toHaveURL(/goods\/list\?keyword=/)
  // Each tap turns the order round: the first puts the feather toy on top, the second brings the
  // climbing frame into view, and the third returns to the first order.
  await top(page).getByText('价格').click()
  const names = top(page).getByText(/^(羽毛逗猫棒|猫薄荷小鱼抱枕)/)
  await expect(names.first()).toContainText('羽毛逗猫棒')
  await top(page).getByText('价格').click()
  await expect(top(page).getByText('剑麻猫爬架 三层')).toBeInViewport()

  await top(page).getByText('价格').click()
  await card(page, '羽毛逗猫棒').getByRole('button', { name: '加入购物车' }).click()
  await expect(page.getByText('已加入购物车')).toBeVisible()
  // Reading the cart may be logged under the same path, so the POST is picked out by its method.
  expect((await shop.log('shop/cart')).find(({ method }) => method === 'POST')?.body).toMatchObject({ goods_id: 10, num: 1 })

  // One step back from the list is the search page, where the word just used must be offered
  // again.
  await page.goBack()
  await expect(top(page).getByText('最近搜索')).toBeVisible()
  await expect(top(page).getByRole('button', { name: '猫', exact: true })).toBeVisible()
})

test('categories open at the wanted one and lead to its goods', async ({ page }) => {
  await page.goto('/addon/shop/pages/goods/category?category_id=22')
  await expect(page.getByText('原味豆腐猫砂 低尘易冲')).toBeVisible()
  await page.getByText('洗护保健').click()
  await expect(page.getByText('原味豆腐猫砂 低尘易冲')).toBeHidden()
  await page.getByText('营养补充').click()
  await page.getByText(/维生素/).click()
  await expect(page).toHaveURL(/goods\/detail\?goods_id=/)
})

test('quick changes of quantity all reach the checkout, but not one that had to be cut', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto('/addon/shop/pages/goods/cart')
  await expect(page.getByText('共2种商品')).toBeVisible()
  await expect(page.getByText('257')).toBeVisible()
  const number = top(page).locator('input').first()
  // 999 is more than can be had, so the field falls back to 5 and the tap on checkout must not
  // lead on with a quantity the member didn't choose.
  await number.fill('999')
  await page.getByText('结算').click()
  await expect(number).toHaveValue('5')
  await number.fill('1')
  await number.press('Enter')
  const more = page.getByRole('button', { name: '增加' })
  // The first row goes from 1 to 3 with two taps and the second gets one more. Checkout follows at
  // once, so changes still on their way must not be dropped.
  await more.first().click()
  await more.first().click()
  await more.nth(1).click()
  await expect(page).toHaveURL(/goods\/cart/)
  await page.getByText('结算').click()
  // The order data is written some time after the tap, hence the poll. The empty string stands in
  // until the key exists.
  await expect.poll(() => page.evaluate(() => localStorage.orderCreateData ?? '')).toContain('[2,1]')
  // The rows come from the server, because the fields could show 3 and 3 while a change was lost.
  const rows = await shop.api<{ id: number; num: number }[]>('GET', 'shop/cart', undefined, 1)
  expect(rows.map(({ id, num }) => [id, num])).toEqual([[1, 3], [2, 3]])
})

test('removing goods empties the cart, and its count goes', async ({ page, loginAs }) => {
  await loginAs(1)
  await page.goto('/addon/shop/pages/goods/cart')
  await page.getByText('管理').click()
  await page.getByText('删除', { exact: true }).last().click()
  await expect(page.getByText('赶紧去逛逛, 购买心仪的商品吧')).toBeVisible()
  // A plain string must match the tab's whole text, so a count left beside the label would fail
  // here.
  await expect(page.getByRole('tab', { name: '购物车' })).toHaveText('购物车')
})
