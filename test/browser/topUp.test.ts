/*
 * Walks a member's balance through its top-up in the browser: an amount is chosen, the recharge
 * order is created and paid, and the ledger shows it. What the page shows is compared with what
 * the shop has logged, so that double taps, unanswered requests and a restarted app don't make a
 * second order for the same top-up. Faults from `playAnswer` or `shop.trouble` have to be set
 * before the step that they are to hit. The tests start as member 1, whose balance is 256.80.
 */
import type { Page } from '@playwright/test'
import { button, expect, pay, playAnswer, test, top } from './support/app'

const CREATE = 'recharge/recharge'

const ledgerRows = (page: Page) => top(page).locator('.ledger-row')

test.beforeEach(async ({ loginAs }) => loginAs(1))

test('topped up from the balance, paid, and back there with the new amount and its row; then what was spent in some days', async ({ page, shop }) => {
  await page.goto('/app/pages/member/balance')
  await expect(top(page).getByText('256.80')).toBeVisible()
  await button(page, '充值').click()

  await button(page, '确认充值').click()
  await expect(page.getByText('请选择或输入充值金额')).toBeVisible()
  const own = top(page).getByLabel('自定义充值金额')
  await own.fill('9.99')
  await button(page, '确认充值').click()
  await expect(page.getByText('充值金额不能低于10.00元')).toBeVisible()
  // Where the shop doesn't tell its limit before, it tells by a refusal.
  await shop.clearLog()
  await top(page).getByRole('radio', { name: '200元' }).click()
  await expect(own).toHaveValue('')

  // Two quick taps open one payment, and after it is closed the next tap opens the payment of the
  // same unpaid order. That is why the log holds a single creation at the end, although the button
  // was hit three times since it was cleared.
  await button(page, '确认充值').dblclick()
  await expect(page.getByText('支付订单')).toBeVisible()
  // A top-up can't be paid out of the very balance that it fills.
  await expect(page.getByText('余额支付')).toBeHidden()
  await page.getByRole('button', { name: '关闭' }).last().click()
  await button(page, '确认充值').click()
  await pay(page, 'WeChat')
  await expect(page).toHaveURL(/recharge_record_detail/)
  await expect(top(page).getByText('已完成')).toBeVisible()

  await page.goBack()
  // 256.80 and the 200.00 just paid make 456.80, so the balance was read anew on the way back.
  await expect(top(page).getByText('456.80')).toBeVisible()
  await expect(ledgerRows(page).first()).toContainText('余额充值')
  await expect(ledgerRows(page).first()).toContainText('+200.00')
  expect(await shop.posts(CREATE)).toBe(1)

  await top(page).getByRole('tab', { name: '支出' }).click()
  await expect(ledgerRows(page).first()).toContainText('-25.80')
  await button(page, '日期').click()
  await page.getByText('开始日期').click()
  // The picker for the start date lies over the sheet for the range, so it has to be confirmed
  // first.
  for (const sheet of ['开始日期', '选择日期']) await page.getByRole('dialog', { name: sheet }).getByRole('button', { name: '确定' }).click()
  await expect(top(page).getByText('暂无明细')).toBeVisible()
  const asked = (await shop.log('member/account/balance_list')).at(-1)!.query
  expect(asked).toMatchObject({ page: '1', trade_type: 'disburse', create_time: [expect.stringMatching(/^\d{4}-\d\d-\d\d$/), expect.stringMatching(/^\d{4}-\d\d-\d\d$/)] })
  await button(page, '清空').first().click()
  await expect(ledgerRows(page).first()).toContainText('-25.80')
})

// With the first two the shop has made the order but the page isn't told of it, while 'late' holds
// the answer back until `release` is called.
for (const how of ['lost', 'a code 502', 'late'] as const) {
  test(`a top-up whose answer is ${how} is there once, and can still be paid`, async ({ page, shop }) => {
    await page.goto('/addon/recharge/pages/recharge')
    await top(page).getByRole('radio', { name: '500元' }).click()
    const release = await playAnswer(page, CREATE, how)
    await button(page, '确认充值').dblclick()
    if (how === 'late') {
      await expect.poll(() => shop.posts(CREATE)).toBe(1)
      // The button may refuse taps while the answer is awaited. `force` skips Playwright's own
      // wait for it, so that the tap really happens in that gap.
      await button(page, '确认充值').click({ force: true })
      release()
      await expect(page.getByText('支付订单')).toBeVisible()
    } else {
      await expect(page.getByText('没有收到结果，可能已经成功，请先核对')).toBeVisible()
      await button(page, '确认充值').click()
      await page.getByText('去看看').click()
      await expect(ledgerRows(page).first()).toContainText('500.00')
      await expect(ledgerRows(page).first()).toContainText('待支付')
      await ledgerRows(page).first().click()
      await button(page, '去支付').click()
      await pay(page, 'WeChat')
      await expect(top(page).getByText('已完成')).toBeVisible()
      await expect(button(page, '去支付')).toBeHidden()
    }
    expect(await shop.posts(CREATE)).toBe(1)
  })
}

test('a top-up paid while the phone ended the app is found paid afterwards; an unpaid one is paid then', async ({ page, shop }) => {
  const choose = async (amount: string) => {
    await page.goto('/addon/recharge/pages/recharge')
    await top(page).getByRole('radio', { name: amount }).click()
    await button(page, '确认充值').click()
  }
  await choose('200元')
  await playAnswer(page, 'pay/notify/**', 'late')
  await page.getByRole('button', { name: '确认支付' }).click()
  await page.getByText('付款成功', { exact: true }).click()
  // The held answer is never released. The request must have reached the shop before the next
  // `goto`, which could otherwise cancel it and leave the order unpaid.
  await expect.poll(async () => (await shop.log()).some(({ path }) => path.startsWith('pay/notify'))).toBe(true)

  await choose('500元')
  await expect(page.getByText('支付订单')).toBeVisible()
  await choose('200元')
  await expect(page.getByText('支付成功')).toBeVisible()
  await expect(page.getByText('200.00')).toBeVisible()
  // The 500 chosen before is still unpaid, so its order opens again. Four choices thus make two
  // orders, one for each amount.
  await choose('500元')
  await pay(page, 'WeChat')
  expect([await shop.posts(CREATE), (await shop.api<{ balance: string }>('GET', 'member/member', undefined, 1)).balance]).toEqual([2, '856.80'])
})

test('the balance offers what the shop has switched on', async ({ page, shop }) => {
  for (const [is_open, is_use, offers] of [[0, 0, []], [1, 0, ['提现']], [0, 1, ['充值']]] satisfies [number, number, string[]][]) {
    await shop.trouble({ path: 'member/cash_out/config', data: { is_open } }, { path: 'recharge/config', data: { is_use } })
    await page.goto('/app/pages/member/balance')
    // A missing button only means something once both settings have been answered. Without this
    // wait a count of 0 could pass too early.
    await page.waitForLoadState('networkidle')
    await expect(ledgerRows(page).first()).toBeVisible()
    for (const name of ['提现', '充值']) await expect(button(page, name)).toHaveCount(offers.includes(name) ? 1 : 0)
    await expect(top(page).getByText('可提现余额')).toHaveCount(is_open)
    await expect(top(page).getByRole('tab', { name: '提现' })).toHaveCount(is_open)
  }
})

test('a balance that couldn\'t be read comes back with its ledger', async ({ page, shop }) => {
  await shop.trouble(...['member/member', 'member/cash_out/config', 'member/account/balance_list'].map(path => ({ path, text: '', status: 502 })))
  // Once the app has started, it asks again by itself.
  await page.goto('/app/pages/member/balance', { waitUntil: 'networkidle' })
  await expect(top(page).getByText('--')).toBeVisible()
  await expect(button(page, '重新加载')).toBeVisible()
  // Without arguments `trouble` ends the faults set before.
  await shop.trouble()
  await button(page, '重新加载').click()
  await expect(ledgerRows(page).first()).toBeVisible()
  await expect(top(page).getByText('256.80')).toBeVisible()
  await expect(button(page, '提现')).toBeVisible()
})
