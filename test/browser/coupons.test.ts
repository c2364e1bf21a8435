/*
 * Checks that a coupon is taken exactly as often as the member means it, even when taps are
 * doubled, answers are lost or the page is reloaded, and that it then leads to its goods and the
 * checkout. The shop counts the requests to take one, and the page's words show what the member
 * believes: both have to agree. Some coupons can be taken once and turn to 去使用, while 猫咪专享券 can be
 * taken again, which makes a repeated request harder to notice. At the end, `readCode` turns the
 * picture of a coupon's code back into its modules, to compare them with freshly encoded ones.
 */
import { inflateSync } from 'node:zlib'
import type { Page } from '@playwright/test'
import { encode } from 'uqr'
import { type AnswerFault, button, expect, playAnswer, signIn, test, top } from './support/app'

/** The smallest piece of a list that holds the coupon's name and its button. */
const card = (page: Page, title: string) => top(page).locator('.rounded-card', { hasText: title })

/**
 * Also used as a pattern for the address, which works because nothing in it has a meaning of its
 * own there. The `?` in the next one would.
 */
const CENTRE = '/addon/shop/pages/coupon/list'
const COUPON = '/addon/shop/pages/coupon/detail?coupon_id=2'

test('a coupon from the centre is taken once, however often it is tapped, and stands in the member\'s own', async ({ page, shop, loginAs }) => {
  await loginAs(3)
  await page.goto('/')
  await top(page).getByText('领券中心').click()
  await card(page, '猫咪专享券').getByRole('button').dblclick()
  await expect(page.getByText('领取成功')).toBeVisible()
  // Two taps, one request. The button can't show this, as this coupon is still on offer after it
  // was taken.
  expect(await shop.posts('shop/coupon')).toBe(1)
  await expect(card(page, '猫咪专享券').getByText('立即领取')).toBeVisible()
  await card(page, '新人见面礼').getByRole('button').click()
  await expect(card(page, '新人见面礼').getByText('去使用')).toBeVisible()

  await page.goBack()
  await top(page).getByText('我的', { exact: true }).click()
  await top(page).getByText('优惠券', { exact: true }).first().click()
  // The two coupons that were just taken.
  await expect(top(page).getByText('待使用(2)')).toBeVisible()
  await expect(card(page, '猫咪专享券').getByText('去使用')).toBeVisible()
})

test('a member\'s coupon leads to the goods that it is for, and pays at the checkout by itself', async ({ page, shop, loginAs }) => {
  // Gives member 3 the coupon without the centre. The last argument is the member who asks, so it
  // has to be the one who logs in next.
  await shop.api('POST', 'shop/coupon', { coupon_id: 3, number: 1 }, 3)
  await loginAs(3)
  await page.goto('/addon/shop/pages/member/my_coupon')
  await card(page, '猫咪专享券').getByText('去使用').click()
  await expect(top(page).getByText('羽毛逗猫棒')).toBeVisible()
  // Asked after a fitting article is visible, since an empty list would hide the dog food as well.
  await expect(top(page).getByText('冻干双拼狗粮')).toBeHidden()
  await top(page).getByText('三文鱼猫罐头').click()
  await top(page).getByText('立即购买').click()
  await page.getByRole('button', { name: '确定' }).click()
  // Nobody has chosen a coupon on the way: the checkout picks it.
  await expect(top(page).locator('.fact-row', { hasText: '优惠券' }).getByText('猫咪专享券')).toBeVisible()
})

test('the centre is sorted and filtered, and empty filters lead on', async ({ page }) => {
  await page.goto(CENTRE)
  const first = () => top(page).locator('.rounded-card').first()
  await button(page, '价格').click()
  await expect(first()).toContainText('新人见面礼')
  // The same button again turns the order round, and another coupon comes first.
  await button(page, '价格').click()
  await expect(first()).toContainText('换季主粮囤货')
  await button(page, '筛选').click()
  await page.getByRole('radio', { name: '通用券' }).click()
  await expect(first()).toContainText('老友回馈券')
  // A choice closes the filters, which is why they are opened again below.
  await expect(page.getByRole('radio', { name: '通用券' })).toBeHidden()
  await button(page, '筛选').click()
  await page.getByRole('radio', { name: '商品券' }).click()
  await expect(top(page).getByText('暂无优惠券')).toBeVisible()
  await button(page, '去逛逛').click()
  await expect(page).toHaveURL(/goods\/list/)
})

test('a guest who wants a coupon logs in and is back in the centre with the buttons of a member', async ({ page }) => {
  await page.goto(CENTRE)
  const offer = card(page, '新粮尝鲜券').getByRole('button')
  await expect(offer).toHaveText('立即领取')
  await offer.click()
  await signIn(page, 'linxia')
  await expect(page).toHaveURL(new RegExp(CENTRE))
  // Tapped once, as a guest, and different after the login: the centre shows what this member has.
  await expect(offer).toHaveText('去使用')
})

// Makes three tests, one for each way an answer can fail. `satisfies` lets the compiler check the
// words against the faults that `playAnswer` knows.
for (const how of ['lost', 'a code 502', 'late'] satisfies AnswerFault[]) {
  test(`a coupon whose answer is ${how} is taken once, and the centre below knows it`, async ({ page, shop, loginAs }) => {
    await loginAs(3)
    await page.goto(CENTRE)
    await card(page, '新人见面礼').click()
    const release = await playAnswer(page, 'shop/coupon', how)
    await button(page, '领取').dblclick()
    // The request has to have arrived before the page is left, or there would be no late answer to
    // speak of.
    await expect.poll(() => shop.posts('shop/coupon')).toBe(1)
    if (how === 'late') {
      // The page that asked is gone when the answer comes, and the centre below still has to learn
      // of it.
      await page.goBack()
      release()
    } else {
      // No usable answer came, so the page has looked for itself whether the coupon was taken.
      await expect(page.getByText('已确认成功')).toBeVisible()
      await expect(button(page, '去使用')).toBeVisible()
      await page.goBack()
    }
    await expect(card(page, '新人见面礼').getByText('去使用')).toBeVisible()
    // Counted again at the end, because a repeated request could have gone out after the first
    // count.
    expect(await shop.posts('shop/coupon')).toBe(1)
  })
}

test('a coupon of which more can be taken isn\'t taken twice because nobody answered', async ({ page, shop, loginAs }) => {
  await loginAs(3)
  await page.goto(CENTRE)
  const take = card(page, '猫咪专享券').getByRole('button')
  await expect(take).toBeVisible()
  // The shop hands out the coupon but answers with an empty 502, and the question about it
  // afterwards gets no answer either. So the page can't know yet how it ended.
  await shop.trouble({ path: 'shop/coupon', method: 'POST', done: true, text: '', status: 502 }, { path: 'shop/coupon/3', late: 500, noAnswer: true })
  await take.click()
  await expect(take).toHaveAttribute('aria-disabled', 'true')
  // Locked while it is asking, then free again although the outcome is open.
  await expect(take).toHaveAttribute('aria-disabled', 'false')
  await shop.trouble()
  // This tap settles the earlier attempt and doesn't start a new one, so the count stays at 1.
  await take.click()
  await expect(page.getByText('已确认成功')).toBeVisible()
  expect(await shop.posts('shop/coupon')).toBe(1)
})

test('a coupon of which more can be taken isn\'t taken twice after a reload while the answer was late', async ({ page, shop, loginAs }) => {
  await loginAs(3)
  await page.goto(CENTRE)
  const take = card(page, '猫咪专享券').getByRole('button')
  await expect(take).toBeVisible()
  // What it returns isn't kept, so nothing here lets the answer go: the page is reloaded without
  // having seen it.
  await playAnswer(page, 'shop/coupon', 'late')
  await take.click()
  // Without this wait the reload could come before the request has reached the shop, and there
  // would be nothing to confirm.
  await expect.poll(() => shop.posts('shop/coupon')).toBe(1)
  await page.reload()
  await expect(take).toHaveText('立即领取')
  // The button looks untouched after the reload, yet the tap confirms the first coupon. So the
  // open attempt must have outlived the page.
  await take.click()
  await expect(page.getByText('已确认成功')).toBeVisible()
  expect(await shop.posts('shop/coupon')).toBe(1)
  // Who wants another one gets it.
  await expect(take).toHaveAttribute('aria-disabled', 'false')
  await take.click()
  await expect.poll(() => shop.posts('shop/coupon')).toBe(2)
})

test('who taps a coupon after the login has ended is asked for it at once', async ({ page, loginAs }) => {
  await loginAs(3)
  await page.goto(CENTRE)
  const take = card(page, '新人见面礼').getByRole('button')
  await expect(take).toBeVisible()
  // Ends the login behind the page's back: it still believes in it until the tap.
  await page.request.put('/api/auth/logout', { headers: { token: 'member-3-test' } })
  await take.click()
  await signIn(page, 'mimi')
  await expect(page).toHaveURL(new RegExp(CENTRE))
})

test('a coupon\'s link, opened first, shows the code of its address, can be shared and leads home', async ({ page, baseURL }) => {
  // The site's address comes after the page.
  await page.route('**/api/init*', async (route) => {
    await new Promise(resolve => setTimeout(resolve, 1500))
    await route.continue()
  })
  await page.goto(COUPON)
  const code = top(page).getByLabel('优惠券二维码').locator('img')
  await expect(code).toHaveAttribute('src', /^data:/)
  // Read once and without another try, so the first code to be drawn must already hold the full
  // address. The encoder leaves out the border because `readCode` does too.
  expect(readCode(await code.getAttribute('src') ?? '')).toEqual(encode(baseURL + COUPON, { ecc: 'L', border: 0 }).data)

  await button(page, '分享').click()
  await expect(page.getByText('分享给好友')).toBeVisible()
  await page.getByText('取消分享').click()
  await button(page, '首页').click()
  await expect(top(page).getByText('今日好价')).toBeVisible()
})

test('a coupon that isn\'t there leads to the centre', async ({ page }) => {
  await page.goto('/addon/shop/pages/coupon/detail?coupon_id=99')
  await expect(top(page).getByText('优惠券不存在')).toBeVisible()
  await button(page, '返回列表').click()
  await expect(page).toHaveURL(new RegExp(CENTRE))
})

/** The dark modules of a code drawn with 6 pixels each and a border of 2. */
function readCode(address: string) {
  const png = Buffer.from(address.split(',')[1]!, 'base64')
  // A PNG starts with 8 bytes of signature, then 4 of length and 4 of type, so the width stands at
  // byte 16.
  const side = png.readUInt32BE(16)
  // The header chunk ends at byte 33. There the next chunk begins with its length, and its data
  // follow 8 bytes later. This holds only while all the pixels are in that one chunk, right after
  // the header.
  const pixels = inflateSync(png.subarray(41, 41 + png.readUInt32BE(33)))
  // The picture is square, so the width serves as the number of rows. A row is one filter byte and
  // then 8 pixels to a byte: 174 pixels take 1 + 22 bytes.
  const rowBytes = pixels.length / side
  // The 1 skips the filter byte, so rows must be stored unfiltered. Column 15 is in byte 1 under
  // the mask 1, and a bit that is 0 is dark.
  const isDark = (row: number, column: number) => !(pixels[row * rowBytes + 1 + (column >> 3)]! & (128 >> (column & 7)))
  // The middle of each module, away from its edges. With a side of 174 there are 29 modules, 25
  // without the borders, and the first is read at pixel 15.
  const modules = Array.from({ length: side / 6 - 4 }, (_, index) => (index + 2) * 6 + 3)
  return modules.map(row => modules.map(column => isDark(row, column)))
}
