/*
 * Covers scanned texts and the redeeming of codes by staff. The first tests scan through a dialog
 * in place of the camera and check where each text leads: to a page of the app, to the web view,
 * or to a notice with the text to copy. The others redeem codes, and since a service code can be
 * used several times, they count its uses in the shop to show that a lost or late answer doesn't
 * cost a visit. Two members matter: the staff member who redeems, and member 1, who bought the
 * goods and has no such right.
 */
import type { Page } from '@playwright/test'
import { button, expect, playAnswer, test, top } from './support/app'

const STAFF = 2
const PICKUP = '620700021358'
/** Good for three visits. */
const SERVICE = '8890021358'

/** In the dialog that stands in for the camera. */
async function scan(page: Page, text: string) {
  await page.locator('uni-modal textarea').fill(text)
  await page.locator('uni-modal').getByText('确定').click()
}

test('what the scanner doesn\'t know can be copied and scanned again', async ({ page, context, baseURL }) => {
  // Reading the clipboard back at the end needs the permission, as does copying in some browsers.
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  await page.goto('/')
  await top(page).getByRole('button', { name: '扫一扫' }).click()
  // Plain words, an address of the app itself that isn't opened by scanning, and a foreign site:
  // all three end in the same notice.
  for (const text of ['一段文字', `${baseURL}/app/pages/setting/index`, 'https://elsewhere.example/a']) {
    await scan(page, text)
    await expect(top(page).getByText('无法识别的二维码')).toBeVisible()
    await expect(top(page).getByText(text)).toBeVisible()
    await button(page, '重新扫描').click()
  }
  // The last round opened the dialog once more. Cancelling it keeps the third text, which is the
  // one copied below.
  await page.locator('uni-modal').getByText('取消').click()
  await button(page, '复制内容').click()
  await expect(page.getByText('复制成功')).toBeVisible()
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe('https://elsewhere.example/a')
})

test('a scanned link opens its page for who sent it, an allowed site the web view', async ({ page, baseURL }) => {
  await page.goto('/app/pages/scan/index')
  // mid and from tell who sent the link and are kept, both in the address and in localStorage. The
  // extra next is dropped, so the address ends with from=poster.
  await scan(page, `${baseURL}/addon/shop/pages/goods/detail?sku_id=102&mid=7&from=poster&next=1`)
  await expect(page).toHaveURL(/goods\/detail\?sku_id=102&mid=7&from=poster$/)
  await expect(top(page).getByText('冻干双拼狗粮').first()).toBeVisible()
  expect(await page.evaluate(() => [localStorage.pid, localStorage.fenxiao_source])).toEqual(['7', 'poster'])

  await page.goBack()
  await button(page, '重新扫描').click()
  // Answers for the site in its place, so the test needs no network. It has to be set before the
  // scan opens the page.
  await page.route('https://shop.pets.example/**', route => route.fulfill({ contentType: 'text/html', body: '<h1>Pets</h1>' }))
  await scan(page, 'https://shop.pets.example/a?b=1')
  await expect(page.frameLocator('iframe').getByRole('heading', { name: 'Pets' })).toBeVisible()
})

test('staff hand an order over by its code, once, and find it in their records', async ({ page, shop, loginAs }) => {
  await loginAs(STAFF)
  await page.goto('/app/pages/verify/index')
  await button(page, '扫码核销').click()
  // The code as it may be scanned, filled up with zeros: 12 digits and 20 zeros make 32. The posts
  // below are counted under the short code, so the zeros are gone by then.
  await scan(page, PICKUP.padStart(32, '0'))
  await expect(top(page).getByText('云朵深睡窝')).toBeVisible()
  await button(page, '确认核销').dblclick()
  await expect(top(page).getByText('核销成功')).toBeVisible()
  await expect(top(page).getByText('已全部核销')).toBeVisible()
  expect(await shop.posts(`verify/${PICKUP}`)).toBe(1)
  // Seen by the buyer: the order itself has moved on, not only the staff's page.
  expect(await shop.api('GET', 'shop/order/2', undefined, 1)).toMatchObject({ status: '5' })

  await button(page, '核销记录').click()
  await top(page).getByText('云朵深睡窝').first().click()
  await expect(top(page).getByText('核销时间')).toBeVisible()
  await expect(top(page).getByText(PICKUP)).toBeVisible()
  // Two steps back, from the record to the list of records and from there to the result.
  await page.goBack()
  await page.goBack()

  await button(page, '继续扫码').click()
  await scan(page, PICKUP.padStart(32, '0'))
  await expect(top(page).getByText('已核销')).toBeVisible()
  // A code already used is still shown, but can't be confirmed again.
  await expect(button(page, '确认核销')).toBeHidden()
})

test.describe('a use whose answer is', () => {
  // Counts the uses from what is left of the three: with 2 left it gives 3 - 2 = 1. The shop is
  // asked directly, so the page can't hide a visit counted twice.
  const uses = async (shop: { api: <T>(...call: [string, string, undefined, number]) => Promise<T> }) =>
    3 - (await shop.api<{ left: number }>('GET', `get_verify_by_code?code=${SERVICE}`, undefined, STAFF)).left

  // Brings each test to the point before the first use, with all three visits left. Faults are set
  // after this, so the query here isn't hit by them.
  test.beforeEach(async ({ page, loginAs }) => {
    await loginAs(STAFF)
    await page.goto('/app/pages/verify/index')
    await top(page).locator('input').fill(SERVICE)
    await button(page, '查询').click()
    await expect(top(page).getByText('还可核销3次')).toBeVisible()
  })

  for (const how of ['lost', 'a code 502'] as const) {
    test(`${how} counts once and ends as done`, async ({ page, shop }) => {
      await playAnswer(page, `verify/${SERVICE}`, how)
      await button(page, '确认核销').dblclick()
      await expect(top(page).getByText('核销成功')).toBeVisible()
      await expect(top(page).getByText('还可核销2次')).toBeVisible()
      expect(await uses(shop)).toBe(1)
    })
  }

  test('lost, with the line down for a while, is found done by the next tap', async ({ page, shop }) => {
    await playAnswer(page, `verify/${SERVICE}`, 'lost')
    // Now the look-up fails too, so after the lost answer the app can't find out what happened.
    await shop.trouble({ path: 'get_verify_by_code', noAnswer: true })
    await button(page, '确认核销').click()
    await expect(page.getByText('没有收到结果，可能已经成功，请先核对')).toBeVisible()
    // The app has looked for itself by then, in vain.
    await expect(button(page, '确认核销')).not.toHaveAttribute('aria-disabled', 'true')
    // Only after the app's own look has ended. Cleared sooner, that look could succeed and the
    // next tap would have nothing left to find out.
    await shop.trouble()
    await button(page, '确认核销').click()
    await expect(top(page).getByText('核销成功')).toBeVisible()
    expect(await uses(shop)).toBe(1)
  })

  test('late, when the code is opened again, isn\'t sent twice unasked', async ({ page, shop }) => {
    const release = await playAnswer(page, `verify/${SERVICE}`, 'late')
    await button(page, '确认核销').click()
    // The visit is already counted in the shop while its answer is held back.
    await expect.poll(() => uses(shop)).toBe(1)
    await page.goBack()
    await button(page, '查询').click()
    await expect(top(page).getByText('还可核销2次')).toBeVisible()
    // The code was opened anew, yet the button stays locked as long as the first use has no
    // answer. That is what prevents a second one.
    await expect(button(page, '确认核销')).toHaveAttribute('aria-disabled', 'true')
    release()
    await expect(button(page, '确认核销')).not.toHaveAttribute('aria-disabled', 'true')
    // Free again, the button asks first, and looking leads to the records instead of using another
    // visit.
    await button(page, '确认核销').click()
    await page.getByText('去看看').click()
    await expect(page).toHaveURL(/verify\/record/)
    expect(await uses(shop)).toBe(1)
  })
})

test('a member who isn\'t staff is told so, at the desk and by a code', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  for (const path of ['index', `verify?code=${PICKUP}`]) {
    await page.goto(`/app/pages/verify/${path}`)
    await expect(top(page).getByText('你不是门店核销员，不能使用核销功能')).toBeVisible()
  }
  // The code is a real one, but it isn't even looked up for somebody without the right.
  expect(await shop.log('get_verify_by_code')).toEqual([])
})
