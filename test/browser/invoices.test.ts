/*
 * Asks for invoices, changes them and cancels them as member 1, who is logged in before each test.
 * The form takes its orders from the address, shows their amount and leaves once the request has
 * gone through; the tests then look at the list or ask the server through shop.api. Answers that
 * are lost or fail are set up just before the tap or the page that meets them.
 */
import type { Page } from '@playwright/test'
import { button, expect, playAnswer, test, top, upload } from './support/app'

const PAGES = '/addon/shop/pages/invoice'
/**
 * The ids are a JSON list, so '[7]' stands in the address as %5B7%5D. A bare 7,9 counts as no
 * orders, as the last test shows.
 */
const form = `${PAGES}/invoice?order_ids=${encodeURIComponent('[7]')}`

const field = (page: Page, label: string) => top(page).locator('.fact-row', { hasText: label }).locator('input, textarea')
/**
 * Toasts go by themselves, so this has to be awaited right after the tap that causes one.
 */
const said = (page: Page, text: string) => expect(page.locator('uni-toast').getByText(text)).toBeVisible()

test.beforeEach(async ({ loginAs }) => loginAs(1))

test('an invoice over two orders is asked for by a company, and waits in the list', async ({ page, shop }) => {
  await page.goto('/addon/shop/pages/order/list?status=5')
  await button(page, '开发票').click()
  await top(page).getByRole('checkbox', { name: '全选' }).click()
  await button(page, '开票').click()
  await expect(top(page).getByText('170.70')).toBeVisible()
  await top(page).getByRole('radio', { name: '企业' }).click()
  // Sent with nothing filled in, then with the title alone: the form names one missing field at a
  // time, the title before the tax number.
  await button(page, '提交').click()
  await said(page, '请输入发票抬头')
  await field(page, '发票抬头').fill('小满宠物摄影')
  await button(page, '提交').click()
  await said(page, '请输入纳税人识别号')
  await field(page, '纳税人识别号').fill('91-110 ABC')
  // Hyphen and space are dropped while typing: 91-110 ABC becomes 91110ABC.
  await expect(field(page, '纳税人识别号')).toHaveValue('91110ABC')
  await button(page, '提交').click()
  await expect(page).toHaveURL(/order\/list/)

  await page.goto(`${PAGES}/list?status=1`)
  await expect(top(page).getByText('95.00')).toBeVisible()
  // A single request with status 1: the list opens on the tab from the address without loading
  // another one first.
  expect((await shop.log('shop/order/invoice/list')).map(({ query }) => query.status)).toEqual(['1'])
  await top(page).getByRole('tab', { name: '待开票' }).click()
  await expect(top(page).getByText('170.70')).toBeVisible()
})

test('what was asked for is changed, and cancelled', async ({ page, shop }) => {
  // Orders 7 and 9 make up the 170.70 below. Order 7 alone comes to 65.80 in the last test, which
  // leaves 104.90 for order 9.
  await shop.api('POST', 'shop/order/invoice/apply', { header_type: 2, header_name: '小满宠物摄影', tax_number: '91110ABC', pay_voucher: '', trade_ids: [7, 9] }, 1)
  await page.goto(`${PAGES}/list`)
  await button(page, '修改申请').first().click()
  await expect(field(page, '纳税人识别号')).toHaveValue('91110ABC')
  await top(page).getByRole('radio', { name: '个人' }).click()
  await button(page, '提交').click()
  await said(page, '请上传支付凭证')
  await upload(button(page, '添加图片'))
  // The picture has to stand in the form before it is sent, or the tap could come while the upload
  // is still under way.
  await expect(top(page).locator('.picture-tile')).toHaveCount(1)
  await button(page, '提交').click()
  await top(page).getByText('小满宠物摄影', { exact: true }).click()
  await expect(top(page).getByText('1张发票，含2个订单')).toBeVisible()
  await expect(top(page).getByText('个人')).toBeVisible()

  await page.goBack()
  await button(page, '取消申请').first().click()
  await page.locator('uni-modal').getByText('确定', { exact: true }).click()
  await expect(top(page).getByText('170.70')).toBeHidden()
  // Cancelling has to free the order as well: it belongs to no invoice and can be put on a new
  // one.
  expect(await shop.api('GET', 'shop/order/7', undefined, 1)).toMatchObject({ invoice_id: 0, is_can_invoice: 1 })
})

test('an invoice is there once although the answers were lost, and can be changed without a question', async ({ page, shop }) => {
  await page.goto(form)
  await field(page, '发票抬头').fill('林小满')
  await playAnswer(page, 'shop/order/invoice/apply', 'lost')
  await button(page, '提交').click()
  await expect(page).not.toHaveURL(/invoice/)
  // The server took the request and only its answer was lost. The form must leave without sending
  // it again, which could make a second invoice.
  expect(await shop.posts('shop/order/invoice/apply')).toBe(1)

  await page.goto(`${PAGES}/invoice_edit?invoice_id=2`)
  await field(page, '发票抬头').fill('林小满')
  await playAnswer(page, 'shop/order/invoice/edit/2', 'lost')
  await button(page, '提交').click()
  await said(page, '没有收到结果')
  // A change sets the same values however often it is sent, so here the form stays open and a
  // second tap may simply repeat it.
  await button(page, '提交').click()
  await expect(page).not.toHaveURL(/invoice/)
  expect(await shop.api('GET', 'shop/order/invoice/2', undefined, 1)).toMatchObject({ header_name: '林小满' })
})

test('the form opens once the amount is known, and not without orders', async ({ page, shop }) => {
  await shop.trouble({ path: 'shop/order/invoice/calculate', text: '', status: 502 })
  // Once the app has started, it asks again by itself.
  await page.goto(form, { waitUntil: 'networkidle' })
  // Lifted only after the network has gone quiet. Any sooner, the app's own second try could
  // succeed and there would be no 重新加载 to tap.
  await shop.trouble()
  await button(page, '重新加载').click()
  await expect(top(page).getByText('65.80')).toBeVisible()
  // The message is gone soon, on a busy machine before all of the page has come.
  await page.goto(`${PAGES}/invoice?order_ids=7,9`, { waitUntil: 'commit' })
  await said(page, '缺少订单id')
  await expect(page).toHaveURL(/order\/list/)
})
