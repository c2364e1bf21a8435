/*
 * Checks pages drawn from a design, a JSON text with global settings and a list of widgets. Tests
 * set the design either by handing it to shop for diy/diy or by rewriting goods details on their
 * way to the browser; both use the same function to write the JSON. It has to be in place before
 * the page is opened or returned to. The first tests lay each look of a table over the widgets
 * found in the folders, while the others each settle one behaviour, such as taps, tabs or
 * carousels.
 */
import { readdirSync } from 'node:fs'
import type { Page } from '@playwright/test'
import { nameOfWidget } from '../../src/diy/widgetName'
import { expect, runUntil, type Shop, stopClock, test } from './support/app'
import { faintTexts } from './support/ink'

type Item = { componentName: string; id?: string } & Record<string, unknown>

/** Every widget that stands in a folder, but those of one goods. */
const names = readdirSync('src', { recursive: true, encoding: 'utf8' })
  .filter(file => /components\/diy\/[^/]+\/index\.vue$/.test(file))
  .map(nameOfWidget)
  .filter(name => !name.includes('GoodsDetail'))

/**
 * An item's own id is spread last and wins. Two items without ids become widget-0 and widget-1,
 * even when their componentName is the same.
 */
const design = (items: Item[], global = {}) => JSON.stringify({ global, value: items.map((item, place) => ({ id: `widget-${place}`, ...item })) })
/**
 * The spread is shallow: a bottomTabBar given in global replaces the hidden one as a whole.
 */
const showDesign = (shop: Shop, items: Item[], global = {}) => shop.trouble({ path: 'diy/diy', data: { id: 1, title: '设计', value: design(items, { bottomTabBar: { isShow: false }, ...global }) } })
const PAGE = '/app/pages/index/diy?name=DIY_SAMPLES'

/** The next goods pages are drawn by what this makes of their design. */
const drawGoods = (page: Page, change: (items: Item[]) => Item[] | undefined, global = {}) => page.route(/\/api\/(shop\/goods|pintuan|friend_help)\/detail\?/, async (route) => {
  const response = await route.fetch()
  const json = await response.json()
  // Group and help answers hold the goods one level deeper. This is a reference into json, so what
  // is set on it below goes out with json.
  const reply = json.data.pintuan_info ?? json.data.friend_help_info ?? json.data
  const items = change(JSON.parse(reply.diy_detail_info.value).value)
  // An undefined list makes the whole member undefined, and it is dropped when json becomes text:
  // the goods then have no design at all. An empty list is truthy and would give a design without
  // widgets. The former global settings are not carried over.
  reply.diy_detail_info = items && { ...reply.diy_detail_info, value: design(items, global) }
  await route.fulfill({ response, json })
})

/** Grounds for the widget and for whatever stands in it, and no colour for any text. */
const on = (box: string, part: string) => (sample: Item): Item => {
  // Returning undefined from the reviver removes a member at any depth. The pattern is anchored:
  // color, textColor and numColor go, bgColor stays. The way through text also makes a deep copy,
  // so the sample is left as it was.
  const item: Item = JSON.parse(JSON.stringify(sample, (key, value) => (/^(num)?(text)?color$/i.test(key) ? undefined : value)))
  // Later spreads win: the sample's own style replaces the stock text, and the look replaces both.
  // A style the sample lacks spreads as nothing.
  const each = (names: string[], look: object) => Object.fromEntries(names.map(name => [name, { text: '说明', ...item[name] as object, ...look }]))
  return {
    ...item,
    ...each(['titleStyle', 'moreStyle'], {}),
    ...each(
      ['subTitleStyle', 'btnStyle', 'goodsStyle', 'moduleStyle', 'buyBtn', 'pintuanInfo', 'pintuanTitle', 'friend_helpInfo', 'friend_helpTitle', 'countdown', 'menu', 'sideMenu'],
      { bgColor: part, startBgColor: part, labelText: '热', labelBgColor: part },
    ),
    ...each(['buyStyle', 'originalBuyStyle', 'subTitle'], { startColor: part }),
    countDown: { numberBg: { startColor: part } }, goodsInfo: { startBgColor: part, priceBgColor: box },
    componentStartBgColor: box, componentEndBgColor: '', elementBgColor: part, goodsElementBgColor: part, inComing: { startBgColor: part },
  }
}

/**
 * The ground in each row is for the page and its top bar. The first row's name is more than a
 * label, as the test reads its beginning to decide whether to draw the widgets twice. In the
 * second row typeof is 'object' for arrays too, so { text: 'a', list: [1] } becomes { text: 'a',
 * list: null }.
 */
const looks: [what: string, look: (item: Item) => Item, ground: string][] = [
  ['nothing but their names', ({ componentName }) => ({ componentName, isShow: 1 }), '#F6F6F6'],
  ['null for every group and list', item => Object.fromEntries(Object.entries(item).map(([key, value]) => [key, typeof value === 'object' ? null : value])) as Item, '#F6F6F6'],
  ['light parts on dark', on('#1B1B1B', '#FFE9B8'), '#1B1B1B'],
  ['dark parts on white', on('#FFFFFF', '#1B1B1B'), '#F6F6F6'],
  ['strong colours', on('#EC6A48', '#C3DCF0'), '#C3DCF0'],
  ['two dark colours without an angle', item => ({ ...item, pageStartBgColor: '#111111', pageEndBgColor: '#222222', componentStartBgColor: '' }), '#F6F6F6'],
]

for (const [what, look, ground] of looks) {
  test(`all widgets can be shown and read with ${what}`, async ({ page, shop }) => {
    const faults: string[] = []
    page.on('pageerror', error => faults.push(error.message))
    page.on('console', message => message.type() === 'error' && faults.push(message.text()))
    // The number comes as a function because on goods pages it is known only once the route has
    // rewritten the answer, during goto. A plain number would be read too early, as 0 or as the
    // count of the page before.
    const check = async (address: string, drawn: () => number) => {
      await page.goto(address, { waitUntil: 'networkidle' })
      await expect(page.locator('#componentList > uni-view.text-ink')).toHaveCount(drawn())
      await expect(page.locator('#componentList [aria-busy=true]')).toHaveCount(0)
      // This reading and the next are taken once and do not retry, so the waits above must come
      // first.
      expect(await faintTexts(page), address).toEqual([])
      expect(await page.evaluate(() => document.documentElement.scrollWidth), address).toBe(390)
      expect(faults, address).toEqual([])
    }

    // With long texts.
    const samples = JSON.parse((await shop.api<{ value: string }>('GET', 'diy/diy?name=DIY_CROWDED')).value).value as Item[]
    // Several of a kind, where they are small.
    const all = what.startsWith('nothing') ? [...names, ...names] : names
    // A widget without a sample is no error: find gives undefined, the spread adds nothing, and
    // the look starts from the name alone.
    const items = all.map(name => look({ ...samples.find(({ componentName }) => componentName === name), componentName: name }))
    await showDesign(shop, items, { pageStartBgColor: ground, topStatusBar: { isShow: '1', bgColor: ground }, copyright: { isShow: 1, textColor: '#ccc' } })
    await check(PAGE, () => all.length)

    let count = 0
    await drawGoods(page, items => (count = items.length, items.map(look)), { pageStartBgColor: ground })
    for (const address of ['shop/pages/goods/detail?goods_id=1', 'pintuan/pages/goods/detail?pintuan_id=6', 'friend_help/pages/goods/detail?friend_help_id=6']) {
      await check(`/addon/${address}`, () => count)
    }
  })
}

test('what staff have switched off leaves no band', async ({ page, shop }) => {
  // The three ways to say no take turns: place 0 gets false, 1 gets 0, 2 gets '0', 3 gets false
  // again. With margins set, a widget hidden only in its content would still take up room.
  await showDesign(shop, names.map((componentName, place) => ({ componentName, isShow: [false, 0, '0'][place % 3], margin: { top: 10, bottom: 10, both: 12 } })), { copyright: { isShow: '1' } })
  await page.goto(PAGE)
  await expect(page.getByText('备案号')).toBeVisible()
  // count() does not wait, so the text above must have been seen first.
  expect(await page.locator('#componentList > uni-view').count()).toBe(1)
})

test('one tap opens one page: that of the words, where they have a link of their own', async ({ page, shop }) => {
  const link = { name: '文章', url: '/addon/cms/pages/list' }
  await showDesign(shop, [
    { componentName: 'PintuanOrderInfo', titleStyle: { text: '拼团订单' }, moreStyle: { text: '全部订单', link } },
    { componentName: 'SingleRecommend', titleStyle: { text: '主推' }, moreStyle: { text: '更多', link } },
    { componentName: 'MemberLevel', link: {}, btnStyle: { text: '看权益', link } },
  ])
  await page.goto(PAGE)
  for (const words of ['全部订单', '更多', '看权益']) {
    await page.getByText(words).click()
    await expect(page.getByText('猫咪为什么总爱守着窗台')).toBeVisible()
    // One step back proves that one page was opened: had the tap also set off the widget around
    // the words, a second page would lie between and the address below would differ.
    await page.goBack()
    await expect(page, words).toHaveURL(/index\/diy/)
    await expect(page.getByText(words)).toBeVisible()
  }
  await page.getByText('主推').click()
  await expect(page).toHaveURL(/goods\/detail/)
})

test('a list that staff have changed meanwhile shows its new goods under its new title', async ({ page, shop }) => {
  // Only under 上周 is there a middle tab. Under another title place 1 belongs to 用品, so a page that
  // remembered just the place would show a tab nobody chose.
  const list = (title: string, ...goods_ids: number[]): Item[] => [
    { componentName: 'GoodsList', titleStyle: { text: title }, moreStyle: { text: '更多', link: { name: '文章', url: '/addon/cms/pages/list' } }, source: 'custom', goods_ids },
    { componentName: 'ManyGoodsList', list: [{ title: '狗狗', source: 'custom', goods_ids: [8] }, ...title === '上周' ? [{ title: '猫咪', source: 'custom', goods_ids: [5] }] : [], { title: '用品', source: 'custom', goods_ids: [4] }] },
  ]
  await showDesign(shop, list('上周', 2))
  await page.goto(PAGE)
  await expect(page.getByText('剑麻猫爬架 三层')).toBeVisible()
  await page.getByRole('tab', { name: '猫咪' }).click()
  await expect(page.getByText('三文鱼猫罐头')).toBeVisible()
  await page.getByText('更多').click()
  await expect(page).toHaveURL(/cms/)

  // The design changes while another page lies on top. Opening the address anew instead of going
  // back could not show whether old goods are left over.
  await showDesign(shop, list('本周', 7))
  await page.goBack()
  await expect(page.getByText('本周')).toBeVisible()
  await expect(page.getByText('鲜肉全价猫粮')).toBeVisible()
  await expect(page.getByText('剑麻猫爬架 三层')).toBeHidden()
  // The chosen tab is gone.
  await expect(page.getByRole('tab', { name: '狗狗' })).toHaveAttribute('aria-selected', 'true')
  await expect(page.getByText('耐咬弹力球')).toBeVisible()
})

test('of a list that stays at the top only the tabs do', async ({ page, shop }) => {
  const list = ['推荐', '全部'].map(title => ({ title, source: 'all', num: 12 }))
  await showDesign(shop, [{ componentName: 'ManyGoodsList', position: 'top_fixed', style: 'style-2', list }, ...Array.from({ length: 40 }, (_, place) => ({ componentName: 'Text', text: `后来的第${place}行`, btnStyle: { text: '去看看' } }))])
  await page.goto(PAGE)
  const tab = page.getByRole('tab', { name: '全部' })
  await expect(page.getByText('后来的第39行')).toBeVisible()
  await page.mouse.wheel(0, 900)
  await expect.poll(async () => (await tab.boundingBox())!.y).toBeLessThan(60)
  await tab.click()
  // The click scrolls the last row into view and fails if something lies over it. By then the list
  // is left behind, and its tabs must be too.
  await page.getByText('后来的第39行').click()
  await expect(tab).not.toBeInViewport()
})

test('pictures rest where nobody has told for how long', async ({ page, shop }) => {
  const list = ['第一张', '第二张'].map(text => ({ text, imgUrl: 'upload/banners/new-season.svg' }))
  await showDesign(shop, [{ componentName: 'ImageAds', list, interval: '' }, { componentName: 'CarouselSearch', search: { isShow: 0 }, swiper: { list, interval: '0' } }, { componentName: 'Text', text: '后来' }])
  await stopClock(page)
  await page.goto(PAGE)
  await runUntil(page, '后来')
  // Six steps of 500 make three seconds of page time. An interval of '' or '0' taken as zero
  // milliseconds would have moved the first picture away by then. Its text stands in both widgets,
  // hence places 0 and 1.
  for (let time = 0; time < 6; time++) {
    await page.clock.runFor(500)
    for (const place of [0, 1]) await expect(page.getByText('第一张').nth(place)).toBeInViewport()
  }
})

test('a bar at the top has its logo beside a title in the middle, too', async ({ page, shop }) => {
  for (const style of ['style-2', 'style-3', 'style-4']) {
    await showDesign(shop, [], { title: '蓝榆', topStatusBar: { isShow: true, style, textAlign: 'center', imgUrl: 'upload/nav/ai.svg' } })
    await page.goto(PAGE)
    await expect(page.locator('img[src*="nav/ai.svg"]'), style).toBeAttached()
  }
})

test('a picture that greets shows once it has come, and once only', async ({ page, shop }) => {
  const greet = (imgUrl: string) => showDesign(shop, [{ componentName: 'MemberInfo' }], { popWindow: { show: 1, imgUrl }, bottomTabBar: { isShow: 1 } })
  const close = page.getByRole('button', { name: '关闭' })
  await greet('https://shop.test/nowhere.png')
  // Listening starts before goto, since the request may fail before goto returns. Without this
  // wait the button could be hidden merely because the picture was still on its way.
  const lost = page.waitForEvent('requestfailed', request => request.url().includes('nowhere'))
  await page.goto('/app/pages/member/index')
  await lost
  await expect(page.getByText('登录 / 注册')).toBeVisible()
  await expect(close).toBeHidden()

  await greet('upload/banners/new-season.svg')
  await page.goto('/app/pages/member/index')
  await close.click()
  // The second of two quick taps on the bar does nothing.
  for (const [tab, url] of [['分类', /goods\/category/], ['我的', /member\/index/]] as const) {
    await expect(async () => {
      await page.getByRole('tab', { name: tab }).click()
      await expect(page).toHaveURL(url, { timeout: 1000 })
    }).toPass()
  }
  await expect(page.getByText('登录 / 注册')).toBeVisible()
  await expect(close).toBeHidden()
})

test.describe('on a goods page', () => {
  const GOODS = '/addon/shop/pages/goods/detail?goods_id=1'

  test('the bar to buy may stand anywhere in the design: all else ends above it, and long names are cut', async ({ page }) => {
    // The last widget moves to the front: [a, b, bar] becomes [bar, a, b]. This counts on the bar
    // with the buttons being last in the fetched design.
    await drawGoods(page, items => [{ ...items.at(-1)!, cartName: '放进我的购物车里等等看', buyName: '现在就马上买下来带回家' }, ...items.slice(0, -1)], { copyright: { isShow: true, textColor: '#636E79' } })
    await page.goto(GOODS, { waitUntil: 'networkidle' })
    const buy = page.getByRole('button', { name: '现在就马上买下来带回家' })
    const last = page.getByText(/备案号/)
    await last.scrollIntoViewIfNeeded()
    await page.evaluate(() => window.scrollTo(0, document.body.scrollHeight))
    await expect.poll(async () => { const { y, height } = (await last.boundingBox())!; return y + height }).toBeLessThan((await buy.boundingBox())!.y)
    const { x, width } = (await buy.boundingBox())!
    expect(x + width).toBeLessThanOrEqual(390)
  })

  test('one without any design shows its price, and can be bought', async ({ page }) => {
    await drawGoods(page, () => undefined)
    for (const [address, price, buy] of [[GOODS, '128', '立即购买'], ['/addon/pintuan/pages/goods/detail?pintuan_id=6', '16', '发起拼团'], ['/addon/friend_help/pages/goods/detail?friend_help_id=6', '71', '发起助力']] as const) {
      await page.goto(address)
      await expect(page.getByText(price, { exact: true }).first()).toBeVisible()
      await page.getByRole('button', { name: buy }).click()
      await expect(page.getByRole('dialog')).toBeVisible()
    }
  })

  test('a price that is pulled over the picture can be seen', async ({ page }) => {
    await drawGoods(page, items => items.map(item => ({ ...item, goodsInfo: { priceBgColor: '#BB365C', priceTopMargin: -40 } })))
    await page.goto('/addon/pintuan/pages/goods/detail?pintuan_id=6', { waitUntil: 'networkidle' })
    // A trial click checks that the text is visible and would itself receive the tap, but does not
    // tap, so text under the picture fails.
    for (const text of [/^16$/, /^1\/\d$/]) await page.getByText(text).first().click({ trial: true })
  })
})
