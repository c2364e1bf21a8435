import { expect, test } from './support/app'

test('the member changes what others see of them; what the server refuses stays as it was', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto('/app/pages/member/personal')
  const row = (label: string) => page.locator('.form-field').filter({ hasText: label })
  await expect(row('手机号')).toContainText('138****6207')

  await row('昵称').click()
  const dialog = page.getByRole('dialog')
  await dialog.locator('input').fill('小满')
  await dialog.getByText('确定').click()
  await expect(row('昵称')).toContainText('小满')

  await shop.trouble({ path: 'member/field', code: 0, msg: '资料审核中' })
  await row('生日').click()
  await dialog.getByText('确定').click()
  await expect(page.getByText('资料审核中')).toBeVisible()
  await expect(dialog).toBeVisible()
  await dialog.getByRole('button', { name: '关闭' }).click()
  await row('性别').click()
  await page.getByRole('radio', { name: '男' }).click()
  await dialog.getByRole('button', { name: '关闭' }).click()
  await expect(row('性别')).toContainText('女')

  await page.reload()
  await expect(row('昵称')).toContainText('小满')
  await expect(row('生日')).toContainText('1994-06-18')
})
