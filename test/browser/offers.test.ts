/*
 * Follows offers from their lists to the goods and the checkout: rankings, prices for newcomers
 * and discounts that run for a time. The tests check that the chosen ranking is kept on the way
 * back, that an offer's price is the same on each page, and that a countdown shows just while
 * there is time left. The others replace or withhold the server's answer and expect a way on,
 * either to other goods or to another try.
 */
import type { Page } from '@playwright/test'
import { expect, test, top } from './support/app'

const sheet = (page: Page) => top(page).getByRole('dialog')

test('from the home page to a ranking, its rules, another ranking and a goods of it', async ({ page, shop }) => {
  await page.goto('/')
  await page.getByText('更多', { exact: true }).first().click()
  await expect(page).toHaveURL(/addon\/shop\/pages\/index/)
  await expect(top(page).getByText('狗狗榜')).toBeVisible()
  await top(page).getByText('更多', { exact: true }).last().click()
  const tab = (name: string) => top(page).getByRole('tab', { name })
  await expect(tab('狗狗榜')).toHaveAttribute('aria-selected', 'true')
  await expect(top(page).getByText('手撕鸡胸肉条')).toBeVisible()

  await top(page).getByText('榜单规则').click()
  await expect(sheet(page)).toContainText('每天零点更新')
  await sheet(page).getByText('我知道了').click()
  await expect(sheet(page)).toBeHidden()

  // The tabs stay in reach, and another ranking is read from its first goods.
  await page.mouse.wheel(0, 1500)
  // Emptied just before the tap, so that the log holds nothing but what the new ranking asks for.
  await shop.clearLog()
  await tab('店长推荐').click()
  await expect(top(page).getByText('冻干双拼狗粮')).toBeInViewport()
  await expect(top(page).getByText('没有更多了')).toBeAttached()
  // Exactly one request for the first page of ranking 4: the scrolled page must neither ask for a
  // second one nor load the old ranking again. The end of the list is awaited first, so the answer
  // is in by then.
  expect((await shop.log('shop/rank/goods')).map(({ query }) => query)).toEqual([{ page: '1', limit: '10', rank_id: '4' }])

  await top(page).getByText('云朵深睡窝').click()
  await expect(page).toHaveURL(/goods\/detail\?goods_id=18/)
  await expect(top(page).getByText('119.00')).toBeVisible()
  await page.goBack()
  await expect(tab('店长推荐')).toHaveAttribute('aria-selected', 'true')
  await page.goBack()
  await expect(page).toHaveURL(/addon\/shop\/pages\/index/)
})

test('a newcomer pays the newcomer\'s price for the first piece', async ({ page, loginAs }) => {
  await loginAs(3)
  await page.goto('/')
  await page.getByText('新人专享').first().click()
  await expect(top(page).getByText('距结束还有')).toBeVisible()
  await top(page).getByText('三文鱼猫罐头').click()
  await expect(page).toHaveURL(/goods\/detail\?sku_id=501&type=newcomer_discount/)
  await expect(top(page).getByText('新人价')).toBeVisible()

  await top(page).getByText('立即购买').click()
  // With two pieces the checkout has to split the price: the first at 39.90, the second at the
  // ordinary 69.00.
  await sheet(page).getByRole('button', { name: '增加' }).click()
  await sheet(page).getByText('确定').click()
  await expect(top(page).getByText('第1箱，￥39.90/箱；第2箱，￥69.00/箱')).toBeVisible()
})

test('offers whose time has passed keep their prices and count nothing down', async ({ page, loginAs }) => {
  await loginAs(1)
  await page.goto('/addon/shop/pages/newcomer/list')
  const goods = top(page).getByText('三文鱼猫罐头')
  await expect(goods).toBeVisible()
  await expect(top(page).getByText('39.90')).toBeVisible()
  // A count of 0 also holds on a page that is still empty, so the goods and the price are awaited
  // before it.
  await expect(top(page).getByText('距结束还有')).toHaveCount(0)
  await goods.click()
  await expect(page).toHaveURL(/goods\/detail\?sku_id=501&type=newcomer_discount/)
})

test('a running discount has one price from the list to the checkout, a coming one tells that it hasn\'t begun', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto('/addon/shop/pages/discount/list')
  await top(page).getByRole('tab', { name: '周末吃货' }).click()
  await top(page).getByText('三文鱼猫罐头').click()
  // The tap must leave the list open, because the next step uses its tabs.
  await expect(page.getByText('活动未开始')).toBeVisible()

  await top(page).getByRole('tab', { name: '暖窝周' }).click()
  const goods = top(page).getByText('剑麻猫爬架 三层')
  await expect(top(page).getByText('203.15')).toBeVisible()
  // The page of the goods shows what the list knows until its own answer comes.
  await shop.trouble({ path: 'shop/goods/detail', late: 3000 })
  await goods.click()
  await expect(page).toHaveURL(/goods\/detail\?sku_id=201&type=discount/)
  // While the answer is held the price must already stand in a part marked as busy, so it can only
  // come from the list. The checks after it wait for the loaded page, which has to show the same.
  await expect(top(page).locator('[aria-busy]').getByText('203.15')).toBeVisible()
  await expect(top(page).getByText('限时折扣')).toBeVisible()
  await expect(top(page).getByText('203.15')).toBeVisible()

  await top(page).getByText('立即购买').click()
  await expect(sheet(page)).toContainText('203.15')
  await sheet(page).getByText('确定').click()
  await expect(page).toHaveURL(/order\/payment/)
  await expect(top(page).getByText('203.15').first()).toBeVisible()
  // Looked for once the discounted price is there, so an unfinished checkout can't pass. The price
  // without the discount may not appear anywhere on it.
  await expect(top(page).getByText('239.00')).toHaveCount(0)
})

test('without an activity newcomers are sent on', async ({ page, shop }) => {
  await shop.trouble({ path: 'shop/newcomer/config', data: { active_status: 'close', banner_list: [], active_desc: '' } })
  await page.goto('/addon/shop/pages/newcomer/list')
  await expect(page.getByText('活动未开启,请看看其他商品吧！')).toBeVisible()
  await page.getByText('去逛逛').click()
  await expect(page.getByText('今日好价')).toBeVisible()
})

// Each row gives the title, the page, the request that fails and a goods that shows the list was
// loaded in the end.
for (const [title, path, answer, goods] of [
  ['rankings', 'goods/rank', 'shop/rank', '原味豆腐猫砂'],
  ['newcomers\' offers', 'newcomer/list', 'shop/newcomer/config', '三文鱼猫罐头'],
  ['discounts', 'discount/list', 'shop/discount', '剑麻猫爬架'],
] as const) {
  test(`${title} that can't be loaded are offered once more`, async ({ page, shop }) => {
    await shop.trouble({ path: answer, noAnswer: true })
    await page.goto(`/addon/shop/pages/${path}`)
    const again = page.getByText('重新加载')
    await expect(again).toBeVisible()
    // The fault is lifted before the tap, or the second try would fail like the first.
    await shop.trouble()
    await again.click()
    await expect(page.getByText(goods)).toBeVisible()
  })
}
