/*
 * Browser tests of area agents: applying for an area, an application whose answer gets lost, and
 * an agent's own pages. `fillIn` brings the form to the point where it can be sent, and both
 * application tests build on it. The request log shows what the page can't: how often something
 * was sent, and which requests were left out.
 */
import type { Page } from '@playwright/test'
import { button, expect, playAnswer, tapAsItOpens, test, top } from './support/app'

const PAGES = '/addon/tq_area/pages'

const level = (page: Page, name: string) => top(page).getByRole('radio', { name })
/**
 * Matched by its beginning only, so the row is found whatever follows its label.
 */
const areaRow = (page: Page) => top(page).getByRole('button', { name: /^代理区域/ })
const tapArea = (page: Page, name: string) => page.getByRole('option', { name, exact: true }).click()

/** Up to the button: a level that is met, its area, and the agreement. */
async function fillIn(page: Page) {
  // The level comes first, since the form refuses to open the areas without one.
  await level(page, '区级代理').click()
  await expect(top(page).getByText('已满足')).toBeVisible()
  await areaRow(page).click()
  for (const name of ['浙江省', '杭州市', '余杭区']) await tapArea(page, name)
  await top(page).getByRole('checkbox').click()
}

test('a member applies for an area: a level that isn\'t met, one that is, the agreement read in between', async ({ page, shop, loginAs }) => {
  await loginAs(2)
  await page.goto('/app/pages/member/index')
  await page.getByText('区域代理').click()
  await expect(top(page).getByText('您还不是区域代理')).toBeVisible()
  // For somebody who isn't an agent, the page must not ask for an agent's figures at all.
  expect(await shop.log('tq_area/agent/area_order_stat')).toEqual([])
  await button(page, '申请代理区域').click()

  // Tapped before a level is chosen, to see the hint instead of the picker.
  await areaRow(page).click()
  await expect(page.getByText('请先选择代理级别')).toBeVisible()
  await level(page, '市级代理').click()
  await expect(top(page).getByText('未满足')).toBeVisible()
  // The chosen level isn't met, so sending has to stop at a message. The check of the log at the
  // end would show an application that slipped through.
  await button(page, '提交申请').click()
  await expect(page.getByText('您未满足升级条件')).toBeVisible()

  await fillIn(page)
  await top(page).getByRole('link', { name: '区域代理申请协议' }).click()
  await expect(top(page).getByText('合作方式')).toBeVisible()
  await page.goBack()
  // Reading the agreement opens another page; area, consent and level have to be there unchanged
  // on return.
  await expect(top(page).getByText('浙江省-杭州市-余杭区')).toBeVisible()
  await expect(top(page).getByRole('checkbox')).toHaveAttribute('aria-checked', 'true')
  await expect(top(page).getByText('已满足')).toBeVisible()

  await tapAsItOpens(page, button(page, '提交申请'), 'uni-modal')
  await expect(page.getByText('提交成功请等待审核')).toBeVisible()
  await page.getByText('确定', { exact: true }).click()
  await expect(page).toHaveURL(/tq_area\/pages\/index/)
  // The list must have exactly one entry, so a second application would fail here. City and
  // district are only checked to be numbers.
  expect((await shop.log('tq_area/apply')).map(({ body }) => body)).toMatchObject([
    { level_id: 21, checked: true, province_id: 330000, city_id: expect.any(Number), district_id: expect.any(Number), apply_area: '浙江省-杭州市-余杭区' },
  ])
})

test('an application whose answer is lost isn\'t sent again unasked, and what was refused says why', async ({ page, shop, loginAs }) => {
  await loginAs(2)
  await page.goto(`${PAGES}/apply`)
  await fillIn(page)
  // The application reaches the shop, but the page doesn't get to hear the answer.
  await playAnswer(page, 'tq_area/apply', 'lost')
  await button(page, '提交申请').click()
  await expect(page.getByText('没有收到结果')).toBeVisible()
  // After a lost answer the same button has to ask first. The count of one proves that this tap
  // sent nothing.
  await button(page, '提交申请').click()
  await expect(page.locator('uni-modal')).toBeVisible()
  expect(await shop.posts('tq_area/apply')).toBe(1)
  await page.locator('uni-modal').getByText('重新提交').click()
  // Sent again on purpose, the application is refused because the first one did arrive. The form
  // keeps its area.
  await expect(page.getByText('您的申请正在审核，请勿重复提交')).toBeVisible()
  await expect(top(page).getByText('浙江省-杭州市-余杭区')).toBeVisible()
})

test('an agent sees earnings, rewards and team, and withdraws from the commission', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto(`${PAGES}/index`)
  await expect(top(page).getByText('代理区域：浙江省-杭州市')).toBeVisible()
  await expect(top(page).getByText('186 单')).toBeVisible()

  await top(page).getByRole('link', { name: '奖励明细' }).click()
  await expect(top(page).getByText('待结算')).toHaveCount(5)
  await page.mouse.wheel(0, 5000)
  // Scrolling down has to fetch the second page of rewards.
  await expect.poll(async () => (await shop.log('tq_area/agent/reward')).map(({ query }) => query.page)).toContain('2')
  await page.mouse.wheel(0, -9000)
  // The pull below refreshes only from the very top, so the scrolling has to be over first.
  await expect.poll(() => page.evaluate(() => scrollY)).toBe(0)
  // Page 1 was already asked for on opening. With an empty log, finding it again can only come
  // from the pull.
  await shop.clearLog()
  // The drag is sent as raw touch events over the DevTools protocol, which ties this test to
  // Chromium.
  const touch = await page.context().newCDPSession(page)
  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) => touch.send('Input.dispatchTouchEvent', { type, touchPoints })
  await send('touchStart', { x: 200, y: 200 })
  // Ten steps of 30 pixels take the finger from 200 down to 500, so the page sees a movement and
  // not a jump.
  for (let step = 1; step <= 10; step++) await send('touchMove', { x: 200, y: 200 + step * 30 })
  await send('touchEnd')
  await expect.poll(async () => (await shop.log('tq_area/agent/reward')).map(({ query }) => query.page)).toContain('1')
  await page.goBack()

  await shop.trouble({ path: 'tq_area/agent/teamAgent', text: '', status: 502 })
  await top(page).getByRole('link', { name: '我的团队' }).click()
  await expect(button(page, '重新加载')).toBeVisible()
  // Called without arguments, it ends the failure, so that loading again can succeed.
  await shop.trouble()
  await button(page, '重新加载').click()
  await expect(top(page).getByText('12450.75')).toBeVisible()
  await page.goBack()

  // A double tap still has to end on the withdrawal page.
  await button(page, '提现').dblclick()
  await expect(page).toHaveURL(/apply_cash_out/)
  await expect(top(page).getByText('86.40')).toBeVisible()
})
