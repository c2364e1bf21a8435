/*
 * Walks through buying the membership and point cards: choose a plan, agree to the terms, tap to
 * make an order, and pay. Between these steps the tests leave, come back, lose answers or log in
 * again, and then count the posts in the server's log, since a second order for the same purchase
 * is what must not happen. Other tests look at which card is chosen at first, at the purchase
 * records and at the page where the mini-program takes over an order.
 */
import type { Page } from '@playwright/test'
import { button, expect, pay, playAnswer, signIn, test, top } from './support/app'

const purchase = (card: string) => `/addon/${card}/pages/card/purchase`
/**
 * A plain click, which would untick a ticked box, so call it once for each time the page is
 * opened.
 */
const agree = (page: Page) => top(page).getByRole('checkbox').click()

test('who may not ask the assistant yet buys a card on the way, and is answered at once', async ({ page, shop, loginAs }) => {
  await loginAs(3)
  await shop.api('POST', 'pet/pet', { name: '小黑', species: 'cat' }, 3)
  await page.goto('/addon/pet_ai/pages/ai-chat/index')
  const ask = async () => {
    await top(page).locator('textarea').fill('小黑吐了两次，要紧吗？')
    await page.getByRole('button', { name: '发送消息' }).click()
  }
  await ask()
  await page.getByText('立即开通').click()
  await expect(top(page).getByText('您还不是AI会员')).toBeVisible()

  await top(page).getByRole('radio', { name: '月度版' }).click()
  await button(page, '立即开通').click()
  await expect(page.getByText('请先阅读并同意会员服务协议')).toBeVisible()
  await agree(page)
  // The tap before the agreement brought only a reminder and this one is doubled, yet one order
  // may be posted in all.
  await button(page, '立即开通').dblclick()
  await pay(page, 'WeChat')
  await expect(top(page).getByText('会员有效期至')).toBeVisible()
  expect(await shop.posts('ai_member_card/order')).toBe(1)

  await page.goBack()
  await ask()
  await expect(page.getByRole('heading', { name: '先看这三点' })).toBeVisible()
})

test('an order stays one until its plan changes or it is paid, also for who leaves and comes back', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  // Waiting for the plan's name on the payment sheet makes sure that the order is there before the
  // caller closes the sheet or counts.
  const order = async (plan: string) => {
    await top(page).getByRole('radio', { name: plan }).click()
    await button(page, '立即开通').click()
    await expect(page.getByText(`SVIP会员卡 ${plan}`)).toBeVisible()
  }
  const open = async () => {
    await page.goto(purchase('svip_card'))
    await agree(page)
  }
  await open()
  // The first 季卡 posts an order, the second finds it again, and 年卡 posts another, which makes two.
  // Opening the page anew with 年卡 adds none. Once that order is paid, the same plan needs a third.
  for (const plan of ['季卡', '季卡', '年卡']) {
    await order(plan)
    await page.getByRole('button', { name: '关闭' }).last().click()
  }
  expect(await shop.posts('svip_card/order')).toBe(2)

  await open()
  await order('年卡')
  expect(await shop.posts('svip_card/order')).toBe(2)
  await pay(page, 'WeChat')

  await open()
  await top(page).getByRole('radio', { name: '年卡' }).click()
  // The member now holds the card, so the button reads differently and `order` can't be used here.
  await button(page, '立即续费').click()
  await expect(page.getByText('SVIP会员卡 年卡')).toBeVisible()
  expect(await shop.posts('svip_card/order')).toBe(3)
})

test('who holds a card finds that one to renew', async ({ page, loginAs }) => {
  await loginAs(1)
  await page.goto(purchase('ai_member_card'))
  await expect(top(page).getByRole('radio', { name: '安心卡' })).toBeChecked()
  await expect(button(page, '立即续费')).toBeVisible()
})

test('the card that was agreed to stays, also when the member\'s own one is known later', async ({ page, loginAs }) => {
  await loginAs(1)
  const release = await playAnswer(page, 'ai_member_card/card/my_summary*', 'late')
  await page.goto(purchase('ai_member_card'))
  await agree(page)
  await release()
  // The renewal button shows that the member's own card is known by now. Checked any sooner, the
  // choice below would pass without proving anything, for the page of a holder otherwise moves to
  // 安心卡.
  await expect(button(page, '立即续费')).toBeVisible()
  await expect(top(page).getByRole('radio', { name: '体验卡' })).toBeChecked()
})

test('what is paid is the plan that was tapped, whatever is tapped while its order is made', async ({ page, loginAs }) => {
  await loginAs(1)
  await page.goto(purchase('svip_card'))
  await agree(page)
  const plan = (name: string) => top(page).getByRole('radio', { name })
  await plan('季卡').click()
  const release = await playAnswer(page, 'svip_card/order', 'late')
  await button(page, '立即开通').click()
  // `force` skips Playwright's checks, so the tap is sent even if the plan is covered or disabled
  // while the order is being made.
  await plan('年卡').click({ force: true })
  release()
  await expect(page.getByText('SVIP会员卡 季卡')).toBeVisible()
  await expect(plan('季卡')).toBeChecked()
})

test('an order is found among the records by its state and day, and paid there', async ({ page, shop, loginAs }) => {
  // Made through the API before the page opens, this order is the one row left under 待支付, and it
  // is found again as 季卡 further down.
  await shop.api('POST', 'svip_card/order', { card_id: 1, spec_id: 2 }, 1)
  await loginAs(1)
  await page.goto(purchase('svip_card'))
  await top(page).getByText('购卡记录').click()
  const rows = top(page).locator('.ledger-row')
  await expect(rows).toHaveCount(3)
  await top(page).getByRole('tab', { name: '待支付' }).click()
  await expect(rows).toHaveCount(1)
  await button(page, '日期').click()
  await page.getByText('开始日期').click()
  // The sheet for the start date lies over the one for the range, so it is confirmed first.
  for (const sheet of ['开始日期', '选择日期']) await page.getByRole('dialog', { name: sheet }).getByRole('button', { name: '确定' }).click()
  // Status and dates must arrive in the same request, which shows that choosing days keeps the
  // chosen tab. The other query fields are left open.
  await expect.poll(async () => (await shop.log('svip_card/order')).at(-1)!.query)
    .toMatchObject({ status: '0', create_time: [expect.stringMatching(/^\d{4}-\d\d-\d\d$/), expect.stringMatching(/^\d{4}-\d\d-\d\d$/)] })
  await button(page, '清空').first().click()

  await rows.filter({ hasText: '季卡' }).click()
  await button(page, '去支付').click()
  await pay(page, 'WeChat')
  await expect(top(page).getByText('已完成')).toBeVisible()
  await expect(button(page, '去支付')).toBeHidden()
})

test('an order whose answer was lost is looked for before another one is made', async ({ page, shop, loginAs }) => {
  await loginAs(2)
  await page.goto(purchase('ai_point_card'))
  await agree(page)
  await playAnswer(page, 'ai_point_card/order', 'lost')
  await button(page, '立即购买').click()
  await expect(page.getByText('没有收到结果，可能已经成功，请先核对')).toBeVisible()
  await button(page, '立即购买').click()
  await page.getByText('去看看').click()
  await top(page).locator('.ledger-row').filter({ hasText: '待支付' }).click()
  await button(page, '立即支付').click()
  await pay(page, 'WeChat')
  await expect(top(page).getByText('已完成')).toBeVisible()
  // The purchase button was tapped twice, but the second tap led to the records instead of a new
  // order.
  expect(await shop.posts('ai_point_card/order')).toBe(1)
  await page.goto('/addon/ai_member_card/pages/card/point')
  await expect(top(page).locator('.ledger-row').first()).toContainText('AI积分卡 尝鲜包')
  await expect(top(page).locator('.ledger-row').first()).toContainText('付费积分')
})

for (const [card, plan, price] of [['svip_card', '月卡', 15], ['ai_member_card', '月度版', 29.9], ['ai_point_card', '尝鲜包', 9.9]] as const) {
  test(`${card}: paid without an answer, it is found paid when the app is opened anew, and not sold twice`, async ({ page, shop, loginAs }) => {
    const balance = async () => Number((await shop.api<{ balance: string }>('GET', 'member/member', undefined, 1)).balance)
    const before = await balance()
    await loginAs(1)
    const buy = async () => {
      await page.goto(purchase(card))
      await agree(page)
      await top(page).getByRole('radio', { name: plan }).click()
      // The wording depends on the card and on whether the member holds it (立即开通, 立即续费 or 立即购买),
      // so only the common beginning is matched.
      await button(page, /^立即/).click()
    }
    await buy()
    await page.getByText('余额支付').click()
    await playAnswer(page, 'pay', 'late')
    await page.getByRole('button', { name: '确认支付' }).click()
    // The payment must have reached the server before the page is left, or there would be nothing
    // to find paid. Its answer stays held, so the app has to learn of it by asking.
    await expect.poll(() => shop.posts('pay')).toBe(1)

    await buy()
    await expect(page.getByText('已经付过款了')).toBeVisible()
    await expect(page.getByText('支付成功')).toBeVisible()
    // Both amounts are compared as text with two decimals, because subtraction can leave a
    // remainder: 100 - 70.1 gives 29.900000000000006, not 29.9.
    expect([await shop.posts(`${card}/order`), (before - await balance()).toFixed(2)]).toEqual([1, price.toFixed(2)])

    // Who knows that and buys again wants another one.
    await buy()
    await expect(page.getByRole('button', { name: '确认支付' })).toBeVisible()
    expect(await shop.posts(`${card}/order`)).toBe(2)
  })
}

test('a login that ends as the payment opens is asked for at once, and leads back to the one order', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto(purchase('svip_card'))
  for (const ends of ['at the payment of a new order', 'at the look at that order', '']) {
    // The first round loses the login right after the order is made, the second when that order is
    // looked at again, and the third goes through. With `times: 1` the fault is used up before the
    // next round.
    if (ends) await shop.trouble({ path: 'pay/info/*', code: 401, times: 1 })
    // Ticked in each round, so this relies on the page coming back from the login with the box
    // empty.
    await agree(page)
    await button(page, '立即开通').click()
    if (ends) await signIn(page, 'linxia')
  }
  await pay(page, 'WeChat')
  await expect(top(page).getByText('会员有效期至')).toBeVisible()
  expect(await shop.posts('svip_card/order')).toBe(1)
})

test('a guest comes back from the login to the card that a friend shared, and names the friend', async ({ page, shop }) => {
  await page.goto(`${purchase('ai_member_card')}?card_id=2&invite_member_id=2&mid=2&from=ai_member_card`)
  await top(page).getByRole('radio', { name: '年度版' }).click()
  // The terms aren't agreed to yet: a guest is sent to the login before being asked for that.
  await button(page, '立即开通').click()
  await signIn(page, 'mimi')
  await expect(top(page).getByRole('radio', { name: '年度版' })).toBeChecked()
  await agree(page)
  await button(page, '立即开通').click()
  await expect(page.getByText('安心卡 年度版')).toBeVisible()
  // `toEqual` allows no further fields, so `mid` and `from` must not be sent along. The friend's
  // number stays text, as it stood in the address, while the card and the plan are numbers.
  expect((await shop.log('ai_member_card/order'))[0]!.body).toEqual({ card_id: 2, spec_id: 22, invite_member_id: '2' })
})

test('the mini-program pays the order that the app handed over, and no other', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  const { order_id } = await shop.api<{ order_id: number }>('POST', 'ai_member_card/order', { card_id: 2, spec_id: 21 }, 1)
  const open = (id: number) => page.goto(`/addon/ai_member_card/pages/card/weapp-payment?order_id=${id}`)
  for (const [id, text] of [[999, '请登录同一会员账号查看该订单'], [903, '该订单暂时无法在微信小程序中继续支付']] as const) {
    await open(id)
    await expect(top(page).getByText(text)).toBeVisible()
    await expect(button(page, '继续支付该订单')).toBeHidden()
  }
  await open(order_id)
  await button(page, '继续支付该订单').click()
  await pay(page, 'WeChat')
  // The `$` keeps a longer number that begins with the same digits from matching.
  await expect(page).toHaveURL(new RegExp(`record_detail\\?order_id=${order_id}$`))
  await expect(top(page).getByText('已完成')).toBeVisible()
})
