/*
 * Opens five pages about orders that member 3 doesn't own, and checks that each offers to load
 * again, leaves out the general 加载失败, and leads by 返回列表 to the list that fits it.
 */
import { button, expect, test } from './support/app'

for (const [form, list] of [
  ['order/detail?order_id=4', /order\/list/],
  ['refund/apply?order_id=4&order_goods_id=451', /order\/list/],
  ['refund/edit_apply?order_refund_no=202501080003', /refund\/list/],
  ['evaluate/order_evaluate?order_id=7', /order\/list/],
  ['invoice/invoice?order_ids=[7]', /order\/list/],
] as const) {
  test(`${form} of another member stays with the server's words, and shows the way to the own ones`, async ({ page, loginAs }) => {
    await loginAs(3)
    await page.goto(`/addon/shop/pages/${form}`)
    await expect(button(page, '重新加载')).toBeVisible()
    await expect(page.getByText('加载失败')).toBeHidden()
    await button(page, '返回列表').click()
    await expect(page).toHaveURL(list)
  })
}
