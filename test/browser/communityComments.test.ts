/*
 * Drives a real browser through the talk under community posts and films: liking, writing,
 * answering, deleting, unfolding, and what guests and authors may see. A test mostly acts through
 * the small helpers `comment` and `write`, then reads the page and, where it matters, asks the
 * server through `held`, so that a page that merely looks right doesn't pass. Faults are set up
 * before the tap that meets them. The expected counts build on each other within a test and start
 * from the same demo data in each, so a step put in between shifts the numbers after it.
 */
import type { Page } from '@playwright/test'
import { button, expect, playAnswer, signIn, test, top } from './support/app'

const post = (id: number) => `/addon/sow_community/pages/image/detail?content_id=${id}`
/**
 * An exact name keeps a comment apart from one whose text merely contains the same words.
 */
const comment = (page: Page, text: string) => top(page).getByRole('article', { name: text, exact: true })

/**
 * Needs the field to be open already, by a tap on 评论 or on the comment to be answered. Whom the
 * text goes to is settled by that tap, not here.
 */
async function write(page: Page, text: string) {
  await top(page).locator('.uni-input-input').fill(text)
  await button(page, '发送').click()
}

/** What the server has under a post: its count, and how often a text stands there. */
async function held(page: Page, id: number, text: string) {
  // Asks the server directly, past whatever the page has drawn.
  const read = async (path: string) => (await (await page.request.get(`/api/sow_community/${path}`, { headers: { 'demo-whole': '1' } })).json()).data
  // Both are read side by side. The text is looked for among at most 50 comments, so a longer talk
  // could hide it from the second figure, though not from the count.
  const [{ comment_num: count }, { data }] = await Promise.all([read(`content/${id}`), read(`comment?content_id=${id}&limit=50`)])
  // The pair is [count, matches]: [6, 1] means six comments in all and one with this text. A
  // comment sent twice would give a 2 at the end.
  return [count, data.filter((one: { comment_content: string }) => one.comment_content === text).length]
}

test('from the list to a post, a like, a comment, an answer that goes again, and back to the same place', async ({ page, loginAs }) => {
  await loginAs(1)
  await page.goto('/addon/sow_community/pages/index')
  const tile = top(page).getByRole('link', { name: '下雨天的客厅运动会' })
  // How far down the post stands isn't known, so each round scrolls 900 pixels and looks for half
  // a second, until the tile is in view.
  await expect(async () => {
    await page.mouse.wheel(0, 900)
    await expect(tile).toBeInViewport({ timeout: 500 })
  }).toPass()
  // The count is read rather than written down, and the later checks ask for one more. It must be
  // bare digits: other text becomes NaN, and no button would be named after that.
  const likes = Number((await tile.getByRole('button', { name: /^赞/ }).textContent())!)
  await tile.click()
  await expect(top(page).getByText('评论 (3)')).toBeVisible()
  await button(page, /^赞\(/).click()
  await expect(button(page, `赞(${likes + 1})`)).toBeVisible()

  await button(page, '评论').click()
  await write(page, '我家也想参加')
  await expect(comment(page, '我家也想参加')).toBeVisible()
  // A tap on a comment makes it the one that is answered, so the next `write` becomes a reply to
  // it.
  await comment(page, '我家也想参加').click()
  await write(page, '带上纸箱')
  // Three comments were there, and the new comment and its reply make five: replies count too.
  await expect(top(page).getByText('评论 (5)')).toBeVisible()
  // The next words go to the post itself again.
  await comment(page, '带上纸箱').click()
  await button(page, '不再回复某个人').click()
  await write(page, '周六见')
  await expect(top(page).getByText('评论 (6)')).toBeVisible()
  expect(await held(page, 15, '周六见')).toEqual([6, 1])

  // The reply goes and the comment it answered stays, which takes the count from 6 back to 5.
  await comment(page, '带上纸箱').getByRole('button', { name: '删除' }).click()
  await page.getByText('确定', { exact: true }).click()
  await expect(comment(page, '带上纸箱')).toHaveCount(0)
  await expect(top(page).getByText('评论 (5)')).toBeVisible()
  await expect(comment(page, '我家也想参加')).toBeVisible()

  await page.goBack()
  // Nothing scrolls here: the list has to come back at the place where it was left, with the like
  // given on the post's own page.
  await expect(tile).toBeInViewport()
  await expect(tile.getByRole('button', { name: `赞 ${likes + 1}` })).toHaveAttribute('aria-pressed', 'true')
})

test('a comment is sent once, however often it is tapped and whatever becomes of the answer', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto(post(15))
  await button(page, '评论').click()
  // Has to be in place before the tap. The answer is held until `release` is called, which leaves
  // time for the second tap and for the words 发送中.
  const release = await playAnswer(page, 'sow_community/comment', 'late')
  await top(page).locator('.uni-input-input').fill('慢慢来')
  await button(page, '发送').dblclick()
  await expect(button(page, '发送中')).toBeVisible()
  release()
  await expect(comment(page, '慢慢来')).toHaveCount(1)
  // Three comments and this one make 4. That counts on post 15 having its three again, whatever
  // the test before wrote under it.
  expect(await held(page, 15, '慢慢来')).toEqual([4, 1])

  // Without an answer the page looks whether it stands there.
  await button(page, '评论').click()
  await playAnswer(page, 'sow_community/comment', 'lost')
  // The look at the comments takes a second, so the words about the missing answer are on the
  // screen before it is known that the comment stands.
  await shop.trouble({ path: 'sow_community/comment', method: 'GET', late: 1000 })
  // Started but not awaited, since the watch has to run before the comment is sent. Begun
  // afterwards, it could miss the start of the toast and measure too little.
  const stood = page.evaluate(() => new Promise<number>((resolve) => {
    let since = 0
    setInterval(() => {
      const toast = document.querySelector('uni-toast') as HTMLElement | null
      // `||=` keeps the first sighting, so later rounds don't move the start. Seen first at 5000
      // and gone at 6500, the toast stood for 1500 ms. The interval runs on after that, but a
      // promise resolves just once.
      if (toast?.textContent === '已确认成功' && toast.style.display !== 'none') since ||= Date.now()
      else if (since) resolve(Date.now() - since)
    }, 20)
  }))
  await write(page, '信号不好')
  // It takes the place of the words about a missing answer, and is there to be read as long as they would have been.
  expect(await stood).toBeGreaterThan(1400)
  await expect(comment(page, '信号不好')).toHaveCount(1)
  await expect(top(page).getByText('评论 (5)')).toBeVisible()
  expect(await held(page, 15, '信号不好')).toEqual([5, 1])

  // What was refused can be sent again.
  await button(page, '评论').click()
  await shop.trouble({ path: 'sow_community/comment', method: 'POST', code: 0, msg: '操作太频繁' })
  await write(page, '再试一次')
  await expect(page.getByText('操作太频繁')).toBeVisible()
  await shop.trouble()
  // Nothing is typed again: the refused text has to be still in the field.
  await button(page, '发送').click()
  await expect(comment(page, '再试一次')).toHaveCount(1)
  // The refused attempt left nothing behind, so 5 becomes 6 and the text stands there once.
  expect(await held(page, 15, '再试一次')).toEqual([6, 1])
})

test('a long talk unfolds, more of it comes, and folds back to the reply that came with the comment', async ({ page, loginAs }) => {
  await loginAs(1)
  await page.goto(post(1))
  const replies = top(page).getByRole('article')
  // One comment and the one reply that comes with it.
  await expect(replies).toHaveCount(2)
  await comment(page, '太可爱了！').click()
  await write(page, '谢谢大家')
  await expect(replies).toHaveCount(3)
  await button(page, '展开24条回复').click()
  await button(page, '展开更多').click()
  // The three that were shown and the 24 that were folded make 27, and it takes two taps to get
  // them all.
  await expect(replies).toHaveCount(27)
  await button(page, '收起').click()
  // Folding leaves the comment and its first reply. The member's own reply is folded with the
  // others, so the button now speaks of 25 instead of 24.
  await expect(replies).toHaveCount(2)
  await expect(comment(page, '请问是什么牌子？')).toBeVisible()
  await expect(button(page, '展开25条回复')).toBeVisible()
})

test('a film\'s comments stand in a sheet, and its count follows', async ({ page, loginAs }) => {
  await loginAs(1)
  await page.goto('/addon/sow_community/pages/video/detail?content_id=2')
  // More than one film can be in the page, and `aria-hidden=false` picks the one being shown.
  const opener = top(page).locator('[aria-hidden=false]').getByRole('button', { name: /^评论/ })
  await expect(opener).toHaveText('26')
  await opener.click()
  // The name holds the count, so this locator finds nothing once a comment is added. After that
  // the sheet has to be looked up as 27条评论.
  const sheet = page.getByRole('dialog', { name: '26条评论' })
  await expect(sheet.getByRole('article')).toHaveCount(10)
  // The wheel turns whatever is under the mouse, so the mouse has to be over the sheet first.
  await sheet.getByRole('article').last().hover()
  await page.mouse.wheel(0, 3000)
  // Counted from 0, so this is the twentieth: a second ten has joined the first.
  await expect(sheet.getByRole('article').nth(19)).toBeVisible()
  await write(page, '下次一起跑')
  await expect(comment(page, '下次一起跑')).toHaveCount(1)
  await expect(page.getByRole('dialog', { name: '27条评论' })).toBeVisible()
  await button(page, '关闭').first().click()
  await expect(opener).toHaveText('27')
  await top(page).locator('[aria-hidden=false]').getByRole('button', { name: 'TA提到的宝贝' }).click()
  await page.getByRole('dialog', { name: 'TA提到的宝贝' }).getByText('轻量胸背带').click()
  await expect(page).toHaveURL(/goods\/detail\?goods_id=11/)
})

test('a guest who wants to write logs in and is back at the post; a reviewed comment shows to nobody yet', async ({ page }) => {
  await page.goto(post(5))
  await expect(top(page).getByText('评论 (1)')).toBeVisible()
  await button(page, '评论').click()
  await signIn(page, 'linxia')
  await expect(page).toHaveURL(/image\/detail\?content_id=5/)
  // The login leads back to the post but doesn't open the field, so the tap is made again.
  await button(page, '评论').click()
  await write(page, '航空箱是多大的？')
  await expect(page.getByText('评论成功，审核通过后显示')).toBeVisible()
  await expect(top(page).getByText('评论 (1)')).toBeVisible()
  // Not counted and not listed by the server either, so the page isn't just hiding it.
  expect(await held(page, 5, '航空箱是多大的？')).toEqual([1, 0])
})

test('members read why a post of theirs isn\'t public, and nobody can like it yet', async ({ page, loginAs }) => {
  await loginAs(1)
  // Each row is a post, the reason its author reads, and the words that refuse a like: one post is
  // waiting, the other was turned down.
  for (const [id, reason, refusal] of [[13, '正在审核，内容仅自己可见', '内容在审核中'], [19, '图片里有手机号码，请遮住后重新提交', '内容被拒绝']] as const) {
    await page.goto(post(id))
    await expect(top(page).getByText(reason)).toBeVisible()
    // A count of 0 is also true of a page that is still empty, so this comes after the reason is
    // visible.
    await expect(button(page, '转发')).toHaveCount(0)
    await button(page, /^赞\(/).click()
    await expect(page.getByText(refusal)).toBeVisible()
    // Looked at after the refusal has come, when a heart that was filled too early must be empty
    // again.
    await expect(button(page, /^赞\(/)).toHaveAttribute('aria-pressed', 'false')
  }
})

test('a goods page leads to the posts about it', async ({ page }) => {
  await page.goto('/addon/shop/pages/goods/detail?goods_id=1')
  const link = top(page).getByRole('link', { name: /豆豆换粮第七天/ })
  await link.scrollIntoViewIfNeeded()
  await link.click()
  await expect(page).toHaveURL(/image\/detail\?content_id=1/)
  // Post 1 has one comment with 25 replies, and all 26 count.
  await expect(top(page).getByText('评论 (26)')).toBeVisible()
})
