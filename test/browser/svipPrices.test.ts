/*
 * Follows the bar that offers a membership card from the goods page through cart and checkout, and
 * checks that it tells the price with a card until one is bought.
 */
import type { Page } from '@playwright/test'
import { expect, pay, test, top } from './support/app'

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
  // The tap lowers the bar's sum from 237.00 to 115.20, so only what is still chosen goes to the
  // checkout.
  await top(page).getByRole('checkbox', { name: /原味豆腐猫砂/ }).click()
  await expect(bar(page)).toContainText('115.20')
  await settle(page)
  await expect(bar(page)).toContainText('115.20')
  // The plain price still applies without a card; 115.20 is 128.00 times 0.9.
  await expect(top(page).getByText('128.00').first()).toBeVisible()
})

test('who buys a card on the way comes back to lower prices, and the bar is gone', async ({ page, loginAs }) => {
  await loginAs(1)
  await page.goto('/addon/shop/pages/goods/cart')
  await settle(page)
  await bar(page).click()
  await expect(page).toHaveURL(/svip_card\/pages\/card\/purchase/)
  await top(page).getByRole('checkbox').click()
  await top(page).getByRole('button', { name: '立即开通' }).click()
  await pay(page, 'WeChat')

  await expect(page).toHaveURL(/order\/payment/)
  await expect(top(page).getByText('115.20').first()).toBeVisible()
  await expect(bar(page)).toBeHidden()
  // The cart was opened before the card was bought, so it must have taken up the new prices:
  // 237.00 now stands outside the bar.
  await page.goBack()
  await expect(bar(page)).toBeHidden()
  await expect(top(page).getByText('237.00')).toBeVisible()
})
