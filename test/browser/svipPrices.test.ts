import type { Page } from '@playwright/test'
import { expect, test } from './support/app'

const top = (page: Page) => page.locator('uni-page').last()
const bar = (page: Page) => top(page).getByRole('button', { name: /SVIP价.*开通会员卡/ })
const settle = async (page: Page) => {
  await page.getByText('结算').click()
  await expect(page).toHaveURL(/order\/payment/)
}

test('goods page, cart and checkout tell what the goods would cost with a card', async ({ page, loginAs }) => {
  await loginAs(1)
  await page.goto('/addon/shop/pages/goods/detail?goods_id=1')
  await expect(bar(page)).toContainText('115.20')
  await page.goto('/addon/shop/pages/goods/cart')
  await expect(bar(page)).toContainText('237.00')
  await top(page).getByRole('checkbox', { name: /原味豆腐猫砂/ }).click()
  await expect(bar(page)).toContainText('115.20')
  await settle(page)
  await expect(bar(page)).toContainText('115.20')
  await expect(top(page).getByText('128.00').first()).toBeVisible()
})

test('who comes back with a card pays its price, and the bar is gone', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto('/addon/shop/pages/goods/cart')
  await settle(page)
  await expect(bar(page)).toContainText('237.00')
  await shop.api('POST', 'svip_card/card_secret/activate', { card_no: 'SV202700016', password: '582046' }, 1)
  await page.goBack()
  await expect(top(page).getByText('237.00')).toBeVisible()
  await expect(bar(page)).toBeHidden()
  await settle(page)
  await expect(top(page).getByText('115.20').first()).toBeVisible()
  await expect(bar(page)).toBeHidden()
})
