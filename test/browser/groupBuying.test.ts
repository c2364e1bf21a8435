/*
 * Follows members and guests through group buying: opening a group, joining one by a link or from
 * the list, buying alone and inviting others. The page's check of a group before the order is the
 * point where most of it can go wrong, so playAnswer holds that answer back until the test
 * releases it, and join lets another member take a place behind the page's back. Results are read
 * from the page and from the shop's own orders and request log.
 */
import type { Page } from '@playwright/test'
import { button, expect, pay, playAnswer, signIn, test, top } from './support/app'

const DETAIL = '/addon/pintuan/pages/goods/detail'

const dialog = (page: Page) => page.getByRole('dialog')
/**
 * The name also lies inside the views around the row. Of those that hold a button too, the last in
 * document order is the innermost, which is the row itself.
 */
const row = (page: Page, name: string) => top(page).locator('uni-view', { hasText: name }).filter({ has: page.getByRole('button') }).last()

interface Order { group_id: number; order_money: string; num: number }
interface Shop { api: <T>(method: string, path: string, data?: unknown, member?: number) => Promise<T> }
/**
 * Asks the server anew on each call and keeps the orders of one group, so it doesn't depend on
 * what the page shows.
 */
const ordersOf = async (shop: Shop, member: number, group: number) =>
  (await shop.api<{ data: Order[] }>('GET', 'pintuan/order/list?limit=50', undefined, member)).data.filter(({ group_id }) => group_id === group)

/** Somebody else takes a place in a group of the first goods, and pays. */
async function join(shop: Shop, group_id: number, member: number) {
  const order = { pintuan_id: 1, group_id, join_type: 'join_group', ladder: 1, is_single_buy: 0, sku_data: { id: 71801, num: 1 } }
  // The order comes first because both the payment and its notice need the order_id.
  const { order_id } = await shop.api<{ order_id: number }>('POST', 'pintuan/order/create', order, member)
  await shop.api('POST', 'pay', { trade_type: 'pintuan', trade_id: order_id, type: 'wechatpay' }, member)
  await shop.api('POST', `pay/notify/pintuan/${order_id}`)
}

test('a guest follows a friend\'s link, logs in on the way, and takes the last place of the group', async ({ page, shop }) => {
  test.slow()
  await page.goto(`${DETAIL}?ptid=1&gid=101`)
  await expect(dialog(page).getByText('栗子妈 邀请你加入TA的团')).toBeVisible()
  await expect(dialog(page)).toContainText('￥95.20')
  await dialog(page).getByRole('button', { name: '加入拼团' }).click()
  // For a guest this leads to the login instead of the order.
  await dialog(page).getByRole('button', { name: '确定' }).click()
  await signIn(page, 'linxia')
  // The link came with the short ptid and gid; after the login the address has the full names with
  // the same numbers.
  await expect(page).toHaveURL(/pintuan_id=1&group_id=101/)

  // The invitation stands there again after the login and has to be accepted once more.
  await dialog(page).getByRole('button', { name: '加入拼团' }).click()
  // Requests from before the login would spoil the count, which is about the double tap alone: two
  // taps, one check.
  await shop.clearLog()
  await dialog(page).getByRole('button', { name: '确定' }).dblclick()
  await expect(top(page).getByText('价格明细')).toBeVisible()
  expect(await shop.posts('pintuan/group/check')).toBe(1)
  await button(page, '提交订单').dblclick()
  await pay(page, 'balance')
  await expect(top(page).getByText('已付款')).toBeVisible()
  // One entry, although 提交订单 was tapped twice as well: a second order in group 101 would make the
  // list too long.
  expect(await ordersOf(shop, 1, 101)).toMatchObject([{ order_money: '95.20', num: 1 }])
  expect(await shop.api('GET', 'pintuan/detail?pintuan_id=1&group_id=101')).toMatchObject({ pintuan_info: { group_info: { status: 'success', current_num: 3 } } })
})

test('an invitation that comes late doesn\'t interrupt who is choosing already', async ({ page, loginAs }) => {
  await loginAs(1)
  const release = await playAnswer(page, 'pintuan/group/check', 'late')
  await page.goto(`${DETAIL}?pintuan_id=1&group_id=101`)
  await button(page, '发起拼团').click()
  // Waiting begins before the answer is released, otherwise it could be over before anybody
  // listens.
  const answered = page.waitForResponse('**/api/pintuan/group/check')
  release()
  await answered
  await dialog(page).getByRole('button', { name: '关闭' }).click()
  // The words now come as a passing message and not as a dialog, so the sheet the member had
  // opened wasn't replaced.
  await expect(page.getByRole('status').getByText('栗子妈 邀请你加入TA的团')).toBeVisible()
})

test('who leaves while their link is looked into hears nothing of it', async ({ page }) => {
  const faults: string[] = []
  // Uncaught exceptions and console errors arrive as two separate events, and a page that is gone
  // can cause either.
  page.on('pageerror', ({ message }) => faults.push(message))
  page.on('console', message => message.type() === 'error' && faults.push(message.text()))
  await page.goto('/addon/pintuan/pages/index')
  const release = await playAnswer(page, 'pintuan/group/check', 'late')
  const asked = page.waitForRequest('**/api/pintuan/group/check')
  await top(page).getByText('一键拼成').first().click()
  // The request must be on its way before going back, or there would be no late answer to ignore.
  await asked
  await page.goBack()
  await expect(top(page).getByText('一键拼成').first()).toBeVisible()
  await release()
  expect(faults).toEqual([])
})

test('a larger group has a lower price, and one that exists keeps its size', async ({ page, loginAs }) => {
  await loginAs(1)
  await page.goto(`${DETAIL}?pintuan_id=10`)
  // Joining takes over the size of the group, here two. The tap on 4人团 below must therefore leave
  // the price at 25.20 and not bring 21.60.
  await row(page, '栗子妈').getByRole('button', { name: '直接拼成' }).click()
  await expect(dialog(page).getByRole('button', { name: '2人团' })).toHaveAttribute('aria-pressed', 'true')
  const four = dialog(page).getByRole('button', { name: '4人团' })
  // The forced tap doesn't wait for the chip to be usable, so it is first made certain that all of
  // it is in view.
  await expect(four).toBeInViewport({ ratio: 1 })
  await four.click({ force: true })
  await expect(dialog(page)).toContainText('￥25.20')
  await dialog(page).getByRole('button', { name: '关闭' }).click()

  await button(page, '发起拼团').click()
  await dialog(page).getByRole('button', { name: '4人团' }).click()
  await expect(dialog(page)).toContainText('￥21.60')
  // Who closes the sheet to look at the goods again has chosen all the same.
  await dialog(page).getByRole('button', { name: '关闭' }).click()
  await expect(dialog(page)).toBeHidden()
  await button(page, '发起拼团').click()
  await expect(dialog(page)).toContainText('￥21.60')
  // Holding the answer keeps the sheet open after 确定, which leaves time to try another size while
  // the order is being checked.
  const release = await playAnswer(page, 'pintuan/group/check', 'late')
  await dialog(page).getByRole('button', { name: '确定' }).click()
  // What was confirmed stays.
  await dialog(page).getByRole('button', { name: '2人团' }).click({ force: true })
  await expect(dialog(page)).toContainText('￥21.60')
  await release()
  await expect(top(page).getByText('价格明细')).toBeVisible()
  await expect(top(page)).toContainText('￥21.60')
})

test('what a guest has chosen stands there after the login', async ({ page }) => {
  await page.goto(`${DETAIL}?pintuan_id=10`)
  await button(page, '发起拼团').click()
  // Locators look for their element at each use, so the same two serve for the taps now and for
  // the check on the page that stands there after the login.
  const choice = ['4人团', '3m'].map(name => dialog(page).getByRole('button', { name }))
  for (const chip of choice) await chip.click()
  await dialog(page).getByRole('button', { name: '增加' }).click()
  await dialog(page).getByRole('button', { name: '确定' }).click()
  await signIn(page, 'linxia')
  await button(page, '发起拼团').click()
  for (const chip of choice) await expect(chip).toHaveAttribute('aria-pressed', 'true')
  await expect(dialog(page).locator('input')).toHaveValue('2')
})

test('who comes to a full group is told so, and opens one of their own', async ({ page, shop, loginAs }) => {
  await loginAs(2)
  await page.goto(`${DETAIL}?pintuan_id=1&group_id=103`)
  await expect(top(page).getByText('糯米团的团 已拼团成功')).toBeVisible()
  await button(page, '发起拼团').click()
  // Nothing else that fails at the same time may take the words away.
  await shop.trouble({ path: '*', text: '', status: 502 })
  await dialog(page).getByRole('button', { name: '确定' }).click()
  await expect(page.getByText('网络错误，请重试')).toBeVisible()
  // After the failure the button must be free again, since the same sheet is confirmed a second
  // time below.
  await expect(dialog(page).getByRole('button', { name: '确定' })).toHaveAttribute('aria-disabled', 'false')
  await expect(page).toHaveURL(/goods\/detail/)
  await shop.trouble()
  // One reading of the groups in the whole test so far: the failed 确定 didn't set off another,
  // whose own error could have covered the message.
  expect((await shop.log('pintuan/group/list/1')).length).toBe(1)
  await dialog(page).getByRole('button', { name: '确定' }).click()
  await expect(top(page).getByText('价格明细')).toBeVisible()
  // The address still names group 103, but that one is full, so the order opens a new group and
  // sends no number.
  expect((await shop.log('pintuan/order/calculate'))[0]?.body).toMatchObject({ join_type: 'open_group', group_id: '' })
})

// The guest is refused without having been sent to the login first; apart from that both go the
// same way.
for (const who of ['a member', 'a guest, before any login,']) {
  test(`a group that fills up while ${who} chooses is refused, and leaves the list`, async ({ page, shop, loginAs }) => {
    if (who === 'a member') await loginAs(1)
    await page.goto(`${DETAIL}?pintuan_id=1`)
    await row(page, '栗子妈').getByRole('button', { name: '直接拼成' }).click()
    // Group 101 has one place left. Member 2 takes it after the sheet has opened, so the page
    // still believes in it.
    await join(shop, 101, 2)
    await dialog(page).getByRole('button', { name: '确定' }).click()
    await expect(page.getByText('抱歉，当前团人数已满')).toBeVisible()
    await dialog(page).getByRole('button', { name: '关闭' }).click()
    // A list that is empty for a moment would also hide 栗子妈, so another group's row is waited for
    // first.
    await expect(top(page).getByText('冬瓜不吃瓜')).toBeVisible()
    await expect(top(page).getByText('栗子妈')).toBeHidden()
  })
}

test('under a banner the button stays where it first stands, however late the buyers come', async ({ page }) => {
  const release = await playAnswer(page, 'pintuan/buyer*is_unique*', 'late')
  await page.goto(`${DETAIL}?pintuan_id=2`)
  // Within this test top is the button's distance from the upper edge and hides the imported
  // helper of that name.
  const top = async () => (await button(page, '马上开团').boundingBox())!.y
  await expect(button(page, '马上开团')).toBeVisible()
  // Measured while the buyers are still held back; after their release the button may not have
  // moved at all.
  const first = await top()
  await release()
  expect(await top()).toBe(first)
})

test('alone, without a word about groups; an invitation leads to the member\'s own group', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto(`${DETAIL}?pintuan_id=6&isbuy=1`)
  await expect(dialog(page)).toContainText('￥22.90')
  await dialog(page).getByRole('button', { name: '确定' }).click()
  await expect(top(page).getByText('价格明细')).toBeVisible()
  // Who buys alone joins nobody, so there is no group to check.
  expect(await shop.posts('pintuan/group/check')).toBe(0)
  await page.goBack()

  for (const invite of ['邀请好友', '分享']) {
    // Emptied in each round, so that the first entry belongs to the invitation just sent.
    await shop.clearLog()
    await button(page, invite).first().click()
    await page.getByText('复制小程序链接').click()
    // The address named activity 6 alone, yet both ways of inviting must add the member's group
    // 109 and the member as mid. Until the request is logged there is no first entry, and the poll
    // goes on.
    await expect.poll(async () => (await shop.log('poster/shortlink'))[0]?.query).toMatchObject({ page: DETAIL, query: '?pintuan_id=6&group_id=109&mid=1' })
  }
})
