/*
 * Replaces browser functions, rewrites styles on their way and sends events by hand, then checks
 * that choosing pictures, copying, buying and going back still work. What is changed in the page
 * goes in through addInitScript, which runs before the app's own code on each load and so has to
 * be registered before goto. Two of the tests are made in loops, one over how much the browser
 * knows of its bars and one over the ways in which storage fails.
 */
import type { Page } from '@playwright/test'
import { button, expect, playAnswer, saveAddress, signIn, test, top } from './support/app'

// What the browser of an iPhone does otherwise than the one that runs here is played to the app.

const chooserOf = async (page: Page, tap: () => Promise<void>) => (await Promise.all([page.waitForEvent('filechooser'), tap()]))[0]
const inputs = (page: Page) => page.locator('input[type=file]')

test('the album stands in the page while it is open, else what is chosen is forgotten, and no longer', async ({ page, loginAs }) => {
  await loginAs(1)
  await page.goto('/addon/sow_community/pages/create')
  // The wait for the chooser starts together with the tap and is listed first; started after it,
  // it could miss the event.
  const open = () => chooserOf(page, () => button(page, '添加照片').click())
  const cancelled = await open()
  // While the chooser is open the input has to be part of the document, not merely be held by a
  // variable.
  expect(await cancelled.element().evaluate(input => input.isConnected)).toBe(true)
  await cancelled.element().dispatchEvent('cancel')
  await expect(inputs(page)).toHaveCount(0)

  // Older ones don't tell that nothing was chosen.
  await open()
  // The chooser opened just before was left without any event. One picture and no input at the end
  // show that the second opening cleared the first away.
  await (await open()).setFiles({ name: 'cat.gif', mimeType: 'image/gif', buffer: Buffer.from('GIF89a') })
  await expect(top(page).locator('.picture-tile')).toHaveCount(1)
  await expect(inputs(page)).toHaveCount(0)
})

test('a new address is the order\'s, though an album on another page has never told that it was closed', async ({ page, loginAs }) => {
  await loginAs(1)
  await page.goto('/app/pages/member/index')
  await page.getByText('林小满').click()
  // Left open without an event, so whatever waits for this picture is still waiting when the
  // address is chosen.
  await chooserOf(page, () => top(page).getByText('头像').click())
  await page.goBack()
  await top(page).getByText('首页', { exact: true }).click()
  await top(page).getByText('剑麻猫爬架 三层').first().click()
  await button(page, '立即购买').click()
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await top(page).getByText('榆荫路18号 蓝庭小区3幢502室', { exact: true }).click()
  await page.getByText('新增收货地址').click()
  await saveAddress(page)
  // The old address can't pass for the new one: 榆荫路1号 is no part of 榆荫路18号.
  await expect(top(page).getByRole('button', { name: '榆荫路1号' })).toBeVisible()
})

test('a link is copied by the tap alone, and one that comes late by the next', async ({ page }) => {
  await page.addInitScript(() => {
    let tapped = false
    // Listening in the capture phase sets the mark before the app's own handlers run, and the
    // timeout takes it away after them. Copying within the tap works, copying after an answer from
    // the network doesn't.
    addEventListener('click', () => {
      tapped = true
      setTimeout(() => { tapped = false })
    }, true)
    const writeText = async (text: string) => {
      if (!tapped) throw new DOMException('', 'NotAllowedError')
      // The title stands in for the clipboard, as the test can read it.
      document.title = text
    }
    Object.defineProperty(navigator, 'clipboard', { value: { writeText } })
    // The older way of copying fails as well, so the app can't fall back on it.
    document.execCommand = () => false
  })
  await page.goto('/addon/shop/pages/goods/detail?goods_id=1')
  const share = button(page, '分享')
  const copy = page.getByRole('button', { name: '复制小程序链接' })
  const release = await playAnswer(page, 'poster/shortlink*', 'late')
  await share.click()
  await copy.click()
  await release()
  await expect(page.getByText('复制失败，请再试一次')).toBeVisible()
  // By now the link is here, so this tap can copy it at once.
  await copy.click()
  await expect(page.getByText('复制成功')).toBeVisible()
  expect(await page.title()).toContain('小程序://')

  await share.click()
  await copy.click()
  await expect(copy).toBeHidden()
})

for (const [version, knowsBars] of [['now', true], ['before iOS 15.4', false]] as const) {
  test(`comments and "分享" of a film stand above the browser's bars, ${version}`, async ({ page, loginAs }) => {
    await page.setViewportSize({ width: 390, height: 664 })
    // For styles the screen is as high as without the bars.
    await page.route(/\.(css|js)$/, async (route) => {
      const response = await route.fetch()
      // 100vh becomes 745px in a window of 664px, so 81px lie under the bars. In 100dvh a letter
      // stands between number and vh, so that unit is left as it is.
      const body = (await response.text()).replace(/\b(\d+)vh\b/g, (_, part: string) => `${Number(part) * 7.45}px`)
      // An unknown unit makes the browser drop the whole declaration, as one without dvh does; the
      // styles then have to do with what they say otherwise.
      await route.fulfill({ response, body: knowsBars ? body : body.replaceAll('dvh', 'unknown') })
    })
    if (!knowsBars) await page.addInitScript(() => { CSS.supports = () => false })
    await loginAs(1)
    for (const path of ['video/detail?content_id=2', 'index']) {
      await page.goto(`/addon/sow_community/pages/${path}`)
      if (path === 'index') await top(page).getByRole('tab', { name: '精选' }).click()
      // With a ratio of 1 the whole button has to be in view; one cut off by the bars fails.
      for (const name of [/^评论/, /^分享/]) await expect(top(page).locator('[aria-hidden=false]').getByRole('button', { name })).toBeInViewport({ ratio: 1 })
    }
  })
}

test('held sideways, the phone still shows the button of a sheet', async ({ page }) => {
  await page.setViewportSize({ width: 844, height: 340 })
  await page.goto('/addon/shop/pages/goods/detail?goods_id=1')
  await button(page, '立即购买').click()
  await expect(page.getByRole('dialog').getByRole('button', { name: '确定' })).toBeInViewport({ ratio: 1 })
})

test('fields still show what the app holds when another site led back', async ({ page, loginAs }) => {
  await loginAs(1)
  await page.goto('/addon/shop/pages/goods/list')
  const search = top(page).getByRole('searchbox')
  await search.fill('猫')
  // The handle keeps hold of the element itself, so it can still be reached when another page lies
  // over it.
  const covered = await search.elementHandle()
  await search.press('Enter')
  await top(page).getByText('剑麻猫爬架 三层').click()
  await expect(button(page, '立即购买')).toBeVisible()
  // The page comes from the browser's cache, which empties fields, those of covered pages, too.
  await covered!.evaluate((field: HTMLInputElement) => {
    dispatchEvent(new PageTransitionEvent('pagehide', { persisted: true }))
    dispatchEvent(new PageTransitionEvent('pageshow', { persisted: true }))
    // Emptied after pageshow and without an input event: the app isn't told, and a value that it
    // put back during the event is lost again.
    field.value = ''
  })
  await page.goBack()
  await expect(search).toHaveValue('猫')
})

const noStorage = {
  'with all cookies blocked': () => {
    // The getter throws as soon as the storage is touched, even for reading. In the other case
    // reading works and only setItem fails.
    const get = () => { throw new DOMException('', 'SecurityError') }
    for (const name of ['localStorage', 'sessionStorage']) Object.defineProperty(window, name, { get, configurable: true })
    Object.defineProperty(navigator, 'cookieEnabled', { value: false })
  },
  'with a full storage': () => {
    Storage.prototype.setItem = () => { throw new DOMException('', 'QuotaExceededError') }
  },
}
for (const [state, prepare] of Object.entries(noStorage)) {
  test(`one can log in and buy ${state}`, async ({ page }) => {
    // The function is sent to the page as text, so it can't use anything declared around it.
    await page.addInitScript(prepare)
    await page.goto('/addon/shop/pages/goods/detail?goods_id=10')
    const buy = async () => {
      await button(page, '立即购买').click()
      await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
    }
    await buy()
    await signIn(page, 'linxia')
    // The first try led the guest to the login. The second has to reach the order, so the app must
    // hold the login although it couldn't store it.
    await buy()
    await expect(button(page, '提交订单')).toBeVisible()
  })
}
