/*
 * Checks that an order goes to the address its page shows, even if the usual address changes
 * meanwhile or the shop doesn't send there. The table pairs each checkout with the path that
 * creates its orders. A test opens one, disturbs the address, and hands over to `submit`;
 * `addressOf` then reads from the server where the order really goes.
 */
import type { Page } from '@playwright/test'
import { button, expect, phoneOf, test, top, type Shop } from './support/app'

const HOME = '榆荫路18号 蓝庭小区3幢502室'
const OFFICE = '文三路398号 东信大厦A座1206'
const FATHERS = '东城街道花园新村12栋301'

async function buy(page: Page, goods: string, tap: string) {
  await page.goto(goods)
  await button(page, tap).click()
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
}

const checkouts = {
  'the shop': { create: 'shop/order_create/create', open: (page: Page) => buy(page, '/addon/shop/pages/goods/detail?goods_id=10', '立即购买') },
  'the point mall': { create: 'shop/exchange_order/create', open: (page: Page) => buy(page, '/addon/shop/pages/point/detail?id=1', '立即兑换') },
  'a flash sale': { create: 'seckill/order/create', open: (page: Page) => buy(page, '/addon/seckill/pages/goods/detail?sku_id=1801&seckill_id=1&time_id=2', '立即抢购') },
}

/** Where the member's latest order goes. */
async function addressOf(shop: Shop, create: string) {
  // Flash sales keep their orders in a list of their own; the other two checkouts share the
  // shop's.
  const path = create.startsWith('seckill') ? 'seckill/order' : 'shop/order'
  return (await shop.api<{ data: { taker_address: string }[] }>('GET', `${path}?limit=50`, undefined, 1)).data[0]!.taker_address
}

const shownAddress = (page: Page, street: string) => expect(top(page).getByText(street, { exact: true })).toBeVisible()

async function submit(page: Page, shop: Shop, create: string) {
  // Two quick taps must still make one order, which the count of requests to the create path
  // shows.
  await button(page, '提交订单').dblclick()
  await expect.poll(() => shop.posts(create)).toBe(1)
  // An order may also stand at 待发货 at once, without a popup for payment.
  await expect(page.getByText('支付订单').or(top(page).getByText('待发货'))).toBeVisible()
}

test.beforeEach(async ({ loginAs }) => loginAs(1))

for (const name of ['the shop', 'the point mall'] as const) {
  test(`an order from ${name} goes to the address on its page, though the other phone makes another one the usual one`, async ({ browser, context, page, shop }) => {
    const { create, open } = checkouts[name]
    await open(page)
    await shownAddress(page, HOME)

    const other = await phoneOf(1, browser, context)
    await other.goto('/app/pages/member/address')
    await top(other).locator('.card', { hasText: OFFICE }).getByText('设为默认').click()
    // The change must have taken effect before the order is submitted, or the test would pass
    // without having tested it.
    await expect(top(other).locator('.card', { hasText: OFFICE }).getByText('默认', { exact: true })).toBeVisible()

    await submit(page, shop, create)
    expect(await addressOf(shop, create)).toBe(HOME)
  })
}

/** The shop refuses every price for some addresses. */
const sendNotTo = (page: Page, refuses: (asksFathers: boolean) => boolean) => page.route('**/order*/calculate*', async (route) => {
  // Address and body are joined so that the id is found in either. `address_id=3` and
  // `"address_id":3` both match, while `address_id=30` doesn't, because of the word boundary.
  const asked = decodeURIComponent(route.request().url()) + route.request().postData()
  await (refuses(/address_id\W+3\b/.test(asked)) ? route.fulfill({ json: { code: 0, msg: '该地区不发货', data: null } }) : route.continue())
})

for (const name of ['the shop', 'a flash sale'] as const) {
  test(`who has their usual address where ${name} doesn't send chooses another one`, async ({ page, shop }) => {
    const { create, open } = checkouts[name]
    // Refuses each price not asked for the third address, so the page opens without one for the
    // usual address.
    await sendNotTo(page, asksFathers => !asksFathers)
    await open(page)
    await button(page, '换个地址').click()
    await page.getByRole('radio', { name: FATHERS }).first().click()
    await shownAddress(page, FATHERS)
    await submit(page, shop, create)
    expect(await addressOf(shop, create)).toBe(FATHERS)
  })

  test(`an address to which ${name} doesn't send gives way to the one on the page`, async ({ page, shop }) => {
    const { create, open } = checkouts[name]
    // The other way round: the page opens normally, and the refusal comes with the choice of the
    // new address.
    await sendNotTo(page, asksFathers => asksFathers)
    await open(page)
    await shownAddress(page, HOME)
    await top(page).getByText(HOME, { exact: true }).click()
    await page.getByRole('radio', { name: FATHERS }).first().click()
    await expect(page.getByText('该地区不发货')).toBeVisible()
    // The refused choice must not stick, or the page would show an address other than the one its
    // price was made for.
    await shownAddress(page, HOME)
    await submit(page, shop, create)
    expect(await addressOf(shop, create)).toBe(HOME)
  })
}
