import { expect, test } from './support/app'

test('a goods page that was left for the home page leaves the memory, however often', async ({ page }) => {
  const devtools = await page.context().newCDPSession(page)
  await devtools.send('Performance.enable')
  /** Elements that are held, on the screen or not. */
  const elements = async () => {
    await devtools.send('HeapProfiler.collectGarbage')
    const { metrics } = await devtools.send('Performance.getMetrics')
    return metrics.find(({ name }) => name === 'Nodes')!.value
  }
  const top = page.locator('uni-page').last()
  const visit = async () => {
    await page.getByText('剑麻猫爬架 三层').first().click()
    await top.getByText('全部评价').click()
    await expect(page).toHaveURL(/evaluate/)
    await page.goBack()
    await top.getByRole('button', { name: '首页' }).click()
    await expect(page.getByText('剑麻猫爬架 三层').first()).toBeVisible()
  }

  await page.goto('/')
  await visit()
  await visit()
  const before = await elements()
  for (let round = 0; round < 4; round++) await visit()
  expect(await elements() - before).toBeLessThan(1000)
})
