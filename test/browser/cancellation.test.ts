/*
 * Takes members through closing their account and compares what the page says, what the server
 * still answers for them, and what the phone keeps in localStorage. The cancel requests are
 * counted as well, so a double tap can't pass unnoticed. Failing, late and lost answers are staged
 * to separate what the server did from what the member has been told.
 */
import type { Page } from '@playwright/test'
import { button, expect, playAnswer, test, top } from './support/app'

/**
 * A fragment of the toast's text is enough, as getByText matches parts of a text unless told
 * otherwise.
 */
const said = (page: Page, text: string) => expect(page.locator('uni-toast').getByText(text)).toBeVisible()

/** The server's answer to somebody whose account is gone. */
const isGone = async (page: Page, member: number) =>
  (await (await page.request.get('/api/member/member', { headers: { token: `member-${member}-test` } })).json()).code === 401

test('an account with money, points and open orders stays', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto('/app/pages/setting/index')
  await top(page).getByText('注销账号').click()
  await expect(top(page).getByText('未清零，请先使用或提现')).toBeVisible()
  await expect(top(page).getByText('存在未完成订单')).toBeVisible()
  // The button may be pressed although the conditions aren't met. The refusal is a toast, with no
  // question and no request, which the hidden dialog and the empty log confirm.
  await button(page, '确认注销').click()
  await said(page, '当前不满足注销条件')
  await expect(page.locator('uni-modal')).toBeHidden()
  expect((await shop.log('member/cancel')).length).toBe(0)
})

test('an empty account ends after a question', async ({ page, shop, loginAs }) => {
  await loginAs(3)
  await page.goto('/app/pages/member/cancel')
  await button(page, '确认注销').click()
  // Declining comes first: the account must still answer before the question is asked a second
  // time.
  await page.locator('uni-modal').getByText('取消', { exact: true }).click()
  expect(await isGone(page, 3)).toBe(false)
  await button(page, '确认注销').click()
  // Two quick taps on the confirmation may send a single request; the log is counted at the end.
  await page.locator('uni-modal').getByText('确认注销', { exact: true }).dblclick()
  await said(page, '账号已注销')
  await expect(page).toHaveURL(/\/$|pages\/index\/index/)
  expect(await isGone(page, 3)).toBe(true)
  // toBeFalsy accepts a removed token (null) as well as an emptied one.
  expect(await page.evaluate(() => localStorage.getItem('wapToken'))).toBeFalsy()
  expect((await shop.log('member/cancel')).length).toBe(1)
})

test('without an answer nobody reads that their account is gone; whoever goes on has to log in', async ({ page, shop, loginAs }) => {
  await loginAs(3)
  await page.goto('/app/pages/member/cancel')
  // The request still reaches the server, which logs it, but the page doesn't get to read the
  // answer. So the page may claim neither success nor failure.
  await playAnswer(page, 'member/cancel?*', 'lost')
  await button(page, '确认注销').click()
  await page.locator('uni-modal').getByText('确认注销', { exact: true }).click()
  await said(page, '没有收到结果')
  await expect(button(page, '确认注销')).toBeEnabled()
  await expect(page.getByText('账号已注销')).toBeHidden()
  // A page that needs a login shows what the phone still holds: without a token it leads to the
  // login.
  await page.goto('/app/pages/setting/index')
  await expect(page).toHaveURL(/pages\/auth/)
  expect(await page.evaluate(() => localStorage.getItem('wapToken'))).toBeFalsy()
  expect((await shop.log('member/cancel')).length).toBe(1)
})

test('without an answer nobody reads that the shop has no way out', async ({ page, shop, loginAs }) => {
  await loginAs(3)
  await shop.trouble({ path: 'member/cancel/check', text: '', status: 502 })
  // Once the app has started, it asks again by itself.
  await page.goto('/app/pages/member/cancel', { waitUntil: 'networkidle' })
  // The failure has to end before the button is pressed, or the second reading would fail like the
  // first.
  await shop.trouble()
  await expect(top(page).getByText('暂未开启账号注销功能')).toBeHidden()
  await button(page, '重新加载').click()
  await expect(top(page).getByText('无未完成订单')).toBeVisible()
  // Unlike a 502, code 0 with a message is the shop's own word, so here the page may repeat it.
  await shop.trouble({ path: 'member/cancel/check', code: 0, msg: '功能未开启' })
  await page.reload()
  await expect(top(page).getByText('功能未开启', { exact: true })).toBeVisible()
})

test('who leaves before the answer is logged out as well, and the phone keeps nothing of theirs', async ({ page, loginAs }) => {
  const kept = () => page.evaluate(() => localStorage.getItem('cashOutAccountType'))
  await loginAs(3)
  await page.goto('/app/pages/member/balance')
  await button(page, '提现').click()
  await expect.poll(kept).toContain('money')
  await page.goto('/app/pages/setting/index')
  await top(page).getByText('注销账号').click()
  const release = await playAnswer(page, 'member/cancel?*', 'late')
  await button(page, '确认注销').click()
  await page.locator('uni-modal').getByText('确认注销', { exact: true }).click()
  // The account must be gone on the server while the answer is still held back. Going back earlier
  // would test a member whose login still works.
  await expect.poll(() => isGone(page, 3)).toBe(true)
  await page.goBack()
  await expect(page).toHaveURL(/pages\/auth/)
  release()
  await said(page, '账号已注销')
  expect(await kept()).toBeNull()
})
