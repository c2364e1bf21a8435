import type { Page } from '@playwright/test'
import { expect, playAnswer, signIn, test } from './support/app'

const PAGES = '/addon/tq_newman/pages'

const top = (page: Page) => page.locator('uni-page').last()
const button = (page: Page, name: string) => top(page).getByRole('button', { name, exact: true })
const tab = (page: Page, name: string) => top(page).getByRole('tab', { name, exact: true })
/** What stands above a label. */
const figure = (page: Page, label: string) => top(page).locator('uni-view', { has: page.getByText(label, { exact: true }) }).last().locator('uni-text').first()

test('a member follows a rebate: this month, an activity, its progress, the rewards of it and of all', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto('/app/pages/member/index')
  await page.getByText('推广返利').click()
  await expect(figure(page, '新增订单')).toHaveText('1')
  await tab(page, '本月').click()
  await expect(figure(page, '新增订单')).toHaveText('11')

  await top(page).getByText('春季焕新推广返利').first().click()
  await expect(top(page).getByText('3. 第4单将重新开始新的循环，按第1单计算')).toBeVisible()
  await button(page, '推广进度').click()
  await expect(top(page).getByText('第3轮 · 第2单')).toBeVisible()
  await expect(top(page).getByText('再推广1单即可获得8%奖励')).toBeVisible()
  await button(page, '继续推广赚奖励').click()
  await button(page, '我的奖励').click()
  await expect(figure(page, '推广单数')).toHaveText('8')
  const all = await shop.log('tq_newman/activity/reward')
  await tab(page, '已结算').click()
  await expect(top(page).getByText('订单号:')).toHaveCount(3)
  await tab(page, '待结算').click()
  await expect(top(page).getByText('订单号:')).toHaveCount(5)
  expect(all.map(({ query }) => query)).toEqual([{ activity_id: '1' }])
  expect(await shop.log('tq_newman/activity/reward')).toHaveLength(1)
})
