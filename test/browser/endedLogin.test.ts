/*
 * Breaks a single request with a 401 and checks that the login which follows leads back to the
 * same page, with its entries but without the password. The tests that do so share an order: open
 * the page as member 1, fill it in, arm the trouble, tap, sign in and look again. The trouble is
 * armed for one time, so that a later request to the same path gets its ordinary answer. The
 * remaining tests follow guests through the login, logging out with an unpublished post, and quick
 * taps on the tab bar.
 */
import type { Page } from '@playwright/test'
import { button, expect, placeOf, signIn, tapAsItOpens, test, top } from './support/app'

const field = (page: Page, name: string) => top(page).getByLabel(name)
/**
 * This gives back the assertion, not the value: the caller has to add a matcher and await it,
 * otherwise nothing is checked.
 */
const value = (page: Page, name: string) => expect(field(page, name))

test.describe('what was typed when the login ended stands there again, and a password doesn\'t', () => {
  test.beforeEach(({ loginAs }) => loginAs(1))

  test('recipient and amount of a transfer', async ({ page, shop }) => {
    await page.goto('/addon/xk_transfer/pages/transfer/balance')
    await field(page, '对方账号:').fill('zhouyi')
    await field(page, '转出数量:').fill('50')
    await field(page, '安全密码:').fill('123456')
    // The 401 holds for one answer from this path alone, so the tap on 确定 uses it up and the login
    // can't run into it again.
    await shop.trouble({ path: 'xk_transfer/checkmember', code: 401, times: 1 })
    await button(page, '确定').click()
    await signIn(page, 'linxia')
    await value(page, '对方账号:').toHaveValue('zhouyi')
    await value(page, '转出数量:').toHaveValue('50')
    // The password was typed like the other two, so an empty field here means that it was left out
    // of what was restored.
    await value(page, '安全密码:').toHaveValue('')
  })

  test('the amount of a top-up', async ({ page, shop }) => {
    await page.goto('/addon/recharge/pages/recharge')
    await field(page, '自定义充值金额').fill('66.60')
    await shop.trouble({ path: 'recharge/recharge', code: 401, times: 1 })
    await button(page, '确认充值').click()
    await signIn(page, 'linxia')
    // The amount has to come back as the text that was typed; kept as a number, 66.60 would return
    // as 66.6.
    await value(page, '自定义充值金额').toHaveValue('66.60')
  })

  test('what is wished with a gift card', async ({ page, shop }) => {
    await page.goto('/addon/shop_giftcard/pages/my_card_list')
    await button(page, '赠送好友').first().click()
    // A locator is looked up anew at each use, so the same one serves for the field before the
    // login and for the one after it.
    const wish = top(page).locator('textarea')
    await wish.fill('生日快乐呀')
    await shop.trouble({ path: 'shop_giftcard/card/give', code: 401, times: 1 })
    await button(page, '确定赠送好友').click()
    await signIn(page, 'linxia')
    await expect(wish).toHaveValue('生日快乐呀')
  })

  for (const [name, pageOf, path] of [
    ['a member card', 'svip_card/pages/card_secret/activate', 'svip_card/card_secret/activate'],
    ['a gift card', 'shop_giftcard/pages/activate', 'shop_giftcard/card/activate'],
  ] as const) {
    test(`the number of ${name}`, async ({ page, shop }) => {
      await page.goto(`/addon/${pageOf}`)
      const inputs = top(page).locator('input')
      await inputs.first().fill('SV202700016')
      await inputs.nth(1).fill('582046')
      // One test body serves both cards, so the box is ticked only where there is one. count()
      // answers at once without waiting; the fills before it have already waited for the form.
      if (await top(page).getByRole('checkbox').count()) await top(page).getByRole('checkbox').click()
      await shop.trouble({ path, code: 401, times: 1 })
      await top(page).getByRole('button', { name: /激活/ }).click()
      await signIn(page, 'linxia')
      await expect(inputs.first()).toHaveValue('SV202700016')
      await expect(inputs.nth(1)).toHaveValue('')
      // The number must not travel through the login in the address, where the history would keep
      // it; SV2027 is how the number begins.
      expect(page.url()).not.toContain('SV2027')
    })
  }

  test('and no password for who goes back without a login', async ({ page, shop }) => {
    await page.goto('/addon/shop_giftcard/pages/activate')
    const password = top(page).locator('input').nth(1)
    await top(page).locator('input').first().fill('SV202700016')
    await password.fill('582046')
    await shop.trouble({ path: 'shop_giftcard/card/activate', code: 401, times: 1 })
    await button(page, '激活卡片').click()
    // The login page has to stand before going back. A goBack() that came too early would leave
    // the form itself instead of the login.
    await expect(page.getByRole('button', { name: '账号密码登录' })).toBeVisible()
    await page.goBack()
    await expect(password).toHaveValue('')
  })

  test('a comment', async ({ page, shop }) => {
    await page.goto('/addon/sow_community/pages/image/detail?content_id=1')
    await top(page).getByText('评论', { exact: true }).last().click()
    await top(page).locator('input').fill('它几个月大？')
    // The trouble is tied to POST, so a GET to the same path can't use up the one 401 before the
    // comment is sent.
    await shop.trouble({ path: 'sow_community/comment', method: 'POST', code: 401, times: 1 })
    await button(page, '发送').click()
    await signIn(page, 'linxia')
    await expect(page).toHaveURL(/image\/detail/)
    await expect(top(page).locator('input')).toHaveValue('它几个月大？')
    // The login brings back the text but doesn't send it. The 401 is used up by now, so this
    // second tap gets through and the comment appears as an article.
    await button(page, '发送').click()
    await expect(top(page).getByRole('article', { name: '它几个月大？' })).toBeVisible()
  })
})

test.describe('a tap that finds the login over leads to it, and back to what was tapped', () => {
  // Without "as const" the one pattern among the strings would make each part of a row string |
  // RegExp, and goto() would not accept the url.
  for (const [what, url, method, path, tap] of [
    ['goods that are kept', '/addon/shop/pages/goods/detail?goods_id=10', 'PUT', 'shop/goods/collect', '收藏'],
    ['one more in the cart', '/addon/shop/pages/goods/cart', 'PUT', 'shop/cart', '增加'],
    ['a post that is liked', '/addon/sow_community/pages/image/detail?content_id=3', 'PUT', 'sow_community/content/like/3', /^赞\(/],
    ['an author who is followed', '/addon/sow_community/pages/image/detail?content_id=3', 'POST', 'sow_community/follow', '关注'],
  ] as const) {
    test(what, async ({ page, shop, loginAs }) => {
      await loginAs(1)
      await page.goto(url)
      const tapped = button(page, tap).first()
      await expect(tapped).toBeVisible()
      await shop.trouble({ method, path, code: 401, times: 1 })
      await tapped.click()
      await signIn(page, 'linxia')
      // A string is compared with the whole address, so the goods_id or content_id has to be there
      // again, too.
      await expect(page).toHaveURL(url)
      await expect(tapped).toBeVisible()
    })
  }
})

test('who comes by a link and logs in finds a way home from there', async ({ page }) => {
  await page.goto('/addon/xk_transfer/pages/transfer/balance')
  // Nothing has to be broken here: a guest who opens this page is sent to the login straight away.
  await signIn(page, 'linxia')
  await expect(field(page, '对方账号:')).toBeVisible()
  // The visit began with this link, so there is no earlier page to return to and the button in the
  // head has to lead home. The pattern accepts the bare "/" as well as the full path of the home
  // page.
  await top(page).locator('.uni-page-head-btn').click()
  await expect(page).toHaveURL(/\/(app\/pages\/index\/index)?$/)
})

test('logging out asks before it deletes an unpublished post, and its second tap opens nothing', async ({ page, loginAs }) => {
  await loginAs(1)
  await page.goto('/addon/sow_community/pages/create')
  await top(page).locator('textarea').fill('今天第一次洗澡')
  await page.goto('/app/pages/setting/index')
  await button(page, '退出登录').click()
  await expect(page.getByText('还没有发布的内容')).toBeVisible()
  await page.getByText('取消', { exact: true }).click()
  // goto() loads the app anew, so the text can stand here only if it was kept outside the page's
  // memory and 取消 left it alone.
  await page.goto('/addon/sow_community/pages/create')
  await expect(top(page).locator('textarea')).toHaveValue('今天第一次洗澡')
  // With the text emptied there is nothing left to lose, and the next logout goes ahead without
  // the question.
  await top(page).locator('textarea').fill('')
  await page.goto('/app/pages/setting/index')
  await tapAsItOpens(page, button(page, '退出登录'), '[data-page="app/pages/index/index"] .tap-shield')
  await expect(top(page).getByText('剑麻猫爬架').first()).toBeVisible()
  await expect(page).toHaveURL(/\/(app\/pages\/index\/index)?$/)
})

test('who taps from tab to tab is never held up: the bar takes the next tap as the page comes', async ({ page }) => {
  await page.goto('/')
  const tab = (name: string) => top(page).getByRole('tab', { name })
  await expect(top(page).getByText('剑麻猫爬架').first()).toBeVisible()
  const { x, y, width, height } = await placeOf(tab('首页'))
  // This isn't awaited yet: the observer has to be watching before the tap, and its promise is
  // read afterwards. It is given the middle of the 首页 tab, measured while the home page stands
  // still.
  const taken = page.evaluate(point => new Promise<string | null>((resolve) => {
    new MutationObserver((_, observer) => {
      if (!document.querySelector('[data-page="app/pages/member/index"] .tap-shield')) return
      // In the same moment in which the shield of the member page appears, this asks what a tap at
      // that point would hit. If the shield covered the bar, closest() would find no tab, the
      // result would be null and the test would fail.
      observer.disconnect()
      resolve(document.elementFromPoint(...point)?.closest('[role=tab]')?.textContent ?? null)
    }).observe(document.body, { childList: true, subtree: true })
  }), [x + width / 2, y + height / 2] as [number, number])
  await tab('我的').click()
  expect(await taken).toContain('首页')
})

for (const [place, url, found] of [
  ['the cart', 'addon/shop/pages/goods/cart', '共2种商品'],
  ['their withdrawals', 'app/pages/member/cash_out', '待转账'],
  ['one of them', 'app/pages/member/cash_out_detail?id=801', '收款信息'],
  ['their rebates', 'addon/tq_newman/pages/reward', '订单号'],
] as const) {
  test(`a guest logs in from ${place} and finds what is there`, async ({ page }) => {
    await page.goto(`/${url}`)
    // These pages stay where they are and tell a guest so, unlike the transfer page; the login
    // begins only with 去登录.
    await expect(page.getByText('暂未登录')).toBeVisible()
    await button(page, '去登录').click()
    await signIn(page, 'linxia')
    await expect(top(page).getByText(found).first()).toBeVisible()
  })
}
