/*
 * Takes orders of a flash sale through their whole life: placed, paid, closed, refunded and
 * redeemed by code. Each test acts in the browser as member 1 and then asks the server through
 * shop.api what really happened, because a page may show success that the server knows nothing of.
 * Answers that are lost or late are played on purpose, to see that nothing is ordered twice and
 * that no barcode lands at the wrong code.
 */
import type { Page } from '@playwright/test'
import { button, expect, pay, placeOf, playAnswer, test, top } from './support/app'

const PAGES = '/addon/seckill/pages'
/**
 * The search stays inside the modal and wants the exact text, so a button of the same name on the
 * page beneath isn't hit.
 */
const answer = (page: Page, text: string) => page.locator('uni-modal').getByText(text, { exact: true }).click()

interface Order { id: number; status: number; refund_status: number; num: number }
interface Shop { api: <T>(method: string, path: string, data?: unknown, member?: number) => Promise<T> }

/** What the server has of 林小满's orders, the latest first. */
const ordersOf = async (shop: Shop) => (await shop.api<{ data: Order[] }>('GET', 'seckill/order?limit=50', undefined, 1)).data
/**
 * This goes straight to the server for one piece in slot 2 and leaves the order unpaid, which
 * spares a test the way through the pages.
 */
const order = (shop: Shop, sku_id: number, seckill_id: number) =>
  shop.api<{ order_id: number }>('POST', 'seckill/order/create', { sku_id, num: 1, seckill_id, time_id: 2, is_seckill: 1 }, 1)

async function openCheckout(page: Page, sku: number, sale: number) {
  await page.goto(`${PAGES}/goods/detail?sku_id=${sku}&seckill_id=${sale}&time_id=2`)
  await button(page, '立即抢购').click()
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await expect(top(page).getByText('价格明细')).toBeVisible()
}

test.beforeEach(async ({ loginAs }) => loginAs(1))

test('from the goods to a paid order, a refund for it, and back', async ({ page, shop }) => {
  test.slow()
  const before = await ordersOf(shop)
  await openCheckout(page, 1801, 1)
  await expect(top(page).getByText('￥44.50').first()).toBeVisible()
  await top(page).getByText('榆荫路18号').click()
  await page.getByText('东信大厦A座1206').click()
  await expect(top(page).getByText('文三路398号 东信大厦A座1206', { exact: true })).toBeVisible()
  // The second tap of the double click must not place a second order; the count below has to grow
  // by exactly one.
  await button(page, '提交订单').dblclick()
  await expect(page.getByText('找朋友帮忙付')).toBeHidden()
  await pay(page, 'balance')

  await expect(page).toHaveURL(/seckill\/pages\/order\/detail\?order_id=/)
  await expect(top(page).getByText('已付款')).toBeVisible()
  await expect(top(page).getByText('秒杀场次')).toBeVisible()
  await expect(top(page).getByText('东信大厦A座1206')).toBeVisible()
  expect((await ordersOf(shop)).length - before.length).toBe(1)

  await page.goto(`${PAGES}/order/list`)
  await top(page).getByRole('tab', { name: '已付款' }).click()
  await top(page).getByText('云朵深睡窝 可拆洗').first().click()
  await button(page, '申请退款').click()
  await top(page).getByText('退款原因').click()
  await page.getByRole('radio', { name: '质量问题' }).click()
  // Done, but nobody hears of it.
  await playAnswer(page, 'seckill/refund/apply', 'lost')
  await button(page, '提交').click()
  // Although the answer was lost, the page has to find the refund that the server made, rather
  // than report a failure.
  await expect(page).toHaveURL(/refund\/detail/)
  await expect(top(page).getByText('待商家处理')).toBeVisible()
  await expect(top(page).getByText('￥44.50')).toHaveCount(2)
  // The order itself stays paid with status 1; only refund_status tells that a refund is asked
  // for.
  expect((await ordersOf(shop))[0]).toMatchObject({ status: 1, refund_status: 1 })

  await button(page, '取消退款').click()
  await answer(page, '确定')
  await expect(top(page).getByText('已取消')).toBeVisible()
  await page.goBack()
  // A cancelled refund leaves the order as it was, so the page must offer 申请退款 once more when it
  // is shown again.
  await expect(button(page, '申请退款')).toBeVisible()
})

test('an unpaid order is closed from its card, another one paid from its page', async ({ page, shop }) => {
  const { order_id } = await order(shop, 1001, 2)
  await page.goto(`${PAGES}/order/list?status=0`)
  // The two are the order just made and 4001, which was there before. The latest stands first, so
  // last() closes 4001 and the new one is left to be paid.
  await expect(button(page, '关闭订单')).toHaveCount(2)
  await button(page, '关闭订单').last().click()
  await answer(page, '确定')
  await expect(button(page, '关闭订单')).toHaveCount(1)

  await top(page).getByText('羽毛逗猫棒 可伸缩').click()
  await button(page, '去支付').click()
  await pay(page, 'balance')
  await expect(page).toHaveURL(new RegExp(`order_id=${order_id}$`))
  await expect(top(page).getByText('已付款')).toBeVisible()
  await expect(button(page, '去支付')).toBeHidden()
  // The filter keeps the server's order, the latest first: 1 is the new order, now paid, and -1 is
  // 4001, now closed.
  expect((await ordersOf(shop)).filter(({ id }) => id === 4001 || id === order_id).map(({ status }) => status)).toEqual([1, -1])
})

test('an order without an answer is there once, and the next try asks first', async ({ page, shop }) => {
  const before = await ordersOf(shop)
  await openCheckout(page, 1601, 3)
  await playAnswer(page, 'seckill/order/create', 'lost')
  await button(page, '提交订单').click()
  await expect(page.getByText('没有收到结果，可能已经成功，请先核对')).toBeVisible()
  // The page can't know whether the first try succeeded, so this tap must bring up the question
  // instead of a second request. The count below shows that one order was made.
  await button(page, '提交订单').click()
  await answer(page, '去看看')
  await expect(page).toHaveURL(new RegExp(`${PAGES}/order/list`))
  expect((await ordersOf(shop)).length - before.length).toBe(1)
  // The address that was shown, though nobody has chosen it.
  const { address_id } = (await shop.log('seckill/order/create'))[0]!.body as { address_id: unknown }
  // String() lets the id pass as a number or as text.
  expect(String(address_id)).toBe('1')
  // Nothing was to be paid.
  await top(page).getByText('猫薄荷小鱼抱枕').click()
  await expect(top(page).getByText('已付款')).toBeVisible()
})

test('goods that are sent need an address; a new one comes along to the checkout', async ({ page, shop }) => {
  // The addresses have to be gone before the checkout opens, or it would propose one of them by
  // itself.
  for (const id of [1, 2, 3]) await shop.api('DELETE', `member/address/${id}`, undefined, 1)
  await openCheckout(page, 1001, 2)
  await button(page, '提交订单').click()
  await expect(page.getByText('请选择收货地址')).toBeVisible()
  // The page refuses by itself: no request may reach the server without an address.
  expect(await shop.log('seckill/order/create')).toEqual([])

  await top(page).getByText('添加收货地址').click()
  await page.getByRole('button', { name: '新增收货地址' }).click()
  const field = (label: string) => page.getByLabel(label, { exact: true })
  await field('收货人').fill('林小满')
  await field('手机号码').fill('13812346207')
  await field('详细地址').fill('榆荫路20号')
  await page.getByRole('button', { name: '请选择地区' }).click()
  // The order matters: the cities appear only after the province is chosen, and the districts
  // after the city.
  for (const area of ['浙江省', '杭州市', '临平区']) await page.getByRole('option', { name: area }).click()
  await page.getByText('保存', { exact: true }).click()

  await expect(page).toHaveURL(/seckill\/pages\/order\/payment/)
  await expect(top(page).getByText('榆荫路20号', { exact: true })).toBeVisible()
  await button(page, '提交订单').click()
  await expect(page.getByText('支付订单')).toBeVisible()
  expect(await ordersOf(shop)).toContainEqual(expect.objectContaining({ status: 0, taker_address: '榆荫路20号' }))
})

test('each code shows its own barcode, however late it comes', async ({ page, shop }) => {
  const barcodes: string[] = []
  page.on('response', async (response) => {
    // This notes which picture the server named for which code, as "code path", for the comparison
    // at the end. The listener has to be there before the page loads, or the first answer would be
    // missed.
    if (response.url().includes('getBarCode')) barcodes.push(`${new URL(response.url()).searchParams.get('code')} ${(await response.json()).data.barcode}`)
  })
  const release = await playAnswer(page, 'seckill/order/getBarCode?*', 'late')
  await page.goto(`${PAGES}/order/detail?order_id=4003`)
  await expect(top(page).getByText('核销信息 1/ 3(已使用/总数)')).toBeVisible()
  await expect(top(page).getByText('9940035754')).toBeVisible()
  // Only the code in view has asked for its barcode so far. Its answer is held back, so the one
  // asked for next will arrive first.
  await expect.poll(async () => (await shop.log('seckill/order/getBarCode')).length).toBe(1)

  // The inner img is there only once a picture has come, so its absence shows that a code is still
  // waiting.
  const barcode = (code: string) => top(page).locator('uni-swiper-item', { hasText: code }).getByRole('img', { name: '条形码' }).locator('img')
  const box = await placeOf(top(page).locator('uni-swiper'))
  // A swipe that is over within one frame may go unseen.
  await expect(async () => {
    await page.mouse.move(box.x + 300, box.y + 200)
    await page.mouse.down()
    await page.mouse.move(box.x + 40, box.y + 200, { steps: 5 })
    await page.mouse.up()
    // The short limit lets a swipe that went unseen be repeated soon.
    await expect(top(page).getByText('9940037487')).toBeInViewport({ timeout: 2000 })
  }).toPass()
  await expect(barcode('9940037487')).toBeAttached()
  // The second code has its picture while the first is still empty. Had the answer been put down
  // by arrival and not by code, it would stand here.
  await expect(barcode('9940035754')).not.toBeAttached()
  release()
  await expect(barcode('9940035754')).toBeAttached()
  const pictures = await Promise.all(['9940035754', '9940037487'].map(async code => `${code} ${await barcode(code).getAttribute('src')}`))
  // The last part of each address is the name of the picture; a set of size 2 means that the two
  // codes don't share one.
  expect(new Set(pictures.map(picture => picture.split('/').at(-1)))).toHaveProperty('size', 2)
  for (const told of barcodes) {
    const [code, path] = told.split(' ')
    // The src may have a host in front of the path, so it need only contain what the server named
    // for that code.
    expect(pictures.find(picture => picture.startsWith(code!))).toContain(path)
  }

  await top(page).getByText('核销记录').click()
  await expect(top(page).getByText('9940034021')).toBeVisible()
  await expect(top(page).getByText('蓝榆舍 未来科技城店')).toBeVisible()
})
