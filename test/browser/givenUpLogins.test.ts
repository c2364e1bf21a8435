/*
 * Lets a login, a registration or a password reset go out, leaves it unanswered and does something
 * else meanwhile, then checks that the late outcome disturbs nobody. The helpers lead from the
 * cart to the login, give up a login by phone there, and finally order from the cart of whoever is
 * logged in. The held answer is passed around as a release function, so each test decides at which
 * moment it arrives.
 */
import type { Page } from '@playwright/test'
import { button, expect, field, playAnswer, proveMobile, signIn, test, top } from './support/app'

const agree = (page: Page) => top(page).getByRole('checkbox').click()
const press = (page: Page, name: string) => button(page, name).click()

/**
 * Opened as a guest, the cart leads to the login and is also where a successful login returns to.
 */
async function askForCart(page: Page) {
  await page.goto('/addon/shop/pages/goods/cart')
  await press(page, '去登录')
}

/** On the login: by phone number, as 周一航, whose answer keeps them waiting until they go back. */
async function giveUpPhoneLogin(page: Page) {
  await press(page, '手机号登录')
  await agree(page)
  await proveMobile(page, '13912348802')
  // Has to be in place before the button is pressed. The waiting button then shows that the
  // request is under way before the page is left.
  const release = await playAnswer(page, 'login/mobile', 'late')
  await press(page, '登录')
  await expect(button(page, '登录中')).toBeVisible()
  await page.goBack()
  return release
}

/** The cart of 林小满 is there, and can be ordered. */
async function order(page: Page, meanwhile = async () => {}) {
  await expect(top(page).getByText('共2种商品')).toBeVisible()
  await page.getByText('结算').click()
  await expect(top(page).getByText('新粮尝鲜券')).toBeVisible()
  await meanwhile()
  await press(page, '提交订单')
  await expect(page.getByText('支付订单')).toBeVisible()
}

test('a slow login that was given up changes nothing for who has logged in since, nor for their open checkout', async ({ page }) => {
  await askForCart(page)
  const release = await giveUpPhoneLogin(page)
  await signIn(page, 'linxia')
  // The given-up answer arrives in the middle of the checkout, which must still end in an order.
  await order(page, release)
})

test('of two logins without an answer yet the later one counts, though the other is answered first', async ({ page, shop }) => {
  await askForCart(page)
  const release = await giveUpPhoneLogin(page)
  const releaseLast = await playAnswer(page, 'login/username', 'late')
  await signIn(page, 'linxia')
  await expect(button(page, '登录中')).toBeVisible()
  // The older login is answered first and must be ignored: the button goes on waiting for the
  // later one.
  await release()
  await expect(button(page, '登录中')).toBeVisible()
  await releaseLast()
  await order(page)
  // Nothing was asked in the name of the first, not even for a moment.
  expect((await shop.log()).filter(({ headers }) => headers.token?.startsWith('member-2'))).toEqual([])
})

test('who logs out stays so when the answer to an earlier login comes, and it isn\'t sent again', async ({ page, shop }) => {
  await page.goto('/addon/shop/pages/member/index')
  await page.getByText('设置', { exact: true }).click()
  const release = await giveUpPhoneLogin(page)
  await signIn(page, 'linxia')
  await press(page, '退出登录')
  await expect(top(page).getByText('今日好价')).toBeVisible()
  await release()
  await top(page).getByRole('tab', { name: '我的' }).click()
  await expect(top(page).getByText('登录 / 注册')).toBeVisible()
  // Counts the one request that was given up; logging out and opening the member page must not
  // repeat it.
  expect(await shop.posts('login/mobile')).toBe(1)
})

test('a new password that was given up logs nobody out who has come since', async ({ page }) => {
  await askForCart(page)
  await press(page, '账号密码登录')
  await page.getByText('忘记密码').click()
  await proveMobile(page, '13912348802')
  await field(page, '请输入密码').fill('new-secret')
  await field(page, '请再次确认密码').fill('new-secret')
  const release = await playAnswer(page, 'password/reset', 'late')
  await press(page, '确定')
  await page.goBack()
  await expect(page.getByText('忘记密码')).toBeVisible()
  // The first step back leads from the reset to the password login, the second to the login page
  // before it.
  await page.goBack()
  await signIn(page, 'linxia')
  await order(page, release)
})

async function register(page: Page, name: string) {
  await field(page, '请输入账号').fill(name)
  await field(page, '请输入密码').fill('123456')
  await field(page, '请再次确认密码').fill('123456')
  await agree(page)
  await press(page, '注册')
}

test('a registration without an answer ends in nobody\'s account, be the name a stranger\'s with the same password', async ({ page, shop }) => {
  await page.goto('/app/pages/auth/register?type=username')
  await playAnswer(page, 'register/username', 'lost')
  await register(page, 'linxia')
  await expect(page.getByText('没有收到结果，可能已经成功，请先核对')).toBeVisible()
  // The first request may or may not have made the account. The second tap therefore sends nothing
  // and only tells what may have happened.
  await press(page, '注册')
  await expect(page.getByText('账号可能已经注册好了')).toBeVisible()
  // Trying the name and password as a login would open the stranger's account, since both happen
  // to fit. So none may be sent.
  expect(await shop.posts('login/username')).toBe(0)
  await page.getByText('去登录', { exact: true }).last().click()
  await expect(page.getByText('输入账号密码登录')).toBeVisible()

  // The name and password don't fit: another registration goes out at once.
  await page.getByText('去注册').click()
  await register(page, 'doudou')
  await expect(page).toHaveURL(/\/(app\/pages\/index\/index)?$/)
  // The lost registration and the one under the new name; the repeated tap in between sent none.
  expect(await shop.posts('register/username')).toBe(2)
})

test('who comes back to a registration that has no answer yet reads that', async ({ page, shop }) => {
  await page.goto('/app/pages/auth/login?type=username')
  await page.getByText('去注册').click()
  const release = await playAnswer(page, 'register/username', 'late')
  await register(page, 'doudou')
  await page.getByText('去登录').click()
  await page.getByText('去注册').click()
  // Another name changes nothing while the first registration is still open: this tap is answered
  // with a request to wait, and one post remains the total.
  await register(page, 'doudou2')
  await expect(page.getByText('刚才的注册还没有结果，请稍候')).toBeVisible()
  await release()
  // The start page may show either as the bare root or under its full path.
  await expect(page).toHaveURL(/\/(app\/pages\/index\/index)?$/)
  expect(await shop.posts('register/username')).toBe(1)
})

test('a number whose member\'s login has ended is bound to them after another login, and to no new account', async ({ page, shop, loginAs }) => {
  await loginAs(3)
  await page.goto('/app/pages/auth/bind')
  await agree(page)
  await proveMobile(page, '13700002222')
  // The binding is refused once because the login has ended.
  await shop.trouble({ path: 'member/mobile', code: 401, times: 1 })
  await press(page, '绑定')
  await signIn(page, 'mimi')
  await expect(field(page, '请输入手机号')).toHaveValue('13700002222')
  await agree(page)
  // Called without a number, because the field has kept it over the login. The consent and the
  // proof have to be given again.
  await proveMobile(page)
  await press(page, '绑定')
  await expect(page.getByText('137****2222')).toBeVisible()
  // The number must join the member who logged in, so no registration by phone may go out.
  expect(await shop.posts('register/mobile')).toBe(0)
})
