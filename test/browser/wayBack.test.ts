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

test('a first start without a network catches up by itself', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await shop.trouble({ path: '*', text: '', status: 502 })
  await page.goto('/')
  await expect(page.getByText('重新加载')).toBeVisible()
  await shop.trouble()
  await expect(page.getByText('剑麻猫爬架').first()).toBeVisible()
  await expect(page.getByRole('tab', { name: '3 购物车' })).toBeVisible()
})

test('a page of the bottom bar has no arrow back, whatever bar its design gives it', async ({ page, loginAs }) => {
  await loginAs(1)
  await page.route(/api\/diy\/diy\?.*DIY_INDEX/, async (route) => {
    const response = await route.fetch()
    const reply = await response.json()
    const value = JSON.parse(reply.data.value)
    value.global.topStatusBar = { isShow: true, style: 'style-1', bgColor: '#FFFFFF' }
    await route.fulfill({ response, json: { ...reply, data: { ...reply.data, value: JSON.stringify(value) } } })
  })
  await page.goto('/')
  await expect(page.getByText('剑麻猫爬架').first()).toBeVisible()
  await expect(top(page).getByRole('button', { name: '返回' })).toHaveCount(0)
})

test('a page outlives the way to another one that was given up before its code came', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto('/app/pages/setting/index')
  const personal = top(page).getByText('个人设置')
  await expect(personal).toBeVisible()
  let release = () => {}
  const released = new Promise<void>((resolve) => { release = resolve })
  await page.route('**/assets/*.js', async (route) => {
    await released
    await route.continue()
  })
  await personal.click()
  await expect(page).toHaveURL(/personal/)
  await page.goBack()
  await expect(page).toHaveURL(/setting/)
  release()
  await personal.click()
  await expect(top(page).getByText('更多资料').first()).toBeVisible()
  await shop.clearLog()
  await page.goBack()
  // Back on the page, it is read anew.
  await expect.poll(async () => (await shop.log('shop_fenxiao/fenxiao_member')).length).toBe(1)
})
