/*
 * Checks that someone who logs in after another member's session has ended sees nothing of that
 * member. Each test opens pages as member 1, holds one answer back, ends the session with a 401
 * and signs in as another. `watchFor` starts just before that login, and `seen` must still be
 * empty after the late answer has arrived and the earlier pages were opened again.
 */
import type { Page } from '@playwright/test'
import { expect, signIn, test, top } from './support/app'
import { seen, watchFor } from './support/seen'

const answered = (page: Page, path: string) => page.waitForResponse(response => response.url().includes(path))

test.beforeEach(({ loginAs }) => loginAs(1))

test('nothing of an order or a checkout is left for the next member, nor what comes late', async ({ page, shop }) => {
  const openGoods = async () => {
    await top(page).locator('uni-image').first().click()
    await expect(page).toHaveURL(/goods\/detail/)
  }
  await page.goto('/addon/shop/pages/order/detail?order_id=7')
  await expect(top(page).getByText('榆荫路18号')).toBeVisible()
  await openGoods()
  await shop.trouble({ path: 'shop/order/7', late: 9000 })
  // Set up before going back, since that is what sends the request. It is awaited after the login,
  // and the delay has to outlast the steps between, or the answer would come while the first
  // member is still there.
  const late = answered(page, 'shop/order/7')
  await page.goBack()
  await expect(top(page).getByText('榆荫路18号')).toBeVisible()
  await openGoods()
  await top(page).getByText('立即购买').click()
  await page.getByRole('dialog').getByText('确定').click()
  await expect(top(page).getByText('榆荫路18号')).toBeVisible()

  // A coupon that fits is used without being asked for, and priced once more.
  await expect(top(page).getByRole('button', { name: '提交订单' })).not.toHaveAttribute('aria-disabled', 'true')
  // The single 401 is meant for the calculation that the tab causes. One still under way would use
  // it up, hence the wait for the button above.
  await shop.trouble({ path: 'shop/order_create/calculate', code: 401, times: 1 })
  await top(page).getByRole('tab', { name: '门店自提' }).click()
  await expect(page.getByRole('button', { name: '账号密码登录' })).toBeVisible()
  await watchFor(page, ['榆荫路18号', '林小满', '138****6207'])
  await signIn(page, 'zhouyi')
  await expect(page).toHaveURL(/goods\/detail/)
  await page.goBack()
  await late
  // The order is withheld: its page leads to the list, or offers another try when the answer came while it was covered.
  await expect(top(page).getByText('重新加载').or(top(page).getByText('暂无订单')).or(top(page).getByRole('tab', { name: '待付款' })).first()).toBeVisible()
  expect(await seen(page)).toEqual([])
})

test('nothing of the settings and the member centre is left for the next member', async ({ page, shop }) => {
  await page.goto('/app/pages/member/index')
  // The masked number is part of the held answer, so seeing it later would mean that this answer
  // was shown to the next member.
  await shop.trouble({ path: 'shop_fenxiao/fenxiao_member', late: 6000, times: 1, data: { is_bind: true, referrer_mobile: '137****0000' } }, { path: 'diy/form/member_record', code: 401, times: 1 })
  await page.getByText('设置', { exact: true }).click()
  const late = answered(page, 'fenxiao_member')
  await page.getByText('个人设置').click()
  await expect(page.getByRole('button', { name: '账号密码登录' })).toBeVisible()
  await watchFor(page, ['林小满', '137****0000'])
  await signIn(page, 'zhouyi')
  await expect(top(page).getByText('周一航')).toBeVisible()
  await page.goBack()
  await expect(top(page).getByText('(LYS01)')).toBeVisible()
  // Going back before the answer has come would end the test without trying the case it is about.
  await late
  await page.goBack()
  await expect(top(page).getByText('周一航')).toBeVisible()
  expect(await seen(page)).toEqual([])
})
