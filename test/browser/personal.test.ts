/*
 * Edits a member's profile row by row and checks which changes last. Accepted ones must show at
 * once and survive a reload; refused ones must leave the old value in place. A second test covers
 * the shop's own form, which is filled from the same member data.
 */
import { expect, test, top } from './support/app'

const PIXEL = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='

test('the member changes what others see of them; what the server refuses stays as it was', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto('/app/pages/member/personal')
  const row = (label: string) => page.locator('.fact-row').filter({ hasText: label })
  await expect(row('手机号')).toContainText('138****6207')

  // The album stays open meanwhile, as far as the app knows.
  const album = page.waitForEvent('filechooser')
  await row('头像').click()
  // The chooser is kept unanswered while the nickname is changed, so an open album must not block
  // other edits.
  const chooser = await album

  await row('昵称').click()
  const dialog = page.getByRole('dialog')
  await dialog.locator('input').fill('小满')
  await dialog.getByText('确定').click()
  await expect(row('昵称')).toContainText('小满')

  const portrait = row('头像').locator('img')
  const before = await portrait.getAttribute('src')
  // Slows the upload down so that the row's busy mark can be seen before it goes.
  await shop.trouble({ path: 'file/image', late: 1000 })
  await chooser.setFiles({ name: 'me.png', mimeType: 'image/png', buffer: Buffer.from(PIXEL, 'base64') })
  await expect(row('头像').locator('[aria-busy=true]')).toBeVisible()
  await expect(row('头像').locator('[aria-busy=false]')).toBeVisible()
  await expect(portrait).not.toHaveAttribute('src', before!)

  // Stays in force for both the birthday and the gender below, as no number of times is given.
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

  // The reload replaces what the page remembers by what the server has kept.
  await page.reload()
  await expect(row('昵称')).toContainText('小满')
  await expect(row('生日')).toContainText('1994-06-18')
})

test('the shop\'s own form opens with what the member has told, also when it isn\'t known yet who that is', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  // The form is on the screen before the member's data arrives, so the field must still be filled
  // in afterwards.
  await shop.trouble({ path: 'member/member', late: 1500 })
  await page.goto('/app/pages/member/personal_form?form_id=4')
  await expect(top(page).locator('input').first()).toHaveValue('林小满')
})
