/*
 * Puts words, markup, links and web pages from outside into the app and checks that they stay
 * plain content: nothing runs, no other host is asked, and the pages remain usable. Most of this
 * goes in by answers changed on their way to the page, either through the demo shop's troubles or
 * through routes in the browser. Checks for something absent come after a sign that the page got
 * that far, since an empty page would pass them too.
 */
import { hostileWords, rewrite, TAKEN } from '../hostileWords'
import { expect, test, top } from './support/app'

const ELSEWHERE = 'https://elsewhere.example'

/** One that the shop lets links lead to. */
const FRIEND = 'https://news.lanyushe.example'
/**
 * Encoded, so that a "?" or "&" inside the address stays part of src and doesn't start a parameter
 * of the app's own.
 */
const frameOf = (address: string) => `/app/pages/webview/index?src=${encodeURIComponent(address)}`

test('what stands in a link becomes no part of the page', async ({ page }) => {
  // The keys are mostly names of element properties and attributes. If a page handed its query on
  // to an element, the words would show, or the handler in innerHTML would set the title to "1".
  const words = new URLSearchParams({ innerHTML: '<img src=x onerror="document.title=1">账号异常', title: '账号异常', textContent: '账号异常', style: 'position:fixed', class: 'hidden', topic_name: '账号异常' })
  for (const [path, text] of [
    ['app/pages/index/index?', '首页'],
    ['app/pages/auth/login?', '登录'],
    ['addon/shop/pages/goods/detail?goods_id=2&', '立即购买'],
    ['addon/sow_community/pages/topic_list?topic_id=1&', '# 换粮七天'],
  ]) {
    await page.goto(`/${path}${words}`)
    await expect(top(page).getByText(text!).first()).toBeVisible()
    await expect(page.getByText('账号异常')).toHaveCount(0)
    expect(await page.title()).not.toBe('1')
  }
})

test('markup that did get into the page would run nothing', async ({ browser, baseURL }) => {
  // A page with a context of its own: this test provokes a policy message on purpose, and the
  // shared context fixture fails a test whose console has one about scripts.
  const page = await browser.newPage({ baseURL })
  await page.goto('/app/pages/auth/login')
  const told: string[] = []
  page.on('console', message => told.push(message.text()))
  // Script elements inserted this way don't run, but event handlers can. The address holds no
  // image, so the error event is sure to come.
  await page.evaluate(() => document.body.insertAdjacentHTML('beforeend', '<img src="data:," onerror="document.title=\'TAKEN\'">'))
  // Waits until the policy has spoken. Before that the title would be unchanged merely because the
  // error hadn't come yet.
  await expect.poll(() => told.join()).toContain('Content Security Policy')
  expect(await page.title()).not.toBe('TAKEN')
  await page.close()
})

test('nobody\'s link shows a page of just anybody under the shop\'s address', async ({ page }) => {
  await page.goto(frameOf(ELSEWHERE))
  await expect(page.getByText('链接有误，无法打开')).toBeVisible()
  await expect(page).toHaveURL(/\/$|pages\/index\/index/)
  await expect(page.locator('iframe')).toHaveCount(0)
})

test('a web page that the app itself has led to is there after a reload', async ({ page, shop }) => {
  await page.route(`${ELSEWHERE}/**`, route => route.fulfill({ contentType: 'text/html', body: '<h1>Pets</h1>' }))
  // The same host that a bare link can't open in the test above, reached here by a tap inside an
  // article.
  await shop.trouble({ path: 'cms/article/1', data: { id: 1, title: '链接', create_time: '2025-01-01 00:00:00', content: `<p><a href="${ELSEWHERE}/pets">看这里</a></p>` } })
  await page.goto('/addon/cms/pages/detail?id=1')
  await top(page).getByText('看这里').click()
  const web = page.frameLocator('iframe').getByRole('heading', { name: 'Pets' })
  await expect(web).toBeVisible()
  await page.reload()
  await expect(web).toBeVisible()
})

test('a web page of others can\'t open the app\'s pages, the app\'s own windows can', async ({ page }) => {
  await page.route(`${FRIEND}/**`, route => route.fulfill({ contentType: 'text/html', body: '<h1>Pets</h1>' }))
  const address = frameOf(FRIEND)
  await page.goto(address)
  // One function for both senders, so the messages differ only in their address and in the window
  // they come from: first the frame, then the app's own.
  const order = (url: string) => window.top!.postMessage({ type: 'WEB_INVOKE_APPSERVICE', data: { name: 'navigateTo', arg: { url } } }, '*')
  // A function can't be passed into the frame as an argument, so its source text goes there and is
  // built into a function again.
  await page.frameLocator('iframe').getByText('Pets').evaluate((_, { tell, url }) => new Function('url', `(${tell})(url)`)(url), { tell: `${order}`, url: '/app/pages/setting/index' })
  await page.evaluate(order, '/app/pages/auth/login')
  await expect(page).toHaveURL(/auth\/login/)
  // One step back must reach the framed page. Had the frame's message opened the settings, that
  // page would lie in between.
  await page.goBack()
  await expect(page).toHaveURL(address)
})

test('a page of others shows the app in no frame, and where a browser lets it, nobody is logged in there', async ({ page, baseURL, loginAs }) => {
  await loginAs(1)
  await page.goto('/app/pages/member/index')
  // Shows that the login works outside a frame, which gives the missing name further down its
  // meaning.
  await expect(page.getByText('林小满')).toBeVisible()
  // Another port shares what the browser keeps, as other sites do in some browsers.
  const game = 'http://localhost:9/'
  await page.route(game, route => route.fulfill({ contentType: 'text/html', body: `<h1>Game</h1><iframe src="${baseURL}/app/pages/member/index" width="390" height="800"></iframe>` }))
  await page.goto(game)
  await expect(page.getByText('Game')).toBeVisible()
  await page.waitForLoadState('networkidle')
  await expect(page.frameLocator('iframe').getByText('会员')).toHaveCount(0)

  // Delivers the page with its content type as the only header, so that no header keeps it out of
  // the frame. That plays the browser that would let it in.
  await page.route('**/member/index', async (route) => {
    const response = await route.fetch()
    await route.fulfill({ response, headers: { 'content-type': 'text/html' } })
  })
  await page.reload()
  await expect(page.frameLocator('iframe').getByText('登录').first()).toBeVisible()
  await expect(page.frameLocator('iframe').getByText('林小满')).toHaveCount(0)
})

test('what members write makes nobody\'s phone ask another host', async ({ page, loginAs }) => {
  const asked: string[] = []
  page.on('request', request => request.url().startsWith(ELSEWHERE) && asked.push(request.url()))
  await page.route(/\/api\/(sow_community|shop\/goods\/evaluate)/, async (route) => {
    const response = await route.fetch()
    // Each picture is named after its field, as in headimg.png, so a failing check tells which
    // field was asked for.
    const file = (name: string) => `"${ELSEWHERE}/${name}.png"`
    // Works on the JSON text: filled strings and lists get the foreign address, while empty ones
    // don't match and stay as they are. The added img uses single quotes, because double ones
    // would end the JSON string.
    const body = (await response.text())
      .replace(/"(headimg|content_image|content_video|content_cover)":"[^"]+"/g, (_, name: string) => `"${name}":${file(name)}`)
      .replace(/"(content_image_thumb_mid|images|image_mid|image_small)":\[[^\]]+\]/g, (_, name: string) => `"${name}":[${file(name)}]`)
      .replace(/"content":"/g, `"content":"<img src='${ELSEWHERE}/text.png'>`)
    await route.fulfill({ response, body })
  })
  await loginAs(1)
  for (const [path, text] of [
    ['sow_community/pages/index', '发现'],
    ['sow_community/pages/image/detail?content_id=1', '从四分之一开始'],
    ['shop/pages/evaluate/list?goods_id=2', '组装二十分钟'],
  ]) {
    await page.goto(`/addon/${path}`)
    await expect(top(page).getByText(text!).first()).toBeVisible()
    await page.waitForLoadState('networkidle')
  }
  // Means something only because each page has shown its own text and its requests have settled.
  expect(asked).toEqual([])
})

test('whatever strangers write, pages show it, run nothing and stay in sight', async ({ page, loginAs, shop }) => {
  let taken = 0
  // The page can call this function by the name in TAKEN, and each call is counted here. The count
  // must still be 0 after the last page.
  await page.exposeFunction(TAKEN, () => void taken++)
  await loginAs(1)
  /** A list with one record by each. */
  const writtenByAll = async (path: string, id: string) => {
    // A real record serves as the pattern, so that the rewritten ones have the fields the page
    // expects.
    const { data: [record] } = await shop.api<{ data: object[] }>('GET', path, undefined, 1)
    // The ids count up from 900: the third word's record gets 902, and its detail page is answered
    // under the same number further down.
    const data = hostileWords.map((word, index) => ({ ...rewrite(record!, word), [id]: 900 + index }))
    // The query is cut off for the trouble's path: "sow_community/content?limit=1" becomes
    // "sow_community/content".
    return { path: path.replace(/\?.*/, ''), data: { data, total: data.length } }
  }
  const post = await shop.api<object>('GET', 'sow_community/content/2')
  await shop.trouble(
    await writtenByAll('sow_community/content?limit=1', 'content_id'),
    await writtenByAll('shop/goods/evaluate/list?goods_id=2&limit=1', 'evaluate_id'),
    ...hostileWords.map((word, index) => ({ path: `sow_community/content/${900 + index}`, data: rewrite(post, word) })),
  )

  await page.goto('/addon/shop/pages/evaluate/list?goods_id=2')
  const replies = top(page).getByText('商家回复')
  // A list of texts demands the same number in the same order, so no reply may be missing, cut
  // short or changed.
  await expect(replies).toHaveText(hostileWords.map(word => `商家回复：${word}`))
  // A trial does all the checks of a click but doesn't click. It fails if something lies over the
  // text or keeps it from being reached.
  await replies.first().click({ trial: true })
  await page.goto('/addon/sow_community/pages/index')
  const pictures = top(page).getByText('3图')
  await expect(pictures).toHaveCount(hostileWords.length)
  await pictures.first().click({ trial: true })
  for (const index of hostileWords.keys()) {
    await page.goto(`/addon/sow_community/pages/image/detail?content_id=${900 + index}`)
    await top(page).getByRole('button', { name: '关注' }).click({ trial: true })
  }
  expect(taken).toBe(0)
})

for (const list of ['discount', 'newcomer']) {
  test(`a row without its data is missing from the list, the others stand in it: ${list}`, async ({ page, loginAs }) => {
    await loginAs(1)
    const names: string[] = []
    await page.route(`**/api/shop/${list}/goods?*`, async (route) => {
      const response = await route.fetch()
      const reply = await response.json()
      // The rows come either in a page of results or as a plain list; both forms are taken.
      const rows = reply.data.data ?? reply.data
      names.push(...rows.map((row: { goods_name: string }) => row.goods_name))
      // Only this field goes and the row keeps its name, so a row that was shown regardless could
      // be found by it. rows is part of reply, so the change goes out with it.
      rows[0].goodsSku = null
      await route.fulfill({ response, json: reply })
    })
    await page.goto(`/addon/shop/pages/${list}/list`)
    await expect.poll(() => names.length).toBeGreaterThan(1)
    // The second row comes first, as proof that the list has been drawn. Without it the first
    // row's absence would prove nothing.
    await expect(top(page).getByText(names[1]!)).toBeVisible()
    await expect(top(page).getByText(names[0]!)).toHaveCount(0)
  })
}
