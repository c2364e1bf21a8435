/*
 * Browser tests of goods on a bargain: the way from the landing page to one whose price is being
 * cut, and one whose time hasn't come. The first runs without a login, so looking around has to
 * work for guests, too.
 */
import { expect, test, top } from './support/app'

const PAGES = '/addon/friend_help/pages'

test('from the landing page to the list, and to a goods whose price is cut', async ({ page }) => {
  await page.goto(`${PAGES}/index`)
  await expect(top(page).getByText('1593人已购买成功')).toBeVisible()
  await top(page).getByText('更多').first().click()
  await expect(page).toHaveURL(/friend_help\/pages\/goods\/list/)
  await expect(top(page).getByText('发起砍价').first()).toBeVisible()
  await top(page).getByText('循环活水饮水机 静音').click()

  await expect(top(page).getByRole('button', { name: '发起砍价' })).toBeVisible()
  await expect(top(page).getByText('周一航')).toBeVisible()
  // The number of participants opens a dialog with their names, which is closed again because it
  // would cover the rules.
  await top(page).getByText('2人参与活动').click()
  await expect(page.getByRole('dialog').getByText('周一航')).toBeVisible()
  await page.getByRole('dialog').getByRole('button', { name: '关闭' }).click()
  await top(page).getByText('详细规则').click()
  await expect(page.getByText('每位好友帮砍一刀')).toBeVisible()
})

test('before its time there is only the regular price', async ({ page, loginAs }) => {
  await loginAs(1)
  await page.goto(`${PAGES}/goods/detail?friend_help_id=3`)
  // The button stays in its place but is disabled, while buying alone at the regular price still
  // opens its sheet.
  await expect(top(page).getByRole('button', { name: '活动未开始' })).toHaveAttribute('aria-disabled', 'true')
  await top(page).getByRole('button', { name: '单独购买' }).click()
  await expect(page.getByRole('dialog').getByRole('button', { name: '确定' })).toBeVisible()
})
