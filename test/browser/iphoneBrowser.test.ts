import type { Page } from '@playwright/test'
import { button, expect, test, top } from './support/app'

// What the browser of an iPhone does otherwise than the one that runs here is played to the app.

const chooserOf = async (page: Page, tap: () => Promise<void>) => (await Promise.all([page.waitForEvent('filechooser'), tap()]))[0]
const inputs = (page: Page) => page.locator('input[type=file]')

test('the album stands in the page while it is open, else what is chosen is forgotten, and no longer', async ({ page, loginAs }) => {
  await loginAs(1)
  await page.goto('/addon/sow_community/pages/create')
  const open = () => chooserOf(page, () => button(page, '添加照片').click())
  const cancelled = await open()
  expect(await cancelled.element().evaluate(input => input.isConnected)).toBe(true)
  await cancelled.element().dispatchEvent('cancel')
  await expect(inputs(page)).toHaveCount(0)

  // Older ones don't tell that nothing was chosen.
  await open()
  await (await open()).setFiles({ name: 'cat.gif', mimeType: 'image/gif', buffer: Buffer.from('GIF89a') })
  await expect(top(page).locator('.picture-tile')).toHaveCount(1)
  await expect(inputs(page)).toHaveCount(0)
})
