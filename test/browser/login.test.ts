/*
 * Takes guests and members through login, registration, a new password and binding a phone number.
 * The tests check where one stands afterwards, what lies behind that page, and which requests
 * reached the server. Consent has to be given before a login or registration goes out, so several
 * tests tap first without it or decline it. Helpers from the app's support code fill fields and
 * prove a number; answers that are empty, lost or late are set up before the tap that needs them.
 */
import type { Page } from '@playwright/test'
import { expect, field, playAnswer, proveMobile, test } from './support/app'

/** Free to guests; what it leads to is not. */
const CENTRE = '/addon/shop/pages/member/index'

/**
 * Exact, as 登录 would also be found in 手机号登录 and 微信登录.
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
/**
 * A click turns the box over instead of setting it, so this may be called only while it is
 * unticked.
 */
const agree = (page: Page) => page.getByRole('checkbox').click()

test('a guest who wants the settings logs in by phone number and stands on them, with no login behind', async ({ page, shop }) => {
  await page.goto(CENTRE)
  await page.getByText('设置', { exact: true }).click()
  await button(page, '手机号登录').click()
  await agree(page)
  await proveMobile(page, '13812346207')
  await button(page, '登录').click()

  await expect(page.getByText('退出登录')).toBeVisible()
  expect(await shop.log('login/mobile')).toHaveLength(1)
  // One step back has to reach the page before the settings; a login left in the history would
  // show here.
  await page.goBack()
  await expect(page.getByText('我的订单')).toBeVisible()
})

test('a guest who gives up the login returns to the page before the one that needs it', async ({ page }) => {
  await page.goto(CENTRE)
  await page.getByText('设置', { exact: true }).click()
  await expect(button(page, '手机号登录')).toBeVisible()
  await button(page, '返回').click()
  await expect(page.getByText('我的订单')).toBeVisible()
  // Right after the return the address is correct even if the app is about to open the login
  // again, so it gets a moment to do so.
  await page.waitForTimeout(400)
  await expect(page).toHaveURL(new RegExp(CENTRE))
})

test('a forgotten password is set anew and logs in', async ({ page }) => {
  await page.goto('/app/pages/auth/login?type=username')
  await page.getByText('忘记密码').click()
  await proveMobile(page, '13812346207')
  await field(page, '请输入密码').fill('new-secret')
  // Differs from the first only in the capital T, so the comparison has to mind case.
  await field(page, '请再次确认密码').fill('new-secreT')
  await button(page, '确定').click()
  const fault = page.getByText('两次输入的密码不一致').first()
  await expect(fault).toBeVisible()
  await field(page, '请再次确认密码').fill('new-secret')
  // The fault goes as soon as the two agree, before the form is sent again.
  await expect(fault).toBeHidden()
  await button(page, '确定').click()

  await expect(page.getByText('密码修改成功，请重新登录')).toBeVisible()
  await field(page, '请输入账号').fill('linxia')
  await field(page, '请输入密码').fill('new-secret')
  await agree(page)
  await button(page, '登录').click()
  // The start page has two addresses, the bare / and /app/pages/index/index, and both will do.
  await expect(page).toHaveURL(/\/(app\/pages\/index\/index)?$/)
})

test('an answer that lets nobody in says so, and the next try goes out', async ({ page }) => {
  await page.goto('/app/pages/auth/login?type=username')
  await playAnswer(page, 'login/username', 'empty')
  await field(page, '请输入账号').fill('linxia')
  await field(page, '请输入密码').fill('123456')
  await agree(page)
  await button(page, '登录').click()
  await expect(page.getByText('请求失败，请稍后重试')).toBeVisible()
  // Only the first answer was empty. The button has to be free again, and fields and consent have
  // to be kept, for this single tap to be enough.
  await button(page, '登录').click()
  await expect(page).toHaveURL(/\/(app\/pages\/index\/index)?$/)
})

test('a member who changes the password is logged out and logs in again', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto('/app/pages/auth/resetpwd?mode=modify')
  await expect(page.getByText('修改密码', { exact: true })).toBeVisible()
  await expect(page.locator('input').first()).toHaveValue('138****6207')
  // Called without a number, as the form already holds the member's own, shown as 138****6207.
  await proveMobile(page)
  await field(page, '请输入密码').fill('new-secret')
  await field(page, '请再次确认密码').fill('new-secret')
  await button(page, '确定').click()
  await expect(page.getByText('密码修改成功，请重新登录')).toBeVisible()
  await expect(page.getByText('输入账号密码登录')).toBeVisible()
  expect(await shop.log('auth/logout')).toHaveLength(1)
  // Going back leads to the start page and not to the password form, which needs a login that is
  // gone.
  await button(page, '返回').click()
  await expect(page.getByText('今日好价')).toBeVisible()
})

test('a new member registers with an account and a friend’s code', async ({ page, shop }) => {
  await page.goto('/app/pages/auth/login?type=username')
  await page.getByText('去注册').click()
  await field(page, '请输入账号').fill('doudou')
  await field(page, '请输入密码').fill('123456')
  await field(page, '请再次确认密码').fill('123456')
  await field(page, '请输入推荐码').fill('LYS01')
  await button(page, '注册').click()
  await expect(page.getByText('请先阅读并同意协议')).toBeVisible()
  await agree(page)
  // The tap without consent must have kept what was typed, as nothing is filled in again.
  await button(page, '注册').click()
  await expect(page).toHaveURL(/\/(app\/pages\/index\/index)?$/)
  // The code is sent on its own and may follow after the start page is reached, hence the poll.
  // The list of one shows that it went out once.
  await expect.poll(async () => (await shop.log('shop_fenxiao/fenxiao_member/bind_referral_code')).map(({ body }) => body))
    .toEqual([{ referral_code: 'LYS01' }])
})

test('somebody new from WeChat gets an account by proving a phone number, and the friend whose code they had pasted, not who sent an older link', async ({ page, shop }) => {
  // Leaves member 2 behind as the one who sent the guest; the code pasted later has to win over
  // it.
  await page.goto('/?mid=2&from=poster')
  await expect(page.getByText('今日好价')).toBeVisible()
  await page.goto('/app/pages/auth/login?type=mobile')
  // Pasted with its label and spaces, of which only LYS01 may remain.
  await field(page, '请输入推荐码').fill(' 推荐码：LYS01 ')
  await agree(page)
  await button(page, '微信登录').click()
  await expect(page.getByText('输入手机号动态码绑定')).toBeVisible()
  // The page for binding asks for consent by itself; the tick on the login page doesn't carry
  // over.
  await agree(page)
  await proveMobile(page, '13700001111')
  await button(page, '绑定').click()
  await expect(page).toHaveURL(/\/(app\/pages\/index\/index)?$/)
  expect((await shop.log('register/mobile'))[0].body).toMatchObject({ openid: 'openid-browser', mobile: '13700001111' })
  // The account is new, so its token isn't known beforehand and is read from where the app keeps
  // it.
  const token = await page.evaluate(() => localStorage.wapToken)
  const referrer = async () => (await (await page.request.get('/api/shop_fenxiao/fenxiao_member', { headers: { token } })).json()).data.referrer_referral_code
  await expect.poll(referrer).toBe('LYS01')
})

test('a phone number counts however it is written, also as the name of an account', async ({ page, shop }) => {
  await page.goto('/app/pages/auth/login?type=mobile')
  await field(page, '请输入手机号').fill('+86 138-1234-6207')
  // The country code, the space and the hyphens are taken off, which leaves the eleven digits.
  await expect(field(page, '请输入手机号')).toHaveValue('13812346207')
  await page.goto('/app/pages/auth/login?type=username')
  // Full-width digits and spaces. As an account's name might be anything, what counts is the
  // request, which carries 13812346207 in plain digits.
  await field(page, '请输入账号').fill('１３８ １２３４ ６２０７')
  await field(page, '请输入密码').fill('123456')
  await agree(page)
  await button(page, '登录').click()
  await expect(page).toHaveURL(/\/(app\/pages\/index\/index)?$/)
  expect((await shop.log('login/username'))[0].body).toMatchObject({ username: '13812346207' })
})

test('nobody logs in without consent while the site hasn\'t said whether it asks for it', async ({ page, shop }) => {
  // The answer with the site's settings stays out for the whole test, so the app has to act as if
  // consent were required.
  await shop.trouble({ path: 'init', late: 60_000 })
  await page.goto('/app/pages/auth/login?type=mobile')
  await button(page, '微信登录').click()
  await expect(page.getByText('请先阅读并同意协议')).toBeVisible()
  expect(await shop.log('wxapp/login')).toEqual([])
})

test('a member binds a phone number and sees it among their data', async ({ page, loginAs }) => {
  await loginAs(3)
  await page.goto('/app/pages/auth/bind')
  await agree(page)
  await proveMobile(page, '13700002222')
  await button(page, '绑定').click()
  await expect(page.getByText('137****2222')).toBeVisible()
  await expect(page).toHaveURL(/member\/personal$/)
})

test('a number that was bound without an answer counts as bound, and after one that wasn\'t a new code can be had at once', async ({ page, shop, loginAs }) => {
  await loginAs(3)
  await page.goto('/app/pages/auth/bind')
  await agree(page)
  await proveMobile(page, '13700002222')
  // Fails once without binding anything.
  await shop.trouble({ path: 'member/mobile', text: '', status: 502, times: 1 })
  await button(page, '绑定').click()
  // The number is still in the form. A new code has to be had right away, without waiting for the
  // time between two codes to pass.
  await proveMobile(page)
  // This time the server binds the number and only the answer is missing, so the app has to find
  // out that it worked.
  await playAnswer(page, 'member/mobile', 'lost')
  await button(page, '绑定').click()
  await expect(page.getByText('137****2222')).toBeVisible()
})

test('the one-tap login waits for consent', async ({ page, shop }) => {
  await page.goto('/app/pages/auth/index')
  const start = () => button(page, '本机号码一键登录').click()
  await start()
  await page.getByText('同意', { exact: true }).click()
  await button(page, '不同意').click()
  // Declining leaves no consent behind, so the next start has to ask again.
  await expect(page.getByRole('checkbox').first()).not.toBeChecked()

  await start()
  await button(page, '同意并登录').click()
  await page.getByText('确定', { exact: true }).click()
  await expect(page).toHaveURL(/\/(app\/pages\/index\/index)?$/)
  // One request in all: the try that was declined sent none.
  expect(await shop.log('login/univerify')).toHaveLength(1)
})
