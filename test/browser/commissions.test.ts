/*
 * Reads a distributor's commission lists and shares card codes from them, always starting as
 * member 1. The expected sums come from the server, not from fixed numbers. Answers are delayed,
 * lost or replaced to check that rows, sums and links belong to the tab or card on screen,
 * whichever answer arrives last.
 */
import type { Page } from '@playwright/test'
import { button, expect, playAnswer, test, top } from './support/app'

const PAGES = '/addon/shop_fenxiao/pages'

/**
 * The name matches in part, so a tab is found with or without the sum in brackets behind its
 * label.
 */
const tab = (page: Page, name: string) => top(page).getByRole('tab', { name })
/**
 * The match is exact, so a tab label that carries a sum isn't counted among the rows.
 */
const state = (page: Page, name: string) => top(page).getByText(name, { exact: true })

test.beforeEach(({ loginAs }) => loginAs(1))

test('the commissions on goods: all, settled and pending with their sums, whatever order the answers come in', async ({ page, shop }) => {
  await shop.api('POST', 'shop_fenxiao/fenxiao/agreement/sign', undefined, 1)
  await page.goto(`${PAGES}/index`)
  await top(page).getByRole('link', { name: '商品订单' }).click()
  await expect(tab(page, '全部')).toHaveAttribute('aria-selected', 'true')
  await expect(state(page, '未结算')).toHaveCount(6)
  // Both sums are formatted by the server and put into the labels unchanged, so the comparison is
  // one of texts.
  const { fenxiao_commission, unsettlement } = await shop.api<Record<string, string>>('GET', 'shop_fenxiao/order/fenxiao/stat', undefined, 1)
  await expect(tab(page, '已结算')).toHaveText(`已结算(${fenxiao_commission})`)
  await expect(tab(page, '待结算')).toHaveText(`待结算(${unsettlement})`)

  // From here on the sums can't be read again. The labels must keep those they have instead of
  // losing them.
  await shop.trouble({ path: 'shop_fenxiao/order/fenxiao/stat', text: '', status: 502 })
  // The pattern catches just the pending list. Its answer is held back while the settled list is
  // asked for and shown, then let go as the older of the two.
  const release = await playAnswer(page, 'shop_fenxiao/order/fenxiao?*is_settlement=0*', 'late')
  await tab(page, '待结算').click()
  await tab(page, '已结算').click()
  // The settled rows have to stand before the release, or the held answer wouldn't be the one that
  // comes too late.
  await expect(state(page, '已结算')).toHaveCount(10)
  await release()
  await expect(state(page, '未结算')).toHaveCount(0)
  await expect(state(page, '已结算')).toHaveCount(10)
  await expect(tab(page, '待结算')).toHaveText(`待结算(${unsettlement})`)
  // Each tab asked once. The two narrower tabs also send 'has', while the full list sends 'all'
  // for both.
  expect((await shop.log('shop_fenxiao/order/fenxiao')).map(({ query }) => [query.is_settlement, query.commission_filter])).toEqual([['all', 'all'], ['0', 'has'], ['1', 'has']])

  // The value in the address picks the tab that opens, here 0 for pending.
  await page.goto(`${PAGES}/order?isSettlement=0`)
  await expect(tab(page, '待结算')).toHaveAttribute('aria-selected', 'true')
  await expect(state(page, '未结算').first()).toBeVisible()
})

test('a list is closed only when the shop says so', async ({ page, shop }) => {
  for (const [name, path, notice] of [['agent_list', 'agent', '渠道代理设置未开启'], ['team_dividend', 'team', '团队分红设置未开启']]) {
    // An empty log is expected below, so requests of the earlier round must not be in it.
    await shop.clearLog()
    await shop.trouble({ path: `shop_fenxiao/order/${path}/config`, data: { is_open: 0 } })
    await page.goto(`${PAGES}/${name}`)
    await expect(top(page).getByText(notice!)).toBeVisible()
    // A closed list isn't even asked for. The settings request has a longer path and doesn't count
    // here.
    expect(await shop.log(`shop_fenxiao/order/${path}`)).toEqual([])

    // A failed settings request doesn't mean closed: the list is read and shown, and the notice
    // stays away.
    await shop.trouble({ path: `shop_fenxiao/order/${path}/config`, text: '', status: 502 })
    await page.reload()
    await expect(state(page, '已结算').first()).toBeVisible()
    await expect(top(page).getByText(notice!)).toBeHidden()
  }
})

test('after a failure the whole page is read again', async ({ page, shop }) => {
  await shop.trouble({ path: 'shop_fenxiao/*', text: '', status: 502 })
  // Once the app has started, it asks again by itself.
  await page.goto(`${PAGES}/card_order_list`, { waitUntil: 'networkidle' })
  await expect(button(page, '重新加载')).toBeVisible()
  // Without an answer the label stands alone, with no empty brackets and no invented zero.
  await expect(tab(page, '已结算')).toHaveText('已结算')
  await shop.trouble()
  await button(page, '重新加载').click()
  await expect(top(page).getByText('林小满')).toBeVisible()
  // Not just the list is read again but the sum too, recognisable by its two decimals.
  await expect(tab(page, '已结算')).toHaveText(/^已结算\(\d+\.\d\d\)$/)
  await expect(top(page).getByText('购买人:栗子妈').first()).toBeVisible()
})

/** What the sheet's short links were asked for so far. */
const links = async (shop: { log: (path: string) => Promise<{ query: unknown }[]> }) => (await shop.log('poster/shortlink')).map(({ query }) => query)
/**
 * Serves twice: the whole object is what a short link is expected to ask for, and its page is
 * opened later as the friend.
 */
const activation = (key: string) => ({ page: `/addon/${key}/pages/card_secret/activate`, query: '?share_code=gift' })
const copyLink = (page: Page) => page.getByRole('button', { name: '复制小程序链接' }).click()

test('a card code is copied, or shared by a link that activates this very card for a friend', async ({ page, shop, context }) => {
  // Without these permissions the browser refuses the readText call below.
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  await page.goto(`${PAGES}/card_secret_list`)
  await button(page, '复制卡号卡密').first().click()
  await expect(page.getByText('复制成功')).toBeVisible()
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe('卡号: AM202700027\n卡密: 739105')

  // Cards of other kinds have the same ids.
  const release = await playAnswer(page, 'ai_member_card/card_secret/fenxiao_share', 'late')
  await button(page, '分享').first().dblclick({ delay: 60 })
  await tab(page, 'SVIP会员卡').click()
  // The other kind of card must be on screen before the held answer is released.
  await expect(top(page).getByText('卡号: SV202700016')).toBeVisible()
  // The link that comes now isn't one of the cards that show.
  await release()
  await button(page, '分享').first().click()
  await copyLink(page)
  // The sheet has to close before the next tab is tapped, as it lies over the page.
  await expect(page.getByRole('dialog')).toBeHidden()
  await tab(page, 'AI会员卡').click()
  await button(page, '分享').first().click()
  await copyLink(page)
  // There are two links, in the order of the two copies. The answer that came after the change of
  // tab must not have made a third.
  await expect.poll(() => links(shop)).toEqual([activation('svip_card'), activation('ai_member_card')])
  // The AI card was tapped twice at first and once more later. One post shows that the late answer
  // was kept and used for the last tap.
  expect(await shop.posts('ai_member_card/card_secret/fenxiao_share')).toBe(1)

  // Changes the member by writing the token into the storage of the open page; the next load
  // starts with it. The stored member id is removed so that the earlier member's isn't carried
  // over.
  const openAs = async (member: number, url: string) => {
    await page.evaluate((id) => {
      localStorage.setItem('wapToken', `member-${id}-test`)
      localStorage.removeItem('wap_member_id')
    }, member)
    await page.goto(url)
  }
  await openAs(2, `${activation('svip_card').page}?share_code=gift`)
  await page.getByRole('checkbox').click()
  await page.getByRole('button', { name: '立即激活' }).click()
  await expect(page.getByText('已成功开通会员卡')).toBeVisible()
  await openAs(1, `${PAGES}/card_secret_list`)
  await tab(page, 'SVIP会员卡').click()
  await expect(top(page).getByText('领取人:周一航')).toBeVisible()
  // One card fewer is left to activate, as the friend has used the shared one.
  await expect(state(page, '未激活')).toHaveCount(1)
})

test('a card that couldn\'t be shared can be tried again, and one that is used up tells so', async ({ page, shop }) => {
  await page.goto(`${PAGES}/card_secret_list`)
  // The button must come back to life without a sheet opening, since there is no code to build a
  // link from. The next tap asks again and succeeds.
  await playAnswer(page, 'ai_member_card/card_secret/fenxiao_share', 'lost')
  await button(page, '分享').first().click()
  await expect(button(page, '分享').first()).toHaveAttribute('aria-disabled', 'false')
  await expect(page.getByRole('dialog')).toBeHidden()
  await button(page, '分享').first().click()
  await expect(page.getByRole('dialog')).toBeVisible()
  await page.getByRole('button', { name: '取消分享' }).click()

  // Another member uses up the second card behind the page's back. The list still offers to share
  // it, so the refusal has to come from the server at the tap.
  await shop.api('POST', 'ai_member_card/card_secret/activate', { card_no: 'AM202700040', password: '204816' }, 2)
  await button(page, '分享').nth(1).click()
  await expect(page.getByText('该卡密已不能分享')).toBeVisible()
  await expect(page.getByRole('dialog')).toBeHidden()
})
