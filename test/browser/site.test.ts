/*
 * Starts the app against a server that is well, away, partly broken or refusing, and checks what
 * the page shows and how often the log has a request. Trouble is set before the page opens or
 * reloads and lifted before the app is shown again or a retry is tapped. Where retries are counted
 * the page's clock stands still, so that the test decides when the next one falls due.
 */
import type { Page } from '@playwright/test'
import { button, expect, runUntil, type Shop, showAgain, stopClock, test } from './support/app'

/**
 * Matches an address that ends in "/" or in the home page's path. A notice page such as
 * /app/pages/index/close doesn't match, nor does an address with a query behind it.
 */
const HOME = /\/(app\/pages\/index\/index)?$/

const failed = '初始化失败：请检查网络或域名配置'

/** With the clock stopped: lets just so much time pass that the app has asked for the site so often. */
const runUntilAsked = (page: Page, shop: Shop, times: number) => expect(async () => {
  // Each round moves the page on by one second and then wants exactly this number of requests. If
  // a single step brought two more, the count would have passed the goal and no later round could
  // succeed.
  await page.clock.runFor(1000)
  expect(await shop.log('init')).toHaveLength(times)
}).toPass({ intervals: [50] })

test('the first start asks for the site and a newer version once', async ({ page, shop }) => {
  await page.goto('/')
  await expect(page.getByText('今日好价')).toBeVisible()
  expect(await shop.log('init')).toHaveLength(1)
  expect(await shop.log('app/newversion')).toHaveLength(1)
})

test('a server that is away for a while: one message, and all is well when the app is shown again', async ({ page, shop }) => {
  // Before the page opens, so that the first wait between two tries is already under the test's
  // control.
  await stopClock(page)
  await shop.trouble({ path: 'init', code: 500 })
  await page.goto('/')
  // The message must still be hidden before each of the four tries. It may come only after the
  // fourth has failed.
  for (let tries = 1; tries <= 4; tries++) {
    await expect(page.getByText(failed)).toBeHidden()
    await runUntilAsked(page, shop, tries)
  }
  await runUntil(page, failed)
  await shop.trouble()
  await page.clock.resume()
  await showAgain(page)
  // Four failed tries and the one that showing the app again sets off make five.
  await expect.poll(async () => (await shop.log('init')).length).toBe(5)
  // Takes the page five seconds further without waiting for them, so that what is due in that time
  // has happened before the message is looked for.
  await page.clock.runFor(5000)
  await expect(page.getByText('今日好价')).toBeVisible()
  await expect(page.getByText(failed)).toBeHidden()
})

test('who asks for a failed page again gets the whole app back', async ({ page, shop }) => {
  await stopClock(page)
  // The star troubles all paths, so the page's own data fails along with the site.
  await shop.trouble({ path: '*', code: 500 })
  await page.goto('/')
  for (let tries = 1; tries <= 4; tries++) await runUntilAsked(page, shop, tries)
  await runUntil(page, failed)
  await shop.trouble()
  await page.clock.resume()
  await page.getByText('重新加载').click()
  await expect(page.getByText('今日好价')).toBeVisible()
  await expect(page.getByRole('tab', { name: '我的' })).toBeVisible()
})

test('a page that has come without one of its parts offers to read it again', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await shop.trouble({ path: 'member/cash_out/config', text: '<h1>502</h1>', status: 502 })
  // Once the app has started, it asks again by itself.
  await page.goto('/app/pages/member/balance', { waitUntil: 'networkidle' })
  // Lifted before the tap, or the retry would run into the same 502.
  await shop.trouble()
  await expect(button(page, '提现')).toBeHidden()
  await page.getByText('加载失败，点此重试').click()
  await expect(button(page, '提现')).toBeVisible()
  await expect(page.getByText('加载失败，点此重试')).toBeHidden()
})

test('also above the bottom bar of a designed page', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await shop.trouble({ path: 'shop/order/count', text: '<h1>502</h1>', status: 502 })
  await page.goto('/app/pages/member/index', { waitUntil: 'networkidle' })
  await shop.trouble()
  await page.getByText('加载失败，点此重试').click()
  await expect(page.getByText('加载失败，点此重试')).toBeHidden()
})

test('a login that the server no longer knows ends without a word', async ({ page, shop, loginAs }) => {
  await shop.trouble({ path: 'member/member', code: 401, msg: '请先登录' })
  await loginAs(1)
  await page.goto('/')
  // loginAs writes the token only once per tab, so null means that the app itself has dropped it.
  await expect.poll(() => page.evaluate(() => localStorage.getItem('wapToken'))).toBeNull()
  await expect(page.getByText('今日好价')).toBeVisible()
  await expect(page.getByText('请先登录')).toHaveCount(0)
})

// Each row holds the answer's code, the last part of the notice page's path and the text shown
// there.
for (const [code, path, text] of [[402, 'close', '站点已关闭，暂时无法访问'], [403, 'nosite', '站点不存在，暂时无法访问']] as const) {
  test(`answer ${code} leads to the notice, and back home when the site is there again`, async ({ page, shop }) => {
    await page.goto('/')
    await expect(page.getByText('今日好价')).toBeVisible()
    // What the start asks for is refused in quick succession.
    await shop.trouble(...['init', 'diy/diy', 'app/newversion', 'diy/share'].map((path, place) => ({ path, code, late: 300 + 20 * place })), { path: '*', code })
    // The four named requests get their refusal 300, 320, 340 and 360 milliseconds late, so
    // several are still under way when the first one leads to the notice. The others are refused
    // without that delay.
    await page.reload()
    await expect(page.getByText(text)).toBeVisible()
    await expect(page).toHaveURL(new RegExp(`/app/pages/index/${path}$`))

    await shop.trouble()
    await showAgain(page)
    await expect(page.getByText('今日好价')).toBeVisible()
    await expect(page).toHaveURL(HOME)

    // The login reads the site as well, which leads nobody home any more.
    await page.getByRole('tab', { name: '我的' }).click()
    await page.getByText('登录 / 注册').click()
    await expect(page.getByText('手机号登录')).toBeVisible()
    // The address is checked only after the requests have settled. Before that, a late answer
    // could still lead away from the login page.
    await page.waitForLoadState('networkidle')
    await expect(page).toHaveURL(/\/app\/pages\/auth\/index$/)
  })
}

test('who sent a guest is bound once, after the login', async ({ page, shop }) => {
  const binds = async () => (await shop.log('shop_fenxiao/fenxiao_member/bind_pid')).map(({ body }) => body)
  const address = '/?mid=12&from=poster'
  await page.goto(address)
  await expect(page.getByText('今日好价')).toBeVisible()
  // A guest's visit sends no bind, although the address already names who sent them.
  expect(await binds()).toEqual([])

  // Written straight into the open page's storage, so that the next start finds a member logged
  // in.
  await page.evaluate(() => localStorage.setItem('wapToken', 'member-2-test'))
  // Both starts use the same address, and the log keeps growing: after the second it must still
  // hold the single bind with pid 12 from "mid" and source "poster" from "from".
  for (let start = 0; start < 2; start++) {
    // Until the server's answer is there, too.
    await page.goto(address, { waitUntil: 'networkidle' })
    await expect.poll(binds).toEqual([{ pid: 12, source: 'poster' }])
    await expect(page.getByText('今日好价')).toBeVisible()
  }
})
