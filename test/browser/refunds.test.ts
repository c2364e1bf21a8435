/*
 * Takes refunds through their whole course: asking, sending goods back, changing a refused
 * application and cancelling. The same steps are then repeated with answers that get lost and with
 * a login that ends midway. Member 1 is logged in before each test, and the tests open refunds by
 * number, relying on the state the shop's data gives them. An outcome is read from the status the
 * page shows afterwards, and once from the shop itself.
 */
import type { Page } from '@playwright/test'
import { button, expect, signIn, test, top, upload } from './support/app'

const PAGES = '/addon/shop/pages/refund'
/**
 * The argument is the last digit: detail(3) opens 202501080003. The tests expect 1 to wait for its
 * shipment, 2 to be open for cancelling, 3 to be refused and 4 to be shipped already.
 */
const detail = (number: number) => `${PAGES}/detail?order_refund_no=20250108000${number}`
const asking = `${PAGES}/apply?order_id=4&order_goods_id=451`

/**
 * The label is matched as part of the row's text, and the row may hold either a one-line or a
 * longer field.
 */
const field = (page: Page, label: string) => top(page).locator('.fact-row', { hasText: label }).locator('input, textarea')
/**
 * Limited to the dialog and exact, because the page below has a button whose name contains 取消 as
 * well.
 */
const answer = (page: Page, text: '确定' | '取消') => page.locator('uni-modal').getByText(text, { exact: true }).click()

/**
 * The reasons can be picked once the row has been tapped. A reason chosen earlier is replaced,
 * which the refused application relies on.
 */
async function chooseReason(page: Page, reason: string) {
  await top(page).getByText('退款原因').click()
  await page.getByRole('radio', { name: reason }).click()
}

/**
 * fill replaces what a field holds, so this serves a first shipment as well as a correction.
 */
async function ship(page: Page) {
  await field(page, '物流公司').fill('迅达速递')
  await field(page, '物流单号').fill('XD2025091506299')
  await button(page, '提交').click()
}

/** The request is done, but nobody hears of it. */
const lost = (path: string) => ({ path, done: true, text: '', status: 502, times: 1 })

test.beforeEach(async ({ loginAs }) => loginAs(1))

test('the refund of a delivered goods is asked for, seen at its order, and taken back', async ({ page }) => {
  await page.goto('/addon/shop/pages/order/detail?order_id=4')
  await button(page, '申请退款').first().click()
  await top(page).getByRole('radio', { name: '退货退款' }).click()
  // Sent without a reason, the form has to say so and stay open, as the steps below go on filling
  // in the same form.
  await button(page, '提交').click()
  await expect(page.getByText('请选择退款原因')).toBeVisible()
  await chooseReason(page, '质量问题')
  // Asks for more than can be refunded. The sum of 120 entered next is accepted and shows again in
  // the refund.
  await field(page, '退款金额').fill('139.01')
  await button(page, '提交').click()
  await expect(page.getByText('退款金额不能大于可退款总额')).toBeVisible()

  await field(page, '退款金额').fill('120')
  await upload(button(page, '添加图片'))
  // Waits until the picture is there, or the application could be sent without it.
  await expect(top(page).locator('.picture-tile')).toHaveCount(1)
  await button(page, '提交').click()
  await expect(top(page).getByText('待商家处理')).toBeVisible()
  await expect(top(page).getByText('￥120.00')).toBeVisible()

  // One step back from the new refund is the order, not the form that was just sent.
  await page.goBack()
  await button(page, '查看退款').click()
  await button(page, '取消退款').click()
  await answer(page, '确定')
  await expect(top(page).getByText('已取消')).toBeVisible()
  await expect(button(page, '取消退款')).toBeHidden()
  await page.goBack()
  // Both goods of the order offer a refund again, the one whose refund was cancelled included.
  await expect(button(page, '申请退款')).toHaveCount(2)
})

test('goods go back to the shop, and a wrong shipment is corrected', async ({ page }) => {
  await page.goto(detail(1))
  await button(page, '填写发货物流').click()
  await button(page, '提交').click()
  await expect(page.getByText('请输入物流公司').last()).toBeVisible()
  await ship(page)
  await expect(page).toHaveURL(new RegExp(`${PAGES}/list`))
  await expect(top(page).getByText('待商家收货')).toBeVisible()
  // The refund was opened before the goods were shipped, so on return it must show the new status
  // instead of what it had loaded.
  await page.goBack()
  await expect(top(page).getByText('待商家收货')).toBeVisible()
  await expect(button(page, '填写发货物流')).toBeHidden()

  await page.goto(detail(4))
  await button(page, '编辑发货物流').click()
  await expect(field(page, '物流单号')).toHaveValue('XD2025070906233')
  await ship(page)
  // Refund 4 and refund 1 from the first half of the test both wait for the shop now.
  await expect(top(page).getByText('待商家收货')).toHaveCount(2)
})

test('a refused application is changed and waits for the shop again', async ({ page, shop }) => {
  await page.goto(detail(3))
  await button(page, '编辑退款信息').click()
  // The form opens with what was sent before, so the member changes one thing and keeps the rest.
  await expect(field(page, '补充描述')).toHaveValue('用了几天觉得结团不好')
  await chooseReason(page, '收到的商品不对')
  await button(page, '提交').click()
  await expect(top(page).getByText('待商家处理')).toBeVisible()
  await expect(top(page).getByText('收到的商品不对')).toBeVisible()
  await page.getByText('协商记录').click()
  await expect(top(page).getByText('买家修改了申请')).toBeVisible()
  // A refund that is gone may be answered with nothing.
  await shop.trouble({ path: 'shop/order/refund/202501080003', data: [] })
  await page.reload()
  await expect(top(page).getByText('暂无退款信息')).toBeVisible()
})

test('what was done leads on although its answer was lost, and is done once', async ({ page, shop }) => {
  // Triples the time limit, as four actions with lost answers are played in one test.
  test.slow()
  // A toast is gone before the test could read it, so its text is collected on every change of the
  // page. The init script runs again in each document, and sessionStorage carries the text across
  // the goto calls, where a variable would be lost. Texts are repeated in it, hence the checks for
  // containing.
  await page.addInitScript(() => {
    const listen = () => { sessionStorage.said = `${sessionStorage.said ?? ''}${document.querySelector('uni-toast')?.textContent ?? ''}` }
    new MutationObserver(listen).observe(document, { childList: true, subtree: true })
  })
  // Each path is faulty for one request, which the shop nevertheless carries out. The app has to
  // learn from its next reading that the step is done.
  await shop.trouble(lost('shop/refund/apply'), lost('shop/refund/apply/202501080003'), lost('shop/refund/delivery/202501080001'), lost('shop/refund/close/202501080002'))
  await page.goto(asking)
  await chooseReason(page, '质量问题')
  await button(page, '提交').click()
  await expect(top(page).getByText('待商家处理')).toBeVisible()

  await page.goto(detail(3))
  await button(page, '编辑退款信息').click()
  await button(page, '提交').click()
  await expect(top(page).getByText('待商家处理')).toBeVisible()

  // The type in the address opens the shipping form directly, without the button on the refund.
  await page.goto(`${detail(1)}&type=logistics`)
  await ship(page)
  await expect(top(page).getByText('待商家收货')).toBeVisible()

  await page.goto(detail(2))
  await button(page, '取消退款').click()
  await answer(page, '确定')
  await expect(top(page).getByText('已取消')).toBeVisible()
  const said: string = await page.evaluate(() => sessionStorage.said)
  // The member is told that no result came, but must not read of a failure, because each of the
  // four steps was done.
  expect(said).toContain('没有收到结果')
  expect(said).not.toContain('失败')
  // Asked of the shop itself: a second refund from the lost application would raise the total.
  expect((await shop.api<{ total: number }>('GET', 'shop/order/refund', undefined, 1)).total).toBe(6)
})

test('an application outlasts a login that ends when it is sent', async ({ page, shop }) => {
  await page.goto(asking)
  await chooseReason(page, '质量问题')
  await field(page, '补充描述').fill('水箱底部有裂纹')
  // The login ends exactly with the sending, after the form was filled in.
  await shop.trouble({ path: 'shop/refund/apply', code: 401, times: 1 })
  await button(page, '提交').click()
  await signIn(page, 'linxia')
  await expect(field(page, '补充描述')).toHaveValue('水箱底部有裂纹')
  // The application isn't sent by itself after the login. The reason isn't chosen again either, so
  // it must have been kept like the description, or the form would ask for it.
  await button(page, '提交').click()
  await expect(top(page).getByText('待商家处理')).toBeVisible()
})
