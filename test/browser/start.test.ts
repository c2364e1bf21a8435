/*
 * Opens the app at its root, where it must show some text and ask for the site once, and at a
 * missing page, which must say so and end on "/".
 */
import { expect, test } from './support/app'

test('the app opens on its home page', async ({ page, shop }) => {
  await page.goto('/')
  await expect(page.locator('uni-page')).toContainText(/\S/)
  expect(await shop.log('init')).toHaveLength(1)
})

test('a link to a page that no longer exists says so and leads home', async ({ page }) => {
  await page.goto('/addon/shop/pages/goods/gone?goods_id=2')
  await expect(page.getByText('页面不存在')).toBeVisible()
  await expect(page).toHaveURL('/')
  await expect(page.getByText('剑麻猫爬架 三层').first()).toBeVisible()
})
