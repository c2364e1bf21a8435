/*
 * Browser tests of the articles, without a login: the way from the home page through list, filter
 * and search to an article and back, articles that can't be shown, and loading again after a
 * failure. `shop.trouble` makes chosen paths fail until it is called without arguments, and the
 * shop's log shows how often a visit was counted.
 */
import { expect, test, top } from './support/app'

test('from the home page to the list, a category, a search and an article, and back to the list as it was', async ({ page, shop }) => {
  await page.goto('/')
  // It need only be in the document, as it may lie below the visible part of the home page.
  await expect(page.getByText('养宠知识')).toBeAttached()
  await page.getByText('更多', { exact: true }).last().click()
  await expect(page).toHaveURL(/cms\/pages\/list/)
  // Both helpers look up the page anew at each use, so they keep working after moving on and
  // coming back.
  const tab = (name: string) => top(page).getByRole('tab', { name })
  const title = (text: string) => top(page).getByText(text)
  await expect(title('换粮七天表')).toBeVisible()
  await expect(tab('全部')).toHaveAttribute('aria-selected', 'true')

  await tab('喂养').click()
  await expect(title('罐头开封以后能放多久')).toBeVisible()
  await expect(title('第一次看兽医')).toHaveCount(0)

  const field = top(page).locator('input')
  await field.fill('换粮')
  // Typing alone must not filter: this article stays until Enter starts the search.
  await expect(title('罐头开封以后能放多久')).toBeVisible()
  await field.press('Enter')
  await expect(title('罐头开封以后能放多久')).toHaveCount(0)
  await top(page).getByRole('button', { name: '清空' }).click()

  await title('换粮七天表').click()
  await expect(page).toHaveURL(/cms\/pages\/detail\?id=12/)
  await expect(title('摘要：新粮从四分之一开始')).toBeVisible()
  await expect(page).toHaveTitle(/换粮七天表/)
  await title('看看成犬粮').click()
  await expect(page).toHaveURL(/shop\/pages\/goods\/detail\?goods_id=1/)
  await expect(top(page).getByText('立即购买')).toBeVisible()
  await page.goBack()
  await expect(title('摘要：新粮从四分之一开始')).toBeVisible()
  await page.goBack()
  // Coming back must not reset the list: the tab is still chosen, and the article that the search
  // had left out is still missing, although the field was cleared.
  await expect(tab('喂养')).toHaveAttribute('aria-selected', 'true')
  await expect(title('换粮七天表')).toBeVisible()
  await expect(title('罐头开封以后能放多久')).toHaveCount(0)
  // The article was on screen twice, before and after the goods page, but counts as one visit.
  expect((await shop.log()).filter(({ path }) => path === 'cms/article/incVisit/12')).toHaveLength(1)
})

// Makes one test for each address; the first part completes the test's name.
for (const [what, address] of [
  ['that is gone', 'detail?id=99'],
  ['without an id', 'detail'],
] as const) {
  test(`an article ${what} leads to the list`, async ({ page }) => {
    await page.goto(`/addon/cms/pages/${address}`)
    await expect(page.getByText('文章不存在或已隐藏')).toBeVisible()
    await expect(page).toHaveURL(/cms\/pages\/list/)
    await expect(top(page).getByText('换粮七天表')).toBeVisible()
  })
}

test('an article that can\'t be loaded can be asked for again', async ({ page, shop }) => {
  await shop.trouble({ path: 'cms/article/12', status: 500, text: '' })
  // Once the app has started, it asks again by itself.
  await page.goto('/addon/cms/pages/detail?id=12', { waitUntil: 'networkidle' })
  await expect(page.getByText('文章加载失败，请稍后重试')).toBeVisible()
  await shop.trouble()
  await page.getByText('重新加载').click()
  await expect(page.getByText('摘要：新粮从四分之一开始')).toBeVisible()
})

test('a list that could not be read comes back with its tabs', async ({ page, shop }) => {
  // Tabs and articles come from two requests and both fail, so the one button has to bring back
  // both.
  await shop.trouble({ path: 'cms/category', status: 500, text: '' }, { path: 'cms/article', status: 500, text: '' })
  await page.goto('/addon/cms/pages/list', { waitUntil: 'networkidle' })
  const again = page.getByText('重新加载')
  await expect(again).toBeVisible()
  await shop.trouble()
  await again.click()
  await expect(page.getByText('换粮七天表')).toBeVisible()
  await expect(page.getByRole('tab', { name: '喂养' })).toBeVisible()
})
