/*
 * Plays whole stories of the app in a simulated phone, on Android, iOS and HarmonyOS as far as a
 * story concerns them. openPhone gives top for what the app shows, actions of the phone such as
 * goBack, resize and setOnline, and the errors collected on the way; what appears outside the
 * app's page is looked up on page instead. Stories that open a page by its path first wait for
 * 今日好价 on the home page, so that the app has started. The shop fixture is the server behind it,
 * whose log proves what was sent and how often.
 */
import { openPhone } from '../phone/screen'
import { hostileWords, rewrite, TAKEN } from '../hostileWords'
import { expect, offerWebPage, placeOf, signIn, test } from './support/app'

for (const device of ['android', 'harmony'] as const) {
  test(`${device}: a guest buys, logs in on the way, pays with WeChat and goes back by the phone's own key`, async ({ page, baseURL, shop }) => {
    const { top, errors, goBack } = await openPhone(page, device, baseURL!)
    const button = (name: string) => top.getByRole('button', { name, exact: true })
    await top.getByText('剑麻猫爬架 三层').first().click()
    await button('立即购买').click()
    await expect(button('确定')).toBeVisible()
    // With the sheet open, the phone's key has to close the sheet and not leave the goods.
    goBack()
    await expect(button('确定')).toBeHidden()

    // Needed twice: the first run ends at the login, and after it the member starts again from the
    // goods.
    const buy = async () => {
      await button('立即购买').click()
      await button('确定').click()
    }
    await buy()
    await signIn(top, 'linxia')
    await buy()
    await button('提交订单').click()
    await button('确认支付').click()
    await expect(top.getByText('支付成功')).toBeVisible()
    await button('完成').click()
    await expect(top.getByText('待发货')).toBeVisible()
    // Two runs of buy, yet one order: the one cut off by the login has sent none.
    expect(await shop.posts('shop/order_create/create')).toBe(1)

    // The first step back leads from the order to the goods and the second to the home page, so
    // neither the checkout nor the payment is met again.
    goBack()
    await expect(button('立即购买')).toBeVisible()
    goBack()
    await expect(top.getByText('今日好价')).toBeVisible()
    expect(errors).toEqual([])
  })

  test(`${device}: a member reads an article, asks the assistant and writes a post with a picture from the album`, async ({ page, baseURL, shop }) => {
    const { top, errors, open } = await openPhone(page, device, baseURL!, { wapToken: 'member-1-phone' })
    const button = (name: string) => top.getByRole('button', { name, exact: true })
    await expect(top.getByText('今日好价')).toBeVisible()
    await open('/addon/cms/pages/detail?id=1')
    await expect(top.getByText('留一个会漏零食的玩具，出门和回家都不必太隆重。', { exact: true })).toBeVisible()
    await open('/addon/pet_ai/pages/ai-chat/index')
    await top.locator('textarea').fill('豆豆吐了两次，要紧吗？')
    await button('发送消息').click()
    await expect(top.getByText('先看这三点')).toBeVisible()

    await open('/addon/sow_community/pages/create')
    await button('添加照片').click()
    await page.getByText('从相册选择').click()
    // HarmonyOS's own album needs no leave.
    if (device === 'android') await page.getByText('同意').click()
    await expect(top.locator('.picture-tile')).toHaveCount(1)
    await top.locator('textarea').fill('阳台上的猫')
    await button('社区分类').click()
    await top.getByRole('radio', { name: '喂养' }).click()
    await button('发布').click()
    await expect(top.getByText('社区激励')).toBeVisible()
    expect(await shop.posts('sow_community/content')).toBe(1)
    expect(errors).toEqual([])
  })
}

for (const device of ['android', 'ios', 'harmony'] as const) {
  test(`${device}: an order paid on a web page: its result follows, and leads back to it`, async ({ page, baseURL, shop }) => {
    const { top, errors, open, goBack } = await openPhone(page, device, baseURL!, { wapToken: 'member-1-phone' })
    const button = (name: string) => top.getByRole('button', { name, exact: true })
    await expect(top.getByText('今日好价')).toBeVisible()
    await open('/addon/shop/pages/order/list?status=1')
    await top.getByText('冻干双拼狗粮').first().click()
    // Has to be set before the payment is confirmed, since it changes how the server answers that
    // request.
    await shop.trouble(offerWebPage)
    await button('去支付').click()
    await button('确认支付').click()
    await expect(page.getByText('支付', { exact: true })).toBeVisible()
    // The trade's number is known only from the request that the app sent, so it is read from the
    // server's log.
    const { trade_id } = (await shop.log('pay'))[0]!.body as { trade_id: number }
    // The server learns of the payment while the web page is still open. Only then does the phone
    // go back, so the app must find out the result by itself on return.
    await shop.api('POST', `pay/notify/shop/${trade_id}`)
    goBack()
    await expect(top.getByText('支付成功')).toBeVisible()
    await button('完成').click()
    await expect(top.getByText('待发货')).toBeVisible()
    expect(errors).toEqual([])
  })

  test(`${device}: the phone ends the app while somebody pays: started anew, it orders and pays nothing twice`, async ({ page, baseURL, shop, context }) => {
    let phone = await openPhone(page, device, baseURL!, { wapToken: 'member-1-phone' })
    // Reads phone at the moment of the call, so the same helper reaches the new app after
    // startAnew has replaced the variable.
    const button = (name: string) => phone.top.getByRole('button', { name, exact: true })
    // Ends the app and starts it with what it had stored. The errors are checked first, because
    // phone is about to be replaced. The new page opens before the old one closes, so the stored
    // values can still be read and pages()[0] is the old one.
    const startAnew = async () => {
      const { errors, allStored } = phone
      expect(errors).toEqual([])
      phone = await openPhone(await context.newPage(), device, baseURL!, allStored())
      await context.pages()[0]!.close()
      await expect(phone.top.getByText('今日好价')).toBeVisible()
    }
    const order = async () => {
      await phone.open('/addon/shop/pages/goods/detail?goods_id=10')
      await button('立即购买').click()
      await button('确定').click()
    }
    const topUp = async () => {
      await phone.open('/addon/recharge/pages/recharge')
      await phone.top.getByRole('radio', { name: '200元' }).click()
      await button('确认充值').click()
      await expect(button('确认支付')).toBeVisible()
    }

    await expect(phone.top.getByText('今日好价')).toBeVisible()
    await order()
    await button('提交订单').click()
    await phone.top.getByText('余额支付').click()
    // The payment is carried out, but its answer is held back for two minutes, longer than the old
    // app lives.
    await shop.trouble({ path: 'pay', done: true, late: 120_000 })
    await button('确认支付').click()
    // The app may only be ended once the request has reached the server; earlier, there would be
    // no payment to find again.
    await expect.poll(() => shop.posts('pay')).toBe(1)
    await startAnew()
    // The new app meets the same goods again. Instead of a second order it has to offer the way to
    // the first, which turns out to be paid.
    await order()
    await context.pages()[0]!.getByText('查看订单').click()
    await expect(phone.top.getByText('待发货').last()).toBeVisible()

    // Without this the payment of the top-up would wait for two minutes as well.
    await shop.trouble()
    await topUp()
    await startAnew()
    await topUp()
    await button('确认支付').click()
    await expect(phone.top.getByText('支付成功')).toBeVisible()
    // One order, and one top-up although topUp ran twice, since the second run takes up the first
    // one's. The two payments are one for the order and one for the top-up.
    expect([await shop.posts('shop/order_create/create'), await shop.posts('recharge/recharge'), await shop.posts('pay')]).toEqual([1, 1, 2])
    expect(phone.errors).toEqual([])
  })

  test(`${device}: whatever strangers write, pages show it and run nothing`, async ({ page, baseURL, shop }) => {
    let taken = 0
    // The function is put into the page's window before the app opens. Whatever script manages to
    // call it raises taken, which has to be 0 at the end.
    await page.exposeFunction(TAKEN, () => void taken++)
    const { top, errors, open, goBack } = await openPhone(page, device, baseURL!, { wapToken: 'member-1-phone' })
    await expect(top.getByText('今日好价')).toBeVisible()

    /** A list with one record by each. */
    const writtenByAll = async (path: string, id: string) => {
      // A real record serves as the pattern, so the lists must be built before shop.trouble
      // replaces these answers.
      const { data: [record] } = await shop.api<{ data: object[] }>('GET', path, undefined, 1)
      // The ids count up from 900, so the first word gets 900 and the second 901; records with the
      // same id could be taken for one. The id comes after the spread to win over the rewritten
      // one.
      const data = hostileWords.map((word, index) => ({ ...rewrite(record!, word), [id]: 900 + index }))
      // The query is cut off, so the fault is given for the bare path. The total equals the number
      // of records, which tells the page that no further ones follow.
      return { path: path.replace(/\?.*/, ''), data: { data, total: data.length } }
    }
    const lists = [await writtenByAll('sow_community/content?limit=1', 'content_id'), await writtenByAll('shop/goods/evaluate/list?goods_id=2&limit=1', 'evaluate_id')]
    const post = await shop.api<{ content_title: string }>('GET', 'sow_community/content/2')
    await shop.trouble(...lists)

    await open('/addon/sow_community/pages/index')
    // One mark for each word shows that no record broke the list or fell out of it.
    await expect(top.getByText('3图')).toHaveCount(hostileWords.length)
    await expect(top.getByText(hostileWords[0]!, { exact: true })).toHaveCount(2)
    // A trial click does everything but the click: it fails if something lies over the last entry
    // or it can't be reached.
    await top.getByText('3图').last().click({ trial: true })
    await open('/addon/shop/pages/evaluate/list?goods_id=2')
    // Given a list, this compares the whole text of each reply in order. A word therefore has to
    // appear as it was written, markup included, and not as what it would turn into.
    await expect(top.getByText('商家回复')).toHaveText(hostileWords.map(word => `商家回复：${word}`))
    await top.getByText('商家回复').last().click({ trial: true })

    // Its author changes the post again and again, while somebody reads it.
    await open('/addon/sow_community/pages/image/detail?content_id=2')
    // The time carries the number of the round and tells which version is on the screen. Round 0
    // waits for the original title and then sets 第1次; round 1 waits for 第1次 and sets 第2次. Going to
    // another page and back makes the app ask for the post again.
    for (const [index, word] of hostileWords.entries()) {
      await expect(top.getByText(index ? `第${index}次` : post.content_title)).toBeVisible()
      await shop.trouble({ path: 'sow_community/content/2', data: { ...rewrite(post, word), create_time: `第${index + 1}次` } })
      await top.getByRole('link').first().click()
      await expect(top.getByText('获赞')).toBeVisible()
      goBack()
    }
    await expect(top.getByText(`第${hostileWords.length}次`)).toBeVisible()
    // Compared last, after all pages have been shown: no script ran and no error was reported.
    expect([taken, errors]).toEqual([0, []])
  })
}

test('harmony: nothing is sent before the member agrees to the terms, and who refuses leaves', async ({ page, baseURL, shop }) => {
  // The last argument starts the phone without the agreement, which the other stories take as
  // given.
  const { top, isRunning, goBack, stored } = await openPhone(page, 'harmony', baseURL!, {}, false)
  const button = (name: string) => top.getByRole('button', { name, exact: true })
  await button('不同意').click()
  await expect(top.getByText('没有你的同意，无法继续')).toBeVisible()
  await top.getByRole('link', { name: '《隐私协议》' }).click()
  await expect(top.getByText('我们收集什么', { exact: true })).toBeVisible()
  // The list is compared whole, so a request for anything besides the text of the terms would fail
  // the test. Reading them has to be possible before agreeing.
  expect((await shop.log()).map(({ path }) => path)).toEqual(['agreement/privacy'])
  goBack()
  await button('退出').click()
  expect(isRunning()).toBe(false)

  // The simulated phone still shows the question after the app has ended, so the other answer can
  // be tried on the same page.
  await button('同意并继续').click()
  await expect(top.getByText('今日好价')).toBeVisible()
  expect(stored('privacy_agreed')).toBe('1')
})

test('harmony: photos of whatever name and format arrive, and a lost network gives none of them up', async ({ page, baseURL, shop }) => {
  const { top, errors, open, fillAlbum, setOnline } = await openPhone(page, 'harmony', baseURL!, { wapToken: 'member-1-phone' })
  const button = (name: string) => top.getByRole('button', { name, exact: true })
  await expect(top.getByText('今日好价')).toBeVisible()
  const heic = Buffer.from('....ftypheic')
  // The files differ in the case of their endings, in name and in format, and hold only 12 and 4
  // bytes. The story is about their being accepted and sent, not about how they look.
  fillAlbum({ 'file://media/Photo/7/IMG_0007.HEIC': heic, 'file://media/Photo/8/DSC_8.JPG': Buffer.from([0xFF, 0xD8, 0xFF, 0xE0]) })
  await open('/addon/sow_community/pages/create')
  await top.locator('textarea').fill('阳台上的猫')
  await button('社区分类').click()
  await top.getByRole('radio', { name: '喂养' }).click()
  // The network goes before the photos are chosen, so both uploads fail and each tile offers
  // another try.
  setOnline(false)
  await button('添加照片').click()
  await page.getByText('从相册选择').click()
  await expect(top.getByText('点击重试')).toHaveCount(2)
  // Nobody taps a retry here: the uploads have to start again once the network is back.
  setOnline(true)
  const photos = top.getByRole('img', { name: '图片' })
  await expect(photos).toHaveCount(2)

  // The addresses tell the photos apart; the order on the screen can be read from them before and
  // after the drag.
  const addresses = () => photos.locator('img').evaluateAll(shown => shown.map(photo => (photo as HTMLImageElement).src))
  const [first, second] = await addresses()
  // Touches that move are sent through the DevTools protocol, which ties this test to Chromium.
  const finger = await page.context().newCDPSession(page)
  const [from, to] = [await placeOf(photos.first()), await placeOf(photos.last())]
  // Takes the left edge of a tile and adds half its size, so the finger lies on the middle.
  // Without x the list of points is empty, as the end of a touch requires.
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', x?: number) => (
    finger.send('Input.dispatchTouchEvent', { type, touchPoints: x ? [{ x: x + from.width / 2, y: from.y + from.height / 2 }] : [] })
  )
  await touch('touchStart', from.x)
  await touch('touchMove', (from.x + to.x) / 2)
  await touch('touchMove', to.x)
  await touch('touchEnd')
  // The swap may take a moment to show, so the addresses are read again until the order is turned
  // round.
  await expect.poll(addresses).toEqual([second, first])

  await button('发布').click()
  await expect(top.getByText('社区激励')).toBeVisible()
  // Two photos, two uploads on the server: the tries without a network didn't arrive, and moving a
  // photo doesn't send it again.
  expect(await shop.posts('file/image')).toBe(2)
  expect(errors).toEqual([])
})

test('harmony: without a network an order says that it wasn\'t sent', async ({ page, baseURL, shop }) => {
  const { top, open, setOnline } = await openPhone(page, 'harmony', baseURL!, { wapToken: 'member-1-phone' })
  const button = (name: string) => top.getByRole('button', { name, exact: true })
  await expect(top.getByText('今日好价')).toBeVisible()
  await open('/addon/shop/pages/goods/detail?goods_id=2')
  await button('立即购买').click()
  await button('确定').click()
  await expect(button('提交订单')).toBeVisible()
  setOnline(false)
  await button('提交订单').click()
  // Without a network it is certain that nothing went out, so the message may say so plainly.
  await expect(page.getByText('还没有提交')).toBeVisible()
  setOnline(true)
  await button('提交订单').click()
  await expect(button('确认支付')).toBeVisible()
  // The try without a network was neither counted nor kept for later; only the second tap made an
  // order.
  expect(await shop.posts('shop/order_create/create')).toBe(1)
})

/** Whether the element can be seen whole at the end of its page: neither a bar nor the home line lies over it. */
const standsClear = (end: Element) => {
  // Runs inside the page through evaluate and so can't use anything declared outside it. It
  // scrolls at every call, because content that arrives late moves the end further down.
  window.scrollTo(0, document.documentElement.scrollHeight)
  const { left, bottom } = end.getBoundingClientRect()
  // In a window 844 high the element may reach down to 810 at most. The point tested lies 5 from
  // its left edge and 1 above its lower edge; if a bar covers it, elementFromPoint returns the bar
  // and contains gives false.
  return bottom <= innerHeight - 34 && end.contains(document.elementFromPoint(left + 5, bottom - 1))
}

test('ios: the end of each page stands clear of its bar and of the home line', async ({ page, baseURL }) => {
  const { top, open } = await openPhone(page, 'ios', baseURL!, { wapToken: 'member-1-phone' })
  await expect(top.getByText('今日好价')).toBeVisible()
  // Pairs each page with a selector for its last piece of content. A page whose end changes needs
  // a new selector here, or the test measures the wrong place.
  const ends = {
    'addon/shop/pages/goods/detail?goods_id=2': 'text=收到商品后请先核对外包装',
    'addon/shop/pages/point/detail?id=1': 'text=兑换后积分不退换为现金',
    'addon/pintuan/pages/goods/detail?pintuan_id=1': '.rich-text img',
    'addon/pintuan/pages/goods/list': 'text=没有更多了',
    'app/pages/index/diy?name=DIY_SAMPLES': 'text=备案号',
    'app/pages/index/diy_form?form_id=2': 'text=提交',
    'app/pages/index/index': 'text=猫咪为什么总爱守着窗台',
  }
  for (const [path, end] of Object.entries(ends)) {
    await open(`/${path}`)
    // Polled, since a page may still be loading and growing. The path is passed as the message, so
    // a failure names its page.
    await expect.poll(() => top.locator(end).last().evaluate(standsClear), path).toBe(true)
  }

  await open('/app/pages/index/diy_form?form_id=2')
  await expect(top.getByText('护理须知')).toBeVisible()
  // Room kept free for the bar and the home line must not make a page scroll whose content fits:
  // its height has to equal the window's.
  expect(await top.locator('html').evaluate(page => page.scrollHeight - innerHeight), 'a short form has nothing to scroll to').toBe(0)
})

for (const device of ['android', 'harmony'] as const) {
  test(`${device}: pages fill a foldable that is opened, and a link from elsewhere leads to its page`, async ({ page, baseURL }) => {
    const { top, errors, open, resize, followLink } = await openPhone(page, device, baseURL!, { wapToken: 'member-1-phone' })
    await expect(top.getByText('今日好价')).toBeVisible()
    await open('/addon/seckill/pages/goods/list')
    const first = top.getByText('云朵深睡窝 可拆洗').first()
    await expect(first).toBeVisible()
    await resize({ width: 720, height: 844 })
    // After the unfolding the goods must still be reachable at their new place; the trial click
    // checks that without leaving the list.
    await first.click({ trial: true })

    // What follows the scheme is the path of a page inside the app, query included.
    followLink('lanyushe://addon/shop/pages/goods/detail?goods_id=2')
    await expect(top.getByText('剑麻猫爬架 三层').first()).toBeVisible()
    expect(errors).toEqual([])
  })

  test(`${device}: the keyboard hides nothing of the answer that one replies to`, async ({ page, baseURL }) => {
    const { top, open, resize } = await openPhone(page, device, baseURL!, { wapToken: 'member-1-phone' })
    await expect(top.getByText('今日好价')).toBeVisible()
    await open('/addon/pet_ai/pages/ai-chat/index')
    await top.locator('textarea').fill('豆豆吐了两次，要紧吗？')
    await top.getByRole('button', { name: '发送消息' }).click()
    const end = top.getByText('换粮七日过渡法')
    // An answer that has just come is still on its way to the top: whoever is as quick opens the keyboard again.
    await expect(async () => {
      // Each try begins at full height again, with the end of the answer in view, and then takes
      // 344 away as a keyboard does. The inner wait of one second lets a failed try give way to
      // the next within the 20 seconds.
      await resize({ width: 390, height: 844 })
      await expect(end).toBeInViewport()
      await resize({ width: 390, height: 500 })
      await expect(end).toBeInViewport({ timeout: 1000 })
    }).toPass({ timeout: 20_000 })
  })
}
