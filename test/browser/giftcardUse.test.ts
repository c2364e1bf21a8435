/*
 * Drives the gift card pages in a real browser from the moment a card is in the bag: its value
 * goes to the balance, its goods are ordered, it is given, received or activated. The page does
 * the tapping, while the API, called in a member's name, prepares the other side and tells what
 * the server really holds. Trouble such as a lost, late or refused answer has to be arranged
 * before the tap whose request it is meant for. Expected numbers are mostly differences from a
 * count or balance read earlier in the same test, so that reading has to come first.
 */
import type { Locator, Page } from '@playwright/test'
import type { LoggedRequest } from '../../demo/world'
import { button, expect, playAnswer, type Shop, signIn, test, top } from './support/app'

const PAGES = '/addon/shop_giftcard/pages'

interface Card { card_id: number; status: string; total_num: number; use_num: number }
/**
 * The last argument says in whose name the call goes out. A test can so act as another member
 * while the page stays logged in as it was.
 */
type Ask = { api: <T>(method: string, path: string, data?: unknown, member?: number) => Promise<T> }

/**
 * The list is asked for with a limit of 50, so counts and differences built on it hold only while
 * a member has fewer cards than that.
 */
const cardsOf = async (shop: Ask, member: number) => (await shop.api<{ data: Card[] }>('GET', 'shop_giftcard/card/list?limit=50', undefined, member)).data
/**
 * The balance arrives as text. Without the conversion, adding 50 to it would join two strings
 * instead of summing.
 */
const balanceOf = async (shop: Ask, member: number) => Number((await shop.api<{ balance: string }>('GET', 'member/member', undefined, member)).balance)

/** Somebody else takes the phone and opens a link. */
async function openAs(page: Page, member: number, url: string) {
  // Storage belongs to the address that is open, so the page must already show the app when this
  // runs. Clearing comes first, so that nothing kept for the last member reaches the next one;
  // then the token is written directly, for id 2 as member-2-test, and the load that follows
  // starts with it.
  await page.evaluate((id) => {
    localStorage.clear()
    localStorage.setItem('wapToken', `member-${id}-test`)
  }, member)
  await page.goto(url)
}

// Runs before every test here, so a test about a guest has to clear the storage itself.
test.beforeEach(({ loginAs }) => loginAs(1))

test('a card\'s value comes to the balance once, also when the answer is lost or late', async ({ page, shop }) => {
  const before = await balanceOf(shop, 1)
  await page.goto(`${PAGES}/my_card_list`)
  await top(page).getByText('50元').first().click()
  // The answer never reaches the page, yet the dialog below must appear: the page has to find out
  // in another way that the value has arrived.
  await playAnswer(page, 'shop_giftcard/records/use/balance', 'lost')
  await button(page, '去使用').dblclick()
  const dialog = page.getByRole('dialog', { name: '恭喜您 到账成功！' })
  await expect(dialog.getByText('50元已充值到您的账户中~')).toBeVisible()
  await dialog.getByRole('button', { name: '关闭' }).click()
  await expect(button(page, '已使用')).toBeVisible()
  // Compared as nearly equal, because sums of decimal money can differ in the last binary digits.
  expect(await balanceOf(shop, 1)).toBeCloseTo(before + 50)

  await page.goto(`${PAGES}/use_card?card_id=1004`)
  // The answer is held until release is called, so both taps of the double click fall into the
  // wait.
  const release = await playAnswer(page, 'shop_giftcard/records/use/balance', 'late')
  await button(page, '去使用').dblclick()
  release()
  // The locator made before the page change still works, since it is looked up anew at each use.
  await dialog.getByRole('button', { name: '去看看' }).click()
  await expect(page).toHaveURL(/member\/balance/)
  // Two posts for two cards, though each was tapped twice. The balance has grown by 50 from the
  // first card and 200 from the second, 250 together.
  expect([await shop.posts('shop_giftcard/records/use/balance'), await balanceOf(shop, 1)]).toEqual([2, expect.closeTo(before + 250)])
})

test('an answer that holds nothing is told as no success: for a card\'s value, a gift, a printed card', async ({ page, shop }) => {
  // Member 2 gives one of their cards through the API, so that member 1 has a gift to receive. Its
  // id is only known now and goes into the address below.
  const { give_id } = await shop.api<{ give_id: number }>('POST', 'shop_giftcard/card/give', { card_id: 1013 }, 2)
  const ways = [
    { request: 'records/use/balance', at: 'use_card?card_id=1004', name: '去使用' },
    { request: 'card/receive', at: `receive_info?give_id=${give_id}`, name: '立即领取' },
    { request: 'card/activate', at: 'activate', name: '激活卡片' },
  ]
  // All three requests get an answer that arrives in good order but carries an empty list. Success
  // may be told only for what the answer really holds.
  await shop.trouble(...ways.map(({ request }) => ({ path: `shop_giftcard/${request}`, data: [] })))
  for (const { request, at, name } of ways) {
    await page.goto(`${PAGES}/${at}`)
    // Only the activation has fields, and it sends nothing while they are empty. The text needn't
    // fit a real card, since the answer is arranged anyway.
    if (at === 'activate') for (const field of ['卡片编号', '卡片密码']) await top(page).getByLabel(field).fill('LYS20270101')
    await button(page, name).click()
    // Waits until the request has gone out. A hidden dialog is also true before anything has
    // happened, so without this the checks below could pass too early.
    await expect.poll(() => shop.posts(`shop_giftcard/${request}`)).toBe(1)
    await expect(button(page, name)).toBeEnabled()
    await expect(page.getByRole('dialog')).toBeHidden()
  }
})

test('who is refused sees how it stands: a card used on another phone, a gift that somebody else has taken', async ({ page, shop }) => {
  await page.goto(`${PAGES}/use_card?card_id=1004`)
  await expect(button(page, '去使用')).toBeVisible()
  // The card is used behind the page's back, and only after the button was seen. Done earlier, the
  // page would load with the card already used and the refusal would never be met.
  await shop.api('POST', 'shop_giftcard/records/use/balance', { card_id: 1004 }, 1)
  await button(page, '去使用').click()
  await expect(page.getByText('该礼品卡已使用')).toBeVisible()
  await expect(button(page, '已使用')).toBeVisible()
  await expect(page.getByRole('dialog')).toBeHidden()

  const { give_id } = await shop.api<{ give_id: number }>('POST', 'shop_giftcard/card/give', { card_id: 1013 }, 2)
  await page.goto(`${PAGES}/receive_info?give_id=${give_id}`)
  await expect(button(page, '立即领取')).toBeVisible()
  // Member 3 takes the gift while the open page still offers it, so the tap that follows comes
  // second.
  await shop.api('POST', 'shop_giftcard/card/receive', { give_id }, 3)
  await button(page, '立即领取').click()
  await expect(page.getByText('来晚了，礼品卡已被领完')).toBeVisible()
  await expect(page).not.toHaveURL(/receive_info/)
  expect((await cardsOf(shop, 1)).some(({ card_id }) => card_id === 1013)).toBe(false)
})

test('goods of a card cost nothing but their delivery, and a closed order gives the pieces back', async ({ page, shop }) => {
  // A function and not a value, because the number of used pieces changes during the test and has
  // to be read from the server each time.
  const card = async () => (await cardsOf(shop, 1)).find(({ card_id }) => card_id === 1006)!
  await page.goto(`${PAGES}/use_card?card_id=1006`)
  await button(page, '去使用').click()
  // Tapped with nothing chosen yet: the page must ask for a choice instead of going on.
  await button(page, '确认兑换').click()
  await expect(page.getByText('请选择需要兑换的商品')).toBeVisible()
  const more = top(page).getByRole('button', { name: '增加' })
  // One piece of the first kind and two of the second make the three that the card allows, shown
  // as 3/3.
  await more.first().click()
  await more.nth(1).click()
  await more.nth(1).click()
  await expect(top(page).getByText('3/3')).toBeVisible()
  await expect(more).toHaveCount(2)

  const release = await playAnswer(page, 'shop_giftcard/records/use/goods', 'late')
  await button(page, '确认兑换').dblclick()
  release()
  await expect(top(page).getByText('价格明细')).toBeVisible()
  // Delivery is switched to pickup and back before ordering. The submit button must be enabled
  // again before it is tapped.
  await top(page).getByRole('tab', { name: '门店自提' }).click()
  await top(page).getByRole('tab', { name: '快递配送' }).click()
  await expect(button(page, '提交订单')).toBeEnabled()
  await button(page, '提交订单').dblclick()
  await expect(page.getByText('余额支付')).toBeVisible()
  // One exchange and one order in spite of the double taps. The card counts 5 used pieces; the 3
  // of this order are among them, as closing it brings the count down to 2.
  expect([await shop.posts('shop_giftcard/records/use/goods'), await shop.posts('shop/order_create/create'), (await card()).use_num]).toEqual([1, 1, 5])

  const [order] = (await shop.api<{ data: { order_id: number; order_money: string; activity_type: string }[] }>('GET', 'shop/order?status=1', undefined, 1)).data
  // The goods themselves add nothing to the sum, so what is left to pay is the delivery.
  expect(order).toMatchObject({ activity_type: 'giftcard', order_money: '8.00' })
  await shop.api('PUT', `shop/order/close/${order!.order_id}`, {}, 1)
  expect(await card()).toMatchObject({ use_num: 2, status: 'can_use' })
})

test('a card that must be taken whole shows what is sold out, and the checkout why it can\'t go on', async ({ page, shop }) => {
  // The server's real answer is taken as a base and only the first item's stock is set to 0, so
  // the page gets complete data in all other respects.
  const card = await shop.api<{ cardGoods: object[] }>('GET', 'shop_giftcard/card/1007', undefined, 1)
  const [first, ...others] = card.cardGoods
  await shop.trouble(
    { path: 'shop_giftcard/card/1007', data: { ...card, cardGoods: [{ ...first, stock: 0 }, ...others] } },
    { path: 'shop/order_create/calculate', code: 0, msg: '原味豆腐猫砂库存不足' },
  )
  await page.goto(`${PAGES}/use_card?card_id=1007`)
  // Exactly one, because the other items keep their stock. The card can still be sent to the
  // checkout, where the server's own message has to be shown.
  await expect(top(page).getByText('该商品已售罄')).toHaveCount(1)
  await button(page, '去使用').click()
  await expect(top(page).getByText('原味豆腐猫砂库存不足')).toBeVisible()
  await top(page).getByText('返回', { exact: true }).click()
  await expect(button(page, '去使用')).toBeVisible()
})

/** The address that the friend gets. The page may have asked for its link before the tap. */
async function copyLink(page: Page, shop: Shop): Promise<string> {
  await page.getByText('复制小程序链接').click()
  // Waits for exactly one logged request. That is why the log is emptied before returning: a
  // second call in the same test would otherwise count two and fail.
  await expect.poll(() => shop.log('poster/shortlink')).toHaveLength(1)
  const [{ query }] = await shop.log('poster/shortlink') as [LoggedRequest]
  await shop.clearLog()
  // The two parts are joined without a separator, so the question mark has to come with one of
  // them.
  return `${query.page}${query.query}`
}

test('a card is given with a blessing: the first friend has it, once, and the giver finds it under the given ones only', async ({ page, shop }) => {
  await page.goto(`${PAGES}/use_card?card_id=1004`)
  await button(page, '赠送好友').click()
  // A first tap without a blessing must be stopped with a request to fill one in.
  await button(page, '确定赠送好友').click()
  await expect(page.getByText('请填写您的祝福语').first()).toBeVisible()
  await top(page).getByText('谢谢你一直照顾它').click()
  // While the answer to the give is held back, other words are chosen. The friend must read these
  // later ones, the birthday wish, and not those that stood there at the tap.
  const release = await playAnswer(page, 'shop_giftcard/card/give', 'late')
  await button(page, '确定赠送好友').dblclick()
  await top(page).getByText('生日快乐，也祝它健康长大').click()
  release()
  const receive = await copyLink(page, shop)
  expect(receive).toMatch(/\/receive_info\?give_id=\d+&mid=1$/)

  await openAs(page, 2, receive)
  await expect(top(page).getByText('对方祝您：生日快乐，也祝它健康长大')).toBeVisible()
  // The friend's double tap gets no answer, and still has to end in the success message for one
  // card, with one request sent.
  await playAnswer(page, 'shop_giftcard/card/receive', 'lost')
  await button(page, '立即领取').dblclick()
  await expect(page.getByText('您已成功领取了1张礼品卡~')).toBeVisible()
  await page.getByRole('dialog').getByRole('button', { name: '关闭' }).click()
  await expect(button(page, '已被领取')).toBeVisible()
  await button(page, '查看卡包').click()
  await expect(top(page).getByText('200元')).toBeVisible()

  await openAs(page, 3, receive)
  await expect(page.getByText('来晚了，礼品卡已被领完')).toBeVisible()

  await openAs(page, 1, `${PAGES}/give_list`)
  await top(page).getByText('200元').click()
  await expect(top(page).getByText('周一航')).toBeVisible()
  // The giver's old address of the card must no longer open it: they are told that it doesn't
  // exist and are led back to the bag.
  await page.goto(`${PAGES}/use_card?card_id=1004`)
  await expect(page.getByText('礼品卡不存在')).toBeVisible()
  await expect(page).toHaveURL(/my_card_list/)
  // One number for each of the members 1, 2 and 3, in this order: only the first friend holds the
  // card.
  const holders = await Promise.all([1, 2, 3].map(async member => (await cardsOf(shop, member)).filter(({ card_id }) => card_id === 1004).length))
  expect([holders, await shop.posts('shop_giftcard/card/receive')]).toEqual([[0, 1, 0], 1])
})

test('of three cards each of two friends gets one with words of its own, though the shop was busy and the login ended', async ({ page, shop }) => {
  const GIVE = 'shop_giftcard/card/give_batch'
  // Promise.all keeps the order of the members whichever answer comes first, so the three numbers
  // can be taken apart by position.
  const held = () => Promise.all([1, 2, 3].map(async member => (await cardsOf(shop, member)).length))
  const [mine, first, second] = await held() as [number, number, number]
  const share = async () => {
    const address = await copyLink(page, shop)
    // The share sheet has to be gone before the test taps the page behind it again.
    await expect(page.getByText('分享给好友')).toBeHidden()
    return address
  }

  await page.goto(`${PAGES}/my_card_list`)
  // The text filter also matches the views around the wanted one, so several buttons can be found.
  // The last one in page order is taken.
  await top(page).locator('uni-view', { hasText: '查看卡包' }).getByRole('button', { name: '赠送好友' }).last().click()
  await button(page, '赠送设置').click()
  const dialog = page.getByRole('dialog', { name: '赠送设置' })
  // One card per gift and one per friend: two gifts then use two of the three cards.
  await dialog.getByLabel('赠送数量').fill('1')
  await dialog.getByLabel('限领数量').fill('1')
  await shop.trouble({ path: GIVE, code: 0, msg: '系统繁忙' })
  await dialog.getByRole('button', { name: '确定' }).click()
  await expect(page.getByText('系统繁忙')).toBeVisible()
  const [thanks, birthday] = ['谢谢你一直照顾它', '生日快乐，也祝它健康长大'].map(name => top(page).getByRole('radio', { name })) as [Locator, Locator]
  await thanks.click()
  // This time the server refuses once because the login has ended. The give after the login has to
  // go through, with the chosen words still in place.
  await shop.trouble({ path: GIVE, code: 401, times: 1 })
  await button(page, '确定赠送好友').click()
  await signIn(page, 'linxia')
  await expect(thanks).toBeChecked()
  await button(page, '确定赠送好友').click()
  const links = [await share()]
  await birthday.click()
  await button(page, '确定赠送好友').dblclick()
  links.push(await share())

  // The position gives both the link and the friend: link 0 goes to member 2, link 1 to member 3.
  for (const [place, words] of ['谢谢你一直照顾它', '生日快乐，也祝它健康长大'].entries()) {
    await openAs(page, place + 2, links[place]!)
    await expect(top(page).getByText(`对方祝您：${words}`)).toBeVisible()
    await button(page, '立即领取').click()
    await page.getByRole('dialog').getByRole('button', { name: '关闭' }).click()
    await expect(button(page, '已被领取')).toBeVisible()
  }
  // Member 3 has had a card from the second link; the first link, used up by member 2, must not
  // give them another.
  await openAs(page, 3, links[0]!)
  await expect(page.getByText('来晚了，礼品卡已被领完')).toBeVisible()
  expect(await held()).toEqual([mine - 2, first + 1, second + 1])
})

test('of several cards a friend takes their share, a guest after the login', async ({ page, shop }) => {
  const had = (await cardsOf(shop, 1)).length
  await page.goto(`${PAGES}/receive_info?give_id=5001`)
  await expect(top(page).getByText('您还可以领取2次礼品卡')).toBeVisible()
  // The name of the button after each round: after the first card one more may be taken, after the
  // second none. Each round taps twice, so the difference of 2 below also proves that no double
  // tap took two.
  for (const left of ['立即领取', '已被领取']) {
    await button(page, '立即领取').dblclick()
    await page.getByRole('dialog').getByRole('button', { name: '关闭' }).click()
    await expect(button(page, left)).toBeVisible()
  }
  expect((await cardsOf(shop, 1)).length - had).toBe(2)

  // Without the storage the page belongs to a guest. The first tap then leads to the login, and
  // the card is taken only by another tap afterwards.
  await page.evaluate(() => localStorage.clear())
  await page.goto(`${PAGES}/receive_info?give_id=5001`)
  await button(page, '立即领取').click()
  await signIn(page, 'mimi')
  await button(page, '立即领取').click()
  await expect(page.getByText('您已成功领取了1张礼品卡~')).toBeVisible()
})

test('a second card that never came isn\'t told as received, however late the page learns of the first', async ({ page, shop }) => {
  const had = (await cardsOf(shop, 1)).length
  await page.goto(`${PAGES}/receive_info?give_id=5001`)
  await button(page, '立即领取').click()
  const dialog = page.getByRole('dialog', { name: '恭喜您 领取成功！' })
  await expect(dialog).toBeVisible()
  // Arranged while the first success is still on screen. The page's next look at the gift is held
  // for two seconds, and the second take fails on the server. When the news of the first card
  // arrives at last, it must not pass as proof of the second.
  await shop.trouble({ path: 'shop_giftcard/card/give/5001', late: 2000, times: 1 }, { path: 'shop_giftcard/card/receive', text: '', status: 502 })
  await dialog.getByRole('button', { name: '关闭' }).click()
  await button(page, '立即领取').click()
  await expect(page.getByText('没有收到结果，可能已经成功，请先核对')).toBeVisible()
  await expect(dialog).toBeHidden()
  // The first card only. The failed request wasn't carried out, unlike one arranged with done.
  expect((await cardsOf(shop, 1)).length - had).toBe(1)
})

test('how many cards of a bag are given is set once, within what there is', async ({ page, shop }) => {
  await page.goto(`${PAGES}/my_card_list`)
  await top(page).locator('uni-view', { hasText: '查看卡包' }).getByRole('button', { name: '赠送好友' }).last().click()
  await button(page, '赠送设置').click()
  const dialog = page.getByRole('dialog', { name: '赠送设置' })
  const confirm = dialog.getByRole('button', { name: '确定' })
  const [num, limit] = [dialog.getByLabel('赠送数量'), dialog.getByLabel('限领数量')]
  // Nine is more than the bag holds, so the field falls back to 3; the limit is still empty and is
  // asked for.
  await num.fill('9')
  await confirm.click()
  // The words of its field, too.
  await expect(page.getByRole('paragraph').getByText('每人最多可领数量')).toBeVisible()
  await expect(num).toHaveValue('3')
  // Zero is raised to 1. The limit of 2 is then greater than the number given, and the dialog
  // stays open.
  await num.fill('0')
  await limit.fill('2')
  await confirm.click()
  await expect(page.getByText('每人最多可领数量不可大于本次赠送数量')).toBeVisible()
  await expect(num).toHaveValue('1')
  // Two given with a limit of two is the edge that passes, since the limit may equal the number.
  await num.fill('2')
  await confirm.dblclick()
  await expect(dialog).toBeHidden()
  await top(page).getByText('自定义祝福语').click()
  await top(page).getByLabel('请填写您的祝福语').fill('好好照顾它')
  await button(page, '确定赠送好友').click()
  await expect(page.getByText('分享给好友')).toBeVisible()
  const gives = (await shop.log('shop_giftcard/card/give_batch')).map(({ body }) => body as { give_id: number; give_num: number; limit_num: number; blessing: string })
  // Requests that name no give_id yet are counted apart: the double tap on the confirm button must
  // not add a third.
  expect(gives.filter(({ give_id }) => !give_id)).toHaveLength(2)
  expect(gives.at(-1)).toMatchObject({ give_num: 2, limit_num: 2, blessing: '好好照顾它' })
})

test('a printed card is activated once; after a lost answer the member looks first', async ({ page, shop }) => {
  // The activation has to work even though this request is never answered.
  await shop.trouble({ path: 'shop_giftcard/config', noAnswer: true })
  await page.goto(`${PAGES}/activate`)
  const [number, key] = [top(page).getByLabel('卡片编号'), top(page).getByLabel('卡片密码')]
  // Typed with blanks and full-width digits. The activation below succeeds with this very input,
  // so it has to be brought into plain form on the way.
  await number.fill(' LYS 2027 ０１０１')
  await button(page, '激活卡片').click()
  await expect(page.getByText('请输入卡片密码').last()).toBeVisible()
  await key.fill('000000')
  await button(page, '激活卡片').click()
  await expect(page.getByText('卡片编号或密码不正确')).toBeVisible()

  const had = (await cardsOf(shop, 1)).length
  await key.fill('668899')
  await playAnswer(page, 'shop_giftcard/card/activate', 'lost')
  await button(page, '激活卡片').dblclick()
  // The page can't tell when the card is there, as its answer is lost; the server's list can.
  await expect.poll(async () => (await cardsOf(shop, 1)).length).toBe(had + 1)
  await expect(button(page, '激活卡片')).toBeEnabled()
  await button(page, '激活卡片').click()
  await page.getByText('去看看').click()
  await expect(page).toHaveURL(/my_card_list/)
  await expect(top(page).getByText('100元').first()).toBeVisible()
  // The wrong password made one request and the lost activation another. The tap without a
  // password, the second half of the double tap and the tap afterwards sent none.
  expect([(await cardsOf(shop, 1)).length, await shop.posts('shop_giftcard/card/activate')]).toEqual([had + 1, 2])
  // The password must not stay behind in the browser's storage after use.
  expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toContain('668899')
})

test('after a lost answer that nothing explains, the next tap finds the card instead of taking another', async ({ page, shop }) => {
  const had = (await cardsOf(shop, 1)).length
  await page.goto(`${PAGES}/receive_info?give_id=5001`)
  await expect(button(page, '立即领取')).toBeVisible()
  // With done the server does hand over the card, but the page gets an error. Its way to check,
  // asking for the gift again, is cut off as well.
  await shop.trouble({ path: 'shop_giftcard/card/receive', done: true, text: '', status: 502 }, { path: 'shop_giftcard/card/give/5001', text: '', status: 502 })
  await button(page, '立即领取').click()
  await expect(page.getByText('没有收到结果，可能已经成功，请先核对')).toBeVisible()
  // The app has looked for itself by then, in vain.
  await expect(button(page, '立即领取')).not.toHaveAttribute('aria-disabled', 'true')
  // Called without arguments it ends the arranged trouble, so the next tap can find the card that
  // was already taken.
  await shop.trouble()
  await button(page, '立即领取').click()
  await expect(page.getByText('您已成功领取了1张礼品卡~')).toBeVisible()
  expect((await cardsOf(shop, 1)).length - had).toBe(1)
})

test('who takes a gift while the login ends logs in and takes it then', async ({ page, shop }) => {
  await page.goto(`${PAGES}/receive_info?give_id=5001`)
  await shop.trouble({ path: 'shop_giftcard/card/receive', code: 401, msg: '请先登录', times: 1 })
  await button(page, '立即领取').click()
  await signIn(page, 'mimi')
  // The refused take isn't repeated by itself after the login; it needs this tap.
  await button(page, '立即领取').click()
  await expect(page.getByText('您已成功领取了1张礼品卡~')).toBeVisible()
})

test('a guest comes back from the login to the card that is to be activated; its password is kept nowhere', async ({ page }) => {
  // Runs at the start of every document, so the page begins as a guest. It would also wipe a fresh
  // login if the page were loaded anew, so the way through the login has to do without that.
  await page.addInitScript(() => localStorage.clear())
  await page.goto(`${PAGES}/activate`)
  const [number, key] = [top(page).getByLabel('卡片编号'), top(page).getByLabel('卡片密码')]
  await number.fill('LYS20270101')
  await key.fill('668899')
  await button(page, '激活卡片').click()
  await signIn(page, 'mimi')
  // The number survives the way to the login, the password doesn't and has to be typed again.
  await expect(number).toHaveValue('LYS20270101')
  await expect(key).toHaveValue('')
  expect(await page.evaluate(() => JSON.stringify([localStorage, location.href]))).not.toContain('668899')
  await key.fill('668899')
  await button(page, '激活卡片').click()
  await expect(page.getByText('您已成功激活了1张礼品卡~')).toBeVisible()
})

test('a link alone gives no card away', async ({ page, shop, loginAs }) => {
  await loginAs(1)
  await page.goto(`${PAGES}/give?card_id=1004`)
  // Waiting for the new address first gives the page its chance to send something. Only then does
  // an empty log mean that opening the link gave nothing away.
  await expect(page).toHaveURL(/card_bag|my_card_list/)
  expect(await shop.log('shop_giftcard/card/give')).toEqual([])
})
