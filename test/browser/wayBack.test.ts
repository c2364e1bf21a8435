import { button, expect, test, top } from './support/app'

test('the browser\'s back closes what is open before it leaves the page, and after an order it leads there', async ({ page, loginAs }) => {
  await loginAs(1)
  await page.goto('/addon/shop/pages/goods/list')
  await top(page).getByText('剑麻猫爬架').first().click()
  await expect(page).toHaveURL(/goods\/detail/)
  for (const open of ['立即购买', '加入购物车']) {
    await button(page, open).click()
    await expect(page.getByText('购买数量')).toBeVisible()
    await page.goBack()
    await expect(page.getByText('购买数量')).toBeHidden()
    await expect(page).toHaveURL(/goods\/detail/)
  }

  await button(page, '立即购买').click()
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await expect(page).toHaveURL(/order\/payment/)
  await button(page, '提交订单').click()
  await expect(page.getByText('支付订单')).toBeVisible()
  await page.goBack()
  await expect(page).toHaveURL(/order\/detail/)
  await expect(top(page).getByText('待付款').first()).toBeVisible()

  await page.goBack()
  await expect(page).toHaveURL(/goods\/detail/)
  await page.goBack()
  await expect(page).toHaveURL(/goods\/list/)
  await page.goForward()
  await expect(page).toHaveURL(/goods\/detail/)
})
