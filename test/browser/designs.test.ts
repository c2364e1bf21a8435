/*
 * Opens pages that are built from designs and checks that they can be read, survive missing data
 * and show a member's own figures. What the server says is changed in two ways: `shop.trouble`
 * makes the demo shop fail or answer differently until it is called again, and `page.route`
 * catches a request on its way from the browser. Either has to stand before the page is opened.
 * Where something must not be asked for or shown, the test first waits for the page to be drawn.
 */
import { expect, test } from './support/app'
import { faintTexts } from './support/ink'

test('what a widget says can be read on any ground that a designer gives it', async ({ page, shop }) => {
  const design = await shop.api<{ value: string }>('GET', 'diy/diy?name=DIY_SAMPLES')
  // The design is JSON inside a JSON answer, so it is unpacked here and has to be packed again
  // before it is sent back.
  const { global, value } = JSON.parse(design.value) as { global: object, value: object[] }
  const grounds = ['#1B1B1B', '#EC6A48', '#C3DCF0']
  // The three grounds take turns: the widget with index 4 gets 4 % 3 = 1, the orange one. The
  // colours come after `...item`, or the widget's own would win.
  const items = value.map((item, index) => ({ ...item, componentStartBgColor: grounds[index % 3], componentEndBgColor: '' }))
  // The page itself and its status bar turn dark as well, so a widget's text can't rely on a light
  // page behind it.
  await shop.trouble({ path: 'diy/diy', data: { ...design, value: JSON.stringify({ global: { ...global, pageStartBgColor: '#1B1B1B', topStatusBar: { isShow: true, bgColor: '#1B1B1B' }, copyright: {} }, value: items }) } })
  await page.goto('/app/pages/index/diy?name=DIY_SAMPLES')
  for (const text of ['本周主推', '养宠知识', '第一次看兽医，怎样让它不那么紧张', '热推好物', '积分好礼']) await expect(page.getByText(text)).toBeVisible()
  // Texts that arrive later would escape the measuring, so nothing may be loading any more.
  await expect(page.locator('[aria-busy=true]')).toHaveCount(0)
  // Compared with an empty list instead of a length, so that a failure prints the texts that were
  // found.
  expect(await faintTexts(page)).toEqual([])
})

test('the home page shows entries and goods, a tap leads on, and back finds it as it was', async ({ page, shop }) => {
  await page.goto('/')
  await expect(page.getByText('剑麻猫爬架 三层')).toBeVisible()
  await page.getByText('积分商城', { exact: true }).click()
  await expect(page).toHaveURL(/addon\/shop\/pages\/point\/index/)
  await expect(page.getByText('积分好礼')).toBeVisible()

  // Only what the way back asks for is counted below.
  await shop.clearLog()
  await page.goBack()
  await expect(page.getByText('今日好价')).toBeVisible()
  // The design is read again, the goods that are drawn already aren't.
  await expect.poll(async () => (await shop.log('diy/diy')).length).toBe(1)
  expect(await shop.log('shop/goods/components')).toHaveLength(0)
})

test('a page that can\'t be loaded offers another try', async ({ page, shop }) => {
  await shop.trouble({ path: 'diy/diy', code: 0 })
  // Once the app has started, it asks again by itself.
  await page.goto('/addon/shop/pages/index', { waitUntil: 'networkidle' })
  // Tapped while the fault is still there: the offer has to stay, not give way to an empty page.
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
  // The bar at the foot works without the design, so nobody is stuck on the page.
  await page.getByRole('tab', { name: '分类' }).click()
  await expect(page).toHaveURL(/goods\/category/)

  await page.goto('/addon/seckill/pages/index')
  await expect(page.getByText('重新加载')).toBeVisible()
  // Lifted before leaving, since the home page needs its own design.
  await shop.trouble()
  await page.getByRole('button', { name: '返回' }).click()
  // The browser was at the categories before, but the page was opened by its address, and back
  // leads home.
  await expect(page.getByText('今日好价')).toBeVisible()

  await page.goto('/addon/shop/pages/goods/detail?id=2')
  await page.getByRole('button', { name: '返回' }).click()
  await expect(page.getByText('今日好价')).toBeVisible()
})

test('goods that don\'t come offer another try, pictures leave no hole', async ({ page, shop }) => {
  // The design itself arrives and only the goods in it fail, so the offer comes from the widget
  // and not from the page.
  await shop.trouble({ path: 'shop_fenxiao/goods/components', code: 0 })
  await page.route('**/banners/new-season.svg', route => route.abort())
  await page.goto('/app/pages/index/diy?name=DIY_SHOP_FENXIAO_ZONE', { waitUntil: 'networkidle' })
  await expect(page.getByText('重新加载')).toBeVisible()
  await expect(page.getByText('分享好物，赚取佣金')).toBeHidden()
  await shop.trouble()
  await page.getByText('重新加载').click()
  await expect(page.getByText('剑麻猫爬架 三层')).toBeVisible()
})

test('the member centre invites a guest to log in', async ({ page, shop }) => {
  await page.goto('/app/pages/member/index')
  await expect(page.getByText('登录 / 注册')).toBeVisible()
  // A guest has no orders to count, so the question isn't even asked. It is read after the
  // invitation is visible, when the page knows that it has a guest.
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
  // Figure and label together are the whole text of the element, so 12待付款 wouldn't match. Elements
  // around it can have the same text, hence `first`.
  await expect(page.locator('uni-view', { hasText: /^2待付款$/ }).first()).toBeVisible()

  // The figures have changed meanwhile.
  await page.getByText('设置', { exact: true }).click()
  await expect(page).toHaveURL(/setting/)
  // Closes an order of member 1 past the page, after the settings have opened. The centre can
  // learn of it only by asking again on the way back.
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
  // `count` doesn't wait for anything, so a button has to be visible before it is called.
  const before = await take.count()
  await take.nth(1).dblclick()
  await expect(page.getByText('去使用').first()).toBeVisible()
  // The locator looks for the words anew each time: the coupon that was taken drops out, and the
  // second tap must not have taken another.
  await expect(take).toHaveCount(before - 1)
  expect((await shop.log('shop/coupon')).filter(({ method }) => method === 'POST')).toHaveLength(1)
})

test('a preview shows a sale that runs at any hour, and lists with what was set for them', async ({ page }) => {
  const value = [
    { id: '1', componentName: 'SeckillGoods', headStyle: { value: 'style-3' } },
    { id: '2', componentName: 'FriendHelpGoodsDetailProgress', isShow: true, tipStyle: { text: '等你来帮' } },
    { id: '3', componentName: 'PintuanActivityGoodsDetailProgress', isShow: true },
  ]
  // Before the page is opened, so that its timers start on this clock and can be moved along.
  await page.clock.install()
  await page.route('**/api/diy/diy?*', route => route.fulfill({ json: { code: 1, msg: '', data: { id: 1, value: JSON.stringify({ global: {}, value }) } } }))
  await page.goto('/addon/pintuan/pages/goods/detail?id=1')
  await expect(page.getByText('等你来帮')).toHaveCount(3)
  await expect(page.getByText('6人正在拼团，可直接参与')).toBeVisible()
  // Twenty hours on it is another time of day, whenever the test was started, and the sale must
  // still be counting down.
  await page.clock.fastForward('20:00:00')
  await expect(page.getByText('距结束')).toBeVisible()
  await expect(page.getByText('商品名称')).toHaveCount(2)
})

test('head and buy bar of a goods page look as they were designed, and can be read', async ({ page }) => {
  const dark = { componentStartBgColor: '#26323F' }
  // The real answer is fetched and only the design in it is changed, so the goods and the group
  // sale stay as the shop has them.
  await page.route('**/api/pintuan/detail?*', async (route) => {
    const reply = await route.fetch()
    const json = await reply.json()
    // Points into `json`, so the new value set below is already part of what is sent on.
    const design = json.data.pintuan_info.diy_detail_info
    const { global, value } = JSON.parse(design.value) as { global: object; value: { componentName: string }[] }
    const looks: Record<string, object> = { PintuanGoodsDetailBasicInfo: { ...dark, saleInfo: ['stock'], goodsInfo: { aboutMargin: 0 } }, PintuanGoodsDetailBottom: dark }
    // A widget that has no entry in `looks` spreads undefined, which adds nothing, and stays as it
    // was.
    design.value = JSON.stringify({ global, value: value.map(item => ({ ...item, ...looks[item.componentName] })) })
    await route.fulfill({ response: reply, json })
  })
  await page.goto('/addon/pintuan/pages/goods/detail?pintuan_id=6')
  // White is what can be read on the dark ground set above, in the head and in the bar alike.
  for (const text of ['手撕鸡胸肉条 低温烘干', '首页']) await expect(page.getByText(text, { exact: true })).toHaveCSS('color', 'rgb(255, 255, 255)')
  await expect(page.getByText(/^库存/)).toBeVisible()
  // `saleInfo` names just the stock, so the old price has to go. The stock is awaited first,
  // because before the head is drawn the price is hidden anyway.
  await expect(page.getByText(/^原价￥/)).toBeHidden()
})
