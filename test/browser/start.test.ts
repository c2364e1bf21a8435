import { expect, test } from './support/app'

test('the app opens on its home page', async ({ page, shop }) => {
  await page.goto('/')
  await expect(page.locator('uni-page')).toContainText(/\S/)
  expect(await shop.log('init')).toHaveLength(1)
})
