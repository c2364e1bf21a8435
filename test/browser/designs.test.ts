import { expect, test } from './support/app'

test('the home page shows entries and goods, a tap leads on, and back finds it as it was', async ({ page, shop }) => {
  await page.goto('/')
  await expect(page.getByText('剑麻猫爬架 三层')).toBeVisible()
  await page.getByText('积分商城', { exact: true }).click()
  await expect(page).toHaveURL(/addon\/shop\/pages\/point\/index/)
  await expect(page.getByText('积分好礼')).toBeVisible()

  await shop.clearLog()
  await page.goBack()
  await expect(page.getByText('今日好价')).toBeVisible()
  // The design is read again, the goods that are drawn already aren't.
  await expect.poll(async () => (await shop.log('diy/diy')).length).toBe(1)
  expect(await shop.log('shop/goods/components')).toHaveLength(0)
})

test('a page that can\'t be loaded offers another try', async ({ page, shop }) => {
  await shop.trouble({ path: 'diy/diy', code: 0 })
  await page.goto('/addon/shop/pages/index')
  await page.getByText('重新加载').click()
  await expect(page.getByText('重新加载')).toBeVisible()
  await shop.trouble()
  await page.getByText('重新加载').click()
  await expect(page.getByText('领券中心')).toBeVisible()
})

test('a page without its design can be left, and so can a preview', async ({ page, shop }) => {
  await shop.trouble({ path: 'diy/diy', code: 0 })
  await page.goto('/app/pages/member/index')
  await expect(page.getByText('重新加载')).toBeVisible()
  await page.getByRole('tab', { name: '分类' }).click()
  await expect(page).toHaveURL(/goods\/category/)

  await page.goto('/addon/seckill/pages/index')
  await expect(page.getByText('重新加载')).toBeVisible()
  await shop.trouble()
  await page.getByRole('button', { name: '返回' }).click()
  await expect(page.getByText('今日好价')).toBeVisible()

  await page.goto('/addon/shop/pages/goods/detail?id=2')
  await page.getByRole('button', { name: '返回' }).click()
  await expect(page.getByText('今日好价')).toBeVisible()
})

test('goods that don\'t come offer another try, pictures leave no hole', async ({ page, shop }) => {
  await shop.trouble({ path: 'shop_fenxiao/goods/components', code: 0 })
  await page.route('**/banners/new-season.svg', route => route.abort())
  await page.goto('/app/pages/index/diy?name=DIY_SHOP_FENXIAO_ZONE')
  await expect(page.getByText('重新加载')).toBeVisible()
  await expect(page.getByText('分享好物，赚取佣金')).toBeHidden()
  await shop.trouble()
  await page.getByText('重新加载').click()
  await expect(page.getByText('剑麻猫爬架 三层')).toBeVisible()
})

test('the member centre invites a guest to log in', async ({ page, shop }) => {
  await page.goto('/app/pages/member/index')
  await expect(page.getByText('登录 / 注册')).toBeVisible()
  expect(await shop.log('shop/order/count')).toHaveLength(0)
  await page.getByText('待付款').click()
  await expect(page).toHaveURL(/app\/pages\/auth\//)
})

test('the member centre shows a member what is theirs', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto('/app/pages/member/index')
  await expect(page.getByText('林小满')).toBeVisible()
  await expect(page.getByText('138****6207')).toBeVisible()
  await expect(page.getByText('256.80')).toBeVisible()
  await expect(page.locator('uni-view', { hasText: /^2待付款$/ }).first()).toBeVisible()

  // The figures have changed meanwhile.
  await page.getByText('设置', { exact: true }).click()
  await expect(page).toHaveURL(/setting/)
  await shop.api('PUT', 'shop/order/close/1', undefined, 1)
  await page.goBack()
  await expect(page.getByText('林小满')).toBeVisible()
  await expect(page.locator('uni-view', { hasText: /^2待付款$/ })).toHaveCount(0)
})

test('a coupon is taken with one tap', async ({ page, shop, loginAs }) => {
  await loginAs(2)
  await page.goto('/addon/shop/pages/index')
  const take = page.getByText('立即领取')
  await expect(take.first()).toBeVisible()
  const before = await take.count()
  await take.nth(1).dblclick()
  await expect(page.getByText('去使用').first()).toBeVisible()
  await expect(take).toHaveCount(before - 1)
  expect((await shop.log('shop/coupon')).filter(({ method }) => method === 'POST')).toHaveLength(1)
})
