/*
 * Checks what the browser version offers in place of things that need a phone: login, payment,
 * sharing, typed codes and updates. Every test starts with playRealShop. Several assert that
 * something is absent, which would also hold on a page that has not loaded yet, so they first wait
 * for an answer or for other content.
 */
import type { Page } from '@playwright/test'
import { button, expect, field, playRealShop, test, top } from './support/app'

// In the browser version of a real shop nothing is played that only a phone has.

/** Opens a page and waits until it has this answer, and has had its turn to show what it brings. */
async function openWith(page: Page, address: string, path: string) {
  // The wait begins before the page is opened, since a quick answer could otherwise pass
  // unnoticed.
  const answer = page.waitForResponse(`**/api/${path}?*`)
  await page.goto(address)
  await (await answer).finished()
  // The timer set within a frame runs after that frame's callbacks, which gives the page time to
  // draw what the answer brought.
  await page.evaluate(() => new Promise(shown => requestAnimationFrame(() => setTimeout(shown))))
}

/**
 * Builds a payment answer that offers just the given ways to pay, each with its key as its name.
 */
const offer = (...keys: string[]) => ({ path: 'pay/info/*', data: { money: '25.80', status: 1, pay_type_list: keys.map(key => ({ key, name: key, icon: '' })) } })

test.beforeEach(({ page }) => playRealShop(page))

test('a guest logs in by number or password, not by a carrier or WeChat', async ({ page }) => {
  await openWith(page, '/app/pages/auth/index', 'login/config')
  await expect(button(page, '手机号登录')).toBeVisible()
  await expect(button(page, '本机号码一键登录')).toBeHidden()
  await button(page, '手机号登录').click()
  await expect(button(page, '账号密码登录')).toBeVisible()
  await expect(button(page, '微信登录')).toBeHidden()
})

test('paid by what works here; where nothing does, the app is named', async ({ page, shop, loginAs }) => {
  await loginAs(2)
  await page.goto('/app/pages/friendspay/money?id=2&type=demo')
  // None of these three can be used here, so the page must name the app and show no button to pay.
  await shop.trouble(offer('wechatpay', 'alipay', 'virtualpay'))
  await page.getByText('慷慨帮付').click()
  await expect(page.getByText('浏览器里暂时不能付款，请在蓝榆舍 App 里支付')).toBeVisible()
  await expect(page.getByRole('button', { name: '确认支付' })).toBeHidden()
  await page.getByRole('button', { name: '我知道了' }).click()

  await shop.trouble()
  await page.getByText('慷慨帮付').click()
  // With the shop's own answer back, one way to pay is left. The balance is then read from the
  // shop, not from the page, to prove that the money was taken.
  await expect(page.getByRole('dialog').getByRole('checkbox')).toHaveCount(1)
  await page.getByRole('button', { name: '确认支付' }).click()
  await expect(page.getByText('支付成功')).toBeVisible()
  expect(await shop.api('GET', 'member/member', undefined, 2)).toMatchObject({ balance: '9.20' })
})

test('a payment page that the server names is opened', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto('/app/pages/friendspay/money?id=5&type=demo')
  // The altered offer holds for one request, after which the shop answers for itself again.
  await shop.trouble({ ...offer('wechatpay', 'webpay'), times: 1 })
  await page.getByText('慷慨帮付').click()
  await page.getByRole('button', { name: '确认支付' }).click()
  // The words are those of the button just pressed, so they are looked for inside the frame, where
  // the payment page has to open.
  await expect(page.frameLocator('iframe').getByText('确认支付')).toBeVisible()
})

test('sharing copies the link, and says so', async ({ page, context, baseURL }) => {
  // Reading the clipboard from a page needs this permission; without it the copied link could not
  // be compared.
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  await page.goto('/addon/shop/pages/goods/detail?sku_id=102')
  await button(page, '分享').click()
  await page.getByRole('button', { name: '复制链接' }).click()
  await expect(page.getByText('链接已复制，发给好友吧')).toBeVisible()
  // A string given to toMatch has to be contained as it stands, so ? and . are plain characters
  // and more parameters may follow.
  expect(await page.evaluate(() => navigator.clipboard.readText())).toMatch(`${baseURL}/addon/shop/pages/goods/detail?sku_id=102`)
  await expect(page.getByText('分享到朋友圈')).toBeHidden()
})

test('staff type codes, as nothing can be scanned', async ({ page, loginAs }) => {
  await loginAs(2)
  await page.goto('/app/pages/scan/index')
  await expect(page.getByText('浏览器里不能扫码，请在蓝榆舍 App 里扫一扫')).toBeVisible()
  await page.goto('/app/pages/verify/index')
  await field(page, '请输入核销码').fill('8890021358')
  await expect(button(page, '扫码核销')).toBeHidden()
  await button(page, '查询').click()
  await button(page, '确认核销').click()
  // After one code is confirmed the empty form has to come back, ready for the next.
  await button(page, '继续核销').click()
  await expect(field(page, '请输入核销码')).toBeVisible()
})

test('no update of the phone\'s app is offered', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  // A newer version that is even marked as forced must bring up no notice. The page is opened by
  // openWith, so the count of 0 is taken after this answer has arrived.
  await shop.trouble({ path: 'app/newversion', data: { version_code: 101, version_name: '1.1.0', version_desc: '更快', is_forced_upgrade: 1, upgrade_type: 'app' } })
  await openWith(page, '/app/pages/setting/index', 'app/newversion')
  await expect(top(page).getByText('修改密码')).toBeVisible()
  await expect(page.getByText(/新版本|版本更新/)).toHaveCount(0)
})
