/*
 * Plays the member who invites, the friend who follows the link and the guest who has to log in,
 * and checks both what the pages show and what reached the server. Requests are read back from
 * shop.log, the server's own state through shop.api, and shop.trouble makes answers fail until it
 * is called again without arguments. The link's page moves on by a timer, so a test that must act
 * before that stops the page's clock first and then lets time run by hand.
 */
import type { Page } from '@playwright/test'
import { button, expect, playAnswer, runUntil, signIn, stopClock, tapAsItOpens, test, top } from './support/app'

const PAGES = '/addon/invitation_direct/pages/invitation'
/**
 * The three ids come back in the checks below: poster 7 in the poster's request, activity 12 and
 * reward 1 in the list of friends.
 */
const RULE = `${PAGES}/detail?rules_id=1&invitation_id=12&poster_id=7`

/**
 * Every view around the name matches the text, up to the whole page. The timer leaves only those
 * that hold a countdown as well, and last() takes the innermost, since nested elements come after
 * those around them.
 */
const card = (page: Page, name: string) => top(page).locator('uni-view', { hasText: name }).filter({ has: page.getByRole('timer') }).last()

/** Opens the page of a friend's link, which moves on by itself when the clock does. */
async function land(page: Page) {
  // Stopped before the page loads, or its timer could lead away before the caller has looked or
  // acted.
  await stopClock(page)
  await page.goto(`${PAGES}/landing?mid=1`)
  await runUntil(page, '登录判断中')
}

test('a member invites friends to a reward: poster and link know who sent them', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto('/app/pages/member/index')
  await page.getByText('邀请好礼').click()
  // Minutes and seconds may be any number, as time passes while the page loads; "2天 05时 9分 3秒"
  // fits. Only the hours are padded to two digits.
  await expect(card(page, '邀新得积分')).toContainText(/倒计时:2天 0\d时 \d+分 \d+秒\s*邀:3人/)
  await card(page, '邀新得积分').getByText('邀请好友').click()
  await expect(top(page).getByText('每邀请3名新客积分您可获得')).toBeVisible()
  // One friend has come and two places are open, which makes the three of 邀:3人.
  await expect(top(page).getByText('已邀请')).toHaveCount(1)
  await expect(top(page).getByText('待邀请')).toHaveCount(2)

  await tapAsItOpens(page, button(page, '立即邀请'), '[role=dialog]')
  await expect(page.getByRole('dialog').locator('img')).toHaveAttribute('src', /upload\/mine/)
  // The whole list is compared, so a second request for the same poster would fail here, too.
  expect((await shop.log('poster')).map(({ query }) => query)).toEqual([{ id: '7', type: 'shop_invitation_marketing_activity', param: { member_id: '1' } }])
  await page.getByRole('button', { name: '复制小程序链接' }).click()
  // The tap doesn't wait for the request; until it is logged, ?. gives undefined and the poll goes
  // on.
  await expect.poll(async () => (await shop.log('poster/shortlink'))[0]?.query).toEqual({ page: `${PAGES}/landing`, query: '?mid=1' })
})

test('a reward opens only with the activity that it belongs to, and its poster', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await shop.trouble({ path: 'invitation_direct/invitationInfo', text: '', status: 502 })
  await page.goto(`${PAGES}/index`)
  await card(page, '邀新得积分').getByText('邀请好友').click()
  // A second request shows that the first has failed. Checked any sooner, the address would still
  // be the index whatever the tap does.
  await expect.poll(async () => (await shop.log('invitation_direct/invitationInfo')).length).toBeGreaterThan(1)
  await expect(page).toHaveURL(/index/)
  await shop.trouble()
  await card(page, '邀新得积分').getByText('邀请好友').click()
  await expect(page).toHaveURL(/detail\?rules_id=1&invitation_id=12&poster_id=7/)
})

test('right after the start an invitation waits for the member\'s id', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  const answer = await playAnswer(page, 'member/member?', 'late')
  await stopClock(page)
  await page.goto(RULE)
  await runUntil(page, '立即邀请')
  await button(page, '立即邀请').click()
  // The one tap is kept: the button is disabled and no poster is asked for. Once the member's id
  // is here, the request goes out without a second tap.
  await expect(button(page, '立即邀请')).toHaveAttribute('aria-disabled', 'true')
  expect(await shop.log('poster')).toEqual([])
  await page.clock.resume()
  answer()
  await expect.poll(async () => (await shop.log('poster'))[0]?.query).toMatchObject({ param: { member_id: '1' } })
})

test('a friend with an account is led from the link to the activity, and counts for the one who sent it', async ({ page, shop, loginAs }) => {
  await loginAs(3)
  await land(page)
  await page.clock.resume()
  await expect(page).toHaveURL(/invitation\/index/)
  await expect(page.getByText('登录判断中')).toBeHidden()
  // Asked as member 3 for the referrer, then as member 1, whose id the link carries as mid, for
  // the friends who came.
  expect(await shop.api('GET', 'shop_fenxiao/fenxiao_member', undefined, 3)).toMatchObject({ referrer_referral_code: 'LYS01' })
  const friends = await shop.api<{ total: number }>('GET', 'invitation_direct/getInvitationRecordList?rules_id=1', undefined, 1)
  expect(friends.total).toBe(2)
})

test('who leaves the link\'s page before it moves on is left alone', async ({ page, loginAs }) => {
  await loginAs(3)
  await land(page)
  await page.locator('.uni-page-head-btn').first().click()
  await expect(page).not.toHaveURL(/landing/)
  // The clock still stands, so a timer left over from the link's page gets its chance only here.
  // Without this the checks below would pass for lack of time.
  await page.clock.runFor(2000)
  await expect(page.getByText('登录判断中')).toBeHidden()
  await expect(page).not.toHaveURL(/invitation/)
})

test('a guest logs in on the way: from the link to the shop, from a reward back to it', async ({ page, shop }) => {
  await page.goto(`${PAGES}/landing?mid=1`)
  // Two quick taps must not leave a second login page that would show after signing in.
  await button(page, '登录').dblclick()
  await signIn(page, 'mimi')
  await expect(page).not.toHaveURL(/auth|invitation/)
  await expect.poll(async () => shop.api('GET', 'shop_fenxiao/fenxiao_member', undefined, 3)).toMatchObject({ referrer_referral_code: 'LYS01' })

  // The login is kept in localStorage; cleared before the next goto, the page starts as a guest's,
  // with all three places open.
  await page.evaluate(() => localStorage.clear())
  await page.goto(RULE)
  await expect(top(page).getByText('待邀请')).toHaveCount(3)
  await button(page, '立即邀请').click()
  await signIn(page, 'linxia')
  await expect(page).toHaveURL(/detail\?.*poster_id=7/)
  // Two and not one as in the first test, since the friend who followed the link above counts by
  // now.
  await expect(top(page).getByText('已邀请')).toHaveCount(2)
})

test('a reward whose time runs out is reported once, and what the app does by itself fails in silence', async ({ page, shop }) => {
  await shop.trouble({ path: 'invitation_direct/message', text: '', status: 502 }, { path: 'invitation_direct/rules/close/*', text: '', status: 502 })
  await page.addInitScript(() => {
    // A toast may be gone before the test looks, so the first text that isn't empty is kept. As
    // long as none came the value is '', while undefined would tell that the observer never ran.
    const listen = () => { sessionStorage.said ||= document.querySelector('uni-toast')?.textContent ?? '' }
    new MutationObserver(listen).observe(document, { childList: true, subtree: true })
  })
  await page.route('**/api/invitation_direct/invitationRulesList?*', async (route) => {
    const response = await route.fetch()
    const reply = await response.json()
    const [first] = reply.data.data ?? reply.data
    first.countdown = 1500
    await route.fulfill({ response, json: reply })
  })
  await page.goto(`${PAGES}/index`)
  await expect(card(page, '邀新得积分')).toContainText('0天 00时 0分 0秒')
  const reported = async () => (await shop.log()).filter(({ method }) => method === 'PUT').map(({ path }) => path)
  await expect.poll(reported).toHaveLength(1)
  // Waiting for one more message after the report gives a second report time to show up; only then
  // does the count of one mean something.
  const messages = (await shop.log('invitation_direct/message')).length
  await expect.poll(async () => (await shop.log('invitation_direct/message')).length).toBeGreaterThan(messages)
  expect(await page.evaluate(() => sessionStorage.said)).toBe('')
  expect(await reported()).toEqual(['invitation_direct/rules/close/1'])

  await expect(card(page, '开春邀新礼')).toContainText('已结束')
  // With force, Playwright clicks without checking that the element is enabled, so the tap is made
  // even on a button that is off.
  await card(page, '开春邀新礼').getByText('已结束').click({ force: true })
  await expect(page).toHaveURL(/index/)
})

test('who came and what was earned: for one reward or all of them, each prize leads to where it is', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto(RULE)
  await button(page, '更多').click()
  await expect(top(page).getByText('139****8802')).toBeVisible()
  await expect(top(page).getByText('没有更多了')).toBeVisible()
  expect((await shop.log('invitation_direct/getInvitationRecordList')).at(-1)?.query).toEqual({ page: '1', limit: '15', invitation_id: '12', rules_id: '1' })

  await page.goto(`${PAGES}/index`)
  await shop.trouble({ path: 'invitation_direct/invitationRulesAwardList', text: '', status: 502 })
  await button(page, '我的奖品').click()
  await expect(button(page, '重新加载')).toBeVisible()
  await shop.trouble()
  await button(page, '重新加载').click()
  await expect(top(page).getByText('邀新抽奖')).toBeVisible()
  await expect(button(page, '查看')).toHaveCount(9)
  await button(page, '查看').last().scrollIntoViewIfNeeded()
  // Nine buttons stand there at first; reaching the end of the list loads three more, which makes
  // twelve.
  await page.mouse.wheel(0, 3000)
  await expect(button(page, '查看')).toHaveCount(12)
  await button(page, '查看').nth(2).click()
  await expect(page).toHaveURL(/my_coupon/)
})
