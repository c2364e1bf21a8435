/*
 * Runs the shop on phones whose clock is two days off and whose time zone may differ from the
 * store's. The countdown and the pickup days must come out right all the same, so neither may rest
 * on the phone's clock alone.
 */
import { expect, test } from './support/app'

const DAY = 86_400_000

for (const [name, off, timezoneId] of [['two days fast', 2 * DAY, 'Asia/Shanghai'], ['two days slow', -2 * DAY, 'America/New_York']] as const) {
  test.describe(`a phone ${name}, in ${timezoneId}`, () => {
    test.use({ timezoneId })

    test('shows the time that is left and the days that the store offers', async ({ page, loginAs }) => {
      await loginAs(3)
      // The clock is replaced before the first page loads, so the app starts with the wrong time.
      // Date.now() here in the test stays right.
      await page.clock.install({ time: Date.now() + off })
      await page.goto('/addon/shop/pages/index')
      // The demo's offer ends 53 hours after the first look at it.
      await expect(page.locator('uni-view', { has: page.getByText('距结束还有') }).last()).toContainText(/52:?\s*59:|53:?\s*00:/)

      // Eight hours are added and the date is read with the UTC getters, which gives the day in
      // Shanghai on any machine. For example, 20:00 UTC on the 1st becomes 04:00 on the 2nd.
      const today = new Date(Date.now() + 8 * 3_600_000)
      await page.goto('/addon/shop/pages/goods/detail?goods_id=10')
      await page.getByText('立即购买').click()
      await page.getByRole('button', { name: '确定' }).click()
      await page.getByRole('tab', { name: '门店自提' }).click()
      await page.getByText('选择提货时间').click()
      const tomorrow = new Date(today.getTime() + DAY)
      await expect(page.getByRole('tab', { name: `${tomorrow.getUTCMonth() + 1}月${tomorrow.getUTCDate()}日 明天` })).toBeVisible()
    })
  })
}
