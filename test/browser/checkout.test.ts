/*
 * Places orders the way members do, from the cart or straight from a goods page, and looks at the
 * created order as well as the screen. Most of the work lies in timing: parts of the page load on
 * their own, and the order has to wait for those that decide its price or contents. Failures are
 * staged before the step that meets them and lifted before the retry.
 */
import type { Page } from '@playwright/test'
import { button, expect, pay, playAnswer, saveAddress, test, top } from './support/app'

const submit = (page: Page) => button(page, '提交订单').click()

/**
 * Waits for the payment address, so that lookups made afterwards don't run against the cart.
 */
async function openFromCart(page: Page) {
  await page.goto('/addon/shop/pages/goods/cart')
  await page.getByText('结算').click()
  await expect(page).toHaveURL(/order\/payment/)
}

test('from the cart to a paid order, with the coupon that fits', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await openFromCart(page)
  await expect(top(page).getByText('新粮尝鲜券')).toBeVisible()
  await expect(top(page).getByText('245')).toBeVisible()
  // The answer is held back so that the button can be seen disabled while the order is being
  // created; otherwise that moment could pass too quickly.
  const release = await playAnswer(page, 'shop/order_create/create', 'late')
  await submit(page)
  await expect(button(page, '提交订单')).toHaveAttribute('aria-disabled', 'true')
  await release()
  await pay(page, 'balance')
  const [order] = (await shop.api<{ data: { order_no: string; order_money: string; status: string }[] }>('GET', 'shop/order?page=1', undefined, 1)).data
  // The next test sees 265 before the coupon arrives, so 245.80 shows that the coupon really went
  // into the order.
  expect(order).toMatchObject({ order_money: '245.80', status: '2' })
  await expect(top(page).getByText(order!.order_no)).toBeVisible()
})

test('an order waits for its coupons, and for whether there is an invoice, however late or lost their answers are', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  // Both answers must be arranged before the page opens, since it asks for them while loading.
  const release = await playAnswer(page, 'shop/order_create/coupon*', 'late')
  const lost = { text: '', status: 502 }
  await shop.trouble({ path: 'shop/config/invoice', ...lost })
  await openFromCart(page)
  const order = button(page, '提交订单')
  // The total is already there, but without the coupon. An order sent now would cost the member
  // more, so the button has to stay disabled.
  await expect(top(page).getByText('265')).toBeVisible()
  await expect(order).toHaveAttribute('aria-disabled', 'true')
  await release()
  await expect(top(page).getByText('新粮尝鲜券')).toBeVisible()

  // On another visit both are lost.
  await shop.trouble({ path: 'shop/config/invoice', ...lost }, { path: 'shop/order_create/coupon', ...lost })
  // The reload makes the page ask for everything anew, this time with both answers failing.
  await page.reload()
  const again = top(page).getByRole('button', { name: '加载失败，点此重试' })
  await expect(again).toHaveCount(2)
  // Tapping now must not create an order. Both retry buttons remain, and the single post counted
  // at the end shows that nothing went out here.
  await order.click()
  await expect(order).toHaveAttribute('aria-disabled', 'false')
  await expect(again).toHaveCount(2)
  await shop.trouble()
  // Two buttons carry the same name, so the first retry is chosen by its text. Once that has
  // worked one is left, and the plain click further down is unambiguous.
  await again.filter({ hasText: '发票信息' }).click()
  await expect(top(page).getByText('不需要发票')).toBeVisible()
  await again.click()
  await expect(top(page).getByText('新粮尝鲜券')).toBeVisible()
  await submit(page)
  await expect(page.getByText('支付订单')).toBeVisible()
  const { data } = await shop.api<{ data: { order_money: string }[] }>('GET', 'shop/order?page=1', undefined, 1)
  // The price proves that the coupon was applied after the retry, and the count that the early tap
  // sent nothing.
  expect([data[0]!.order_money, await shop.posts('shop/order_create/create')]).toEqual(['245.80', 1])
})

test('an order to be collected names what is missing, one thing after another', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await openFromCart(page)
  await top(page).getByRole('tab', { name: '门店自提' }).click()
  await expect(top(page).getByText('蓝榆舍 未来科技城店')).toBeVisible()
  const field = (name: string) => top(page).getByLabel(name, { exact: true })

  // The name, the phone and the time are missing in turn. Each submit may name just the next one,
  // so they have to be filled in this order.
  await field('姓名').fill('')
  await submit(page)
  await expect(page.getByText('请输入姓名')).toBeVisible()
  await field('姓名').fill('周一航')
  await field('预留手机').fill('139')
  await submit(page)
  await expect(page.getByText('请输入正确的手机号')).toBeVisible()
  await field('预留手机').fill('13912348802')
  await submit(page)
  await expect(page.getByText('请选择自提时间')).toBeVisible()

  await top(page).getByText('选择提货时间').click()
  // Tomorrow's slot still lies ahead at whatever hour the test runs.
  await page.getByRole('tab', { name: /明天/ }).click()
  await page.getByText('14:00-15:00').click()
  // The store is changed after the time was picked. The order must carry the new store and still
  // keep the time.
  await top(page).getByText('蓝榆舍 未来科技城店').click()
  await page.getByRole('dialog', { name: '请选择门店' }).getByText('蓝榆舍 滨江店').click()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(top(page).getByRole('button', { name: '蓝榆舍 滨江店' })).toBeVisible()
  await submit(page)
  await expect(page.getByText('支付订单')).toBeVisible()
  const [created] = await shop.log('shop/order_create/create')
  // The date in front of the slot depends on the day of the run, so just the hours are compared.
  expect(created!.body).toMatchObject({
    delivery: { take_store_id: 3, taker_name: '周一航', taker_mobile: '13912348802', buyer_ask_delivery_time: expect.stringContaining('14:00-15:00') },
  })
})

test('a member without an address adds one on the way and comes back with it', async ({ page, shop, loginAs }) => {
  await loginAs(3)
  // Just the first calculation fails (times: 1), so the page offers to load again and the retry
  // succeeds.
  await shop.trouble({ path: 'shop/order_create/calculate', code: 0, msg: '系统繁忙', times: 1 })
  await page.goto('/addon/shop/pages/goods/detail?goods_id=10')
  await page.getByText('立即购买').click()
  await page.getByRole('button', { name: '确定' }).click()
  await top(page).getByText('重新加载').click()
  // Without an address the order stops at a toast, and the page stays open for adding one.
  await submit(page)
  await expect(page.getByText('请选择收货地址')).toBeVisible()

  await top(page).getByText('添加收货地址').click()
  await page.getByText('新增收货地址').click()
  await expect(page).toHaveURL(/address_edit/)
  await saveAddress(page)
  await expect(top(page).getByRole('button', { name: '榆荫路1号' })).toBeVisible()
  // The address list must be gone as well: saving leads past it, back to the order.
  await expect(page.getByText('新增收货地址')).toBeHidden()
  await submit(page)
  await expect(page.getByText('支付订单')).toBeVisible()
})

test('goods on top of a service are sent, and stay in sight while others are offered', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto('/addon/shop/pages/goods/detail?goods_id=25')
  await page.getByText('立即购买').click()
  await page.getByRole('button', { name: '确定' }).click()
  // The locator is looked up anew at each use, so it means whichever offer is first at that
  // moment.
  const take = top(page).getByRole('button', { name: '一键购买' }).first()
  await expect(top(page).getByText('带灯指甲剪')).toBeVisible()

  // The 700 ms leave time to see the old offers disabled while new ones are on their way.
  await shop.trouble({ path: 'shop_impulse_buy/list', late: 700 })
  await top(page).getByText('换一换').click()
  await expect(take).toHaveAttribute('aria-disabled', 'true')
  // Waits until the old offer has gone. Otherwise the tap could land on goods that are just being
  // replaced.
  await expect(top(page).getByText('带灯指甲剪')).toBeHidden()
  await take.click()
  // The order began with a service alone. The goods taken on top bring the delivery tabs with
  // them.
  await expect(top(page).getByRole('tab', { name: '快递配送' })).toHaveAttribute('aria-selected', 'true')
  // What was taken stays, though it isn't offered for the other way.
  await shop.trouble({ path: 'shop_impulse_buy/list', data: { list: [], is_show_change: 1 } })
  await top(page).getByRole('tab', { name: '门店自提' }).click()
  await expect(take).toBeHidden()
  await expect(top(page).getByText('棉绳拔河玩具')).toBeVisible()
  await shop.trouble()
  // Reducing the single piece to none takes the goods out of the order, and the delivery tabs
  // leave with it.
  await top(page).getByRole('button', { name: '减少' }).click()
  await expect(top(page).getByRole('tab', { name: '快递配送' })).toBeHidden()

  // Other goods follow also when those taken leave the order for them, and with them its delivery.
  await take.click()
  await expect(top(page).getByRole('tab', { name: '快递配送' })).toBeVisible()
  // Asking for other offers also drops the goods just taken, so the order is a service alone
  // again.
  await top(page).getByText('换一换').click()
  await expect(top(page).getByRole('tab', { name: '快递配送' })).toBeHidden()
  await expect(take).toHaveAttribute('aria-disabled', 'false')
  await expect(top(page).getByText('带灯指甲剪')).toBeHidden()
})
