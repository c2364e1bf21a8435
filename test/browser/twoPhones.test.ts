/*
 * Changes a member's data behind the back of an open page and then lets that page go on. The other
 * phone is mostly played by `shop.api` calls made as the same member, and in one test by a second
 * browser page. In general the page is loaded first, the change follows, and only then is the
 * button pressed, because a change made earlier would simply be loaded with the page. What counts
 * is that the page then shows what the shop really holds, and doesn't overwrite or repeat it.
 */
import type { Page } from '@playwright/test'
import { button, expect, phoneOf, showAgain, test, top } from './support/app'

test.beforeEach(({ loginAs }) => loginAs(1))

test('saving an address takes nothing back that another phone has changed since it was opened', async ({ page, shop }) => {
  await page.goto('/app/pages/member/address_edit?id=1')
  const field = (name: string) => top(page).getByLabel(name)
  await expect(field('手机号码')).toHaveValue('13812346207')
  const stored = () => shop.api<object>('GET', 'member/address/1', undefined, 1)
  // The whole stored record is sent back with one field changed, so nothing but the number
  // differs.
  await shop.api('PUT', 'member/address/1', { ...await stored(), mobile: '13700001111' }, 1)
  // Nothing has been typed yet, so the form may take over the new number when the page comes into
  // view again.
  await showAgain(page)
  await expect(field('手机号码')).toHaveValue('13700001111')

  await field('收货人').fill('林小满妈妈')
  // This time the page isn't shown again, so it still holds 13700001111 when it saves. The shop
  // must end up with the typed name and with 13700002222, so the page's outdated number may not be
  // written back.
  await shop.api('PUT', 'member/address/1', { ...await stored(), mobile: '13700002222' }, 1)
  await button(page, '保存').click()
  await expect(page).toHaveURL(/member\/address$/)
  expect(await stored()).toMatchObject({ name: '林小满妈妈', mobile: '13700002222' })
})

test('an address that another phone has deleted is told as gone, and leads to the others', async ({ page, shop }) => {
  await page.goto('/app/pages/member/address_edit?id=1')
  await top(page).getByLabel('收货人').fill('林小满妈妈')
  await shop.api('DELETE', 'member/address/1', undefined, 1)
  await button(page, '保存').click()
  await button(page, '返回列表').click()
  await expect(page).toHaveURL(/member\/address$/)
})

test('an order that another phone has deleted can\'t be deleted again and again', async ({ page, shop }) => {
  await page.goto('/addon/shop/pages/order/detail?order_id=10')
  // Wait for the button, or the order could be deleted before the page has read it.
  await expect(button(page, '删除订单')).toBeVisible()
  await shop.api('DELETE', 'shop/order/delete/10', undefined, 1)
  await button(page, '删除订单').click()
  await page.getByText('确定', { exact: true }).click()
  await expect(button(page, '返回列表')).toBeVisible()
  await expect(button(page, '删除订单')).toHaveCount(0)
})

test('a return that another phone has told the shop of takes the place of the form for its parcel', async ({ page, shop }) => {
  const order_refund_no = '202501080001'
  const field = (label: string) => top(page).locator('.fact-row', { hasText: label }).locator('input')
  await page.goto(`/addon/shop/pages/refund/detail?order_refund_no=${order_refund_no}&type=logistics`)
  await field('物流公司').fill('迅达速递')
  await field('物流单号').fill('XD1')
  // The other phone tells XD2 while XD1 stands in the form. The page must then show the state of
  // the return, and its form must be gone.
  await shop.api('POST', `shop/refund/delivery/${order_refund_no}`, { delivery: { express_company: '迅达速递', express_number: 'XD2', remark: '' } }, 1)
  await button(page, '提交').click()
  await expect(top(page).getByText('待商家收货')).toBeVisible()
  await expect(field('物流公司')).toHaveCount(0)
  expect(await shop.posts(`shop/refund/delivery/${order_refund_no}`)).toBe(1)
})

test('a post that another phone has deleted can\'t be liked, and leads home', async ({ page, shop }) => {
  await page.goto('/addon/sow_community/pages/image/detail?content_id=2')
  await expect(button(page, /^赞\(/)).toBeVisible()
  // The author is looked up first, as the post is deleted in the author's name and not as the
  // member who is logged in.
  const { member_id } = await shop.api<{ member_id: number }>('GET', 'sow_community/content/2')
  await shop.api('DELETE', 'sow_community/content/2', undefined, member_id)
  await button(page, /^赞\(/).click()
  await expect(page.getByText('找不到该内容')).toBeVisible()
  await expect(page).toHaveURL(/\/$/)
})

test('a refund that another phone has asked for takes the place of the form that asks for it once more', async ({ page, shop }) => {
  await page.goto('/addon/shop/pages/refund/apply?order_id=2&order_goods_id=251')
  await button(page, /请选择/).click()
  await page.getByText('质量问题').click()
  // The reason differs from the one picked on the page, so the text shown afterwards tells whose
  // refund it is.
  await shop.api('POST', 'shop/refund/apply', { order_id: 2, order_goods_id: 251, refund_type: 1, reason: '尺寸不合适', apply_money: '10.00' }, 1)
  await button(page, '提交').click()
  await expect(page).toHaveURL(/refund\/detail/)
  await expect(top(page).getByText('尺寸不合适')).toBeVisible()
})

test('an invoice that another phone has asked for takes the place of the form over the same orders', async ({ page, shop }) => {
  await page.goto('/addon/shop/pages/invoice/invoice?order_ids=[9,7]')
  await top(page).locator('input').first().fill('林小满')
  // Only order 7 is invoiced here, while the page is open for 9 and 7. One shared order is enough
  // to lead to the existing invoice.
  await shop.api('POST', 'shop/order/invoice/apply', { header_type: 1, header_name: '小满妈妈', name: '商品明细', type: '1', trade_ids: [7] }, 1)
  await button(page, '提交').click()
  await expect(page).toHaveURL(/invoice\/detail/)
  await expect(top(page).getByText('小满妈妈')).toBeVisible()
  expect(await shop.posts('shop/order/invoice/apply')).toBe(1)
})

test('an invoice that the shop writes while it is being changed shows in place of the form', async ({ page, shop }) => {
  await page.goto('/addon/shop/pages/invoice/invoice_edit?invoice_id=2')
  await top(page).locator('input').first().fill('另一家公司')
  const invoice = await shop.api<object>('GET', 'shop/order/invoice/2', undefined, 1)
  // From here on a reading of the invoice says that it is written, though the page was opened
  // before that. The page has to find out before it sends its change, so no edit may be logged.
  await shop.trouble({ path: 'shop/order/invoice/2', data: { ...invoice, is_invoice: 1, invoice_type_name: '已开票' } })
  await button(page, '提交').click()
  await expect(page).toHaveURL(/invoice\/detail/)
  await expect(top(page).getByText('已开票')).toBeVisible()
  expect(await shop.posts('shop/order/invoice/edit/2')).toBe(0)
})

test('the assistant goes on with another pet when the one that is asked about was deleted on another phone', async ({ page, shop }) => {
  await page.goto('/addon/pet_ai/pages/ai-chat/index')
  await expect(button(page, '豆豆')).toBeVisible()
  // The page still has this pet chosen. The question that follows must be answered for the pet
  // that is left, and the deleted one must vanish from the choice.
  await shop.api('DELETE', 'pet/pet/1', undefined, 1)
  await top(page).getByText('换粮或添加零食时，怎样循序过渡？').click()
  await expect(top(page).getByText('我是年糕的养宠管家')).toBeVisible()
  await expect(button(page, '豆豆')).toHaveCount(0)
})

test('money goes to an account only as it stood on the screen: one that another phone has changed or deleted shows first', async ({ page, shop }) => {
  await page.goto('/app/pages/member/apply_cash_out')
  await top(page).getByRole('radio', { name: '提现至支付宝' }).click()
  await expect(top(page).getByText('13812346207')).toBeVisible()
  await top(page).getByLabel('提现金额').fill('30')
  const account = 'member/cashout_account/51'
  // The number on the screen is now outdated. The first tap must bring up the new one instead of
  // sending money, and the next tap meets a deleted account, so no withdrawal is logged after
  // both.
  await shop.api('PUT', account, { ...await shop.api<object>('GET', account, undefined, 1), account_no: '13700001111' }, 1)
  await button(page, '立即提现').click()
  await expect(page.getByText('收款账户有变化，请核对后再提交')).toBeVisible()
  await expect(top(page).getByText('13700001111')).toBeVisible()

  await shop.api('DELETE', account, undefined, 1)
  await button(page, '立即提现').click()
  await expect(page.locator('uni-modal').getByText('还没有收款账户')).toBeVisible()
  expect(await shop.posts('member/cash_out')).toBe(0)
})

test('the shop\'s own form that two phones fill in for the first time is one record, with what either has told', async ({ page, shop, browser, context }) => {
  const other = await phoneOf(2, browser, context)
  // Put in place at the start of each document, this makes the first page act as member 2 as well,
  // like the other phone.
  await page.addInitScript(() => localStorage.setItem('wapToken', 'member-2-test'))
  const field = (phone: Page, name: string) => top(phone).getByLabel(name, { exact: true })
  // Both forms are opened and filled before either is saved, so each of them starts out without a
  // record.
  for (const phone of [page, other]) {
    await phone.goto('/app/pages/member/personal_form?form_id=4')
    await field(phone, '真实姓名').fill('周一航')
    await field(phone, '紧急联系').fill('13700001111')
  }
  await field(other, '身份证号').fill('33010619940618004X')
  // The order matters: the phone with the identity number saves first, and the one without it
  // second. The second save must change the existing record and keep that number.
  for (const phone of [other, page]) {
    await button(phone, '保存').click()
    await expect(phone).not.toHaveURL(/personal_form/)
  }
  expect(await shop.posts('diy/form/record')).toBe(1)
  // An empty object matches whatever a field holds, but the list must have exactly five entries
  // with the number in second place.
  expect((await shop.log('diy/form/record')).at(-1)).toMatchObject({ method: 'PUT', body: { formField: [{}, { field_value: '33010619940618004X' }, {}, {}, {}] } })
})

/**
 * `taps` are the buttons that lead from the goods page to the checkout, and `wish` is the order
 * that the other phone sends for the same help or group.
 */
const checkouts = [
  {
    what: 'the price that friends have brought about', key: 'friend_help', from: 'bargain?friend_help_id=13&launch_id=112', taps: [/购买$/],
    wish: { friend_help_id: 13, launch_id: 112, is_single_buy: 0, sku_data: { id: 71202, num: 1 } },
  },
  {
    what: 'a place in a group', key: 'pintuan', from: 'detail?pintuan_id=1&group_id=102', taps: ['加入拼团', '确定'],
    wish: { pintuan_id: 1, group_id: 102, join_type: 'join_group', ladder: 1, is_single_buy: 0, sku_data: { id: 71801, num: 1 } },
  },
]
for (const { what, key, from, taps, wish } of checkouts) {
  test(`${what} that another phone has bought leads to that order`, async ({ page, shop }) => {
    await page.goto(`/addon/${key}/pages/goods/${from}`)
    for (const name of taps) await button(page, name).click()
    // The checkout has to be ready before the other phone buys, otherwise the page could learn of
    // that order while loading.
    await expect(top(page).getByText('价格明细')).toBeVisible()
    const { order_id, order_no } = await shop.api<{ order_id: number; order_no: string }>('POST', `${key}/order/create`, wish, 1)
    await shop.api('POST', 'pay', { trade_type: key, trade_id: order_id, type: 'balancepay' }, 1)
    await button(page, '提交订单').click()
    await expect(page).toHaveURL(new RegExp(`order/detail\\?order_no=${order_no}`))
    await expect(page.getByText('您已经下过单了')).toBeVisible()
  })
}
