/*
 * Walks through the settings of one member and then the offer of a new version. Each setting is
 * first met with a failure and then succeeds, so the page must recover without being left. Reloads
 * show what is remembered: the chosen language, and that an offered version was put off.
 */
import { expect, playAnswer, test } from './support/app'

test('settings: a referrer is bound, the language changes for good, a failed version check is no newest version', async ({ page, shop, loginAs }) => {
  await loginAs(3)
  await page.goto('/app/pages/setting/index')

  await page.getByText('未绑定').click()
  const dialog = page.getByRole('dialog')
  // The unknown code comes first and leaves the dialog open, so the second is entered into the
  // same one.
  for (const code of ['LYS09', 'LYS01']) {
    // The server says that it is bound, though the answer is lost.
    if (code === 'LYS01') await playAnswer(page, 'shop_fenxiao/fenxiao_member/bind_referral_code', 'lost')
    await dialog.locator('input').fill(code)
    await dialog.getByText('提交').click()
    if (code === 'LYS09') await expect(page.getByText('推荐码不存在')).toBeVisible()
  }
  await expect(page.getByText('138****6207(LYS01)')).toBeVisible()

  // Fails once. The failed check must not be taken for the newest version, and the second tap gets
  // a true answer.
  await shop.trouble({ path: 'app/newversion', code: 0, msg: '服务繁忙', times: 1 })
  await page.getByText('检查版本更新').click()
  await expect(page.getByText('检查更新失败')).toBeVisible()
  await page.getByText('检查版本更新').click()
  await expect(page.getByText('当前版本已是最新版本')).toBeVisible()

  await page.getByText('切换语言').click()
  // The English texts are fetched now; the first time they don't come.
  await page.route('**/*.js', route => route.abort())
  await page.getByRole('radio', { name: 'English' }).click()
  await expect(page.getByText('请求失败，请稍后重试')).toBeVisible()
  // With scripts let through again, the same choice must work: one failed fetch may not block the
  // language for good.
  await page.unroute('**/*.js')
  await page.getByRole('radio', { name: 'English' }).click()
  await expect(page.getByText('Change password')).toBeVisible()
  await expect(page).toHaveTitle('Settings')
  // The choice has to be stored, as the reload starts the app from nothing, title included.
  await page.reload()
  await expect(page.getByText('Change password')).toBeVisible()
  await expect(page).toHaveTitle('Settings')
})

test('a newer version is offered on any page, once', async ({ page, shop }) => {
  // Stands for both loads. The doubled backslash makes the text arrive with a backslash and an n
  // instead of a line break.
  await shop.trouble({ path: 'app/newversion', data: { version_code: 101, version_name: '1.1.0', version_desc: '更快\\n更稳', upgrade_type: 'market' } })
  await page.goto('/app/pages/member/contact')
  await expect(page.getByText('更快')).toBeVisible()
  await page.getByText('下次更新').click()
  await expect(page.getByText('发现新版本')).toBeHidden()
  await page.reload()
  await expect(page.getByText('欢迎您联系我们')).toBeVisible()
  // One request for each load. Waiting for the second matters, since the absence of the dialog
  // proves nothing before the app has asked again.
  await expect.poll(() => shop.log('app/newversion')).toHaveLength(2)
  await expect(page.getByText('发现新版本')).toBeHidden()
})
