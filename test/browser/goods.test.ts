/*
 * Plays a buyer on the shop's goods pages: choosing a SKU in the sheet, putting it into the cart
 * or buying it at once, sharing a poster and removing favourites. The tests tap their way through
 * the page and check what it shows, and where that proves too little they ask the shop fixture for
 * its data or its log of requests. The same fixture makes answers fail or come late through
 * shop.trouble, and a call without arguments lifts that again, so the place of these calls among
 * the taps matters.
 */
import type { Page } from '@playwright/test'
import { expect, test, top } from './support/app'

const sheet = (page: Page) => top(page).getByRole('dialog')
/**
 * Without exact a name matches as a part of longer ones, and Playwright refuses a click that fits
 * more than one button.
 */
const choose = (page: Page, value: string) => sheet(page).getByRole('button', { name: value, exact: true }).click()

test('from the home page into a goods, and the chosen SKU into the cart', async ({ page, shop, loginAs }) => {
  await loginAs(3)
  await page.goto('/')
  await page.getByText('剑麻猫爬架 三层').first().click()
  await expect(page).toHaveURL(/goods\/detail\?goods_id=2/)

  await top(page).getByText('加入购物车').click()
  await choose(page, '燕麦白')
  await choose(page, '四层 136cm')
  await expect(sheet(page)).toContainText('329.00')
  // One tap takes the number from 1 to 2, which the cart has to hold at the end.
  await sheet(page).getByRole('button', { name: '增加' }).click()
  await sheet(page).getByText('确定').click()
  await expect(page.getByText('已加入购物车')).toBeVisible()
  // The page goes on with the chosen SKU.
  await expect(top(page).getByText('燕麦白,四层 136cm', { exact: true })).toBeVisible()

  await top(page).getByText('购物车', { exact: true }).click()
  await expect(top(page).getByText('共1种商品')).toBeVisible()
  await expect(top(page).getByText('燕麦白,四层 136cm')).toBeVisible()
  // Read as member 3, who logged in above. An array in toMatchObject must also agree in length, so
  // a second line in the cart would fail here.
  expect(await shop.api('GET', 'shop/cart', undefined, 3)).toMatchObject([{ goods_id: 2, sku_id: 204, num: 2 }])
})

test('what doesn\'t exist or is sold out can\'t be bought', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto('/addon/shop/pages/goods/detail?goods_id=1')
  await top(page).getByText('立即购买').click()
  // Found by its place and not by its words, because these change with the choice: 已售罄, then
  // 没有这种搭配, then 确定.
  const confirm = sheet(page).getByRole('button').last()
  await choose(page, '10kg')
  await expect(confirm).toHaveText('已售罄')
  await choose(page, '1.5kg')
  await choose(page, '牛肉南瓜')
  await expect(confirm).toHaveText('没有这种搭配')
  // With force the tap is sent even to a button that counts as disabled. It must leave no order
  // behind, which is checked before the real tap below.
  await confirm.click({ force: true })
  await choose(page, '三文鱼')
  await expect(confirm).toHaveText('确定')
  expect(await page.evaluate(() => localStorage.orderCreateData)).toBeUndefined()

  await confirm.click()
  // The order is written some time after the tap, hence the poll; the empty string gives toContain
  // something to search until then. SKU 105 is 1.5kg with 三文鱼.
  await expect.poll(() => page.evaluate(() => localStorage.orderCreateData ?? '')).toContain('{"sku_data":[{"sku_id":105,"num":1}],"extend_data":{}}')
  await expect(page).toHaveURL(/order\/payment/)
  // Buying at once goes past the cart, so nothing may have been posted to it.
  expect(await shop.log('shop/cart')).not.toContainEqual(expect.objectContaining({ method: 'POST' }))
})

test('a typed quantity is bought as shown, and one that is cut to the limit is seen first', async ({ page, loginAs }) => {
  await loginAs(1)
  await page.goto('/addon/shop/pages/goods/detail?goods_id=1')
  await top(page).getByText('立即购买').click()
  const field = sheet(page).locator('input')
  const confirm = sheet(page).getByText('确定')
  // 50 is over the limit of 5. The first 确定 cuts the field to 5 and stores no order, so that the
  // buyer sees the new number before agreeing to it.
  await field.fill('50')
  await confirm.click()
  await expect(page.getByText('该商品每人限购5件')).toBeVisible()
  await expect(field).toHaveValue('5')
  expect(await page.evaluate(() => localStorage.orderCreateData)).toBeUndefined()

  // As long as anybody needs to see it.
  await page.waitForTimeout(300)
  await field.fill('')
  // Key by key the field holds "0" before it holds "04". The zero on the way may not be corrected
  // under the typing hand, and the order gets the number 4.
  await field.pressSequentially('04')
  await confirm.click()
  await expect.poll(() => page.evaluate(() => localStorage.orderCreateData ?? '')).toContain('"num":4')
})

test('a guest who confirms logs in and is back at this goods, its kind and their number', async ({ page }) => {
  await page.goto('/addon/shop/pages/goods/detail?goods_id=7&type=nd')
  await top(page).getByText('加入购物车').click()
  await choose(page, '幼猫')
  // Two taps take the number from 1 to 3, the value expected in the field after the login.
  await sheet(page).getByRole('button', { name: '增加' }).dblclick()
  await sheet(page).getByText('确定').click()

  await page.getByRole('button', { name: '账号密码登录' }).click()
  await page.locator('uni-input', { hasText: '请输入账号' }).locator('input').fill('linxia')
  await page.locator('uni-input', { hasText: '请输入密码' }).locator('input').fill('123456')
  await page.getByRole('checkbox').click()
  await page.getByRole('button', { name: '登录', exact: true }).click()

  // The way back names the SKU and no longer the goods, which is how the chosen kind survives the
  // login; the short type nd returns as newcomer_discount.
  await expect(page).toHaveURL(/goods\/detail\?sku_id=702&type=newcomer_discount/)
  await expect(top(page).getByText('幼猫,2kg', { exact: true })).toBeVisible()
  await top(page).getByText('加入购物车').click()
  await expect(sheet(page).locator('input')).toHaveValue('3')
})

test('a goods page that fails offers another try, one without goods leads home', async ({ page, shop }) => {
  await shop.trouble({ path: 'shop/goods/detail', noAnswer: true })
  await page.goto('/addon/shop/pages/goods/detail?goods_id=1')
  await expect(page.getByText('重新加载')).toBeVisible()
  // Lifted before the tap, or the second try would fail like the first.
  await shop.trouble()
  await page.getByText('重新加载').click()
  await expect(page.getByText('冻干双拼狗粮').first()).toBeVisible()

  await page.goto('/addon/shop/pages/goods/detail?goods_id=999')
  await expect(page.getByText('找不到该商品')).toBeVisible()
  await expect(page).toHaveURL(/\/(app\/pages\/index\/index)?$/)
})

test('the share sheet shows the poster with its referrer, and opens again after its link was copied', async ({ page, context, shop, loginAs }) => {
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  await loginAs(1)
  // The member's data comes 1.5 seconds late, so 分享 is tapped before it is there. The poster has
  // to wait for it to carry member_id 1.
  await shop.trouble({ path: 'member/member', late: 1500 })
  await page.goto('/addon/shop/pages/goods/detail?goods_id=1')
  const share = page.getByRole('button', { name: '分享', exact: true })
  await share.click()
  await expect(sheet(page).getByText('保存海报')).toBeVisible()
  await expect(sheet(page).locator('img')).toHaveAttribute('src', /upload/)
  // toEqual on the whole list also proves that the poster was asked for a single time.
  expect((await shop.log('poster')).map(({ query }) => query.param)).toEqual([{ sku_id: expect.any(String), member_id: '1' }])

  await sheet(page).getByText('复制小程序链接').click()
  await expect(sheet(page)).toBeHidden()
  expect(await page.evaluate(() => navigator.clipboard.readText())).not.toBe('')
  await share.click()
  await expect(sheet(page)).toBeVisible()
})

test('chosen favourites go once, however often and however early "删除" is tapped, and the others stay', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto('/addon/shop/pages/goods/collect')
  await page.getByText('管理').click()
  await page.getByRole('checkbox').first().click()
  const remove = page.getByRole('button', { name: '删除' })

  // Refused once, with a message. The choice has to outlive that, since the next tap on 删除 comes
  // without choosing again.
  await shop.trouble({ path: 'shop/goods/collect', method: 'PUT', code: 0, msg: '稍后再试', times: 1 })
  await remove.click()
  await expect(page.getByText('稍后再试')).toBeVisible()

  // Two seconds keep the first request under way while the second tap arrives.
  await shop.trouble({ path: 'shop/goods/collect', method: 'PUT', late: 2000 })
  // Forgets the refused request, so that the count at the end covers the two taps that follow.
  await shop.clearLog()
  await remove.click()
  await expect(remove).toHaveAttribute('aria-disabled', 'true')
  await remove.click({ force: true })
  await expect(page.getByText('共3件商品')).toBeVisible()
  expect((await shop.log('shop/goods/collect')).filter(({ method }) => method === 'PUT')).toHaveLength(1)
})
