/*
 * Follows the slots of a flash sale over its start page, its list and the page of a goods. The
 * tests check that the tabs and the goods beneath them belong together: on the way there and back,
 * when a slot begins or ends, when answers overtake each other, and when slots fail to load or
 * there are none.
 */
import type { Page } from '@playwright/test'
import { expect, playAnswer, test, top } from './support/app'

const LIST = '/addon/seckill/pages/goods/list'

const tab = (page: Page, name: string | RegExp) => top(page).getByRole('tab', { name })

test('from the home page to a goods of a slot, and back to the same place', async ({ page, shop }) => {
  await page.goto('/')
  await page.getByText('限时秒杀', { exact: true }).click()
  await expect(page).toHaveURL(/seckill\/pages\/index/)
  await expect(top(page).getByText('328人正在热抢')).toBeVisible()
  // On the page of the sale, too, a slot shows its own goods.
  await tab(page, /即将开抢/).first().click()
  await expect(top(page).getByText('活动未开始').first()).toBeVisible()
  await top(page).getByText('328人正在热抢').click()

  await expect(page).toHaveURL(/goods\/list/)
  // The tap on the running sale leads to the running slot, although the tab of a coming one was
  // chosen before.
  await expect(tab(page, /本场仅剩/)).toHaveAttribute('aria-selected', 'true')
  await expect(top(page).getByText('立即抢').first()).toBeVisible()
  await tab(page, /已结束/).click()
  await expect(top(page).getByText('立即抢')).toHaveCount(0)
  await tab(page, /本场仅剩/).click()
  const goods = top(page).getByText('双面绒盖毯 软软的')
  // As far as a tap scrolls it: that waits until nothing lies over it any more.
  await goods.click({ trial: true })
  const place = await page.evaluate(() => scrollY)
  // A page that came back at its top would go unnoticed if this place were close to 0, so it has
  // to be well below.
  expect(place).toBeGreaterThan(100)

  // Its page shows what the list knows until its own answer comes.
  await shop.trouble({ path: 'seckill/goods/detail', late: 2000 })
  await goods.click()
  await expect(page).toHaveURL(/goods\/detail\?sku_id=\d+&time_id=2&seckill_id=10/)
  await expect(top(page).locator('[aria-busy]').getByText('双面绒盖毯 软软的')).toBeVisible()
  await expect(top(page).getByRole('button', { name: '立即抢购' })).toBeVisible()
  await page.goBack()
  await expect(top(page).getByText('双面绒盖毯 软软的')).toBeInViewport()
  expect(Math.abs(await page.evaluate(() => scrollY) - place)).toBeLessThan(5)
})

test('a slot begins and ends while its goods are looked at, on a phone that is ten minutes fast', async ({ page, shop }) => {
  await page.clock.install({ time: Date.now() + 600_000 })
  await page.goto(`${LIST}?time_id=3`)
  await expect(tab(page, /即将开抢/).first()).toHaveAttribute('aria-selected', 'true')
  await expect(top(page).getByText('未开始').first()).toBeVisible()
  await shop.clearLog()

  await page.clock.runFor(121_000)
  await expect(top(page).getByText('立即抢').first()).toBeVisible()
  await expect(tab(page, /本场仅剩/)).toHaveCount(2)
  // Each tells its own time.
  const left = await top(page).getByRole('timer').allTextContents()
  // The first four characters leave the last digit of the minutes and the seconds open: 01:58:59
  // becomes 01:5. So the two running slots must have different hours left.
  expect(left.map(time => time.slice(0, 4))).toEqual(['01:5', '02:5'])

  // The beginning "seckill/time" also fits seckill/timeGoods, so neither the slots nor their goods
  // were asked for again.
  expect((await shop.log()).filter(({ path }) => path.startsWith('seckill/time'))).toEqual([])

  // That may be another day, with slots of its own: without them those of this day stand.
  await page.route('**/api/seckill/time?*', route => route.abort())
  // Three hours are more than either of the two has left, so both end. fastForward() jumps there
  // and fires a due timer at most once, while runFor() above lets each tick happen.
  await page.clock.fastForward('03:00:00')
  await expect(top(page).getByText('立即抢')).toHaveCount(0)
  await expect(tab(page, /已结束/)).toHaveCount(3)
})

for (const [where, address, path] of [
  ['the list', LIST, 'seckill/timeGoods/3*'],
  ['the page of the sale', '/addon/seckill/pages/index', 'seckill/getGoods*time_id=3*'],
] as const) {
  test(`of slots tapped one after the other, ${where} shows the last one`, async ({ page }) => {
    await page.goto(address)
    const coming = tab(page, /即将开抢/)
    const release = await playAnswer(page, path, 'late')
    // Waiting starts before the tap, since a request sent in between would be missed. It is
    // awaited before the second tap, so the held answer is certain to belong to the first.
    const asked = page.waitForRequest(`**/api/${path}`)
    await coming.first().click()
    await asked
    await coming.last().click()
    const goods = top(page).getByText('棉绳拔河玩具')
    await expect(goods).toBeVisible()

    // The answer for the first slot comes only now, after the goods of the last one are shown. It
    // must not replace them, and a tap on them must still carry time_id=4.
    await release()
    await expect(goods).toBeVisible()
    await goods.click()
    await expect(page).toHaveURL(/time_id=4/)
  })

  test(`slots that can't be loaded are offered once more by ${where}`, async ({ page, shop }) => {
    await shop.trouble({ path: 'seckill/time', noAnswer: true })
    await page.goto(address)
    const again = top(page).getByText('重新加载')
    await expect(again).toBeVisible()
    // Without arguments this ends the trouble; otherwise the second try would fail like the first.
    await shop.trouble()
    await again.click()
    await expect(tab(page, /已结束/)).toBeVisible()
    await expect(top(page).getByText('双面绒盖毯 软软的').last()).toBeAttached()
  })
}

test('a day without slots leads to the shop', async ({ page, shop }) => {
  await shop.trouble({ path: 'seckill/time', data: [] })
  await page.goto(LIST)
  await expect(page.getByText('暂无商品，请看看其他商品吧！')).toBeVisible()
  await page.getByText('去逛逛').click()
  await expect(page.getByText('今日好价')).toBeVisible()
})
