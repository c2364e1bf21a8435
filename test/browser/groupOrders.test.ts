/*
 * Follows a group order after it is placed: paying, inviting, waiting for the group's end, closing
 * and refunding. Member 1 is logged in on the page, while member 2 acts through the API. Taps are
 * doubled and answers lost on purpose, and the server's list of orders or refunds then tells
 * whether something happened once, twice or not at all.
 */
import type { Page } from '@playwright/test'
import { button, expect, pay, playAnswer, test, top } from './support/app'

const PAGES = '/addon/pintuan/pages'
/**
 * Looks inside the modal alone, so that the same word on the page beneath isn't tapped.
 */
const answer = (page: Page, text: string) => page.locator('uni-modal').getByText(text, { exact: true }).click()

interface Order { order_id: number; order_no: string; order_status: string; group_id: number | ''; group_status: string; pintuan_id: number }
interface Shop { api: <T>(method: string, path: string, data?: unknown, member?: number) => Promise<T> }

/** What the server has of a member's orders, the latest first. */
const ordersOf = async (shop: Shop, member = 1) => (await shop.api<{ data: Order[] }>('GET', 'pintuan/order/list?limit=50', undefined, member)).data
const ofGroup = async (shop: Shop, group: number) => (await ordersOf(shop)).find(({ group_id }) => group_id === group)!

/** 周一航 takes a place in a group, and pays for it. */
async function joinAs2(shop: Shop, { pintuan_id, group_id }: Order, sku: number) {
  // Activity and group come from the leader's order, but the SKU has to be given by the caller and
  // must fit that activity.
  const wanted = { pintuan_id, group_id, join_type: 'join_group', ladder: 1, is_single_buy: 0, sku_data: { id: sku, num: 1 } }
  const { order_id } = await shop.api<{ order_id: number }>('POST', 'pintuan/order/create', wanted, 2)
  await shop.api('POST', 'pay', { trade_type: 'pintuan', trade_id: order_id, type: 'balancepay' }, 2)
}

test.beforeEach(async ({ loginAs }) => loginAs(1))

test('a group that its leader opens and a friend fills; the invitation leads to the goods with the group', async ({ page, shop }) => {
  test.slow()
  // Kept to compare with later: the double tap on 提交订单 may add one order and no more.
  const before = await ordersOf(shop)
  await page.goto(`${PAGES}/goods/detail?pintuan_id=8`)
  await button(page, '发起拼团').click()
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await expect(top(page).getByText('价格明细')).toBeVisible()
  await button(page, '提交订单').dblclick()
  await pay(page, 'balance')

  await expect(page).toHaveURL(/pintuan\/pages\/order\/detail\?order_no=/)
  await expect(top(page).getByText('再邀请1人即可拼团成功')).toBeVisible()
  // The latest comes first, so the new order is split off here and the rest must be as many as
  // before.
  const [mine, ...others] = await ordersOf(shop)
  expect(others).toHaveLength(before.length)
  expect(mine).toMatchObject({ order_status: 'payment', group_status: 'process' })

  await button(page, '邀请好友参团').click()
  await page.getByText('复制小程序链接').click()
  await expect.poll(async () => (await shop.log('poster/shortlink')).length).toBe(1)
  expect((await shop.log('poster/shortlink'))[0]!.query).toMatchObject({ page: `${PAGES}/goods/detail`, query: expect.stringContaining(`group_id=${mine!.group_id}`) })

  // Needs the group_id from the order above; with this second place paid the group is complete.
  await joinAs2(shop, mine!, 71701)
  await page.goto(`${PAGES}/my_spell?status=success`)
  await expect(top(page).getByText('拼团成功 订单已生成').first()).toBeVisible()
  await top(page).getByText('斜口陶瓷碗').first().click()
  await expect(top(page).getByText('已有2人参团')).toBeVisible()
  await top(page).getByText('查看订单').click()
  await expect(top(page).getByText('已付款')).toBeVisible()
  await expect(top(page).getByText('支付流水号')).toBeVisible()
})

test('an order whose group has filled up isn\'t paid, and can be closed', async ({ page, shop }) => {
  await page.goto(`${PAGES}/order/list?status=wait_pay`)
  await button(page, '支付').click()
  await expect(page.getByText('抱歉，当前团人数已满')).toBeVisible()
  await expect(page.getByText('支付订单')).toBeHidden()
  await top(page).getByText('云朵深睡窝').click()
  // The first message has to be gone, or the next check could be satisfied by it without the
  // second tap having done anything.
  await expect(page.getByText('抱歉，当前团人数已满')).toBeHidden()
  await button(page, '去支付').click()
  await expect(page.getByText('抱歉，当前团人数已满')).toBeVisible()
  await expect(page.getByText('支付订单')).toBeHidden()
  await expect(button(page, '去支付')).toHaveAttribute('aria-disabled', 'false')
  await button(page, '关闭订单').click()
  await answer(page, '确定')
  await expect(top(page).getByText('已关闭')).toBeVisible()
  // The payment sheet's data wasn't even requested: the refusal came before it, from the list and
  // from the order's page alike.
  expect((await shop.log()).filter(({ path }) => path.startsWith('pay/info'))).toEqual([])
  expect((await ofGroup(shop, 103)).order_status).toBe('close')
})

test('a page that stands open past its group\'s end waits quietly for the result, and only while it shows', async ({ page, shop }) => {
  const { order_no } = await ofGroup(shop, 109)
  // The first three requests get these in turn. After them the value of later counts, which the
  // test changes on its way.
  const answers = ['ends soon', 'lost', 'refused']
  let asked = 0
  let later = 'ended'
  await page.route(`**/api/pintuan/order/detail/${order_no}*`, async (route) => {
    const now = answers[asked++] ?? later
    if (now === 'lost') return route.fulfill({ status: 502, body: '' })
    if (now === 'refused') return route.fulfill({ json: { code: 0, msg: '系统繁忙', data: null } })
    // The real reply is fetched and just the end and state of the group are altered, so the rest
    // of the page has true data.
    const response = await route.fetch()
    const reply = await response.json()
    // The time is written without a zone, eight hours ahead of UTC. At 04:00:00 UTC "ends soon"
    // gives 12:01:00, and the other cases 11:59:59, a second ago.
    const expires = new Date(Date.now() + 8 * 3600_000 + (now === 'ends soon' ? 60_000 : -1000)).toISOString()
    Object.assign(reply.data.group_info, { expire_time: expires.slice(0, 19).replace('T', ' ') })
    if (now === 'failed') {
      reply.data.group_info.status = 'failed'
      Object.assign(reply.data.order_info, { status: 'close', status_name: '已关闭' })
    }
    await route.fulfill({ response, json: reply })
  })
  // Installed before the page opens, so that the timers it starts obey runFor.
  await page.clock.install()
  await page.goto(`${PAGES}/order/detail?order_no=${order_no}`)
  await expect(top(page).getByText('再邀请1人即可拼团成功')).toBeVisible()
  // One second more than the minute that was left.
  await page.clock.runFor(61_000)
  await expect(top(page).getByText('正在确认拼团结果')).toBeVisible()
  await expect(button(page, '邀请好友参团')).toBeHidden()
  await expect(async () => {
    await page.clock.runFor(3000)
    // The fourth request proves that neither the lost nor the refused answer stopped the page from
    // asking. Each round moves the clock on by three seconds until that is so.
    expect(asked).toBeGreaterThan(3)
  }).toPass()

  // Another page on top: nothing is asked for.
  await top(page).getByText('手撕鸡胸肉条').click()
  await expect(button(page, '发起拼团')).toBeVisible()
  // Twenty seconds under another page must not raise this number.
  const until = asked
  await page.clock.runFor(20_000)
  expect(asked).toBe(until)
  // Changed while the order's page is covered, so the result can come to light only if that page
  // asks again when it shows.
  later = 'failed'
  await page.goBack()
  await expect(top(page).getByText('已关闭')).toBeVisible()
  // The refusal's message was part of the quiet waiting and isn't to be seen.
  await expect(page.getByText('系统繁忙')).toBeHidden()
})

test('a refund is asked for once, though its answer is lost, then looked up, and taken back', async ({ page, shop }) => {
  await page.goto(`${PAGES}/order/list`)
  await top(page).getByText('斜口陶瓷碗').click()
  await button(page, '申请退款').click()
  await top(page).getByText('退款原因').click()
  await page.getByRole('radio', { name: '质量问题' }).click()
  // The request's answer is lost, so the page can't learn the refund's number from it and still
  // has to arrive at the refund.
  await playAnswer(page, 'pintuan/order/refund/apply', 'lost')
  await button(page, '提交').dblclick()
  await expect(page).toHaveURL(/refund\/detail\?order_refund_no=PT/)
  await expect(top(page).getByText('待商家处理')).toBeVisible()
  const refunds = () => shop.api<{ data: { status: string }[] }>('GET', 'pintuan/order/refund/list', undefined, 1)
  // One new refund before the older refused one: neither the second tap nor the lost answer led to
  // another.
  expect((await refunds()).data.map(({ status }) => status)).toEqual(['refund_wait', 'refund_refuse'])

  await top(page).getByText('查看', { exact: true }).click()
  await expect(top(page).getByText('买家申请仅退款')).toBeVisible()
  await page.goto(`${PAGES}/refund/list`)
  // The newest refund comes first, as the list of states above shows, so this takes back the one
  // just made.
  await button(page, '取消退款').first().click()
  await answer(page, '确定')
  await expect(top(page).getByText('已取消')).toBeVisible()
  expect((await refunds()).data.map(({ status }) => status)).toEqual(['refund_close', 'refund_refuse'])
  // With the refund withdrawn the order counts as paid again.
  expect((await ofGroup(shop, 110)).order_status).toBe('payment')
})
