/*
 * Follows launches, in which friends help to bring a price down, from the start to the order. One
 * browser plays several people: handTo swaps the login, and the next goto opens the page as the
 * other member. The launch's id links the steps, as it is read from the server after the start and
 * put into the links for friend and member. Double taps and a lost answer check that nothing is
 * started or sent twice.
 */
import type { Page } from '@playwright/test'
import { button, expect, pay, playAnswer, signIn, test, top } from './support/app'

const GOODS = '/addon/friend_help/pages/goods'

const dialog = (page: Page) => page.getByRole('dialog')

interface Launch { id: number; friend_help_id: number; help_member_num: number; status: string }
interface Shop { api: <T>(method: string, path: string, data?: unknown, member?: number) => Promise<T> }
/**
 * The server gives up to fifty launches of all offers; those of one offer are picked out here.
 */
const launchesOf = async (shop: Shop, member: number, offer: number) =>
  (await shop.api<{ data: Launch[] }>('GET', 'friend_help/launch/list?limit=50', undefined, member)).data.filter(({ friend_help_id }) => friend_help_id === offer)

/** The phone goes over to somebody else. */
async function handTo(page: Page, member: number) {
  // Works only while a page of the app is open, as storage belongs to the site. The callers load a
  // page right afterwards, which starts the app with the new token, such as member-2-test.
  await page.evaluate((id) => {
    localStorage.clear()
    localStorage.setItem('wapToken', `member-${id}-test`)
  }, member)
}

test('a member asks a friend for help, and buys at the price that has fallen', async ({ page, shop, loginAs }) => {
  // Triples the time allowed, as the test goes through three logins and a payment.
  test.slow()
  await loginAs(1)
  await page.goto(`${GOODS}/detail?friend_help_id=1`)
  await button(page, '发起助力').click()
  await playAnswer(page, 'friend_help/launch/launch', 'lost')
  await dialog(page).getByRole('button', { name: '确定' }).dblclick()
  await expect(page).toHaveURL(/goods\/share\?friend_help_id=1&launch_id=/)
  // The launch was made although its answer was lost. One in process, after two taps, shows that
  // the app found it instead of starting another; those that are over don't count.
  const launches = (await launchesOf(shop, 1, 1)).filter(({ status }) => status === 'process')
  expect(launches).toHaveLength(1)
  const query = `friend_help_id=1&launch_id=${launches[0]!.id}`
  await expect(button(page, '我要单独购买')).toBeVisible()
  await button(page, '邀请好友助力').click()
  await expect(page.getByText('分享给好友')).toBeVisible()

  await handTo(page, 2)
  await page.goto(`${GOODS}/detail?${query}`)
  // Cleared so that the count below holds only what the friend's two taps send.
  await shop.clearLog()
  await dialog(page).getByRole('button', { name: '帮好友助力' }).dblclick()
  await expect(top(page).getByText('您已助力')).toBeVisible()
  expect(await shop.posts('friend_help/launch/help')).toBe(1)

  await handTo(page, 1)
  await page.goto(`${GOODS}/share?${query}`)
  await expect(top(page).getByText('周一航')).toBeVisible()
  await button(page, /^现在购买 已省/).click()
  await button(page, '提交订单').dblclick()
  await pay(page, 'balance')
  await expect(top(page).getByText('已付款')).toBeVisible()
  // The member may have other launches of this offer, so the one started above is looked for by
  // its id.
  expect(await launchesOf(shop, 1, 1)).toContainEqual(expect.objectContaining({ id: launches[0]!.id, status: 'bought' }))
  await page.goto('/addon/friend_help/pages/my_help?status=bought')
  await expect(top(page).getByText('剑麻猫爬架 三层').first()).toBeVisible()
})

test('a guest follows a friend\'s link, logs in on the way, and makes the last cut', async ({ page, shop }) => {
  test.slow()
  await page.goto(`${GOODS}/detail?fhid=9&lid=109`)
  await expect(dialog(page).getByText('好友邀请你帮TA砍价')).toBeVisible()
  await dialog(page).getByRole('button', { name: '帮砍一刀' }).click()
  await signIn(page, 'zhouyi')
  // The short fhid=9 and lid=109 of the link have become the full names on the way through the
  // login. The tap made as a guest isn't repeated, so the friend taps again.
  await expect(page).toHaveURL(/friend_help_id=9&launch_id=109/)
  await dialog(page).getByRole('button', { name: '帮砍一刀' }).click()
  await expect(top(page).getByText('当前砍价已成功')).toBeVisible()

  await handTo(page, 1)
  await page.goto(`${GOODS}/bargain?friend_help_id=9&launch_id=109`)
  await expect(top(page).getByText('砍价成功 立即购买')).toBeVisible()
  await expect(top(page).getByText('购买倒计时')).toBeVisible()
  await button(page, '￥59.00 购买').click()
  await button(page, '提交订单').click()
  await expect(page.getByRole('button', { name: '确认支付' })).toBeVisible()
  // Ordered but not paid, hence order and not bought. Comparing with a list of one also shows that
  // there is no second launch.
  expect(await launchesOf(shop, 1, 9)).toMatchObject([{ status: 'order', help_member_num: 3 }])
})

test('a launch that ran out of time says why, and leads to a new one', async ({ page, loginAs }) => {
  await loginAs(1)
  await page.goto(`${GOODS}/bargain?friend_help_id=11&launch_id=113`)
  await expect(top(page).getByText('时间已到，帮忙的好友不够')).toBeVisible()
  await button(page, '再次购买').click()
  await expect(page).toHaveURL(/goods\/detail\?friend_help_id=11/)
  // Nothing is said of their own that is over.
  await expect(button(page, '发起砍价')).toBeVisible()
  // Counted only once the page's button is there; before the page is drawn there would be no
  // dialog either.
  await expect(dialog(page)).toHaveCount(0)

  await page.goto(`${GOODS}/detail?friend_help_id=1&launch_id=106`)
  await expect(dialog(page).getByText('当前助力已失效')).toBeVisible()
  // A friend's launch that is over is told in a dialog, which leads on to the choice for a launch
  // of one's own.
  await dialog(page).getByRole('button', { name: '我也要参与' }).click()
  await expect(dialog(page).getByRole('button', { name: '确定' })).toBeVisible()
})
