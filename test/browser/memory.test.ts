/*
 * Counts the DOM nodes that the browser still holds before and after four rounds through the
 * group-buying pages, to find pages that were left but are still kept.
 */
import { expect, test } from './support/app'

test('pages that were left for the home page leave the memory, however often', async ({ page }) => {
  const devtools = await page.context().newCDPSession(page)
  await devtools.send('Performance.enable')
  /** Elements that are held, on the screen or not. */
  const elements = async () => {
    // Without this, nodes that are merely waiting to be collected would count as held.
    await devtools.send('HeapProfiler.collectGarbage')
    const { metrics } = await devtools.send('Performance.getMetrics')
    return metrics.find(({ name }) => name === 'Nodes')!.value
  }
  const top = page.locator('uni-page').last()
  const visit = async () => {
    await page.getByText('拼团', { exact: true }).click()
    await top.getByText('更多').last().click()
    await top.getByText('斜口陶瓷碗 护颈高脚').click()
    await expect(top.getByRole('button', { name: '发起拼团' })).toBeVisible()
    await page.goBack()
    await top.getByText('斜口陶瓷碗 护颈高脚').click()
    await top.getByRole('button', { name: '首页' }).click()
    await expect(page.getByText('剑麻猫爬架 三层').first()).toBeVisible()
  }

  await page.goto('/')
  // Two rounds before the first count keep what is built once from looking like growth. The limit
  // leaves 250 nodes a round.
  await visit()
  await visit()
  const before = await elements()
  for (let round = 0; round < 4; round++) await visit()
  expect(await elements() - before).toBeLessThan(1000)
})
