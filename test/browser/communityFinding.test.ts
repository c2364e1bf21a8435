/*
 * Follows the ways to find something in the community: words, categories, topics, fans, goods and
 * tasks. The tests act on the page through `tile` and `field`, and read the shop's log to see what
 * was really asked for and how often. Many checks say that something is absent, which is also true
 * before an answer has come, so they stand beside or after a check for something that must appear.
 * Titles are chosen by the words in them: one that holds 天 but not 猫, or the reverse, tells which
 * search filled the list.
 */
import type { Page } from '@playwright/test'
import { expect, playAnswer, signIn, test, top } from './support/app'

/**
 * Exact, because the title is the whole name of the link and other titles may share words with it.
 */
const tile = (page: Page, title: string) => top(page).getByRole('link', { name: title, exact: true })
/**
 * Takes for granted that there is one such field: with two of them Playwright would refuse to fill
 * either.
 */
const field = (page: Page) => top(page).locator('uni-input input')
const feed = '/addon/sow_community/pages/index'

test('posts by word and category; what is being typed changes nothing further down', async ({ page, shop }) => {
  await page.goto(feed)
  await page.getByRole('button', { name: '搜索' }).click()
  await field(page).fill('天')
  await top(page).getByRole('button', { name: '搜索', exact: true }).click()
  // This title has no 天 in it and the next one has, so the pair shows that the word was applied.
  await expect(tile(page, '午后的沙发归谁')).toHaveCount(0)
  await expect(tile(page, '夏天怎么让猫多喝水')).toBeVisible()

  // Typed but not sent: the list still belongs to 天.
  await field(page).fill('猫')
  // Leaves only requests made from here on, so that the first search can't be taken for the next
  // page.
  await shop.clearLog()
  await page.mouse.wheel(0, 9000)
  // Values from an address are text, hence '2' and not 2. The second page has to ask for 天, though
  // the field says 猫 by now.
  await expect.poll(async () => (await shop.log('sow_community/content')).map(({ query }) => [query.page, query.content_title])).toContainEqual(['2', '天'])
  // Has 猫 but no 天, so it would show up if the typed word had slipped into the second page.
  await expect(tile(page, '六只猫的午睡时间')).toHaveCount(0)

  await page.mouse.wheel(0, -90000)
  await field(page).press('Enter')
  await expect(tile(page, '六只猫的午睡时间')).toBeVisible()
  // The category narrows the search for 猫 instead of replacing it: one of two titles with that
  // word goes, the other stays.
  await top(page).getByRole('radio', { name: '喂养' }).click()
  await expect(tile(page, '六只猫的午睡时间')).toHaveCount(0)
  await expect(tile(page, '夏天怎么让猫多喝水')).toBeVisible()
})

test('a late answer for one word doesn\'t fill the list of the next', async ({ page, shop }) => {
  await page.goto('/addon/sow_community/pages/search')
  await expect(tile(page, '午后的沙发归谁')).toBeVisible()
  // One answer is held back, the one for 沙发. The answer for 换粮 gets through while the first is
  // still waiting.
  const release = await playAnswer(page, 'sow_community/content?*', 'late')
  await field(page).fill('沙发')
  await field(page).press('Enter')
  // The first search must have reached the server before the second is typed, or the held answer
  // could belong to the wrong word.
  await expect.poll(async () => (await shop.log('sow_community/content')).at(-1)?.query.content_title).toBe('沙发')
  await field(page).fill('换粮')
  await field(page).press('Enter')
  await expect(tile(page, '豆豆换粮第七天，便便成形了')).toBeVisible()
  await release()
  // Already true before the release, so it proves something only after it: the old answer has come
  // and was dropped.
  await expect(tile(page, '午后的沙发归谁')).toHaveCount(0)
})

test('a guest who likes what they have found comes back to it after the login', async ({ page }) => {
  await page.goto('/addon/sow_community/pages/search')
  await field(page).fill('换粮')
  await field(page).press('Enter')
  const heart = tile(page, '豆豆换粮第七天，便便成形了').getByRole('button', { name: /^赞/ })
  // One heart means that the search has one hit, which the last line of the test compares with.
  await expect(top(page).getByRole('button', { name: /^赞/ })).toHaveCount(1)
  await heart.click()
  await signIn(page, 'linxia')
  await expect(heart).toBeVisible()
  // Another member who logs in would find the words in the address.
  await expect(page).toHaveURL(/community\/pages\/search$/)
  // The tap led to the login and no further: the like isn't given on the guest's behalf
  // afterwards.
  await expect(heart).toHaveAttribute('aria-pressed', 'false')
  // Still one hit, so the word came through the login although the address doesn't carry it.
  await expect(top(page).getByRole('button', { name: /^赞/ })).toHaveCount(1)
})

test('from a post to its topic, by heat and by date, and to another topic by its name', async ({ page }) => {
  await page.goto('/addon/sow_community/pages/image/detail?content_id=1')
  await top(page).getByRole('link', { name: '#换粮七天' }).click()
  // A link with a like button in it is a post, which leaves out the other links of the page. It is
  // looked up anew at each use, so it follows the order of the tabs.
  const first = top(page).getByRole('link').filter({ has: page.getByRole('button', { name: /^赞/ }) }).first()
  await expect(top(page).getByText('# 换粮七天')).toBeVisible()
  await expect(first).toBeVisible()
  // Post 1 is the newest but not the hottest. Were it first in both orders, the tabs could do
  // nothing and the test would still pass.
  await expect(first).not.toHaveAccessibleName('豆豆换粮第七天，便便成形了')
  await top(page).getByRole('tab', { name: '最新' }).click()
  await expect(first).toHaveAccessibleName('豆豆换粮第七天，便便成形了')

  // An empty name is answered with a hint, and the topic that is open stays.
  await field(page).fill('')
  await field(page).press('Enter')
  await expect(page.getByText('请输入话题名称', { exact: true }).last()).toBeVisible()
  await expect(top(page).getByText('# 换粮七天')).toBeVisible()
  await field(page).fill('睡姿')
  await field(page).press('Enter')
  await expect(top(page).getByText('# 睡姿')).toBeVisible()
  await expect(tile(page, '阿橘的新窗景位')).toBeVisible()
})

test('a fan is followed back with one request, however quick the taps; an unfollowed member leaves the list', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto('/addon/sow_community/pages/member?member_id=1')
  await top(page).getByRole('link', { name: '粉丝' }).click()
  const fan = top(page).getByRole('link', { name: '米米' })
  const release = await playAnswer(page, 'sow_community/follow', 'late')
  // Both taps fall while the answer is held back, so the second meets a request that is still
  // under way.
  await fan.getByRole('button', { name: '关注' }).click({ clickCount: 2 })
  release()
  await expect(page.getByText('关注成功')).toBeVisible()
  // 关注 is part of 取消关注 and would match either state, so the longer name is the one that tells them
  // apart.
  await expect(fan.getByRole('button', { name: '取消关注' })).toBeVisible()
  const [sent] = (await shop.log('sow_community/follow'))
  expect(sent!.body).toMatchObject({ follow_member_id: 3, is_follow: 1 })
  expect(await shop.posts('sow_community/follow')).toBe(1)

  await top(page).getByRole('tab', { name: '关注' }).click()
  await expect(fan).toBeVisible()
  await fan.getByRole('button', { name: '取消关注' }).click()
  // Exact, since 取消关注 contains the same two characters. Backing out here must send nothing, so the
  // count below stays at 1.
  await page.getByText('取消', { exact: true }).click()
  expect(await shop.posts('sow_community/follow')).toBe(1)
  await fan.getByRole('button', { name: '取消关注' }).click()
  await page.getByText('确定', { exact: true }).click()
  await expect(fan).toHaveCount(0)
  await field(page).fill('年糕')
  await field(page).press('Enter')
  await expect(top(page).getByText('暂无关注')).toBeVisible()
  await top(page).getByRole('tab', { name: '粉丝' }).click()
  await expect(top(page).getByRole('link', { name: /年糕/ })).toBeVisible()
  // 米米 is still a fan and is missing only because 年糕 is still in the field: the word holds for the
  // other tab too.
  await expect(fan).toHaveCount(0)
})

test('a goods leads to all that members write about it', async ({ page }) => {
  await page.goto('/addon/shop/pages/goods/detail?goods_id=1')
  await top(page).getByRole('link', { name: /^种草秀/ }).click()
  await expect(top(page).getByText('3 条种草秀')).toBeVisible()
  await tile(page, '豆豆换粮第七天，便便成形了').click()
  await expect(page).toHaveURL(/image\/detail\?content_id=1/)
})

test('tasks in each state; a like counts, and coupons that were issued lead to their goods', async ({ page, loginAs }) => {
  await loginAs(1)
  await page.goto(feed)
  await top(page).getByRole('link', { name: /社区激励/ }).click()
  const task = (name: string) => top(page).getByRole('link').filter({ hasText: name })
  // The first entry names the task, the others are texts its tile must hold. The percentage is cut
  // and capped: 2 of 3 is 66 and not 67, and 7 of 5 is 100 and not 140.
  for (const [name, ...texts] of [
    ['点赞 x5', '进行中', '2/5 · 40%', '全员可参加', '优惠券 x2'],
    ['和它的第一张合照', '已达成待发放', '1/1 · 100%'],
    ['换粮经验分享', '已发放', '7/5 · 100%'],
    ['新朋友的第一条评论', '未开始', '不可参加'],
    ['春天的散步路线', '已结束', '2/3 · 66%', '暂无奖励内容'],
  ] as const) for (const text of texts) await expect(task(name)).toContainText(text)

  // The way back is a button of the page itself or one in the head that the framework draws, so
  // either is accepted.
  await top(page).getByRole('button', { name: '返回' }).or(page.locator('.uni-page-head-btn')).last().click()
  const heart = tile(page, '周末去河边跑了两圈').getByRole('button', { name: /^赞/ })
  // Set up before the tap, or a quick answer could pass unseen. It is awaited before the tasks are
  // opened, because a filled heart alone doesn't tell that the server has counted the like.
  const liked = page.waitForResponse('**/api/sow_community/content/like/*')
  await heart.click()
  await expect(heart).toHaveAttribute('aria-pressed', 'true')
  await liked
  await top(page).getByRole('link', { name: /社区激励/ }).click()
  // One like more than before: 2 of 5 has become 3 of 5.
  await expect(task('点赞 x5')).toContainText('3/5 · 60%')

  await task('换粮经验分享').click()
  await expect(top(page).getByText('已发放明细')).toBeVisible()
  await expect(top(page).getByText('领取后30天内有效')).toBeVisible()
  await top(page).getByRole('button', { name: '去使用' }).first().click()
  await expect(page).toHaveURL(/goods\/list\?coupon_id=3/)
})
