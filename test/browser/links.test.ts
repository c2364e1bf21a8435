/*
 * Checks the start of a page that is opened by a link: its first request goes out before the app
 * has loaded, and the app uses that answer instead of asking again. Order is taken from the
 * browser's request events, and the number of requests from the server's log. The later tests hold
 * back, delay or abort the app's files and answers to see what stands on the screen meanwhile, and
 * how one gets on from there.
 */
import { button, expect, playAnswer, test, top } from './support/app'

/**
 * To each link belong the request that has to come first and a text that shows that the page was
 * drawn from its answer.
 */
const LINKS = {
  '/': ['diy/diy', '今日好价'],
  '/addon/shop/pages/goods/detail?goods_id=1&mid=2&from=goods': ['shop/goods/detail', '冻干双拼狗粮'],
  '/addon/seckill/pages/goods/detail?seckill_id=1&sku_id=1802': ['seckill/goods/detail', '原价购买'],
  '/addon/pintuan/pages/goods/detail?ptid=1&gid=101': ['pintuan/detail', '单独购买'],
  '/addon/friend_help/pages/goods/detail?friend_help_id=1&launch_id=106': ['friend_help/detail', '剑麻猫爬架'],
  '/addon/sow_community/pages/image/detail?content_id=1': ['sow_community/content/1', '从四分之一开始'],
  '/addon/sow_community/pages/video/detail?content_id=6': ['sow_community/content', '周日河边合照'],
  '/addon/shop_giftcard/pages/receive_info?give_id=5001': ['shop_giftcard/card/give/5001', '领取'],
  '/app/pages/friendspay/money?id=1&type=shop': ['pay/friendspay/info/shop/1', '冻干双拼狗粮'],
  '/addon/invitation_direct/pages/invitation/detail?rules_id=1': ['invitation_direct/rules/init/1', '邀请'],
}

for (const [link, [path, text]] of Object.entries(LINKS)) {
  test(`a friend's link sends its first request with the page, once: ${link}`, async ({ page, shop }) => {
    // Filled from before goto on, in the order of sending, so that places in the list can be
    // compared.
    const sent: string[] = []
    page.on('request', request => sent.push(request.url()))
    await page.goto(link)
    await expect(top(page).getByText(text!).first()).toBeVisible()
    // It doesn't wait for the app's own first question.
    const place = (part: string) => sent.findIndex(url => url.includes(`/api/${part}`))
    // A request that was never sent has place -1, which would pass as earlier than init; this
    // rules it out.
    expect(place(path!)).toBeGreaterThan(-1)
    // The search includes /api/, so init isn't mistaken for the rules/init/1 of an invitation.
    expect(place(path!)).toBeLessThan(place('init'))
    expect(await shop.log(path)).toHaveLength(1)
  })
}

test('a member\'s page is asked for under her login alone, and a link\'s words lead nowhere else', async ({ page, shop, loginAs }) => {
  const sent: string[] = []
  page.on('request', request => sent.push(request.url()))
  // Decoded, these are ../../member/member, //elsewhere.example and 1?x=1: a way up to another
  // path, another host and a query of their own.
  for (const id of ['..%2F..%2Fmember%2Fmember', '%2F%2Felsewhere.example', '1%3Fx%3D1']) {
    await page.goto(`/addon/sow_community/pages/image/detail?content_id=${id}`)
    await expect(page.locator('uni-page').first()).toBeVisible()
  }
  // Only the path is looked at. Put in raw, the first id would be resolved to member/member; still
  // encoded, it stays one harmless piece of the path.
  expect(sent.filter(url => /elsewhere|member\/member|x=1$/.test(new URL(url).pathname))).toEqual([])
  expect(sent.filter(url => new URL(url).host !== new URL(page.url()).host)).toEqual([])

  await shop.clearLog()
  await loginAs(1)
  const asked = page.waitForRequest('**/api/shop/goods/detail?*')
  await page.goto('/addon/shop/pages/goods/detail?goods_id=1')
  expect(await (await asked).headerValue('token')).toBe('member-1-test')
  await expect(top(page).getByText('冻干双拼狗粮').first()).toBeVisible()
  // One request in all, so the page wasn't asked for without the token first.
  expect(await shop.log('shop/goods/detail')).toHaveLength(1)
})

test('a first request whose line hangs is sent again by the app', async ({ page, shop }) => {
  await page.clock.install()
  await shop.trouble({ path: 'sow_community/content/1', late: 120_000, times: 1 })
  await page.goto('/addon/sow_community/pages/image/detail?content_id=1')
  // Time may jump only when the app has taken over the early request; before that, the timer that
  // gives it up might not run yet.
  await expect.poll(() => page.evaluate(() => 'early' in window)).toBe(false)
  // Only the page's clock moves. The server still holds the first answer, so the text below has to
  // come from a second request.
  await page.clock.fastForward(11_000)
  await expect(top(page).getByText('从四分之一开始')).toBeVisible()
})

test('the picture of a goods is there before the app, and goes once the page is drawn or has failed', async ({ page }) => {
  // The promise puts its resolve in here at once. After go() it stays resolved, and later loads of
  // the app's code pass without waiting.
  let go = () => {}
  const held = new Promise<void>((resolve) => { go = resolve })
  await page.route('**/assets/index-*.js', async (route) => {
    await held
    await route.continue()
  })
  const start = page.locator('.start')
  const open = async (link: string) => {
    // Waiting for the whole load would hang, as the app's script is held until go() is called.
    await page.goto(link, { waitUntil: 'commit' })
    await expect(start).toBeVisible()
  }
  await open('/addon/shop/pages/goods/detail?goods_id=1')
  await expect(start.locator('img')).toHaveAttribute('src', /dog-food/)
  go()
  await expect(top(page).getByText('冻干双拼狗粮').first()).toBeVisible()
  await expect(start).toBeHidden()

  // Where a shop's design has a banner, it would lie in another place.
  const answered = page.waitForResponse('**/api/pintuan/detail?*')
  await open('/addon/pintuan/pages/goods/detail?pintuan_id=2')
  // No picture means something only after the answer that names one has come in full.
  await (await answered).finished()
  expect(await start.locator('img').count()).toBe(0)
  await expect(top(page).getByText('马上开团')).toBeVisible()

  // Nor does it cover that the page's code can't be had.
  await page.route(/assets\/(?!index)/, route => route.abort())
  // The pattern aborts all assets but those that begin with index, so the app starts and just the
  // page's own code is missing.
  await page.goto('/addon/shop/pages/goods/detail?goods_id=1')
  await expect(page.getByText('加载失败')).toBeVisible()
  await expect(start).toBeHidden()
})

test('a page that waits for its answer shows all the same after a while', async ({ page }) => {
  const release = await playAnswer(page, 'pay/friendspay/info/shop/1*', 'late')
  await page.goto('/app/pages/friendspay/money?id=1&type=shop')
  await expect(page.locator('.start')).toBeVisible()
  await button(page, '返回').click()
  // The page was opened directly and has none behind it, so going back leads to the start page.
  await expect(page).toHaveURL('/')
  await release()
})

test('who loses the app\'s own code on the way can ask for it again', async ({ page }) => {
  // Only the first load is aborted; the one that the link brings about gets through.
  await page.route('**/assets/index-*.js', route => route.abort(), { times: 1 })
  await page.goto('/addon/sow_community/pages/video/detail?content_id=6')
  await page.getByRole('link', { name: '加载失败，重新加载' }).click()
  await expect(top(page).getByText('周日河边合照')).toBeVisible()
})
