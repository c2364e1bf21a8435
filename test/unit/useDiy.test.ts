/*
 * Loads page-builder designs from a mocked shop and checks what becomes of them: widgets ready to
 * draw, styles for the page and its words, and a state that tells loading from failed. A design
 * comes as JSON inside a record; onShow or reload() fetches it, and the callback given to onShow
 * hears of the record. The later tests turn to readDesign(), which cleans a design up, and to the
 * store, which shows previews and leads on from a widget's link.
 */
import { getCurrentInstance } from 'vue'
import { describe, expect, it, vi } from 'vitest'
import { groundOf, readDesign, useDiy } from '@/diy/useDiy'
import { useDiyStore } from '@/diy/store'
import { goToPage } from '@/routing/navigation'
import { useMemberStore } from '@/stores/member'
import { openPage } from './support/framework'
import { phone, shop } from './support/phone'

const design = (title: string, ...value: object[]) => JSON.stringify({ global: { title, popWindow: { show: true } }, value })
const record = (value: string, rest = {}) => ({ path: 'diy/diy', data: { id: 7, name: 'DIY_INDEX', mode: 'diy', title: 'T', value, page: '', share: '', ...rest } })
const items = [
  { id: 'a', componentName: 'Text', margin: { top: 0, bottom: 10, both: 12 }, pageStartBgColor: '#fff' },
  { id: 'b', componentName: 'Search', position: 'top_fixed', pageStartBgColor: '#fff', pageEndBgColor: '#000', pageGradientAngle: 'to right' },
  { id: 'c', componentName: 'Notice', componentIsShow: false },
]

/**
 * The hooks are registered inside the setup because they need a component instance; a test then
 * fires them by name.
 */
function open(name?: string, onRecord = vi.fn()) {
  const opened = openPage(() => {
    const diy = useDiy({ name })
    diy.onLoad()
    diy.onShow(onRecord)
    diy.onHide()
    diy.onUnload()
    diy.onPageScroll()
    return diy
  })
  return { ...opened, diy: opened.page, onRecord }
}

describe('a page-builder page', () => {
  it('loads what its query names and prepares every widget for drawing', async () => {
    shop.trouble(record(design('首页', ...items)))
    const { diy, fire, onRecord } = open()
    // No name was given in code, so the query decides what is asked for.
    fire('onLoad', { id: '7', name: 'DIY_SPRING' })
    fire('onShow')
    expect(diy.getLoading()).toBe(true)
    await vi.waitFor(() => expect(onRecord).toHaveBeenCalledWith(expect.objectContaining({ id: 7, title: 'T' })))

    expect(shop.log('diy/diy')[0].query).toEqual({ id: '7', name: 'DIY_SPRING' })
    expect(diy.getLoading()).toBe(false)
    expect(diy.isShowTopTabbar.value).toBe(true)
    // The pop-up gets the record's id, 7, which the design itself doesn't hold.
    expect(diy.data.global).toEqual({ title: '首页', popWindow: { show: true, id: 7 } })
    // Margins are doubled into rpx, 10 to 20 and 12 to 24, and a zero leaves no rule. The widget
    // with componentIsShow false is gone, and the others have it set to true.
    expect(diy.data.value.map(item => [item.componentIsShow, item.pageStyle])).toEqual([
      [true, 'background-color:#fff;padding-bottom:20rpx;padding-right:24rpx;padding-left:24rpx;'],
      [true, 'background:linear-gradient(to right,#fff,#000);'],
    ])
  })

  it('offers another try when it can\'t be loaded or read, and keeps what it has drawn', async () => {
    const { diy, fire, onRecord } = open('DIY_INDEX')
    fire('onLoad')
    for (const trouble of [{ path: 'diy/diy', code: 0 }, record('{broken')]) {
      shop.trouble(trouble)
      fire('onShow')
      await vi.waitFor(() => expect(diy.read.failed).toBe(true))
    }
    shop.trouble(record(design('好了')))
    await diy.reload()
    expect([diy.read.failed, diy.getLoading(), diy.data.global.title]).toEqual([false, false, '好了'])

    // With something drawn, a lost answer leaves the page as it is and doesn't count as failed.
    shop.trouble({ path: 'diy/diy', noAnswer: true })
    await diy.reload()
    expect([diy.read.failed, diy.data.global.title]).toEqual([false, '好了'])
    expect(onRecord).toHaveBeenCalledTimes(1)
  })

  it('tells a page that was left nothing, until it shows again', async () => {
    // The delay leaves room for onHide to come before the answer. Loading must end even so, though
    // the callback isn't told.
    shop.trouble({ ...record(design('首页')), late: 20 })
    const { diy, fire, onRecord } = open('DIY_INDEX')
    fire('onShow')
    fire('onHide')
    await vi.waitFor(() => expect(diy.getLoading()).toBe(false))
    expect(onRecord).not.toHaveBeenCalled()
    fire('onShow')
    await vi.waitFor(() => expect(onRecord).toHaveBeenCalledTimes(1))
  })

  it('is read again when the login ends, for it may be the member\'s own', async () => {
    useMemberStore().token = 'member-1'
    // The first answer serves once, so the read after the login gets the second.
    shop.trouble({ ...record(design('林小满')), times: 1 }, record(design('大家')))
    const { diy, fire } = open('DIY_MEMBER_INDEX')
    fire('onLoad')
    fire('onShow')
    await vi.waitFor(() => expect(diy.data.global.title).toBe('林小满'))
    // No onShow follows: the end of the token alone must start the read.
    useMemberStore().token = ''
    await vi.waitFor(() => expect(diy.data.global.title).toBe('大家'))
  })

  it('remembers for each route how the top bar was left', () => {
    shop.trouble(record(''))
    const store = useDiyStore()
    const { fire } = open('DIY_INDEX')
    fire('onShow')
    expect(store.topFixedStatus).toBe('home')
    store.topFixedStatus = 'diy'
    fire('onHide')
    // Stands for another page changing the shared status; coming back must bring this route's own
    // 'diy' again.
    store.topFixedStatus = 'home'
    fire('onShow')
    expect(store.topFixedStatus).toBe('diy')
    store.topFixedStatus = 'home'
    fire('onHide')
    // Leaving at 'home', where a route starts anyway, takes it off the list.
    expect(phone.storage.get('diyPageBlank')).toEqual([])
  })
})

// A bottom bar takes 50px off the height. A background-image replaces the gradient set before it,
// so the last row names the gradient again as a second layer, with a size of its own.
it.each([
  [{ pageStartBgColor: '#fff', bottomTabBar: { isShow: true } }, 'background-color:#fff;min-height:calc(var(--screen-height) - 50px);'],
  [{ bgUrl: 'https://img.test/a.png', bgHeightScale: 40 }, 'min-height:var(--screen-height);background-image:url("https://img.test/a.png");background-size: 100% 40%;'],
  [{ pageStartBgColor: '#111', pageEndBgColor: '#222' }, 'background:linear-gradient(to bottom,#111,#222);min-height:var(--screen-height);'],
  [
    { pageStartBgColor: '#111', pageEndBgColor: '#222', bgUrl: 'https://img.test/a.png', bgHeightScale: 40 },
    'background:linear-gradient(to bottom,#111,#222);min-height:var(--screen-height);background-image:url("https://img.test/a.png"),linear-gradient(to bottom,#111,#222);background-size: 100% 40%,100% 100%;',
  ],
])('page style of %j', async (global, style) => {
  shop.trouble(record(JSON.stringify({ global, value: [] })))
  const { diy } = open('DIY_INDEX')
  await diy.reload()
  expect(diy.pageStyle()).toBe(style)
})

// On #111 the words turn white. A missing bgHeightScale counts as leaving ground below the
// picture, 100 does not.
it.each([
  [{ pageStartBgColor: '#111' }, '#FFFFFF'],
  // Below a picture the page is as dark as staff have made it, unless there is nothing below it.
  [{ pageStartBgColor: '#111', bgUrl: 'a.png' }, '#FFFFFF'],
  [{ pageStartBgColor: '#111', bgUrl: 'a.png', bgHeightScale: 100 }, undefined],
  [{ bgUrl: 'a.png' }, undefined],
])('the words on a page of %j', (global, ink) => expect(groundOf(global).ink?.['--ink']).toBe(ink))

it('takes what staff have switched off out of a design, in whatever way a server writes it, and what is null', () => {
  // The place in this list becomes the widget's id: 0 to 2 are off and drop out, 3 to 5 become
  // true, and 6 and 7, null or unset, stay in without a switch.
  const switches = [false, 0, '0', true, 1, '1', null, undefined]
  const value = switches.map((isShow, place) => ({ id: place, isShow, goodsStyle: null, list: [null, { title: null, control: '0' }], field: { value: 1 } }))
  const read = readDesign({ value: JSON.stringify({ global: { copyright: { isShow: '0' } }, value }) })
  // Outside the widget list a part that is off stays, with a real false in it.
  expect(read.global.copyright).toEqual({ isShow: false })
  expect(read.value.map(({ id, isShow }) => [id, isShow])).toEqual([[3, true], [4, true], [5, true], [6, undefined], [7, undefined]])
  // Cleaning reaches into lists: the null entry goes and control turns from '0' into false, but a
  // field's value of 1 is no switch and stays a number.
  expect(read.value[0]).toMatchObject({ list: [{ control: false }], field: { value: 1 } })
  expect(Object.keys(read.value[0]!)).not.toContain('goodsStyle')
})

it('previews a design without asking the server or navigating, until the page goes', () => {
  const store = useDiyStore()
  const { diy, fire, close } = open('DIY_INDEX')
  const preview = openPage(() => {
    // Ties this component to the mocked page, so that closing it counts as the page going.
    Object.assign(phone.pages[0], { $: getCurrentInstance() })
  })
  store.enterPreview({ value: [{ id: 'x', componentName: 'Text' }] })
  fire('onShow')
  // While the preview is on this must lead nowhere; the same call works once it is closed.
  goToPage({ url: '/addon/shop/pages/index' })
  expect(diy.data.value).toEqual([{ id: 'x', componentName: 'Text' }])
  expect([shop.log('diy/diy'), phone.asked('navigateTo')]).toEqual([[], []])

  preview.close()
  goToPage({ url: '/addon/shop/pages/index' })
  expect(phone.asked('navigateTo')).toHaveLength(1)
  expect(diy.data.value).toEqual([])
  close()
})

// Hyphens leave the phone number, and a missing scheme becomes https. The address is encoded
// twice, so a colon turns into %3A and then %253A. A path without its leading slash gets one.
it.each([
  ['tel:400-820-6688', 'makePhoneCall', { phoneNumber: '4008206688' }],
  ['www.shop.cn/sale?a=1', 'navigateTo', { url: '/app/pages/webview/index?src=https%253A%252F%252Fwww.shop.cn%252Fsale%253Fa%253D1' }],
  ['//shop.cn', 'navigateTo', { url: '/app/pages/webview/index?src=https%253A%252F%252Fshop.cn' }],
  ['app/pages/index/index', 'switchTab', { url: '/app/pages/index/index' }],
])('a link to %s leads on', (url, call, asked) => {
  useDiyStore().toRedirect({ name: '去看看', url })
  expect(phone.asked(call)).toMatchObject([asked])
})

it('a guest can call from the member centre', () => {
  uni.reLaunch({ url: '/app/pages/member/index' })
  useDiyStore().toRedirect({ name: '客服', url: 'tel:4008206688' })
  // loginBack is written when a guest is sent to log in, so undefined shows that the call went
  // straight through.
  expect([phone.asked('makePhoneCall').length, phone.storage.get('loginBack')]).toEqual([1, undefined])
})

it('follows a widget\'s link; on the member centre a guest logs in first', async () => {
  const store = useDiyStore()
  store.toRedirect({})
  // A link without a name is ignored even when it has a url.
  store.toRedirect({ url: '/addon/shop/pages/index' })
  expect(phone.asked('navigateTo')).toEqual([])
  store.toRedirect({ name: 'SHOP', url: '/addon/shop/pages/index' })
  uni.reLaunch({ url: '/app/pages/member/index' })
  store.toRedirect({ name: 'ORDERS', url: '/addon/shop/pages/order/list' })
  // The goal is kept for after the login; the guest isn't taken there yet.
  expect(phone.storage.get('loginBack')).toEqual({ url: '/addon/shop/pages/order/list' })
  await vi.waitFor(() => expect(phone.asked('navigateTo').map(({ url }) => url)).toEqual(['/addon/shop/pages/index', '/app/pages/auth/index']))
})
