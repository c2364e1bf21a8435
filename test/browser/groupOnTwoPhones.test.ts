/*
 * Plays two members of one group in two browser contexts: the leader watches an order while a
 * friend joins by the link, pays, and then asks for a refund. The order of steps matters, because
 * the refund needs the group to be complete and the leader's page is reloaded to show it.
 */
import { button, expect, pay, phoneOf, test, top } from './support/app'

const PAGES = '/addon/pintuan/pages'

interface Order { order_no: string; order_status: string; group_id: number | ''; group_status: string }

test('a group that was opened on the last day of its activity fills up after it, and one of the two wants the money back', async ({ browser, context, page, shop, loginAs }) => {
  test.slow()
  // Asks the server each time, so the same call gives the state before and after a step.
  const orderOf = async (member: number) =>
    (await shop.api<{ data: Order[] }>('GET', 'pintuan/order/list?limit=50', undefined, member)).data.find(({ group_id }) => group_id === 117)!
  const leader = await phoneOf(2, browser, context)
  await leader.goto(`${PAGES}/order/detail?order_no=${(await orderOf(2)).order_no}`)
  await expect(top(leader).getByText('再邀请1人即可拼团成功')).toBeVisible()

  await loginAs(1)
  await page.goto(`${PAGES}/goods/detail?ptid=4&gid=117`)
  const dialog = page.getByRole('dialog')
  await expect(dialog.getByText('周一航 邀请你加入TA的团')).toBeVisible()
  // The activity is over for new groups, yet the invitation to group 117 can still be accepted.
  await expect(button(page, '活动已结束')).toBeVisible()
  await dialog.getByRole('button', { name: '加入拼团' }).click()
  await dialog.getByRole('button', { name: '确定' }).click()
  await button(page, '提交订单').click()
  await pay(page, 'balance')
  await expect(top(page).getByText('已付款')).toBeVisible()
  expect(await orderOf(2)).toMatchObject({ order_status: 'payment', group_status: 'success' })
  await leader.reload()
  await expect(top(leader).getByText('已付款')).toBeVisible()

  await button(page, '申请退款').click()
  await top(page).getByText('退款原因').click()
  await page.getByRole('radio', { name: '质量问题' }).click()
  await button(page, '提交').click()
  await expect(top(page).getByText('待商家处理')).toBeVisible()
  // The refund touches the order of member 1; the leader's stays paid.
  expect([(await orderOf(1)).order_status, (await orderOf(2)).order_status]).toEqual(['refund_ing', 'payment'])
})
