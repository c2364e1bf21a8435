/*
 * Signs in for the day's points and checks what the page, the points and the demo shop's log say
 * afterwards. Member 1 is logged in before each test, which then spoils chosen requests to the
 * sign-in path, where a GET reads the day's state and a POST signs. Trouble has to be set at the
 * right step, since the page reads the state before a tap sends the POST.
 */
import { button, expect, playAnswer, test, top } from './support/app'

const SIGN_IN = 'member/sign_in'

test.beforeEach(async ({ loginAs }) => loginAs(1))

for (const how of ['there at once', 'lost', 'late'] as const) {
  test(`signed in from the points with two taps, the answer ${how}: once, and back there are more points`, async ({ page, shop }) => {
    await page.goto('/app/pages/member/point')
    await expect(top(page).getByText('1280').first()).toBeVisible()
    await button(page, '去签到').click()
    await expect(button(page, '立即签到')).toBeVisible()
    // This spoils the next request to the path whatever its method, so it is set after the page
    // has shown its button and not before the page opens.
    const release = how === 'there at once' ? () => {} : await playAnswer(page, SIGN_IN, how)
    await button(page, '立即签到').dblclick()
    // The log counts the POST while its answer is still held back. Releasing earlier would let the
    // answer through at once.
    if (how === 'late') await expect.poll(() => shop.posts(SIGN_IN)).toBe(1)
    // Not awaited: with "lost" the route returns before it marks the answer as arrived, so the
    // promise would never resolve.
    release()
    await expect(button(page, '今日已签到')).toBeVisible()
    await page.goBack()
    // 1280 points and the day's 20 make 1300.
    await expect(top(page).getByText('1300').first()).toBeVisible()
    await top(page).getByText('积分明细').click()
    await expect(top(page).locator('.ledger-row').first()).toContainText('+20')
    expect(await shop.posts(SIGN_IN)).toBe(1)
  })
}

test('signed in while the network goes: the page tells the points, and not that something failed', async ({ page, shop }) => {
  await page.goto('/app/pages/member/sign_in')
  await expect(button(page, '立即签到')).toBeVisible()
  // Only GET fails, and only from here on: the page has loaded, the POST goes through, and a later
  // read of the state gets the 502.
  await shop.trouble({ path: SIGN_IN, method: 'GET', text: '', status: 502 })
  await button(page, '立即签到').click()
  await expect(page.getByText('签到成功，获得20积分')).toBeVisible()
  await expect(button(page, '今日已签到')).toBeVisible()
})

test('a day that brings no points is signed all the same', async ({ page, shop }) => {
  await shop.trouble({ path: SIGN_IN, method: 'POST', done: true, data: {} })
  await page.goto('/app/pages/member/sign_in')
  await button(page, '立即签到').click()
  await expect(button(page, '今日已签到')).toBeVisible()
})

test('who leaves the page open overnight can sign the new day', async ({ page, shop }) => {
  // The clock has to be in place before the page loads, so that the page's timers and dates follow
  // it.
  await page.clock.install()
  await page.goto('/app/pages/member/sign_in')
  await button(page, '立即签到').click()
  await expect(button(page, '今日已签到')).toBeVisible()
  // The new day's answer must stand ready before the clock jumps, or a read at that moment would
  // still find the day signed.
  await shop.trouble({ path: SIGN_IN, method: 'GET', data: { is_signed: 0, point: 20 } })
  await page.clock.fastForward('24:00:00')
  await expect(button(page, '立即签到')).toBeEnabled()
})

test('points that can\'t be read are no 0, and tasks that can\'t be read take nothing away', async ({ page, shop }) => {
  await shop.trouble({ path: 'task/point', code: 0, msg: '忙' })
  await page.goto('/app/pages/member/point')
  await expect(top(page).getByText('1280').first()).toBeVisible()
  await expect(top(page).getByText('去兑换')).toBeVisible()
  // This replaces the trouble set before, so the tasks can be read again while the counts get no
  // answer.
  await shop.trouble({ path: 'member/account/pointcount', noAnswer: true })
  await page.reload()
  await expect(top(page).getByText('做任务领积分')).toBeVisible()
  await expect(top(page).getByText('--')).toHaveCount(4)
})
