/*
 * Drives the rebate pages in a browser, while the shop behind them can be told to refuse, to hold
 * an answer back or to end a login. Most steps follow one pattern: act, then wait for a text,
 * since expect retries until the page has caught up. The request log is read as well, to prove
 * that tabs and scrolling work on a list that is already loaded. What the pages show is tied to
 * the shop's prepared data, so a change there changes the expected figures here.
 */
import type { Page } from '@playwright/test'
import { button, expect, playAnswer, signIn, test, top } from './support/app'

const PAGES = '/addon/tq_newman/pages'

/**
 * Exact, so that a tab whose name merely contains the word isn't matched too.
 */
const tab = (page: Page, name: string) => top(page).getByRole('tab', { name, exact: true })
/** What stands above a label. */
const figure = (page: Page, label: string) => top(page).locator('uni-view', { has: page.getByText(label, { exact: true }) }).last().locator('uni-text').first()

test('a member follows a rebate: this month, an activity, its progress and its rewards', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto('/app/pages/member/index')
  await page.getByText('推广返利').click()
  // A string in toHaveText is compared with the whole text, so '1' can't pass on the '11' of this
  // month.
  await expect(figure(page, '新增订单')).toHaveText('1')
  await tab(page, '本月').click()
  await expect(figure(page, '新增订单')).toHaveText('11')

  await top(page).getByText('春季焕新推广返利').first().click()
  await expect(top(page).getByText('3. 第4单将重新开始新的循环，按第1单计算')).toBeVisible()
  await button(page, '推广进度').click()
  // A fourth order begins a new round as its first, so a round has three. The 8 orders counted
  // further down are two full rounds and two more (8 = 2 × 3 + 2): round 3, order 2, one short of
  // the third.
  await expect(top(page).getByText('第3轮 · 第2单')).toBeVisible()
  await expect(top(page).getByText('再推广1单即可获得8%奖励')).toBeVisible()
  await button(page, '继续推广赚奖励').dblclick()
  await button(page, '我的奖励').click()
  await expect(figure(page, '推广单数')).toHaveText('8')
  // Read before a tab is touched: one request, with no status in its query. The log still has one
  // entry after both tabs, so they divide the loaded list, and 3 settled and 5 pending make up the
  // 8.
  const all = await shop.log('tq_newman/activity/reward')
  await tab(page, '已结算').click()
  await expect(top(page).getByText('订单号:')).toHaveCount(3)
  await tab(page, '待结算').click()
  await expect(top(page).getByText('订单号:')).toHaveCount(5)
  expect(all.map(({ query }) => query)).toEqual([{ activity_id: '61' }])
  expect(await shop.log('tq_newman/activity/reward')).toHaveLength(1)
})

test('figures belong to their range, and none are shown that nobody has told', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  // No times here: the app asks more than once while starting, and a fault that ran out would let
  // the second answer replace the message.
  await shop.trouble({ path: 'tq_newman/index', code: 0, msg: '系统维护中' })
  // Once the app has started, it asks again by itself.
  await page.goto(`${PAGES}/index`, { waitUntil: 'networkidle' })
  await expect(top(page).getByText('系统维护中')).toBeVisible()
  // This would pass at once on a page still empty, so the message is awaited first.
  await expect(top(page).getByText('0.00')).toHaveCount(0)
  await shop.trouble()
  await button(page, '重新加载').click()
  await expect(figure(page, '新增订单')).toHaveText('1')

  // The answer for this week is held back while the member moves on to this month. When answer()
  // lets it go, it arrives after the newer one and must not overwrite the 11.
  const answer = await playAnswer(page, 'tq_newman/index?', 'late')
  await tab(page, '本周').click()
  await tab(page, '本月').click()
  await expect(figure(page, '新增订单')).toHaveText('11')
  await answer()
  await expect(figure(page, '新增订单')).toHaveText('11')
})

test('a guest sees nothing of the member before, and logs in on the page', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto(`${PAGES}/index`)
  await expect(top(page).getByText('栗子妈')).toBeVisible()
  // One refusal only: the login further down needs its own request for the figures to succeed.
  await shop.trouble({ path: 'tq_newman/index', code: 401, times: 1 })
  await tab(page, '本周').click()
  await expect(top(page).getByText('未登录')).toBeVisible()
  for (const text of ['暂无活动', '暂无推广记录', '暂无返利记录']) await expect(top(page).getByText(text)).toBeVisible()
  await button(page, '登录').click()
  await signIn(page, 'linxia')
  await expect(page).toHaveURL(/tq_newman\/pages\/index/)
  await expect(top(page).getByText('栗子妈')).toBeVisible()
})

test('the rewards of all activities are drawn as the member scrolls', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto(`${PAGES}/index`)
  await top(page).getByRole('link', { name: '累计返利(元)' }).click()
  // The single logged request, without a query, brings the rewards of all activities. 20 are drawn
  // at first, the other 13 on scrolling.
  await expect(top(page).getByText('订单号:')).toHaveCount(20)
  await page.mouse.wheel(0, 9000)
  await expect(top(page).getByText('订单号:')).toHaveCount(33)
  await expect(top(page).getByText('没有更多了')).toBeVisible()
  await tab(page, '已结算').click()
  // The list was scrolled to its end, so changing the tab has to bring it back to the top.
  await expect(top(page).getByText('订单号:').first()).toBeInViewport()
  expect((await shop.log('tq_newman/activity/reward')).map(({ query }) => query)).toEqual([{}])
})

test('the pages of an activity lead to the list without one', async ({ page }) => {
  // Both pages need an id in their address. Without it they say so and move on to the list of
  // activities.
  for (const name of ['detail', 'process']) {
    await page.goto(`${PAGES}/${name}`)
    await expect(page.getByText('缺少活动id')).toBeVisible()
    await expect(page).toHaveURL(/tq_newman\/pages\/activity/)
  }
  await expect(button(page, '已结束')).toHaveCount(1)
  await button(page, '已结束').click()
  // Tapping an activity that has ended leaves the member on the list, while the one tapped next
  // opens with its id.
  await expect(page).toHaveURL(/pages\/activity/)
  await button(page, '立即参与').last().click()
  await expect(top(page).getByText('夏日清凉专场')).toBeVisible()
  await expect(page).toHaveURL(/detail\?id=63/)
})
