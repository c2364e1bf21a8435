/*
 * Moves through the community as members and guests do: the feed, single posts and films, authors'
 * homes, likes, follows and deletions. Much of it is about coming back, where the list must keep
 * its place and still show what was changed elsewhere. Likes show before the server confirms them,
 * so late, refused and lost answers are staged and the result is compared with the server's own
 * count. In the full-screen view the current post is the one marked aria-hidden=false, and lookups
 * there are limited to it.
 */
import type { Page } from '@playwright/test'
import { button, expect, placeOf, playAnswer, signIn, test, top } from './support/app'

const feed = '/addon/sow_community/pages/index'

/** A finger that draws the next post up, or the one before down, until it rests. */
async function swipe(page: Page, forward = true) {
  // Playwright's touchscreen can tap but not drag, so the touches go through the DevTools
  // protocol, which needs Chromium.
  const touch = await page.context().newCDPSession(page)
  // The heights are rest arguments, so 'touchEnd' without one sends an empty list of points: the
  // finger has left the screen.
  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...y: number[]) =>
    touch.send('Input.dispatchTouchEvent', { type, touchPoints: y.map(y => ({ x: 60, y })) })
  // The locator follows whichever post is current, so its text changes once the swipe has worked.
  const post = page.locator('[aria-hidden=false]')
  const before = await post.innerText()
  // More than half of the screen, so that it counts however slowly it goes.
  const [start, way] = forward ? [640, -100] : [140, 100]
  // A page that has just come takes no touch yet.
  await expect(async () => {
    await send('touchStart', start)
    // Five steps of 100 pixels lead from 640 up to 140, or from 140 down to 640 when going back.
    for (let step = 1; step <= 5; step++) await send('touchMove', start + step * way)
    await send('touchEnd')
    // If nothing changes within 3 seconds, the whole gesture is repeated. It is compared with the
    // text read before the first attempt.
    await expect.poll(() => post.innerText(), { timeout: 3000 }).not.toBe(before)
  }).toPass()
  await placeOf(post)
}

const likes = async (page: Page, id: number) => {
  // Asks the server as member 1, whoever is logged in on the page, and so bypasses what the page
  // merely displays.
  const { data } = await (await page.request.get(`/api/sow_community/content/${id}`, { headers: { 'token': 'member-1-test', 'demo-whole': '1' } })).json()
  return [data.is_like, data.like_num]
}

test('a like on the film that was opened from the list stands in the list, and the list stays where it was', async ({ page, loginAs }) => {
  await loginAs(1)
  await page.goto(feed)
  const tile = (title: string) => top(page).getByRole('link', { name: title })
  // More posts load while scrolling, so the tile may not exist at first. The wheel turns until it
  // is in view.
  await expect(async () => {
    await page.mouse.wheel(0, 900)
    await expect(tile('洗完澡判若两狗')).toBeInViewport({ timeout: 500 })
  }).toPass()
  // The count before the like is read from the server, which spares the test a fixed number.
  const [, before] = await likes(page, 18)
  await tile('洗完澡判若两狗').click()
  await expect(page).toHaveURL(/video\/detail\?content_id=18/)
  const heart = top(page).getByRole('button', { name: /^赞/ })
  await expect(heart).toHaveText(String(before))
  // Two quick taps more than one: the last word holds.
  await heart.click({ clickCount: 3 })
  // Three toggles from not liked end at liked, so the server must arrive at one more than before,
  // not three.
  await expect(heart).toHaveAttribute('aria-pressed', 'true')
  await expect.poll(() => likes(page, 18)).toEqual([1, before + 1])
  await page.goBack()
  // The tile must show the new state and count although the like was given on another page.
  await expect(tile('洗完澡判若两狗').getByRole('button', { name: `赞 ${before + 1}` })).toHaveAttribute('aria-pressed', 'true')
  await expect(tile('洗完澡判若两狗')).toBeInViewport()
})

test('who has just logged in finds their own home, also when the answer about them got lost', async ({ page, shop }) => {
  await page.goto(feed)
  // Set after the feed has loaded, so the one failing answer is the first request for the member
  // made from then on.
  await shop.trouble({ path: 'member/member', text: '', status: 502, times: 1 })
  const openHome = async () => {
    await button(page, '更多').click()
    await page.getByText('我的主页').click()
  }
  // As a guest this leads to the login. The same tap afterwards must find the member's own id,
  // despite the answer that was lost.
  await openHome()
  await signIn(page, 'linxia')
  await expect(page).toHaveURL(/sow_community\/pages\/index/)
  await openHome()
  await expect(page).toHaveURL(/sow_community\/pages\/member\?member_id=1/)
  await expect(button(page, '去发布')).toBeVisible()
})

test('a refused like goes back, a lost one may be said again', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto(feed)
  const heart = top(page).getByRole('link', { name: '豆豆换粮第七天' }).getByRole('button', { name: /^赞/ })
  const [, before] = await likes(page, 1)
  await shop.trouble({ path: 'sow_community/content/like/1', code: 0, msg: '操作太频繁' })
  // The refusal is also held back. That leaves time to see the count raised at once, and then to
  // see it fall back.
  const release = await playAnswer(page, 'sow_community/content/like/1', 'late')
  await heart.click()
  await expect(heart).toHaveText(String(before + 1))
  release()
  await expect(page.getByText('操作太频繁')).toBeVisible()
  await expect(heart).toHaveText(String(before))
  await shop.trouble()

  await playAnswer(page, 'sow_community/content/like/1', 'lost')
  await heart.click()
  // With no answer the heart shows not liked again. The second tap must end at one like, whether
  // or not the first one was counted.
  await expect(heart).toHaveAttribute('aria-pressed', 'false')
  await heart.click()
  await expect(heart).toHaveAttribute('aria-pressed', 'true')
  await expect.poll(() => likes(page, 1)).toEqual([1, before + 1])
})

test('through the chosen posts with few players, to an author\'s home, and back to the same post', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto(feed)
  await page.getByRole('tab', { name: '精选' }).click()
  const post = (title: string) => page.locator('[aria-hidden=false]').getByText(title)
  await expect(post('豆豆换粮第七天')).toBeVisible()
  // The highest number met on the way counts; looking just at the end would miss a moment with too
  // many players.
  let players = 0
  for (let count = 0; count < 13; count++) {
    await swipe(page)
    players = Math.max(players, await page.locator('video').count())
  }
  // Without a lower bound the test would also pass if no film had ever been mounted.
  expect(players).toBeGreaterThan(0)
  expect(players).toBeLessThanOrEqual(3)
  await expect(post('下雨天的客厅运动会')).toBeVisible()

  // The same locator is used after the return, when following the author must have removed the
  // button from this post.
  const follow = top(page).getByRole('button', { name: '关注' })
  await expect(follow).toBeVisible()
  await top(page).getByRole('link', { name: '米米' }).click()
  await expect(top(page).getByText('粉丝')).toBeVisible()
  // The author is followed at their home, not on the post, so the post has to learn of it.
  await top(page).getByRole('button', { name: '关注' }).click()
  await expect(page.getByText('关注成功')).toBeVisible()
  await top(page).getByRole('button', { name: '返回' }).click()
  await expect(post('下雨天的客厅运动会')).toBeVisible()
  await expect(follow).toHaveCount(0)
  expect(await shop.posts('sow_community/follow')).toBe(1)
  // The list that was read again on return belongs to the same places.
  await swipe(page, false)
  // One swipe back shows the neighbour from before, so the order didn't shift when the list was
  // read again.
  await expect(post('罐头开封以后放多久')).toBeVisible()
})

test('whose login is over as they like a film comes back to that film, not to the first', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto('/addon/sow_community/pages/video/detail?content_id=6')
  await expect(page.locator('[aria-hidden=false]').getByText('周日河边合照')).toBeVisible()
  // Moves on from the film named in the address. The login must lead back to the one now showing,
  // number 2, not to number 6.
  await swipe(page)
  // The pattern covers whichever film is current, and times: 1 lets requests after the login
  // through.
  await shop.trouble({ path: 'sow_community/content/like/*', code: 401, times: 1 })
  await page.locator('[aria-hidden=false]').getByRole('button', { name: /^赞/ }).click()
  await signIn(page, 'linxia')
  // The $ ends the match right after the 2, so an id such as 21 wouldn't pass.
  await expect(page).toHaveURL(/video\/detail\?content_id=2$/)
  await expect(page.locator('[aria-hidden=false]').getByText('周末去河边跑了两圈')).toBeVisible()
})

for (const kind of ['image', 'video']) {
  test(`the link of a deleted post (${kind}) says so and leads home, where no stranger's plays`, async ({ page }) => {
    await page.goto(`/addon/sow_community/pages/${kind}/detail?content_id=999`)
    await expect(page.getByText('找不到该内容')).toBeVisible()
    await expect(page.locator('video')).toHaveCount(0)
    // The home page counts under its bare address as well as under its full path.
    await expect(page).toHaveURL(/\/(app\/pages\/index\/index)?$/)
  })
}

test('a guest who asks for the posts of those they follow comes back to them after the login', async ({ page }) => {
  await page.goto(feed)
  await page.getByRole('tab', { name: '关注' }).click()
  await expect(page).toHaveURL(/auth/)
  // Leaving the login without logging in must put the guest back on the open tab, not on the one
  // that needs a member.
  await page.goBack()
  await expect(page.getByRole('tab', { name: '发现' })).toHaveAttribute('aria-selected', 'true')
  await page.getByRole('tab', { name: '关注' }).click()
  await signIn(page, 'linxia')
  await expect(page.getByRole('tab', { name: '关注' })).toHaveAttribute('aria-selected', 'true')
  await expect(top(page).getByRole('article', { name: '周末去河边跑了两圈' })).toBeVisible()
})

test('a member sees what became of their posts, and deletes one in all lists', async ({ page, loginAs }) => {
  await loginAs(2)
  await page.goto(feed)
  const tile = top(page).getByRole('link', { name: '周末去河边跑了两圈' })
  await tile.click()
  await top(page).locator('[aria-hidden=false]').getByRole('button', { name: '更多' }).click()
  await page.getByText('删除', { exact: true }).click()
  await page.getByText('确定', { exact: true }).click()
  await expect(page).toHaveURL(/member\?member_id=2/)
  // Either of the two posts will do to show that the member's home has loaded. first() is needed
  // because both may be there.
  await expect(top(page).getByRole('link', { name: '一天到底喂多少' }).or(top(page).getByRole('link', { name: '夏天怎么让猫多喝水' })).first()).toBeVisible()
  await top(page).getByRole('button', { name: '返回' }).click()
  await expect(top(page).getByRole('link', { name: '豆豆换粮第七天' })).toBeVisible()
  // The feed was loaded before the deletion and still has to drop the tile.
  await expect(tile).toHaveCount(0)
})

test('a deletion that takes its time leads nobody away from another page, and one without an answer is looked up', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto(feed)
  // What both deletions share. The second spreads it too, but replaces the path with that of its
  // own post.
  const removal = { path: 'sow_community/content/1', method: 'DELETE', done: true }
  const tile = top(page).getByRole('link', { name: '豆豆换粮第七天' })
  const remove = async () => {
    await top(page).getByRole('button', { name: '管理' }).click()
    await page.getByRole('radio', { name: '删除' }).click()
    await page.getByText('确定', { exact: true }).click()
  }
  await tile.click()
  // Two seconds are enough to leave the post and open another while the deletion is still running.
  await shop.trouble({ ...removal, late: 2000 })
  await remove()
  await page.goBack()
  await top(page).getByRole('link', { name: '阿橘的新窗景位' }).click()
  await expect(page).toHaveURL(/content_id=3/)
  await page.goBack()
  // The tile vanishes once the deletion has gone through. The address is checked after that, so a
  // redirect set off by the late answer would show.
  await expect(tile).toHaveCount(0)
  await expect(page).toHaveURL(/pages\/index/)

  await page.goto('/addon/sow_community/pages/image/detail?content_id=7')
  await shop.trouble({ ...removal, path: 'sow_community/content/7', text: '', status: 502 })
  await remove()
  // The answer was a 502, yet the page ends at the member's home as after a confirmed deletion,
  // because it looked up the post.
  await expect(page).toHaveURL(/member\?member_id=1/)
})

test('another category, and the chosen tab again, start with the first post', async ({ page, shop }) => {
  await page.goto(feed)
  // The page can't scroll further than what has loaded, so the wheel turns until the position is
  // past 1500 pixels.
  const further = async () => {
    await expect(async () => {
      await page.mouse.wheel(0, 900)
      expect(await page.evaluate(() => scrollY)).toBeGreaterThan(1500)
    }).toPass()
  }
  await further()
  await page.getByText('喂养', { exact: true }).click()
  // Being in view proves the jump to the top: from the old position the first post would lie far
  // above.
  await expect(top(page).getByRole('link', { name: '豆豆换粮第七天' })).toBeInViewport()
  await page.getByText('全部', { exact: true }).click()
  await further()
  // Earlier readings of the first page are cleared away, so the one counted below belongs to the
  // tap on the tab.
  await shop.clearLog()
  await page.getByRole('tab', { name: '发现' }).click()
  await expect(top(page).getByRole('link', { name: '周末去河边跑了两圈' })).toBeInViewport()
  await expect.poll(async () => (await shop.log('sow_community/content')).filter(({ query }) => query.page === '1')).toHaveLength(1)
})

test('who looks at a recommended member is back at the same place below the posts', async ({ page, loginAs }) => {
  await loginAs(2)
  await page.goto(`${feed}?is_follow=1`)
  const person = top(page).getByText('奶茶和布丁')
  // Recommended members come after the posts, so the wheel turns until the last post has been
  // passed.
  await expect(async () => {
    await page.mouse.wheel(0, 3000)
    await expect(person).toBeInViewport({ timeout: 500 })
  }).toPass()
  await person.click()
  await expect(page).toHaveURL(/member\?member_id/)
  await page.goBack()
  await expect(person).toBeInViewport()
})

test('who is no longer followed is gone from the posts of those one follows', async ({ page, loginAs }) => {
  await loginAs(1)
  await page.goto(`${feed}?is_follow=1`)
  const posts = top(page).getByRole('article')
  // The author is taken from whichever post comes first. Their link may hold several lines of
  // text, and the name is the first.
  const name = (await posts.first().getByRole('link').first().innerText()).split('\n')[0]!.trim()
  const theirs = posts.filter({ hasText: name })
  // More than the first page: on return not all of them are read again.
  await expect(async () => {
    await page.mouse.wheel(0, 9000)
    expect(await posts.count()).toBeGreaterThan(10)
  }).toPass()
  await theirs.first().getByRole('link').first().click()
  await button(page, '取消关注').click()
  await page.getByText('确定', { exact: true }).click()
  // The button turns only when the unfollowing has worked. Going back sooner could show the list
  // from before it.
  await expect(button(page, '关注')).toBeVisible()
  await page.goBack()
  // A list still loading has no posts of theirs either, so the empty count means something just
  // once posts are showing.
  await expect(posts.first()).toBeVisible()
  await expect(theirs).toHaveCount(0)
})

test('where a phone starts no film by itself, a tap does', async ({ page }) => {
  // Runs before the page's own scripts, so the player meets the replaced play from its first call.
  await page.addInitScript(() => {
    let touched = false
    // Listening in the capture phase sets the flag before the page handles the tap, so a play
    // started by that very tap is already allowed.
    addEventListener('pointerdown', () => { touched = true }, true)
    const { play } = HTMLMediaElement.prototype
    HTMLMediaElement.prototype.play = function () {
      // Rejects with NotAllowedError, as browsers do when they block autoplay. After a tap the
      // original runs on the same element.
      return touched ? play.call(this) : Promise.reject(new DOMException('', 'NotAllowedError'))
    }
  })
  await page.goto('/addon/sow_community/pages/video/detail?content_id=6')
  const film = page.locator('[aria-hidden=false]').getByRole('button', { name: '播放' })
  await film.click({ position: { x: 100, y: 200 } })
  // Asks the video element itself, as a vanished button alone wouldn't prove that the film runs.
  await expect.poll(() => page.locator('[aria-hidden=false] video').evaluate((video: HTMLVideoElement) => video.paused)).toBe(false)
  await expect(film).toHaveCount(0)
})
