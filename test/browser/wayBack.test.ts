/*
 * Presses back at awkward moments and checks that the address, the visible page and the browser's
 * history still agree. Most tests go from the goods list to a product and its checkout, which
 * gives a known row of pages to step back through. Answers and page code are held and released by
 * hand, so that a step back falls into an exact gap. Where a page must not be left too far, a
 * neutral page is opened first, and landing there shows one step too many.
 */
import type { Page } from '@playwright/test'
import { button, expect, playAnswer, signIn, test, top } from './support/app'

/**
 * The product is reached by a tap and not by its address, so the list lies directly before it in
 * the history.
 */
async function openGoods(page: Page) {
  await page.goto('/addon/shop/pages/goods/list')
  await top(page).getByText('剑麻猫爬架').first().click()
  await expect(page).toHaveURL(/goods\/detail/)
}

async function openCheckout(page: Page) {
  await button(page, '立即购买').click()
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await expect(page).toHaveURL(/order\/payment/)
}

test('the browser\'s back closes what is open before it leaves the page, and after an order it leads there', async ({ page, loginAs }) => {
  await loginAs(1)
  await openGoods(page)
  // The address must still be that of the product after each back: the first step only closes the
  // sheet.
  for (const open of ['立即购买', '加入购物车']) {
    await button(page, open).click()
    await expect(page.getByText('购买数量')).toBeVisible()
    await page.goBack()
    await expect(page.getByText('购买数量')).toBeHidden()
    await expect(page).toHaveURL(/goods\/detail/)
  }

  await openCheckout(page)
  await button(page, '提交订单').click()
  await expect(page.getByText('支付订单')).toBeVisible()
  // With the payment open, back leads to the unpaid order and not to the checkout. The next one
  // leads to the product, so the checkout can't be reached again to order twice.
  await page.goBack()
  await expect(page).toHaveURL(/order\/detail/)
  await expect(top(page).getByText('待付款').first()).toBeVisible()

  await page.goBack()
  await expect(page).toHaveURL(/goods\/detail/)
  await page.goBack()
  await expect(page).toHaveURL(/goods\/list/)
  await page.goForward()
  await expect(page).toHaveURL(/goods\/detail/)
})

test('who turns back before the payment shows comes to the order', async ({ page, loginAs }) => {
  await loginAs(1)
  await openGoods(page)
  await openCheckout(page)
  const answer = await playAnswer(page, 'pay/info/**', 'late')
  // Listening starts before the tap, since a request that is already out would be missed and the
  // wait would run into its time limit.
  const asked = page.waitForRequest(/pay\/info/)
  await button(page, '提交订单').click()
  await asked
  await page.goBack()
  await expect(page).toHaveURL(/order\/detail/)
  await expect(top(page).getByText('待付款').first()).toBeVisible()
  // The answer comes when the member has already turned to the order. It must not get in the way
  // of the next step back.
  await answer()
  await page.goBack()
  await expect(button(page, '立即购买')).toBeVisible()
})

test('who orders, turns back at once and opens the same checkout anew comes to the order once', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await openGoods(page)
  await openCheckout(page)
  const answer = await playAnswer(page, 'shop/order_create/create', 'late')
  await button(page, '提交订单').click()
  // The order must have reached the shop before the member turns back, or there would be nothing
  // to come upon in the second checkout.
  await expect.poll(() => shop.posts('shop/order_create/create')).toBe(1)
  await page.goBack()
  await openCheckout(page)
  await answer()
  await expect(page).toHaveURL(/order\/detail/)
  await expect(top(page).getByText('待付款').first()).toBeVisible()
  await page.goBack()
  await expect(button(page, '立即购买')).toBeVisible()
  expect(await shop.posts('shop/order_create/create')).toBe(1)
})

test('a second back that overtakes the first leaves the address with its page', async ({ page, loginAs }) => {
  await loginAs(1)
  // Heard before the app hears it: the browser is two pages back when the app answers the first step.
  await page.addInitScript(() => window.addEventListener('popstate', () => {
    // The title serves as a switch: it is set just before the first step and emptied here, so that
    // the second step doesn't set off a third.
    if (document.title !== 'hurry') return
    document.title = ''
    history.back()
  }))
  await openGoods(page)
  await openCheckout(page)
  await top(page).getByText('优惠券').first().click()
  const sheet = page.getByRole('dialog', { name: '请选择优惠券' })
  await expect(sheet).toBeVisible()
  await page.evaluate(() => {
    document.title = 'hurry'
    history.back()
  })
  // Although the browser went two steps, only the sheet may close. The checkout stays with its own
  // address, and the next back leads to the product as usual.
  await expect(sheet).toBeHidden()
  await expect(page).toHaveURL(/order\/payment/)
  await expect(button(page, '提交订单')).toBeVisible()
  await page.goBack()
  await expect(page).toHaveURL(/goods\/detail/)
  await expect(button(page, '立即购买')).toBeVisible()
})

test('who presses back in the very moment when a login ends comes to the page before', async ({ page }) => {
  await page.goto('/addon/shop/pages/member/index')
  await top(page).getByText('设置', { exact: true }).click()
  await expect(page.getByRole('button', { name: '账号密码登录' })).toBeVisible()
  // Placed before the login, this adds one step back to the first one that the browser reports,
  // and `once` keeps it from answering its own.
  await page.evaluate(() => window.addEventListener('popstate', () => history.back(), { once: true }))
  await signIn(page, 'linxia')
  await expect(page).toHaveURL(/member\/index/)
  await expect(top(page).getByText('林小满')).toBeVisible()
  await top(page).getByText('设置', { exact: true }).click()
  await expect(page.getByText('退出登录')).toBeVisible()
})

test('a login that leads home leaves no login page behind', async ({ page }) => {
  await page.goto('/demo/log')
  await page.goto('/app/pages/auth/index')
  await signIn(page, 'linxia')
  await expect(top(page).getByText('今日好价')).toBeVisible()
  // A single step from home must reach the page opened before the login, so the login page may
  // hold no place of its own in between.
  await page.evaluate(() => history.back())
  await expect(page).toHaveURL(/demo\/log/)
})

test('back and the page\'s own arrow, pressed while the page is busy, lead one page back', async ({ page, loginAs }) => {
  await loginAs(1)
  await page.goto('/demo/log')
  await page.goto('/app/pages/member/address')
  await button(page, '编辑').first().click()
  await expect(button(page, '保存')).toBeVisible()
  // `history.back()` takes effect only after the running script. The loop keeps the page busy for
  // 200 ms, so the arrow is pressed while that step is still pending. Carried out separately, the
  // two would lead past the address list.
  await button(page, '返回').evaluate((arrow: HTMLElement) => {
    history.back()
    for (const end = Date.now() + 200; Date.now() < end;);
    arrow.click()
  })
  await expect(button(page, '编辑').first()).toBeVisible()
  await button(page, '编辑').first().click()
  await expect(button(page, '保存')).toBeVisible()
})

test('after a reload the browser leads back over several pages at once', async ({ page, loginAs }) => {
  await loginAs(1)
  await openGoods(page)
  await openCheckout(page)
  // The app loses the pages that it kept in memory, while the browser keeps its history. Two steps
  // from the checkout pass over the product to the list, which has to be built anew.
  await page.reload()
  await expect(button(page, '提交订单')).toBeVisible()
  await page.evaluate(() => history.go(-2))
  await expect(top(page).getByText('剑麻猫爬架').first()).toBeVisible()
  await expect(page).toHaveURL(/goods\/list/)
})

test('back closes a picture over a sheet, the menu, and a question with a no', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await openGoods(page)
  await button(page, '立即购买').click()
  const sheet = page.getByRole('dialog')
  await sheet.locator('uni-image').first().click()
  const picture = page.locator('#u-a-p uni-swiper')
  await expect(picture).toBeVisible()
  // Layers close one at a time and from the top, so the sheet must still be there once the picture
  // has gone.
  await page.goBack()
  await expect(picture).toBeHidden()
  await expect(sheet).toBeVisible()
  await page.goBack()
  await expect(sheet).toBeHidden()

  await page.goto('/addon/seckill/pages/goods/detail?seckill_id=1&sku_id=1802')
  await button(page, '菜单').click()
  const entry = top(page).getByRole('button', { name: '商品列表' })
  await expect(entry).toBeVisible()
  await page.goBack()
  await expect(entry).toBeHidden()
  await expect(page).toHaveURL(/seckill/)

  await page.goto('/app/pages/member/address')
  await button(page, '删除').first().click()
  await expect(page.locator('uni-modal')).toBeVisible()
  // Going back counts as a no, so nothing may have been deleted by the end.
  await page.goBack()
  await expect(page.locator('uni-modal')).toBeHidden()
  await expect(page).toHaveURL(/member\/address/)
  expect((await shop.log()).filter(({ method }) => method === 'DELETE')).toEqual([])
})

test('on a page that a link has opened, back closes the sheet first and then leads to where the link was', async ({ page, loginAs }) => {
  await loginAs(1)
  await page.goto('/demo/log')
  await page.goto('/addon/shop/pages/goods/detail?goods_id=2')
  const sheet = page.getByText('购买数量')
  // The sheet is closed once by back and once by its own button. Neither may leave a step behind
  // in the history, or the last back wouldn't reach the page before the link.
  for (const close of [() => page.goBack(), () => page.getByRole('button', { name: '关闭' }).click()]) {
    await button(page, '立即购买').click()
    await expect(sheet).toBeVisible()
    await close()
    await expect(sheet).toBeHidden()
  }
  await openCheckout(page)
  await page.goBack()
  await expect(button(page, '立即购买')).toBeVisible()
  await page.evaluate(() => history.back())
  await expect(page).toHaveURL(/demo\/log/)
})

test('a first start without a network catches up by itself', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await shop.trouble({ path: '*', text: '', status: 502 })
  await page.goto('/')
  await expect(page.getByText('重新加载')).toBeVisible()
  // The button for reloading is left alone on purpose: once the faults end, the goods must appear
  // without a tap.
  await shop.trouble()
  await expect(page.getByText('剑麻猫爬架').first()).toBeVisible()
  await expect(page.getByRole('tab', { name: '3 购物车' })).toBeVisible()
})

test('a page of the bottom bar has no arrow back, whatever bar its design gives it', async ({ page, loginAs }) => {
  await loginAs(1)
  await page.route(/api\/diy\/diy\?.*DIY_INDEX/, async (route) => {
    const response = await route.fetch()
    const reply = await response.json()
    // The design is JSON kept as text within the JSON answer, so it is parsed, changed and turned
    // into text again.
    const value = JSON.parse(reply.data.value)
    value.global.topStatusBar = { isShow: true, style: 'style-1', bgColor: '#FFFFFF' }
    await route.fulfill({ response, json: { ...reply, data: { ...reply.data, value: JSON.stringify(value) } } })
  })
  await page.goto('/')
  await expect(page.getByText('剑麻猫爬架').first()).toBeVisible()
  await expect(top(page).getByRole('button', { name: '返回' })).toHaveCount(0)
})

/** No page that hasn't been open before comes up until the function is called that this gives. */
async function holdCode(page: Page) {
  // The function given to a promise runs at once, so `release` is already the real one when it is
  // returned. Once released, later requests for code pass straight through.
  let release = () => {}
  const released = new Promise<void>((resolve) => { release = resolve })
  await page.route('**/assets/*.js', async (route) => {
    await released
    await route.continue()
  })
  return release
}

/** Pays a new order; the answer comes when the test lets it. */
async function payLate(page: Page) {
  await openGoods(page)
  await openCheckout(page)
  await button(page, '提交订单').click()
  await page.getByText('余额支付').click()
  const answer = await playAnswer(page, 'pay', 'late')
  // Set up before the tap so that the request can't be missed. When it has been seen, the payment
  // is on its way and only its answer is outstanding.
  const paid = page.waitForRequest('**/api/pay')
  await page.getByRole('button', { name: '确认支付' }).click()
  await paid
  return answer
}

test('a payment that ends while its order opens shows as made, on top of that order', async ({ page, loginAs }) => {
  await loginAs(1)
  const answer = await payLate(page)
  // Code is held only from here, after the checkout has loaded. The order's address can then
  // appear while its page can't.
  const release = await holdCode(page)
  await page.getByRole('button', { name: '关闭' }).last().click()
  await expect(page).toHaveURL(/order\/detail/)
  await answer()
  await expect(page).toHaveURL(/pay\/result/)
  release()
  await expect(page.getByText('支付成功')).toBeVisible()
  // The order must lie beneath the result, and it already shows as paid and waiting to be sent.
  await page.goBack()
  await expect(top(page).getByText('待发货')).toBeVisible()
})

test('the result of a payment that comes while a back closes it has an address of its own', async ({ page, loginAs }) => {
  await loginAs(1)
  const answer = await payLate(page)
  // The browser takes its time to come back to the page.
  await page.evaluate(() => {
    const go = history.go.bind(history)
    // The app's own calls of `history.go` now wait for the event 'on'. `history.back()` isn't
    // replaced, so the member's step happens at once and the answer arrives before the app has
    // stepped anywhere.
    history.go = (steps) => { document.addEventListener('on', () => go(steps), { once: true }) }
    history.back()
  })
  await expect(page).toHaveURL(/goods\/detail/)
  await answer()
  await page.evaluate(() => document.dispatchEvent(new Event('on')))
  await expect(page.getByText('支付成功')).toBeVisible()
  await expect(page).toHaveURL(/pay\/result/)
  await page.evaluate(() => history.back())
  await expect(page).toHaveURL(/goods\/detail/)
  await expect(button(page, '立即购买')).toBeVisible()
})

test('who turns back before the result of the payment shows hears of the order before they buy the same again', async ({ page, loginAs }) => {
  await loginAs(1)
  await openGoods(page)
  await openCheckout(page)
  await button(page, '提交订单').click()
  await page.getByText('余额支付').click()
  // The payment goes through, but the page with its result can't be drawn, so the member leaves
  // without having seen it.
  const release = await holdCode(page)
  await page.getByRole('button', { name: '确认支付' }).click()
  await expect(page).toHaveURL(/pay\/result/)
  await page.goBack()
  await expect(page).toHaveURL(/goods\/detail/)
  release()
  // The same purchase again must first point to the order that was just paid, and from there it
  // can be opened.
  await openCheckout(page)
  await page.getByText('查看订单').click()
  await expect(top(page).getByText('待发货')).toBeVisible()
})

test('a page outlives the way to another one that was given up before its code came', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto('/app/pages/setting/index')
  const personal = top(page).getByText('个人设置')
  await expect(personal).toBeVisible()
  const release = await holdCode(page)
  // The address changes before the page's code is there. Going back at that moment gives the new
  // page up, and the old one must still react to the next tap.
  await personal.click()
  await expect(page).toHaveURL(/personal/)
  await page.goBack()
  await expect(page).toHaveURL(/setting/)
  release()
  await personal.click()
  await expect(top(page).getByText('更多资料').first()).toBeVisible()
  // Emptied while the other page is shown, so that only a reading caused by the return is counted.
  await shop.clearLog()
  await page.goBack()
  // Back on the page, it is read anew.
  await expect.poll(async () => (await shop.log('shop_fenxiao/fenxiao_member')).length).toBe(1)
})
