/*
 * Checks the team, task and sales reward pages of a distributor, logged in as member 1 before each
 * test. Many tests hold one answer back or make it fail, go on using the page, and then look
 * whether old data has replaced newer data or an unknown figure has turned into 0. Calling trouble
 * without arguments lifts what was set before, which has to happen before a reload is expected to
 * succeed.
 */
import type { Page } from '@playwright/test'
import { button, expect, playAnswer, test, top } from './support/app'

const PAGES = '/addon/shop_fenxiao/pages'

const tab = (page: Page, name: string) => top(page).getByRole('tab', { name, exact: true })
const shows = (page: Page, text: string | RegExp) => expect(top(page).getByText(text).first()).toBeVisible()
/** What stands above a label. */
const figure = (page: Page, label: string) => top(page).locator('uni-view', { has: page.getByText(label, { exact: true }) }).last().locator('uni-text').first()

test.beforeEach(({ loginAs }) => loginAs(1))

test('a distributor looks through her team by its sources, also without network in between', async ({ page, shop }) => {
  await page.goto(`${PAGES}/team`)
  await shows(page, '阿澈')
  const choose = async (source: string) => {
    await top(page).getByRole('button', { name: /^来源/ }).click()
    await page.getByRole('radio', { name: source }).click()
  }
  // The list of the first source is held back until the second one shows. When it comes at last it
  // belongs to a choice already left, and must not replace the newer list.
  const answer = await playAnswer(page, 'shop_fenxiao/fenxiao/team?source=community', 'late')
  await choose('种草社区')
  await choose('商品分享')
  await shows(page, '栗子妈')
  await answer()
  await expect(top(page).getByText('阿澈')).toHaveCount(0)

  await shop.trouble({ path: 'shop_fenxiao/fenxiao/team', text: '', status: 502 })
  await choose('全部')
  await expect(button(page, '重新加载')).toBeVisible()
  await shop.trouble()
  await button(page, '重新加载').click()
  await shows(page, '阿澈')
  await tab(page, '间推').click()
  await shows(page, '上级服务商:栗子妈')
  // The five requests are the first load, the two sources, the failed choice of all, and its
  // reload. Choosing all sends no source, and changing the tab asks nothing more of this path.
  expect((await shop.log('shop_fenxiao/fenxiao/team')).map(({ query }) => query)).toEqual([{}, { source: 'community' }, { source: 'goods' }, {}, {}])
  await expect(page).toHaveURL(/pages\/team/)
})

for (const name of ['team', 'child_fenxiao']) {
  test(`who has no team reads so, and may ask again (${name})`, async ({ page, shop }) => {
    // The refusal comes as an ordinary answer with code 0, and the page has to show its msg.
    await shop.trouble({ path: `shop_fenxiao/fenxiao/${name}`, code: 0, msg: '您还不是服务商' })
    // Once the app has started, it asks again by itself.
    await page.goto(`${PAGES}/${name}`, { waitUntil: 'networkidle' })
    await expect(top(page).getByText('您还不是服务商')).toBeVisible()
    await shop.trouble()
    await button(page, '重新加载').click()
    await expect(top(page).getByText('您还不是服务商')).toBeHidden()
  })
}

test('a level with a long name makes no page wider than the phone', async ({ page }) => {
  await page.route('**/api/shop_fenxiao/**', async (route) => {
    const response = await route.fetch()
    // The lookbehind matches the empty spot right after the opening quote, so nothing is replaced:
    // 4 characters times 10 put 40 in front of each real name.
    await route.fulfill({ response, body: (await response.text()).replace(/(?<="level_name":")/g, '华东大区'.repeat(10)) })
  })
  for (const name of ['team', 'child_fenxiao', 'order']) {
    await page.goto(`${PAGES}/${name}`)
    // The long name must be on the page before the width is measured, or an empty page would pass.
    // A scrollWidth above the phone's 390 means that something sticks out sideways.
    await shows(page, '华东大区')
    expect(await page.evaluate(() => document.documentElement.scrollWidth), name).toBe(390)
  }
})

test('a task that runs: its clock, how far it is, and what it has paid', async ({ page }) => {
  await page.goto(`${PAGES}/task_rewards`)
  const task = top(page).getByRole('link', { name: /春日口粮推广赛/ })
  // The hours run on past a day instead of turning into days: the clock must start between 70 and
  // 79 hours.
  await expect(task.getByRole('timer')).toHaveText(/^7\d:\d\d:\d\d$/)
  await expect(task).toContainText('355.50/500.00元')

  // Held back while the next tab is opened, this list must not show under that tab when it
  // arrives.
  const answer = await playAnswer(page, 'shop_fenxiao/task/lists?*status=1*', 'late')
  await tab(page, '未开始').click()
  await tab(page, '已结束').click()
  await shows(page, '年货节推广')
  await answer()
  await expect(top(page).getByText('夏日清凉推广季')).toHaveCount(0)

  await tab(page, '进行中').click()
  await task.click()
  await shows(page, '累计领取1次奖励共计8.00元')
  await top(page).getByRole('link', { name: '奖励明细' }).click()
  await shows(page, '+8.00')
  await shows(page, /^预计于 .* 发放该奖励$/)
  await tab(page, '已发放').click()
  await shows(page, '暂无奖励明细')
})

test('from the sales rewards to a period and its ranking', async ({ page }) => {
  await page.goto(`${PAGES}/sale`)
  await expect(figure(page, '待发放（元）')).toHaveText('40.00')
  await button(page, '奖励规则').click()
  await expect(page.getByRole('dialog')).toContainText('前3名，返30.00元')
  await page.getByText('知道了').click()
  await top(page).getByText('销售金额：1860.50').click()
  // She has sold 1860.50, and 1860.50 + 139.41 = 1999.91 is where the 30.00 begin. Until then her
  // fourth place falls into places 4 to 10, which bring 10.00.
  await shows(page, '再卖139.41元可获得30.00元')
  await shows(page, '团队销售第 4-10 名，奖金 10.00 元')
  await top(page).getByRole('link', { name: '排行榜' }).click()
  await shows(page, '排名：第4名')
  await shows(page, '橘子汽水')
})

test('the period that runs keeps no others waiting, and comes once, where it belongs', async ({ page, shop }) => {
  const sales = top(page).getByText(/^销售金额/)
  // The running period comes from its own request, held back here. The 5 past periods, 3 paid and
  // 2 waiting, must show without it. Once it arrives, the paid ones stay at 3, and it leads the
  // waiting ones, making 3 of them too.
  const answer = await playAnswer(page, 'shop_fenxiao/sale_ranking_now?', 'late')
  await page.goto(`${PAGES}/sale`)
  await expect(sales).toHaveCount(5)
  await tab(page, '已发放').click()
  await expect(sales).toHaveCount(3)
  await answer()
  await expect(sales).toHaveCount(3)
  await tab(page, '待发放').click()
  await expect(sales).toHaveText(['销售金额：1860.50', '销售金额：2035.00', '销售金额：1204.80'])

  // Now the list itself brings the running period as well, and it must still show only once. With
  // an empty list it has to remain under the waiting ones, without the notice that there is
  // nothing.
  const row = { period_id: 8, is_settlement: 0, sale_end_time: '2027-01-20 00:00:00', order_money: '1860.50', is_send: 0 }
  await shop.trouble({ path: 'shop_fenxiao/sale_member', data: { data: [row], total: 1 } })
  await tab(page, '全部').click()
  await expect(sales).toHaveCount(1)
  await shop.trouble({ path: 'shop_fenxiao/sale_member', data: { data: [], total: 0 } })
  await tab(page, '已发放').click()
  await shows(page, '暂无销售奖励记录')
  await tab(page, '待发放').click()
  await expect(sales).toHaveText(['销售金额：1860.50'])
  await expect(top(page).getByText('暂无销售奖励记录')).toHaveCount(0)
})

test('what couldn\'t be read is no 0, and the rest shows', async ({ page, shop }) => {
  await shop.trouble(...['sale/config', 'sale_member_commission', 'sale_member', 'sale_ranking_now'].map(path => ({ path: `shop_fenxiao/${path}`, text: '', status: 502 })))
  await page.goto(`${PAGES}/sale`, { waitUntil: 'networkidle' })
  await expect(figure(page, '待发放（元）')).toHaveText('--')
  await shop.trouble()
  await button(page, '重新加载').click()
  await expect(figure(page, '待发放（元）')).toHaveText('40.00')
  await shows(page, '销售金额：1860.50')

  // This answer has the sales but no reward of her own, so the one figure reads -- while the other
  // is known.
  await shop.trouble({ path: 'shop_fenxiao/sale_member/8', data: { is_settlement: 0, order_money: '1860.50', sale_start_time: '2026-12-21 00:00:00', sale_end_time: '2027-01-20 00:00:00' } })
  await top(page).getByText('销售金额：1860.50').click()
  await shows(page, '奖励周期：2026.12.21-2027.01.20')
  await expect(figure(page, '个人奖金（元）')).toHaveText('--')
  await expect(figure(page, '团队销售（元）')).toHaveText('1860.50')
})

test('only the site says that rewards are off', async ({ page, shop }) => {
  // Off may come as the number 0 or as the text '0', and both must count.
  await shop.trouble({ path: 'shop_fenxiao/task/config', data: { is_open: 0 } }, { path: 'shop_fenxiao/sale/config', data: { is_open: '0' } })
  await page.goto(`${PAGES}/task_rewards`)
  await shows(page, '任务奖励设置未开启')
  // Nor do they show until it has said so.
  const answer = await playAnswer(page, 'shop_fenxiao/sale/config?', 'late')
  await page.goto(`${PAGES}/sale`)
  // The list has been asked for while the settings are still held back, so what follows proves
  // that the page waits for them before it shows rewards.
  await expect.poll(() => shop.log('shop_fenxiao/sale_member')).toHaveLength(1)
  await expect(top(page).getByText('待发放')).toHaveCount(0)
  answer()
  await shows(page, '销售奖励设置未开启')
  await shop.trouble({ path: 'shop_fenxiao/task/config', text: '', status: 502 })
  await page.goto(`${PAGES}/task_rewards`)
  await shows(page, '春日口粮推广赛')
})

test('pages without their id, or with one that is gone, lead to the list', async ({ page }) => {
  // Without an id the page moves to the list by itself; with an unknown id, such as 99, it stays
  // until the button is pressed. The $ in the pattern keeps sale_detail from passing as sale.
  for (const [name, said, list] of [['task_detail', '缺少任务奖励id', 'task_rewards'], ['task_rewards_detail', '缺少任务奖励id', 'task_rewards'], ['sale_detail', '缺少销售奖励id', 'sale'], ['sale_ranking', '缺少参数id', 'sale'], ['task_detail?id=99', '任务不存在', 'task_rewards'], ['sale_detail?id=99', '销售周期不存在', 'sale']]) {
    await page.goto(`${PAGES}/${name}`)
    await expect(page.getByText(said!).first()).toBeVisible()
    if (name!.includes('99')) await button(page, '返回列表').click()
    await expect(page).toHaveURL(new RegExp(`pages/${list}$`))
  }
})
