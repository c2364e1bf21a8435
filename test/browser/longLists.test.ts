/*
 * Browser tests of pages with far more rows than fit on a screen. The list tests swap the server's
 * answer for invented rows through `fill` and then look at what the page draws: a part at first,
 * all of it after scrolling, the same place after the phone is turned, and nothing wider than its
 * card. The last test rewrites the responses in the browser instead, with `openGroups`, to look at
 * groups that take turns and at a sheet that grows.
 */
import type { Page } from '@playwright/test'
import { expect, test, top, type Shop } from './support/app'

test.beforeEach(({ loginAs }) => loginAs(1))

/** From now on the server has so many rows of a list that comes whole; each is named by its number. */
async function fill(shop: Shop, path: string, count: number, name: (row: Record<string, unknown>, number: number) => object) {
  // The first real row is the template for all made ones, so the list must have at least one: with
  // none, `rows[0]` is undefined and the cart's callback, which takes `goods` out of it, throws.
  const rows = await shop.api<Record<string, unknown>[]>('GET', path, undefined, 1)
  // The fault is set for the path without its query. Row 1 gets id 1000, row 90 gets 1089, and the
  // fields from `name` come last, so medical records replace that id with `r1` to `r90`.
  await shop.trouble({ path: path.split('?')[0]!, data: Array.from({ length: count }, (_, index) => ({ ...rows[0], id: 1000 + index, ...name(rows[0]!, index + 1) })) })
}

const lists: [string, string, (shop: Shop) => Promise<void>][] = [
  ['addresses', '/app/pages/member/address', shop => fill(shop, 'member/address', 90, (_, n) => ({ name: `第${n}行`, is_default: 0 }))],
  ['medical records', '/addon/pet_ai/pages/pet-life/medical-records?pet_id=1', shop => fill(shop, 'pet/health/medical-records?pet_id=1', 90, (_, n) => ({ id: `r${n}`, title: `第${n}行` }))],
  ['what happened to a pet', '/addon/pet_ai/pages/pet-life/records?pet_id=1', shop => fill(shop, 'pet/timeline/list?pet_id=1', 90, (_, n) => ({ title: `第${n}行` }))],
  ['the cart', '/addon/shop/pages/goods/cart', shop => fill(shop, 'shop/cart/goods', 90, ({ goods }, n) => ({ goods: { ...goods as object, goods_name: `第${n}行` } }))],
]

for (const [what, address, fillList] of lists) {
  test(`${what}: ninety rows are drawn as they are come to`, async ({ page, shop }) => {
    await fillList(shop)
    await page.goto(address)
    const rows = top(page).getByText(/^第\d+行$/)
    // `count` doesn't wait, so without this line an empty page would pass the check below with 0
    // rows.
    await expect(rows.first()).toBeVisible()
    expect(await rows.count()).toBeLessThan(50)
    // Each try looks up the last row anew, scrolls on from there and gives the page half a second.
    // The count reaches 90 only if rows drawn earlier stay in the document.
    await expect(async () => {
      await rows.last().scrollIntoViewIfNeeded()
      await page.mouse.wheel(0, 2000)
      await expect(rows).toHaveCount(90, { timeout: 500 })
    }).toPass()
  })
}

test('who turns the phone far down a list keeps their place, and finds all as it was when they turn it back', async ({ page, shop }) => {
  // Row 15 has the address once, row 19 five times, so turning the phone can change the height of
  // the rows above and move the place that has to be kept.
  await fill(shop, 'member/address', 20, (_, n) => ({ name: `第${n}行`, full_address: '榆荫路上很长的地址'.repeat(n % 5 + 1) }))
  await page.goto('/app/pages/member/address')
  const row = top(page).getByText('第15行')
  /** Does something that scrolls the page, and is done once it has been still for a while. */
  const still = async (act: () => Promise<unknown>) => {
    // Listening starts before `act`, so no scroll event is missed. Each event starts the 500 ms
    // anew, and an `act` that scrolls nothing would leave this waiting until the test times out.
    const stopped = page.evaluate(() => new Promise<void>((done) => {
      let pause: ReturnType<typeof setTimeout>
      addEventListener('scroll', () => {
        clearTimeout(pause)
        pause = setTimeout(done, 500)
      })
    }))
    await act()
    await stopped
  }
  await still(() => row.evaluate(element => element.scrollIntoView({ block: 'center' })))
  const place = (await row.boundingBox())!.y
  await still(() => page.setViewportSize({ width: 844, height: 390 }))
  await expect(row).toBeInViewport()
  await still(() => page.setViewportSize({ width: 390, height: 844 }))
  expect(Math.abs((await row.boundingBox())!.y - place)).toBeLessThan(2)
})

test('a word that is longer than a line stays on its card', async ({ page, shop }) => {
  const word = 'LongWordWithoutAnySpace'.repeat(3)
  await fill(shop, 'member/address', 1, () => ({ full_address: word, name: word }))
  await page.goto('/app/pages/member/address')
  const card = top(page).locator('.card', { hasText: word })
  expect(await card.evaluate(({ scrollWidth, clientWidth }) => scrollWidth - clientWidth)).toBe(0)
})

const GROUPS = 300

/** A goods with a great many open groups. */
async function openGroups(page: Page) {
  // Every matching request gets the same 300 groups, whichever part of the list it asks for; the
  // fields around them stay as the server sent them.
  await page.route('**/api/pintuan/group/list/*', async (route) => {
    const response = await route.fetch()
    const answer = await response.json()
    const [group] = answer.data.data
    answer.data.data = Array.from({ length: GROUPS }, (_, index) => (
      { ...group, id: 1000 + index, member_list: [{ id: index, member: { member_id: 900 + index, nickname: `团长${index + 1}` } }] }))
    await route.fulfill({ response, json: answer })
  })
  await page.goto('/addon/pintuan/pages/goods/detail?pintuan_id=1')
}

test('of three hundred open groups a few take turns on the page, and the sheet brings the others as one scrolls', async ({ page }) => {
  await openGroups(page)
  const leaders = top(page).getByText(/^团长\d+$/)
  await expect(leaders.first()).toBeVisible()
  // Their turn comes all the same.
  await expect(top(page).getByText('团长10', { exact: true })).toBeVisible()
  expect(await leaders.count()).toBeLessThan(12)

  await top(page).getByText(/人在拼/).first().click()
  const listed = page.getByRole('dialog').getByText(/^团长\d+$/)
  await expect(listed.first()).toBeVisible()
  expect(await listed.count()).toBeLessThan(50)
  await listed.last().scrollIntoViewIfNeeded()
  await page.getByRole('dialog').getByText('加载更多').scrollIntoViewIfNeeded()
  // Index 39 is the fortieth leader, so the sheet must have grown to forty or more, still
  // beginning with the first.
  await expect(listed.nth(39)).toBeAttached()
  await expect(listed.first()).toHaveText('团长1')
})
