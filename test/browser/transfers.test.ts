/*
 * Follows what a member owns (balance, points, commission and coupons) as it is given to another
 * member or turned into another kind. A transfer goes through a form, a look at the recipient and
 * a confirmation, and points also through the payment of a fee. The tests read the holdings from
 * the shop and count the transfer requests in its log, so that a repeated tap or a missing answer
 * can't move anything twice unnoticed. Faults are set between those steps, so their place decides
 * which request they hit.
 */
import type { Page } from '@playwright/test'
import { type AnswerFault, button, expect, playAnswer, test, top } from './support/app'

const field = (page: Page, name: string) => top(page).getByLabel(name)

const PAGES = '/addon/xk_transfer/pages'

/**
 * Null leaves a field as it stands, which serves forms that lack it and also shows that an earlier
 * entry was kept. The password is typed each time, since the form empties it after a transfer.
 */
async function fill(page: Page, account: string | null, number: string | null) {
  if (account) await field(page, '对方账号:').fill(account)
  if (number) await field(page, '转出数量:').fill(number)
  await field(page, '安全密码:').fill('123456')
}

/** A member as the server has them. */
type Held = { balance: string; money: string; point: number; commission: string }
/**
 * The shop tells both sums as text, so they are made numbers first; a plain plus would join
 * "156.80" and "100.00" into one string.
 */
const total = ({ balance, money }: Held) => Number(balance) + Number(money)

test('my assets lead to a transfer: the recipient is shown first, then it is made once and the holdings follow', async ({ page, shop, loginAs }) => {
  const held = (id: number) => shop.api<Held>('GET', 'member/member', undefined, id)
  // Both are read before anything moves, as the sums expected later are worked out from them.
  const [mine, theirs] = [await held(1), await held(2)]
  await loginAs(1)
  await page.goto('/app/pages/member/index')
  await top(page).getByText('我的资产').click()
  await top(page).getByText('转赠余额').click()
  await button(page, '确定').click()
  await expect(page.getByText('请填写对方手机号或者账号')).toBeVisible()

  await fill(page, 'linxia', '50')
  await button(page, '确定').click()
  await expect(page.getByText('不能转赠给自己')).toBeVisible()
  await fill(page, '13912348802', '60')
  await button(page, '确定').click()
  await expect(page.getByRole('dialog', { name: '请核对受赠人信息' }).getByText('周一航')).toBeVisible()
  await button(page, '取消修改').click()
  // Only the amount is given again: the account must have outlived the cancelled confirmation. The
  // 60 from before must not be sent.
  await fill(page, null, '50')
  await button(page, '确定').dblclick()
  await button(page, '确定转赠').dblclick()
  await expect(page.getByText('转赠成功')).toBeVisible()
  // The form shows the balance by itself, whereas the assets page further down shows it together
  // with `money`.
  await expect(top(page).getByText((Number(mine.balance) - 50).toFixed(2))).toBeVisible()
  await expect(field(page, '安全密码:')).toHaveValue('')

  await page.goBack()
  await expect(top(page).getByText((total(mine) - 50).toFixed(2))).toBeVisible()
  // Of the 50 sent, 49.50 arrive, as 0.50 is held back. Two double taps may leave only one
  // transfer in the log.
  expect([(await shop.log('xk_transfer/transfer_balance')).length, Number((await held(2)).balance)]).toEqual([1, Number(theirs.balance) + 49.5])
  expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toContain('123456')
})

test('no former balance stands beside a transfer when it can\'t be read anew', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto(`${PAGES}/transfer/balance`)
  await fill(page, '13912348802', '50')
  await button(page, '确定').click()
  // Set only now, with the recipient already shown, the fault spares the form's first reading and
  // hits the one after the transfer.
  await shop.trouble({ path: 'member/member', text: '', status: 502 })
  await button(page, '确定转赠').click()
  await expect(page.getByText('转赠成功')).toBeVisible()
  await expect(top(page).getByText('--')).toBeVisible()
  await shop.trouble()
  await top(page).getByText('加载失败，点此重试').click()
  // The form began with 156.80, and 50 of it have gone. Until this is known, dashes stand there
  // instead of the old sum.
  await expect(top(page).getByText('106.80')).toBeVisible()
})

test('a form whose rules were lost can ask for them again', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await shop.trouble({ path: 'xk_transfer/config', text: '', status: 502 })
  // Once the app has started, it asks again by itself.
  await page.goto(`${PAGES}/transfer/balance`, { waitUntil: 'networkidle' })
  await expect(field(page, '转出数量:')).toBeVisible()
  await shop.trouble()
  await top(page).getByText('加载失败，点此重试').click()
  await expect(field(page, '安全密码:')).toBeVisible()
  await expect(top(page).getByText('加载失败，点此重试')).toBeHidden()
})

test('what goes is what the member reads: the form waits while the recipient is looked up', async ({ page, loginAs }) => {
  await loginAs(1)
  await page.goto(`${PAGES}/transfer/balance`)
  await fill(page, 'zhouyi', '100')
  // While the lookup is held, the fields must be locked. Otherwise the amount could change between
  // what is confirmed and what is sent.
  const release = await playAnswer(page, 'xk_transfer/checkmember?*', 'late')
  await button(page, '确定').click()
  await expect(field(page, '转出数量:')).not.toBeEditable()
  release()
  await button(page, '取消修改').click()
  await expect(field(page, '转出数量:')).toBeEditable()
})

test('a shop that wants a code sends it to the bound number', async ({ page, shop, loginAs }) => {
  // The shop's rules are replaced for this test, so that the form asks for a code as well as the
  // password.
  await shop.trouble({ path: 'xk_transfer/config', data: { is_sms: 1, is_password: 1, commission_text: '佣金' } })
  await loginAs(1)
  await page.goto(`${PAGES}/transfer/commission`)
  await fill(page, 'zhouyi', '6.4')
  await expect(top(page).getByText('13812346207')).toBeVisible()
  await top(page).getByText('获取验证码').click()
  await page.getByLabel('请输入图形验证码').fill('8264')
  // The form behind has a 确定 of its own, so the search for the button is kept to this dialog.
  const captcha = page.getByRole('dialog', { name: '图形验证码' })
  await captcha.getByText('确定', { exact: true }).click()
  await expect(captcha).toBeHidden()
  await field(page, '验证码:').fill('1234')
  await button(page, '确定').click()
  await button(page, '确定转赠').click()
  // Commission stood at 86.40, and 6.40 of it went.
  await expect(top(page).getByText('80.00')).toBeVisible()
  await expect(top(page).getByText('13812346207')).toBeVisible()
})

for (const how of ['lost', 'a code 502', 'late'] satisfies AnswerFault[]) {
  test(`a transfer whose answer is ${how} isn't made again before the member has looked`, async ({ page, shop, loginAs }) => {
    await loginAs(1)
    await page.goto(`${PAGES}/index/index`)
    await top(page).getByText('转赠佣金').click()
    await fill(page, 'zhouyi', '10')
    await button(page, '确定').click()
    // Set after the recipient's lookup, this touches the answer to the transfer alone.
    const release = await playAnswer(page, 'xk_transfer/transfer_commission?*', how)
    await button(page, '确定转赠').click()
    if (how === 'late') {
      await expect.poll(() => shop.log('xk_transfer/transfer_commission')).toHaveLength(1)
      await page.goBack()
      await top(page).getByText('转赠佣金').click()
      // The button is off even on a newly opened form: the transfer under way is remembered beyond
      // the page that sent it.
      await expect(button(page, '确定')).toHaveAttribute('aria-disabled', 'true')
      release()
      await expect(button(page, '确定')).toHaveAttribute('aria-disabled', 'false')
    } else {
      await expect(page.getByText('没有收到结果，可能已经成功，请先核对')).toBeVisible()
      // No answer came, yet the form has read the holdings again: 86.40 less 10 is 76.40.
      await expect(top(page).getByText('76.40')).toBeVisible()
    }
    // The same 10 to the same account brings up the question in all three cases, the late one
    // included. Going to look instead of sending leaves one record and one deduction.
    await fill(page, 'zhouyi', '10')
    await button(page, '确定').click()
    await button(page, '确定转赠').click()
    await expect(page.getByText('上次没有收到结果，可能已经成功。请先核对，确定要再提交一次吗？')).toBeVisible()
    await page.getByText('去看看').click()
    await expect(top(page).getByText('转赠给周一航')).toHaveCount(1)
    expect((await shop.api<Held>('GET', 'member/member', undefined, 1)).commission).toBe('76.40')
  })
}

test('a point transfer waits for its fee, which the same form opens again', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto(`${PAGES}/transfer/point`)
  await fill(page, 'zhouyi', '80')
  await button(page, '确定').click()
  await button(page, '确定转赠').click()
  const payment = page.getByRole('dialog', { name: '支付订单' })
  await expect(payment.getByText('积分转赠手续费')).toBeVisible()
  await payment.getByRole('button', { name: '关闭' }).click()
  await expect(payment).toBeHidden()
  // Closing the payment leaves the points where they were; they go only once the fee is paid.
  await expect(top(page).getByText('1280')).toBeVisible()

  // The form still knows its unpaid transfer, so this tap leads straight to the payment, without
  // the recipient's dialog and without a second request. Paid, it takes 1280 down to 1200.
  await button(page, '确定').click()
  await payment.getByText('余额支付').click()
  await payment.getByRole('button', { name: '确认支付' }).click()
  await page.getByRole('button', { name: '完成', exact: true }).click()
  await expect(page).toHaveURL(/transfer\/point/)
  await expect(top(page).getByText('1200')).toBeVisible()
  expect(await shop.log('xk_transfer/transfer_point')).toHaveLength(1)
})

test('points whose fee was paid without an answer don\'t go twice when the app is opened anew; to somebody else they go', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  const send = async (account: string) => {
    await page.goto(`${PAGES}/transfer/point`)
    await fill(page, account, '80')
    await button(page, '确定').click()
    await button(page, '确定转赠').click()
  }
  await send('zhouyi')
  await page.getByText('余额支付').click()
  await playAnswer(page, 'pay', 'late')
  await page.getByRole('button', { name: '确认支付' }).click()
  // Leaving earlier could cancel the payment before the shop has it. Its answer is never released,
  // so the app can't know that the fee was paid.
  await expect.poll(() => shop.posts('pay')).toBe(1)

  // Another recipient makes it another transfer, with a fee of its own. That fee stays unpaid, so
  // the log ends with two transfers but only 80 points have gone.
  await send('mimi')
  await expect(page.getByRole('button', { name: '确认支付' })).toBeVisible()
  await send('zhouyi')
  await expect(page.getByText('支付成功')).toBeVisible()
  expect([(await shop.log('xk_transfer/transfer_point')).length, (await shop.api<Held>('GET', 'member/member', undefined, 1)).point]).toEqual([2, 1200])
})

for (const how of ['told', 'lost'] as const) {
  test(`a coupon leaves the list when its transfer is ${how}`, async ({ page, shop, loginAs }) => {
    await loginAs(1)
    await page.goto(`${PAGES}/transfer/coupon`)
    await button(page, '确定').click()
    await expect(top(page).getByText('请选择优惠券')).toBeVisible()
    const pick = top(page).locator('.fact-row', { hasText: '优惠券' })
    const old = page.getByRole('dialog', { name: '请选择赠送的优惠券' }).locator('.rounded-card', { hasText: '老友回馈券' })
    await pick.click()
    await old.getByText('选择').click()
    await expect(pick).toContainText('老友回馈券 【通用券】')
    await fill(page, 'zhouyi', null)
    await button(page, '确定').click()
    if (how === 'lost') await playAnswer(page, 'xk_transfer/transfer_coupon?*', 'lost')
    await button(page, '确定转赠').dblclick()
    await expect(page.getByText('转赠成功')).toBeVisible()
    await expect(top(page).getByText('4张')).toBeVisible()
    await pick.click()
    // A coupon that remains is awaited first, because the given one would also count as hidden
    // while the list is still empty.
    await expect(page.getByText('新粮尝鲜券')).toBeVisible()
    await expect(old).toBeHidden()
    expect(await shop.log('xk_transfer/transfer_coupon')).toHaveLength(1)
  })
}

test('assets turn into each other, and my assets show what has become of them', async ({ page, shop, loginAs }) => {
  const before = await shop.api<Held>('GET', 'member/member', undefined, 1)
  await loginAs(1)
  await page.goto(`${PAGES}/index/index`)
  // The rows build on each other and must keep their order. 1000 points bring 10.00 and 6.40 of
  // commission brings 6.40, then 2.00 go back into points, so the balance ends 14.40 higher.
  for (const [entry, amount, left] of [
    ['积分兑换余额', 1000, '280'],
    ['佣金兑换余额', 6.4, '80.00'],
    ['余额兑换积分', 2, (Number(before.balance) + 14.4).toFixed(2)],
  ] as const) {
    await top(page).getByText(entry).click()
    await fill(page, null, String(amount))
    await button(page, '确定').dblclick()
    await expect(page.getByText('兑换成功')).toBeVisible()
    // Exact, because '280' is also found within '1280', the sum before the exchange.
    await expect(top(page).getByText(left, { exact: true })).toBeVisible()
    await page.goBack()
  }
  // The 280 points left over and 200 for the 2.00 of balance.
  await expect(top(page).getByText('480', { exact: true })).toBeVisible()
})

test('a link that spells a transfer into an id moves no money, and says that it is broken', async ({ page, shop, loginAs }) => {
  const before = await shop.api<Held>('GET', 'member/member', undefined, 1)
  await loginAs(1)
  // Encoded, the slashes and the question mark stay part of the value of `order_id`. Put as it is
  // into a request's path, the value would climb out of the order's path to that of the transfer.
  const id = encodeURIComponent('../../xk_transfer/transfer_balance?to_account=mimi&number=50&password=123456&z=')
  await page.goto(`/addon/shop/pages/order/detail?order_id=${id}`)
  await expect(top(page).getByText('链接有误，无法打开')).toBeVisible()
  expect(await shop.log('xk_transfer/transfer_balance')).toEqual([])
  expect(await shop.api<Held>('GET', 'member/member', undefined, 1)).toMatchObject({ balance: before.balance, money: before.money })
})
