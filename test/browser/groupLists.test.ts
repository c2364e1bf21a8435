/*
 * Walks through the landing page and the list of group buying, and back to them from a goods. It
 * is mostly about what survives: the place in the list, the lists that did load, and a countdown
 * on a phone whose clock is wrong. Answers are held back, lost or replaced before the step that
 * needs them, and the page must show something sensible meanwhile and recover on the next look.
 */
import { expect, playAnswer, test, top } from './support/app'

const LANDING = '/addon/pintuan/pages/index'
const LIST = '/addon/pintuan/pages/goods/list'

test('from the home page to a goods of the list, and back to the same place', async ({ page, shop }) => {
  await page.goto('/')
  await page.getByText('拼团', { exact: true }).click()
  await expect(top(page).getByText('1475人已拼成')).toBeVisible()
  await top(page).getByText('更多').last().click()
  await expect(page).toHaveURL(/pintuan\/pages\/goods\/list/)
  await top(page).getByText('拼团规则').click()
  await expect(top(page).getByText('没有凑齐的，货款会原路退回')).toBeVisible()
  await top(page).getByText('我知道了').click()

  const goods = top(page).getByText('斜口陶瓷碗 护颈高脚')
  // As far as a tap scrolls it: that waits until nothing lies over it any more.
  await goods.click({ trial: true })
  const place = await page.evaluate(() => scrollY)
  // Unless the page has really scrolled, coming back to the same place would prove nothing.
  expect(place).toBeGreaterThan(100)

  // Its page shows what the list knows until its own answer comes.
  const release = await playAnswer(page, 'pintuan/detail*', 'late')
  await goods.click()
  await expect(page).toHaveURL(/goods\/detail\?pintuan_id=8/)
  await expect(top(page).locator('[aria-busy]').getByText('斜口陶瓷碗 护颈高脚')).toBeVisible()
  release()
  await expect(top(page).getByRole('button', { name: '发起拼团' })).toBeVisible()
  await page.goBack()
  await expect(goods).toBeInViewport()
  // A few pixels of difference are allowed for.
  expect(Math.abs(await page.evaluate(() => scrollY) - place)).toBeLessThan(5)
  // One request for the list over the whole test: coming back shows the list that was there and
  // doesn't load it again.
  expect(await shop.log('pintuan/pages')).toHaveLength(1)
})

test('a group to join is opened with its goods, and read again on the way back', async ({ page, shop }) => {
  await page.goto(LANDING)
  await top(page).getByText('一键拼成').first().click()
  await expect(page).toHaveURL(/goods\/detail\?pintuan_id=1&group_id=101&channel=index/)
  await expect(top(page).getByRole('button', { name: '发起拼团' })).toBeVisible()

  // Meanwhile others have filled it.
  await shop.trouble({ path: 'pintuan/components', data: [{ id: 1, status: 'process', target_num: 3, goods: { title: '云朵深睡窝 可拆洗', show_price: 95.2 } }] })
  // The first one closes the group's invitation.
  await expect(page.getByRole('dialog')).toBeVisible()
  await page.goBack()
  await expect(page.getByRole('dialog')).toBeHidden()
  await page.goBack()
  // The replaced answer has no group in it, so the goods offers to open one instead of joining.
  await expect(top(page).getByText('我要开团')).toBeVisible()
  // The goods of the other lists stay.
  await expect(top(page).getByText('循环活水饮水机 静音').last()).toBeVisible()
})

test('a group ends while the page is open, on a phone that is ten minutes fast', async ({ page }) => {
  // 600,000 milliseconds are the ten minutes. Installed before the page loads, so that its scripts
  // start with the wrong time.
  await page.clock.install({ time: Date.now() + 600_000 })
  await page.goto(LANDING)
  const first = top(page).getByRole('timer').first()
  // Counted by the phone's own clock this would be ten minutes short, 01:2x instead of 01:3x.
  await expect(first).toHaveText(/^01:3\d:\d\d$/)
  await expect(top(page).getByText('拼团结束')).toHaveCount(0)

  // An answer that comes later tells the page what time it is.
  await page.waitForLoadState('networkidle')
  await page.clock.fastForward('01:36:00')
  await expect(first).toHaveText('00:00:00')
  await top(page).getByText('拼团结束').first().click({ force: true })
  // Gives a page change set off by the tap time to happen before the address is checked.
  await page.clock.runFor(1000)
  await expect(page).toHaveURL(new RegExp(LANDING))
})

test('goods that can\'t be loaded are offered once more', async ({ page, shop }) => {
  // Both the goods and the settings stay without an answer, and one tap on 重新加载 has to be enough
  // after that.
  await shop.trouble({ path: 'pintuan/pages', noAnswer: true }, { path: 'pintuan/config', noAnswer: true })
  await page.goto(LIST)
  const again = top(page).getByText('重新加载')
  await expect(again).toBeVisible()
  await shop.trouble()
  await again.click()
  await expect(top(page).getByText('云朵深睡窝 可拆洗')).toBeVisible()
})

test('on the page of the shop\'s design a list that got lost leaves no gap, and comes with the next look', async ({ page, shop }) => {
  await shop.trouble({ path: 'pintuan/components/total', code: 0 })
  // Loses the one list that is asked for with num=6; the others load as usual.
  await playAnswer(page, 'pintuan/components*num=6*', 'lost')
  await page.goto(LANDING)
  // Nobody's count is waited for.
  await expect(top(page).getByText('100人已拼成')).toBeVisible()
  // No placeholder may be left waiting for the lost list or the refused count.
  await expect(top(page).locator('[aria-busy]')).toHaveCount(0)
  await expect(top(page).getByText('限时补贴')).toHaveCount(0)
  await top(page).getByText('更多').last().click()
  await expect(page).toHaveURL(new RegExp(LIST))
  await page.goBack()
  // Going back asks again for what was missing, and this time it is answered.
  await expect(top(page).getByText('限时补贴')).toBeVisible()
})

test('a shop without groups leads to its other goods', async ({ page, shop }) => {
  // An answer with nothing in it, unlike one that fails, leads on to other goods.
  await shop.trouble({ path: 'pintuan/pages', data: { data: [], total: 0 } })
  await page.goto(LIST)
  await expect(page.getByText('暂无商品，请看看其他商品吧！')).toBeVisible()
  await page.getByText('去逛逛').click()
  await expect(page.getByText('今日好价')).toBeVisible()
})
