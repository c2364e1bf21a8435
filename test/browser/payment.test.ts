/*
 * Takes payments through the popup and past it: by balance, by WeChat, by a friend, on a web page,
 * and with nothing to pay. Most tests open the popup through the friend's page with a demo trade,
 * whose id decides how the payment goes. They then check what the member reads, and by the
 * server's log or data whether and by whom it was paid. The last ones cover links and prices that
 * don't match what the page knows.
 */
import type { Page } from '@playwright/test'
import { button, expect, offerWebPage, test, top } from './support/app'

/** The page on which a friend pays opens the popup for any trade. */
const openPopup = async (page: Page, id: number, type = 'demo') => {
  await page.goto(`/app/pages/friendspay/money?id=${id}&type=${type}`)
  await page.getByText('慷慨帮付').click()
}
const confirm = (page: Page) => page.getByRole('button', { name: '确认支付' })

test('nothing to pay: the result shows at once and leads home', async ({ page, shop, loginAs }) => {
  await loginAs(2)
  await openPopup(page, 1)
  await expect(page.getByText('支付成功')).toBeVisible()
  // A sum of nothing counts as paid without any request to pay.
  expect(await shop.log('pay')).toEqual([])
  await page.getByRole('button', { name: '完成', exact: true }).click()
  await expect(page.getByText('今日好价')).toBeVisible()
})

test('paid by balance, with two quick taps, once', async ({ page, shop, loginAs }) => {
  await loginAs(2)
  await openPopup(page, 2)
  await page.getByText('余额支付').click()
  // The slow answer keeps the first request open while the second tap comes, the moment in which a
  // double payment could happen.
  await shop.trouble({ path: 'pay', late: 300 })
  await confirm(page).dblclick()
  await expect(page.getByText('支付成功')).toBeVisible()
  await expect(page.getByText('25.80')).toBeVisible()
  expect(await shop.log('pay')).toHaveLength(1)
  // 9.20 is what remains after 25.80 was taken once from 35.00.
  expect(await shop.api<{ balance: string }>('GET', 'member/member', undefined, 2)).toMatchObject({ balance: '9.20' })
})

test('WeChat cancelled, then paid; the shop learns of it a little later', async ({ page, loginAs }) => {
  await loginAs(1)
  await openPopup(page, 3)
  await confirm(page).click()
  await page.getByText('取消', { exact: true }).click()
  // After cancelling, the popup stays and can be confirmed again, which the next step relies on.
  await expect(page.getByText('支付成功')).toBeHidden()
  await confirm(page).click()
  await page.getByText('付款成功').click()
  await expect(page.getByText('正在获取支付结果')).toBeVisible()
  await expect(page.getByText('支付成功')).toBeVisible()
  await expect(page.getByText('正在获取支付结果')).toBeHidden()
})

test('a payment that the shop doesn\'t confirm is pending, never failed', async ({ page, loginAs }) => {
  await loginAs(1)
  // The clock has to be replaced before the page loads, so that the app's timers run on it and ten
  // seconds can pass without waiting.
  await page.clock.install()
  await openPopup(page, 4)
  await confirm(page).click()
  await page.getByText('付款成功').click()
  await expect(page.getByText('支付结果确认中')).toBeVisible()
  await page.clock.runFor(10_000)
  await expect(page.getByText('正在获取支付结果')).toBeHidden()
  // When the app stops asking, the member can ask again; the page must not claim that the payment
  // failed.
  await expect(page.getByText('刷新结果')).toBeVisible()
  await page.getByRole('button', { name: '关闭' }).click()
  await expect(page.getByText('今日好价')).toBeVisible()
})

test('a friend gets the link, logs in, pays and lands at home', async ({ page, shop, loginAs, context }) => {
  await loginAs(1)
  await page.goto('/app/pages/friendspay/share?id=1&type=shop')
  await expect(page.getByText('林小满')).toBeVisible()
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  await page.getByText('复制链接').click()
  const link = await page.evaluate(() => navigator.clipboard.readText())

  // Wiping the storage ends the login, so the same tab now stands for the friend who merely got
  // the link.
  await page.evaluate(() => localStorage.clear())
  await page.goto(link)
  await expect(page.getByText('林小满请您帮忙付款~')).toBeVisible()
  await page.getByText('慷慨帮付').click()
  await page.getByRole('button', { name: '账号密码登录' }).click()
  const field = (placeholder: string) => page.locator('uni-input', { hasText: placeholder }).locator('input')
  await field('请输入账号').fill('zhouyi')
  await field('请输入密码').fill('123456')
  await page.getByRole('checkbox').click()
  await page.getByRole('button', { name: '登录', exact: true }).click()

  // The login leads back to the friend's page, where paying has to be started once more.
  await page.getByText('慷慨帮付').click()
  await page.getByText('支付宝').click()
  await confirm(page).click()
  await page.getByText('付款成功').click()
  await page.getByText('完成', { exact: true }).click()
  await expect(page.getByText('今日好价')).toBeVisible()
  // Read as the owner, member 1: the order is still theirs, but the payer on record is member 2.
  expect(await shop.api<{ pay: { main_id: number } }>('GET', 'shop/order/1', undefined, 1)).toMatchObject({ pay: { main_id: 2 } })

  await page.goto(link)
  await expect(page.getByText('该订单已完成')).toBeVisible()
})

test('a friend who comes too late reads how the order stands', async ({ page, shop, loginAs }) => {
  await loginAs(2)
  await page.goto('/app/pages/friendspay/money?id=1&type=shop')
  await expect(page.getByText('慷慨帮付')).toBeVisible()
  // The owner closes the order while the friend's page still offers to pay it; the tap that
  // follows is what brings the news.
  await shop.api('PUT', 'shop/order/close/1', {}, 1)
  await page.getByText('慷慨帮付').click()
  await expect(page.getByText('该订单已关闭')).toBeVisible()
  await expect(page.getByText('慷慨帮付')).toBeHidden()
})

test('paid on a web page: leaving it leads to the result', async ({ page, loginAs }) => {
  await loginAs(1)
  await page.goto('/')
  await openPopup(page, 5)
  await confirm(page).click()
  await page.frameLocator('iframe').getByText('确认支付').click()
  // The web page must have taken the payment before it is left, or the result would have nothing
  // to show.
  await page.frameLocator('iframe').getByText('已付款，请返回商家').waitFor()
  await page.goBack()
  await expect(page.getByText('支付成功')).toBeVisible()
  await expect(page).toHaveURL(/pages\/pay\/result/)
})

test('an order paid on a web page: its result follows, and leads back to it', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto('/addon/shop/pages/order/list?status=1')
  await top(page).getByText('冻干双拼狗粮').first().click()
  // Set before the popup opens, so that this order is paid on a web page too.
  await shop.trouble(offerWebPage)
  await page.getByRole('button', { name: '去支付' }).click()
  await confirm(page).click()
  await page.frameLocator('iframe').getByText('确认支付').click()
  await page.frameLocator('iframe').getByText('已付款，请返回商家').waitFor()
  await page.goBack()
  await expect(page.getByText('支付成功')).toBeVisible()
  // For an order the result leads back to its page, whereas a demo trade ends at home.
  await page.getByRole('button', { name: '完成', exact: true }).click()
  await expect(top(page).getByText('待发货')).toBeVisible()
})

test('a link names no address for paying', async ({ page }) => {
  for (const address of ['javascript:alert(1)', 'https://shop.example/pay', '']) {
    await page.goto(`/app/pages/pay/browser?alipay=${encodeURIComponent(address)}&trade_type=demo&trade_id=5`)
    // The hint shows that the page has been drawn, so the missing frame in the next check isn't
    // just one that is still to come.
    await expect(page.getByText('点击右上角跳转到浏览器打开')).toBeVisible()
    await expect(page.locator('iframe')).toHaveCount(0)
  }
})

test('pages about an unknown order lead on', async ({ page, shop, loginAs }) => {
  await page.goto('/app/pages/friendspay/money')
  await expect(page.getByText('未找到帮付订单信息')).toBeVisible()
  await expect(page.getByText('今日好价')).toBeVisible()
  await page.goto('/app/pages/friendspay/money?id=99&type=demo')
  await top(page).getByText('返回', { exact: true }).click()
  await expect(page.getByText('今日好价')).toBeVisible()
  const jump = '/app/pages/weapp/order_shipping?merchant_trade_no=LYS-shop'
  await shop.trouble({ path: 'weapp/getMsgJumpPath', status: 502, text: 'busy' })
  // Once the app has started, it asks again by itself.
  await page.goto(`${jump}-99`, { waitUntil: 'networkidle' })
  // Without arguments it lifts the trouble, so the tap on 重新加载 gets a real answer about the
  // unknown order.
  await shop.trouble()
  await page.getByText('重新加载').click()
  await expect(page.getByText('暂无订单信息')).toBeVisible()
  await expect(page.getByText('重新加载')).toBeHidden()
  await loginAs(1)
  await page.goto(`${jump}-1`)
  await expect(page).toHaveURL(/order\/detail\?order_id=1/)
})

for (const [what, page, choice, buy, seen] of [
  ['a card', '/addon/svip_card/pages/card/purchase', '月卡', /^立即/, '15.00'],
  ['a top-up', '/addon/recharge/pages/recharge', '200元', '确认充值', '200.00'],
] as const) {
  // The tab goes by another name here, because `page` already holds the path from the table.
  test(`${what} whose price isn't the one on the page is asked about before it is paid`, async ({ page: tab, shop, loginAs }) => {
    await loginAs(1)
    await tab.goto(page)
    await top(tab).getByRole('radio', { name: choice }).click()
    if (what === 'a card') await top(tab).getByRole('checkbox').click()
    // Changes the sum between page and popup: the card shows 15.00, but the server now wants
    // 288.00, and the member has to be told both.
    await shop.trouble({ path: 'pay/info/*', data: { money: '288.00', status: 1, pay_type_list: [{ key: 'wechatpay', name: '微信支付', icon: '' }] } })
    await button(tab, buy).click()
    await expect(tab.getByText(`需支付￥288.00，与提交时显示的￥${seen}不同`)).toBeVisible()
    await tab.getByText('先不支付').click()
    await expect(tab.getByText('支付订单')).toBeHidden()
    expect(await shop.posts('pay')).toBe(0)
  })
}
