/*
 * Tests the editor for community posts: photos, video, topics, goods and category, the draft that
 * is kept, and sending over a bad line. The helpers fill the editor as a member would, and postsOf
 * reads back from the server what has really become of it. Faults come from three places,
 * shop.trouble in the server, playAnswer for a late or lost answer, and the browser's own network,
 * and have to be set before the request they are meant for. A recurring rule is that one piece of
 * writing becomes one post, and that nothing written is lost before that.
 */
import { writeFile } from 'node:fs/promises'
import type { Page } from '@playwright/test'
import { button, expect, placeOf, playAnswer, signIn, test, top, upload } from './support/app'

const editor = '/addon/sow_community/pages/create'
const home = '/addon/sow_community/pages/member?member_id=1'

const title = (page: Page) => top(page).locator('input').first()
const text = (page: Page) => top(page).locator('textarea')
const tiles = (page: Page) => top(page).locator('.picture-tile')

/** A picture that is as large as it says. */
function photo(name: string, width: number, height: number) {
  const buffer = Buffer.from('R0lGODlhAQABAAAAACH5BAEKAAEALAAAAAABAAEAAAICTAEAOw==', 'base64')
  // A GIF states its width and height as 16-bit numbers, low byte first, at bytes 6 and 8. One
  // tiny file can so claim any size up to 65535, and the sizes later tell the photos apart.
  buffer.writeUInt16LE(width, 6)
  buffer.writeUInt16LE(height, 8)
  return { name, mimeType: 'image/gif', buffer }
}

/**
 * The pictures are one string of paths separated by commas, in the order shown. Status 1 is what a
 * post has after it was sent in. The tests also compare fields that aren't listed here.
 */
interface Post { content_id: number; content_image: string; content_video: string; content_cover: string; content: string; status: number }

/** A member's posts as the server has them, the latest first. */
async function postsOf(page: Page, member = 1): Promise<Post[]> {
  // Asks with a token of its own and not through the app, so it works whoever is logged in there.
  // The limit matters where lengths are compared.
  const answer = await page.request.get(`/api/sow_community/content/my/list?member_id=${member}&limit=50`, { headers: { 'token': `member-${member}-reader`, 'demo-whole': '1' } })
  return (await answer.json()).data.data
}

/**
 * Moves the tile at one place onto another; places count from 0. Both middles are measured before
 * the touch, as the tiles shift under the finger.
 */
async function drag(page: Page, from: number, to: number) {
  const middle = async (place: number) => {
    const { x, y, width, height } = await placeOf(tiles(page).nth(place))
    return { x: x + width / 2, y: y + height / 2 }
  }
  const [start, end] = [await middle(from), await middle(to)]
  const touch = await page.context().newCDPSession(page)
  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) => touch.send('Input.dispatchTouchEvent', { type, touchPoints })
  await send('touchStart', start)
  // Five steps instead of one jump, so that the page sees the finger pass: from x 100 to 200 it
  // goes over 120, 140, 160 and 180.
  for (let step = 1; step <= 5; step++) await send('touchMove', { x: start.x + (end.x - start.x) * step / 5, y: start.y + (end.y - start.y) * step / 5 })
  await send('touchEnd')
}

async function chooseCategory(page: Page, name: string) {
  await button(page, /社区分类/).click()
  await top(page).getByRole('radio', { name }).click()
}

/** All that a post needs. */
async function write(page: Page, words: string) {
  // Expects an empty editor, because exactly one tile must be there afterwards. A tile can appear
  // before its upload is through, so callers may press 发布 while the photo is still on its way.
  await upload(button(page, '添加照片'), photo('cat.gif', 300, 400))
  await expect(tiles(page)).toHaveCount(1)
  await text(page).fill(words)
  await chooseCategory(page, '喂养')
}

test.beforeEach(async ({ loginAs }) => loginAs(1))

test('three photos, the second dragged to the front, become a post in review with the right cover', async ({ page }) => {
  await page.goto(home)
  await button(page, '去发布').click()
  await upload(button(page, '添加照片'), [photo('first.gif', 400, 400), photo('second.gif', 300, 500), photo('third.gif', 600, 200)])
  // Waits until all three have an address from the server. They are numbered 1 to 3, which the
  // checks after the drag rely on.
  await expect(tiles(page).locator('img[src*="mine/"]')).toHaveCount(3)
  await expect(button(page, /添加视频/)).toBeHidden()
  await drag(page, 1, 0)
  await expect(tiles(page).first()).toContainText('封面')
  await title(page).fill('豆豆的新水碗')
  await text(page).fill('放在窗边，它每天多喝半碗水。')

  await button(page, '# 话题').click()
  for (const name of ['河边遛狗', '会坐下了']) await top(page).getByRole('checkbox', { name }).click()
  // The button shows how many are chosen and how many may be.
  await button(page, '确定(2/5)').click()
  await button(page, '关联宝贝').click()
  await top(page).getByRole('checkbox', { name: /剑麻猫爬架/ }).click()
  await button(page, '确定(1/5)').click()
  await chooseCategory(page, '喂养')
  await button(page, '发布').click()

  await expect(page).toHaveURL(/sow_community\/pages\/index$/)
  await page.goto(home)
  const tile = top(page).getByRole('link', { name: '豆豆的新水碗' })
  await expect(tile).toContainText('正在审核')
  await expect(tile.locator('img')).toHaveAttribute('src', /mine\/2\./)
  const [post] = await postsOf(page)
  // Moving the second photo to the front gives the order 2, 1, 3. The cover's size has to follow
  // it: 300 by 500 belongs to the second photo, not to the 400 by 400 of the first.
  expect(post).toMatchObject({
    content_image: expect.stringMatching(/mine\/2.*mine\/1.*mine\/3/),
    content_cover_width: 300, content_cover_height: 500, category_name: '喂养', topic_ids: [3, 5], treasure_ids: [2],
  })
})

test('topics and goods are chosen over several searches, five at most, and only by the button', async ({ page }) => {
  await page.goto(editor)
  const topic = (name: string) => top(page).getByRole('checkbox', { name })
  await button(page, '# 话题').click()
  await topic('河边遛狗').click()
  await button(page, '确定(1/5)').click()
  // A choice stays where the search doesn't find it, and one that isn't confirmed changes nothing.
  await button(page, '# 话题').click()
  await top(page).getByRole('dialog', { name: '参与话题' }).locator('input').fill('水')
  await button(page, '搜索').first().click()
  await expect(topic('河边遛狗')).toHaveCount(0)
  await topic('今天也要多喝水').first().click()
  // Two, although the list shows only the search's results: the topic chosen earlier isn't among
  // them and still counts.
  await button(page, '确定(2/5)').click()
  await button(page, '# 话题').click()
  await topic('今天也要多喝水').first().click()
  await expect(button(page, '确定(1/5)')).toBeVisible()
  await top(page).getByRole('dialog', { name: '参与话题' }).getByRole('button', { name: '关闭' }).click()
  // The topic was unticked, but the sheet was closed without confirming, so both are still there.
  await expect(button(page, /^移除话题/)).toHaveCount(2)

  await button(page, '关联宝贝').click()
  const goods = top(page).getByRole('dialog', { name: '关联宝贝' }).getByRole('checkbox')
  // The sixth tap goes beyond the limit and is answered with the message. Unticking the first then
  // leaves four, which shows that the sixth wasn't added.
  for (let place = 0; place < 6; place++) await goods.nth(place).click()
  await expect(page.getByText('最多选择5个宝贝')).toBeVisible()
  await goods.first().click()
  await button(page, '确定(4/5)').click()
  await expect(button(page, /关联宝贝/).getByRole('img')).toHaveCount(4)
})

test('a video that is too large isn\'t sent; one that fits needs a cover', async ({ page, shop }, testInfo) => {
  // The path lies in this test's own output folder, so tests that run side by side don't write
  // over each other's file.
  const clip = testInfo.outputPath('run.mp4')
  const upTo = (bytes: number) => writeFile(clip, Buffer.alloc(bytes))
  await page.goto(editor)
  await upTo(12 * 1024 * 1024)
  // The limit shown on the button has to be there before the file is chosen. With 10 MB allowed,
  // the 12 MB written above are too many.
  await expect(button(page, /添加视频/)).toContainText('10MB')
  await upload(button(page, /添加视频/), clip)
  await expect(page.getByText('视频大小不能超过10MB')).toBeVisible()
  expect(await shop.log('file/video')).toEqual([])

  await upTo(2000)
  await upload(button(page, /添加视频/), clip)
  await expect(button(page, '添加封面')).toBeVisible()
  await expect(button(page, '添加照片')).toBeHidden()
  await text(page).fill('在河边跑了两圈')
  await chooseCategory(page, '日常')
  await button(page, '发布').click()
  // A video without a cover isn't sent; the editor stays, and the post goes out once a picture has
  // been added.
  await expect(page.getByText('请上传视频封面').last()).toBeVisible()
  await upload(button(page, '添加封面'), photo('run.gif', 320, 240))
  await button(page, '发布').click()
  await expect(page).toHaveURL(/sow_community\/pages\/index$/)
  const [post] = await postsOf(page)
  // The video is the first file the server received and the cover the second, so the clip that was
  // too large didn't reach it.
  expect(post).toMatchObject({ content_type: 2, content_video: expect.stringMatching(/mine\/1/), content_cover: expect.stringMatching(/mine\/2/), content_cover_width: 320, status: 1 })
})

test('half a post is there again after the app was closed, also beside a refused one that is edited and sent again', async ({ page }) => {
  await page.goto(editor)
  await write(page, '写到一半')
  // Opens an existing post while the new one is half written. Each has a draft of its own, so the
  // words of one must not turn up in the other.
  await page.goto('/addon/sow_community/pages/create?content_id=19')
  await expect(text(page)).not.toHaveValue('写到一半')
  // Kept to prove below that 放弃修改 brings back the post as the server has it, and not an empty
  // field.
  const former = await text(page).inputValue()
  await text(page).fill('电话号码已经遮住了')
  await page.reload()
  await expect(text(page)).toHaveValue('电话号码已经遮住了')
  await button(page, '放弃修改').click()
  await page.getByText('确定', { exact: true }).click()
  await expect(text(page)).toHaveValue(former)
  await text(page).fill('电话号码已经遮住了')
  await button(page, '发布').click()
  await expect(page).toHaveURL(/sow_community\/pages\/index$/)
  // Sending a refused post again puts it back to status 1 and empties the reason for the refusal.
  expect((await postsOf(page)).find(post => post.content_id === 19)).toMatchObject({ content: '电话号码已经遮住了', status: 1, refuse_reason: '' })

  await page.goto(editor)
  await expect(text(page)).toHaveValue('写到一半')
  await expect(tiles(page)).toHaveCount(1)
  await expect(button(page, /社区分类/)).toContainText('喂养')
  await button(page, '发布').click()
  await expect(page).toHaveURL(/sow_community\/pages\/index$/)
  // Once the post is sent its draft has to go, or the same words would wait to be posted again.
  await page.goto(editor)
  await expect(text(page)).toHaveValue('')
})

test('nine photos over a line that breaks twice are all in the post, once each and in their order', async ({ page, shop }) => {
  const stuck = button(page, /未上传成功/)
  await page.goto(editor)
  await text(page).fill('豆豆的九张照片')
  await chooseCategory(page, '日常')
  let sent = 0
  // The third, fourth and fifth uploads break off and the others pass. The count runs on over the
  // retries, so those are numbered from 10 and get through.
  await page.route('**/api/file/image', route => ([3, 4, 5].includes(++sent) ? route.abort('connectionreset') : route.continue()))
  // The widths run from 100 to 108 and serve as marks by which the photos are recognised at the
  // end.
  await upload(button(page, '添加照片'), Array.from({ length: 9 }, (_, place) => photo(`${place}.gif`, 100 + place, 200)))
  await expect(tiles(page)).toHaveCount(9)
  await expect(stuck).toHaveCount(3)

  await button(page, '发布').click()
  await expect(page.getByText('还有3张图片未上传成功')).toBeVisible()
  await page.getByText('返回', { exact: true }).click()
  // Choosing 返回 sends nothing at all, not a post with the six photos that did arrive.
  expect(await shop.posts('sow_community/content')).toBe(0)

  // The second break: a retry without a network fails, and all three photos must still be waiting.
  await page.context().setOffline(true)
  await stuck.last().click()
  await expect(stuck).toHaveCount(3)
  // With the network they go by themselves.
  await page.context().setOffline(false)
  await expect(stuck).toHaveCount(0)
  await button(page, '发布').click()
  await expect(page).toHaveURL(/sow_community\/pages\/index$/)
  const [post] = await postsOf(page)
  // Loads each stored picture in the browser and reads its width. Promise.all keeps the order of
  // the paths whichever picture loads first, so the list shows gaps, doubles and swaps alike.
  const widths = await page.evaluate(files => Promise.all(files.map(file => new Promise((resolve) => {
    const image = new Image()
    image.onload = () => resolve(image.naturalWidth)
    image.src = `/${file}`
  }))), post!.content_image.split(','))
  expect(widths).toEqual([100, 101, 102, 103, 104, 105, 106, 107, 108])
})

test('writing needs no network; the categories are asked for again where one is chosen', async ({ page, shop }) => {
  await shop.trouble({ path: 'sow_community/*', text: '', status: 502 })
  // Waits until the requests of the start have failed, so that the fault isn't lifted before the
  // editor has met it.
  await page.goto(editor, { waitUntil: 'networkidle' })
  await text(page).fill('地铁里写的')
  await button(page, /社区分类/).click()
  const sheet = top(page).getByRole('dialog', { name: '社区分类' })
  await expect(sheet.getByRole('button', { name: '重新加载' })).toBeVisible()
  await shop.trouble()
  await sheet.getByRole('button', { name: '重新加载' }).click()
  await sheet.getByRole('radio', { name: '日常' }).click()
  await expect(button(page, /社区分类/)).toContainText('日常')
  // Loading the categories again must not touch what was written in the meantime.
  await expect(text(page)).toHaveValue('地铁里写的')
})

test('a post whose answer is late or gets lost is there once, after double taps, too', async ({ page, shop }) => {
  const before = (await postsOf(page)).length
  for (const [index, fault] of (['late', 'lost'] as const).entries()) {
    await page.goto(editor)
    await write(page, `发布第${index + 1}次`)
    // Set only after the post is written, so that the fault meets the sending. The function
    // returned lets the late answer go.
    const release = await playAnswer(page, 'sow_community/content', fault)
    await button(page, '发布').click({ clickCount: 2 })
    // The forced click skips the checks for a button that is covered or disabled, and so reaches
    // it as an impatient finger would.
    await button(page, '发布').click({ force: true })
    release()
    await expect(page).toHaveURL(/sow_community\/pages\/index$/)
    // Both numbers grow by one in each round: 1 and before + 1 after the late answer, 2 and before
    // + 2 after the lost one. The app so has to recognise the lost one as sent without posting it
    // again.
    expect([await shop.posts('sow_community/content'), (await postsOf(page)).length]).toEqual([index + 1, before + index + 1])
  }
})

test('who goes back before the answer sees the new post on their home, and the changed one as it is now', async ({ page, shop }) => {
  const goBack = () => top(page).locator('.uni-page-head-btn').first().click()
  const tile = (name: string) => top(page).getByRole('link', { name, exact: true })
  await page.goto(home)
  await button(page, '去发布').click()
  await write(page, '路上拍的')
  await title(page).fill('还在路上')
  await shop.trouble({ path: 'sow_community/content', method: 'POST', late: 1500 })
  await button(page, '发布').click()
  // Going back is only of interest once the server has the request; earlier, the test would show a
  // post that was left, not one on its way.
  await expect.poll(() => shop.posts('sow_community/content')).toBe(1)
  await goBack()
  // The page behind was loaded before the post existed and has to take it up when the answer
  // comes, after 1.5 seconds.
  await expect(tile('还在路上')).toContainText('正在审核')

  await tile('搬家第一周的小本子').click()
  await button(page, '管理').click()
  await top(page).getByText('编辑', { exact: true }).click()
  await title(page).fill('搬家第二周')
  await shop.trouble({ path: 'sow_community/content/19', method: 'PUT', late: 1500 })
  await button(page, '发布').click()
  // The log for this path also holds the requests that read the post, so it is searched for the
  // one that changes it.
  await expect.poll(async () => (await shop.log('sow_community/content/19')).some(({ method }) => method === 'PUT')).toBe(true)
  await goBack()
  await expect(top(page).getByText('搬家第二周')).toBeVisible()
})

test('who has changed a post that may be there already is asked before it is sent a second time', async ({ page, shop }) => {
  await page.goto(home)
  await button(page, '去发布').click()
  await write(page, '猫很喜欢')
  // After a lost answer the editor looks for the post among the member's own. That look fails once
  // here, which leaves it unable to say whether the post is there.
  await shop.trouble({ path: 'sow_community/content/my/list', text: '', status: 502, times: 1 })
  await playAnswer(page, 'sow_community/content', 'lost')
  await button(page, '发布').click()
  // The button can be used again once the editor has given up looking; changing the text before
  // that could fall into the sending.
  await expect(button(page, '发布')).toBeEnabled()
  await text(page).fill('猫很喜欢，狗也是')
  await button(page, '发布').click()
  await page.getByText('去看看', { exact: true }).click()
  await expect(page).toHaveURL(/pages\/member\?member_id=1$/)
  await expect(top(page).getByText('正在审核...').first()).toBeVisible()
  expect(await shop.posts('sow_community/content')).toBe(1)
  await page.goBack()
  // The words differ from those that were sent, so they exist only here and have to survive the
  // visit to the posts.
  await expect(text(page)).toHaveValue('猫很喜欢，狗也是')
})

test('who has found their post where a lost answer left them in doubt has an empty editor again, also when nobody knew them at first', async ({ page, shop }) => {
  // With this the app starts without learning who the member is, and the draft is begun in that
  // state.
  await shop.trouble({ path: 'member/member', text: '', status: 502 })
  await page.goto(editor)
  await write(page, '猫很喜欢')
  // Both looks fail, the one after the lost answer and the one at the next tap, so the question
  // comes. The third request is the member's page, which has to work.
  await shop.trouble({ path: 'sow_community/content/my/list', text: '', status: 502, times: 2 })
  const release = await playAnswer(page, 'sow_community/content', 'lost')
  await button(page, '发布').click()
  release()
  await expect(button(page, '发布')).toBeEnabled()
  await button(page, '发布').click()
  await page.getByText('去看看', { exact: true }).click()
  await expect(page).toHaveURL(/pages\/member\?member_id=1$/)
  await expect(top(page).getByText('正在审核...').first()).toBeVisible()
  await page.goBack()
  // Here the text wasn't changed after sending. Having seen the post on their page, the member
  // needs the draft no more, unlike in the test before.
  await expect(text(page)).toHaveValue('')
  await expect(tiles(page)).toHaveCount(0)
  expect(await shop.posts('sow_community/content')).toBe(1)
})

test('while "发布" waits for a photo nobody changes what goes out', async ({ page, shop }) => {
  await page.goto(editor)
  await write(page, '猫很喜欢')
  // The second photo takes 2.5 seconds, and for that time the post waits although 发布 has been
  // pressed.
  await shop.trouble({ path: 'file/image', late: 2500, times: 1 })
  await upload(button(page, '添加照片'), photo('slow.gif', 300, 400))
  await text(page).focus()
  await button(page, '发布').click()
  await page.keyboard.type(' but')
  const { x, y } = await placeOf(text(page))
  // A plain mouse click at a point hits whatever lies there. A click on the field itself would
  // wait until it could be reached, and so miss the moment.
  await page.mouse.click(x + 20, y + 20)
  await page.keyboard.type(' but')
  await expect(page).toHaveURL(/sow_community\/pages\/index$/)
  const [post] = await postsOf(page)
  // Neither attempt at typing got into the post, and the slow photo is in it beside the first.
  expect([post!.content, post!.content_image.split(',').length]).toEqual(['猫很喜欢', 2])
})

test('what was written outlasts a refusal and a login that ends, and becomes one post', async ({ page, shop }) => {
  const before = (await postsOf(page)).length
  await page.goto(editor)
  await write(page, '猫很喜欢')
  await shop.trouble({ path: 'sow_community/content', method: 'POST', code: 0, msg: '内容含有联系方式', times: 1 })
  await button(page, '发布').click()
  await expect(page.getByText('内容含有联系方式')).toBeVisible()
  // An answer of 401 ends the login in the middle of sending. The text and photo have to come back
  // after it, and the member sends again by hand.
  await shop.trouble({ path: 'sow_community/content', method: 'POST', code: 401, times: 1 })
  await button(page, '发布').click()
  await signIn(page, 'linxia')
  await expect(text(page)).toHaveValue('猫很喜欢')
  await expect(tiles(page)).toHaveCount(1)
  await button(page, '发布').click()
  await expect(page).toHaveURL(/sow_community\/pages\/index$/)
  expect((await postsOf(page)).length).toBe(before + 1)
})

test('photos whose login ends on the way are there again after it, and none of them for the next member', async ({ page, shop }) => {
  await page.goto(editor)
  await shop.trouble({ path: 'file/image', code: 401, times: 1 })
  await upload(button(page, '添加照片'), [photo('first.gif', 300, 400), photo('second.gif', 500, 400)])
  // Someone else logs in after the first member's photos were interrupted, and must find an empty
  // editor.
  await signIn(page, 'zhouyi')
  await expect(text(page)).toBeVisible()
  await expect(tiles(page)).toHaveCount(0)
  // Ends the second member's login in turn, through a search for topics, so that the first can
  // come back to the same editor.
  await shop.trouble({ path: 'sow_community/topic/list', code: 401, times: 1 })
  await button(page, '# 话题').click()
  await top(page).getByRole('dialog', { name: '参与话题' }).locator('input').fill('水')
  await button(page, '搜索').first().click()
  await signIn(page, 'linxia')
  await expect(tiles(page).locator('img[src*="mine/"]')).toHaveCount(2)
  // The second part of a token is the member's number. Two photos and one repeat of the refused
  // upload make three requests, all by member 1: none went out under the other login.
  const senders = (await shop.log('file/image')).map(({ headers }) => headers.token!.split('-')[1])
  expect(senders).toEqual(['1', '1', '1'])
})
