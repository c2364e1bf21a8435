/*
 * Follows the buying of gift cards in the browser, from the home page over card, checkout and
 * payment to the list of orders. What the page shows is compared with the member's orders on the
 * server, which come latest first, so that the newest is at index 0. The middle part repeats one
 * purchase under four kinds of failing answer to show that exactly one order results. The rest
 * deals with choices and orders that must outlast a login, a reload or a late answer.
 */
import type { Page } from '@playwright/test'
import { button, expect, pay, playAnswer, signIn, test, top } from './support/app'

const PAGES = '/addon/shop_giftcard/pages'
const CREATE = 'shop_giftcard/order_create/create'
const VALUE_CARD = '蓝榆舍心意储值卡'

/**
 * The name is matched by a part of it, so an amount that begins another one, such as 20 for 200,
 * would find both.
 */
const value = (page: Page, yuan: number) => top(page).getByRole('radio', { name: `￥${yuan}` })

interface Order { order_id: number; status: number; num: number; balance: string; card_cover: string; order_money: string; have_count: number }
interface Shop { api: <T>(method: string, path: string, data?: unknown, member?: number) => Promise<T> }

/** What the server has of 林小满's orders, the latest first. */
const ordersOf = async (shop: Shop) => (await shop.api<{ data: Order[] }>('GET', 'shop_giftcard/order?limit=50', undefined, 1)).data

test('from the home page to three cards of another value and cover, paid and in the bag', async ({ page, shop, loginAs }) => {
  // Triples the time limit, since this test walks the whole way from the home page to the paid
  // order.
  test.slow()
  await loginAs(1)
  const before = await ordersOf(shop)
  await page.goto('/')
  await top(page).getByText('礼品卡', { exact: true }).click()
  await expect(top(page).getByText(VALUE_CARD)).toBeVisible()
  expect((await shop.log('shop_giftcard/giftcard/components'))[0]!.query).toEqual({ num: '6', giftcard_ids: '', category_id: '', order: '' })
  await top(page).getByText('全部礼品卡').click()
  await top(page).getByRole('tab', { name: '猫咪礼物' }).click()
  await expect(top(page).getByText(VALUE_CARD)).toBeHidden()
  await top(page).getByRole('tab', { name: '储值卡', exact: true }).click()
  await top(page).getByText(VALUE_CARD).click()

  await expect(top(page).getByText('￥95.00')).toBeVisible()
  await top(page).getByRole('radio', { name: '卡面2' }).click()
  await value(page, 200).click()
  const num = top(page).getByLabel('数量')
  // More than can be bought at once: the total of 18612.00 is 99 times the price of 188.00, so 150
  // has been cut down to 99.
  await num.fill('150')
  // The field has to be left before the total is read.
  await num.blur()
  await expect(top(page).getByText('￥18612.00')).toBeVisible()
  await num.fill('3')
  await num.blur()
  await expect(top(page).getByText('￥564.00')).toBeVisible()
  await button(page, '立即购买').dblclick()

  await expect(top(page).getByText('200元储值卡')).toBeVisible()
  await top(page).getByText('订单留言').click()
  await page.getByRole('dialog').locator('textarea').fill('一起送给三位朋友')
  await page.getByRole('button', { name: '提交', exact: true }).click()
  await button(page, '提交订单').dblclick()
  await pay(page, 'WeChat')

  await expect(page).toHaveURL(/order_detail\?order_id=/)
  await expect(top(page).getByText('已完成')).toBeVisible()
  await expect(top(page).getByText('一起送给三位朋友')).toBeVisible()
  await expect(button(page, '查看卡包')).toBeVisible()
  const after = await ordersOf(shop)
  // One order although both the buy and the submit button were tapped twice. Its sum is 3 times
  // 188.00, that is 564.00.
  expect(after.length - before.length).toBe(1)
  expect(after[0]).toMatchObject({ status: 2, num: 3, balance: '200.00', card_cover: 'upload/card/gift-blue.svg', order_money: '564.00', have_count: 3 })

  await page.goBack()
  await expect(value(page, 100)).toBeChecked()
  await expect(num).toHaveValue('3')
})

test('a late answer takes nothing back that the member has chosen meanwhile', async ({ page, loginAs }) => {
  await loginAs(1)
  await page.goto(`${PAGES}/detail?giftcard_id=1`)
  await button(page, '立即购买').click()
  await expect(top(page).getByText('100元储值卡')).toBeVisible()
  const release = await playAnswer(page, 'shop_giftcard/giftcard/1*', 'late')
  // The wait is set up before going back, since the request could otherwise be over before anyone
  // listens. It is awaited before the choice, so the held answer is surely older than the choice
  // it must not undo.
  const asked = page.waitForRequest(/giftcard\/giftcard\/1/)
  await page.goBack()
  await asked
  await value(page, 200).click()
  await release()
  await expect(value(page, 200)).toBeChecked()
  await button(page, '立即购买').click()
  await expect(top(page).getByText('200元储值卡')).toBeVisible()
})

// Makes one test for each way of failing. Where the page learns the outcome, late or refused, it
// goes on to the payment; where it doesn't, lost or 502, it sends the member to look at the
// orders.
for (const how of ['lost', 'a code 502', 'late', 'refused'] as const) {
  test(`an order whose answer is ${how} is there once`, async ({ page, shop, loginAs }) => {
    await loginAs(1)
    const before = (await ordersOf(shop)).length
    await page.goto(`${PAGES}/detail?giftcard_id=2`)
    await expect(top(page).getByText('该兑换卡可在以下商品中任选5件兑换')).toBeVisible()
    await button(page, '立即购买').click()
    await expect(top(page).getByText('毛孩子玩具任选卡')).toBeVisible()
    // Stays a function that does nothing in the refused case, where there is no answer to let go.
    let release = () => {}
    if (how === 'refused') await shop.trouble({ path: CREATE, code: 0, msg: '系统繁忙', times: 1 })
    else release = await playAnswer(page, CREATE, how)
    await button(page, '提交订单').dblclick()

    if (how === 'late') {
      // The request must be on its way before its answer is released, and the double tap may have
      // sent only one.
      await expect.poll(() => shop.posts(CREATE)).toBe(1)
      release()
    } else if (how === 'refused') {
      await expect(page.getByText('系统繁忙')).toBeVisible()
      // A clear refusal has made no order, so a second tap may simply send again.
      expect(await ordersOf(shop)).toHaveLength(before)
      await button(page, '提交订单').click()
    } else {
      await expect(page.getByText('没有收到结果，可能已经成功，请先核对')).toBeVisible()
      // Here an order may already exist. The second tap must not send another one but offer the
      // way to the list.
      await button(page, '提交订单').click()
      await page.locator('uni-modal').getByText('去看看').click()
      await expect(page).toHaveURL(/order_list/)
    }
    if (how === 'late' || how === 'refused') {
      await expect(page.getByText('支付订单')).toBeVisible()
      // Closing the payment leaves the order unpaid and leads to its own page, so both ways end
      // where it can be seen as waiting for payment.
      await page.getByRole('button', { name: '关闭' }).last().click()
      await expect(page).toHaveURL(/order_detail/)
    }
    await expect(top(page).getByText('待付款').last()).toBeVisible()
    expect(await ordersOf(shop)).toHaveLength(before + 1)
  })
}

test('a guest looks around, and comes back from the login to the same card', async ({ page, shop }) => {
  await page.goto(`${PAGES}/list`)
  await top(page).getByText('猫咪到家见面礼').click()
  await expect(top(page).getByText('原味豆腐猫砂')).toBeVisible()
  await button(page, '立即购买').click()
  await expect(page).toHaveURL(/auth/)
  await signIn(page, 'linxia')
  await expect(page).toHaveURL(/detail\?giftcard_id=3/)
  // The server hasn't told yet who has logged in.
  await shop.trouble({ path: 'member/member', late: 3000 })
  await page.reload()
  await button(page, '立即购买').click()
  await expect(top(page).getByText('￥168.00').first()).toBeVisible()
  await expect(page).toHaveURL(/payment/)
})

test('what a guest has chosen outlasts the login, and so does an order when the login ends at it', async ({ page, shop }) => {
  await page.goto(`${PAGES}/detail?giftcard_id=1`)
  await value(page, 200).click()
  // Two cards of 200 at 188.00 each give the 376.00 expected after both logins.
  await top(page).getByRole('button', { name: '增加' }).click()
  await button(page, '立即购买').click()
  await signIn(page, 'linxia')
  await expect(value(page, 200)).toBeChecked()
  await button(page, '立即购买').click()
  await expect(top(page).getByText('￥376.00')).toBeVisible()
  // The login ends exactly at the order, once. The checkout has to come back with the same sum and
  // be ready for another try.
  await shop.trouble({ path: CREATE, code: 401, times: 1 })
  await button(page, '提交订单').click()
  await signIn(page, 'linxia')
  await expect(top(page).getByText('￥376.00')).toBeVisible()
  await button(page, '提交订单').click()
  await expect(page.getByText('支付订单')).toBeVisible()
})

test('orders: one is closed, one paid; cards that were given away aren\'t looked for in the bag', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  const choice = { giftcard_data: { giftcard_id: 6, num: 1, balance: '', material_id: 61 } }
  // The order can't be made without the key that this calculation returns, and both calls have to
  // describe the same choice.
  const { order_key } = await shop.api<{ order_key: string }>('GET', 'shop_giftcard/order_create/calculate?giftcard_data[giftcard_id]=6&giftcard_data[num]=1&giftcard_data[material_id]=61', undefined, 1)
  await shop.api('POST', CREATE, { order_key, ...choice }, 1)

  await page.goto(`${PAGES}/order_list?status=1`)
  await expect(button(page, '关闭订单')).toHaveCount(2)
  // With this new order there are two unpaid ones. The last in the list is the older, so the new
  // one is left to be paid.
  await button(page, '关闭订单').last().click()
  await page.locator('uni-modal').getByText('确定', { exact: true }).click()
  await expect(button(page, '关闭订单')).toHaveCount(1)
  await top(page).getByText('狗狗散步装备卡').click()
  await button(page, '去支付').click()
  await pay(page, 'WeChat')
  await expect(button(page, '查看卡包')).toBeVisible()
  // Latest first: the new order is paid and has its card, the older one is closed and has none.
  expect((await ordersOf(shop)).slice(0, 2)).toMatchObject([{ status: 2, have_count: 1 }, { status: -1, have_count: 0 }])

  await page.goto(`${PAGES}/order_detail?order_id=4003`)
  await expect(top(page).getByText('该卡已转赠')).toBeVisible()
  await page.goto(`${PAGES}/order_detail?order_id=4004`)
  await expect(top(page).getByText('已关闭')).toBeVisible()
  await expect(button(page, '首页')).toBeHidden()
})
