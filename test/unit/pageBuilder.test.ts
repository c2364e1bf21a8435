/*
 * Checks the parts that turn a stored page design into what the member sees: which page a design
 * leads to, where a widget takes its settings and data from, and which styles and text colours
 * follow from its settings. The pure helpers are tested with tables of input and result. The
 * composables run inside a page from openPage or on bare reactive props, and their requests go to
 * a fake shop whose log is counted. The stores are shared state within a test, so the order of the
 * steps there matters.
 */
import { computed, nextTick, reactive, shallowReactive } from 'vue'
import { describe, expect, it, vi } from 'vitest'
import { allDesigns } from '../../demo/designs'
import { pulled } from '@/diy/groupLogic'
import { getStartPage } from '@/diy/startPage'
import { nameOfWidget } from '@/diy/widgetName'
import { boxStyle, buttonStyle, veilStyle } from '@/diy/widget/style'
import { reportShown, useWidget } from '@/diy/widget/useWidget'
import { memberFigures } from '@/diy/widget/memberFigures'
import { useWidgetData } from '@/diy/widget/useWidgetData'
import { readWebAddress } from '@/app/pages/webview/webAddress'
import { useDiyStore } from '@/diy/store'
import { useMemberStore } from '@/stores/member'
import type { DiyComponentData } from '@/diy/design'
import { inkOn } from '@/utils/ink'
import { apiClient, path } from '@/utils/request'
import { openPage } from './support/framework'
import { shop } from './support/phone'

const item = (id: string, rest: Partial<DiyComponentData> = {}): DiyComponentData => ({ id, componentName: 'Text', ...rest })

it('every widget that the demo\'s pages name has its folder', async () => {
  // The glob isn't eager, so its keys give the paths of the widgets without loading one of them.
  const built = Object.keys(import.meta.glob('../../src/**/components/diy/*/index.vue')).map(nameOfWidget)
  const shown = async (name: string) => {
    const { data } = await apiClient.get<{ value: string }>(path`diy/diy`, { name })
    // The record holds the design as JSON text, and the list of widgets sits under value inside
    // that text.
    return (JSON.parse(data!.value) as { value: DiyComponentData[] }).value.map(({ componentName }) => componentName)
  }
  const named = (await Promise.all(allDesigns().map(([name]) => name).filter(name => !name.endsWith('GOODS_DETAIL')).map(shown))).flat()
  // An empty list of names would pass the next check as well, so a widget that is known to be in
  // use has to turn up first.
  expect(named).toContain('GoodsList')
  expect(named.filter(name => !built.includes(name))).toEqual([])
})

it.each([
  [{ value: '', page: '/addon/shop/pages/index?a=1' }, '/addon/shop/pages/index?a=1'],
  [{ value: '{"global":{}}', page: '/addon/shop/pages/index' }, ''],
  [{ value: '', page: 'app/pages/index/index/?from=x' }, ''],
  [{ value: '', page: '' }, ''],
])('a design %j leads to %j', (record, page) => {
  // Only a record without a design of its own leads elsewhere, and never to the page that asks:
  // 'app/pages/index/index/?from=x' is that page again once the slash and the query are left
  // aside, so the result is empty.
  expect(getStartPage(record, 'app/pages/index/index')).toBe(page)
})

it.each([
  [encodeURIComponent('https://a.example/x?b=1#c'), 'https://a.example/x?b=1#c'],
  ['javascript:open("https://a.example")', ''],
  ['%E0%A4%A', ''],
  [undefined, ''],
])('the web page shows %j as %j', (src, address) => {
  // The address arrives encoded. '%E0%A4%A' breaks off inside an escape, on which
  // decodeURIComponent throws, and this has to end as an empty address rather than as an error.
  expect(readWebAddress(src)).toBe(address)
})

describe('the renderer', () => {
  it('pulls a widget over its neighbours by negative margins only', () => {
    // Design units count double in rpx, so -10 becomes -20rpx. The positive both of 12 leaves no
    // trace in the result.
    expect(pulled(item('a', { margin: { top: -10, bottom: -5, both: 12 } }))).toEqual({ marginTop: '-20rpx', marginBottom: '-10rpx' })
    expect(pulled(item('a', { margin: { top: 10, bottom: 0, both: 0 } }))).toEqual({ marginTop: '0', marginBottom: '0' })
    expect(pulled(item('a'))).toEqual({ marginTop: '0', marginBottom: '0' })
  })
})

it('who has no points has 0 of them; of a guest nobody knows', () => {
  // The figure is read anew with each call: null stands for not known, which a widget must be able
  // to tell from a real 0.
  const points = () => memberFigures(['point'])[0]!.value
  expect(points()).toBeNull()
  // The member's record has no point field at all, and this already counts as 0.
  useMemberStore().info = { member_id: 1 }
  expect(points()).toBe(0)
})

describe('a widget', () => {
  it('takes its settings from the page, unless others are given or a designer is at work', () => {
    // The key value exists from the start, though undefined, and is filled in last. Given settings
    // win over the designer's, and those win over the page's own.
    const props = reactive({ component: item('a', { text: 'page' }), index: 0, value: undefined as Partial<DiyComponentData> | undefined })
    const { settings } = useWidget<{ text: string }>(props)
    expect(settings.value.text).toBe('page')
    // The designer's widget is found by its place in the list, here index 0, and the mode is set
    // together with the list.
    Object.assign(useDiyStore(), { mode: 'decorate', value: [item('a', { text: 'designer' })] })
    expect(settings.value.text).toBe('designer')
    props.value = { text: 'given' }
    expect(settings.value.text).toBe('given')
  })

  it('follows a designer at once, also inside a group of settings', () => {
    // shallowReactive tracks the top level only, so by itself it tells nobody of a write inside
    // titleStyle. That is the kind of change this test makes.
    const design = [shallowReactive(item('a', { titleStyle: { text: 'before' } }))]
    const { page: title } = openPage(() => {
      useDiyStore().enterPreview({ value: design })
      const { settings } = useWidget<{ titleStyle: { text: string } }>({ index: 0 })
      return computed(() => settings.value.titleStyle?.text)
    })
    expect(title.value).toBe('before')
    // The write goes through the store's list and not through the local design, and the title must
    // be right without waiting for a tick.
    Object.assign(useDiyStore().value[0]!.titleStyle as object, { text: 'after' })
    expect(title.value).toBe('after')
  })

  it('draws its box from one colour or two', () => {
    // A radius doubles as well, 8 to 16rpx, and topRounded leaves the bottom corners at 0rpx.
    expect(boxStyle({ componentStartBgColor: '#fff', topRounded: 8 })).toMatchObject({ background: '#fff', borderTopLeftRadius: '16rpx', borderBottomLeftRadius: '0rpx' })
    expect(boxStyle({ componentEndBgColor: '#000' }).background).toBe('#000')
    expect(boxStyle({ componentStartBgColor: '#fff', componentEndBgColor: '#000', componentGradientAngle: '45deg' }).background).toBe('linear-gradient(45deg, #fff, #000)')
    expect(boxStyle().background).toBeUndefined()
    const picture = { componentBgUrl: 'https://img.test/a.png' }
    // Nobody can tell the colours of a picture, so the ink goes back to initial, unless a colour
    // is set along with it: #111 is dark and calls for white.
    expect([boxStyle(picture), boxStyle({ ...picture, componentStartBgColor: '#111' })].map(style => style['--ink'])).toEqual(['initial', '#FFFFFF'])
  })

  // For the pair #FFFFFF and #333333 the usual contrast ratio gives white 1 to 1 on the first,
  // while black still gets about 1.7 to 1 on the second, so black wins. A ground that is nearly
  // transparent, such as #11111122, or no ground at all gives no ink.
  it.each([
    [['#FFFFFF'], 'initial'],
    [['#fbefe8', 'var(--primary-color-light)'], 'initial'],
    [['#C3DCF0'], '#26323F'],
    [['#EC6A48'], '#000000'],
    [['#111'], '#FFFFFF'],
    [['rgba(20, 20, 20, .9)'], '#FFFFFF'],
    [['#C3372B', '#7A1010'], '#FFFFFF'],
    // None can be read on both ends: the one that is better on the worse of them.
    [['#FFFFFF', '#333333'], '#000000'],
    [['#11111122'], undefined],
    [['', undefined], undefined],
  ])('writes on %s in %s', (grounds, ink) => expect(inkOn(...grounds)['--ink']).toBe(ink))

  // Without a ground of its own a button gets one that suits its text: white text lands on the
  // primary colour, dark text on the light variant. A text colour that is set is kept as it is,
  // and a single end colour makes a flat ground instead of a gradient.
  it.each([
    [{ startBgColor: '#FFE9B8', endBgColor: '#FFD98A' }, { background: 'linear-gradient(to right, #FFE9B8, #FFD98A)', color: '#26323F' }],
    [{ bgColor: '#FFF8EE', gradientAngle: '' }, { background: '#FFF8EE', color: 'var(--primary-color, #2F6DB5)' }],
    [{ endBgColor: '#111111' }, { background: '#111111', color: '#FFFFFF' }],
    [{ textColor: '#FFF' }, { background: 'var(--primary-color, #2F6DB5)', color: '#FFF' }],
    [{ textColor: '#333333' }, { background: 'var(--primary-color-light, #E9F1F8)', color: '#333333' }],
    [{ textColor: '#333333', bgColor: '#EEEEEE' }, { background: '#EEEEEE', color: '#333333' }],
    [{ fontWeight: 'bold' }, { background: undefined, color: undefined }],
  ])('draws a button of %j', (button, style) => expect(buttonStyle(button)).toMatchObject(style))

  // Opacity counts in tenths and becomes the alpha byte: 8 gives 0.8 * 255 = 204, which is CC, and
  // 2 gives 51, which is 33. At 2 the picture shines through so much that the veil can't decide
  // the text colour, and it stays undefined.
  it.each([
    [{ bgColor: '#FFFFFF', opacity: 8 }, { background: '#FFFFFFCC', color: '#26323F' }],
    [{ bgColor: '#000000', opacity: 6 }, { background: '#00000099', color: '#FFFFFF' }],
    [{ bgColor: '#FFFFFF', opacity: 2 }, { background: '#FFFFFF33', color: undefined }],
    [{ bgColor: '#FFFFFF', textColor: '#BB365C' }, { background: '#FFFFFF', color: '#BB365C' }],
  ])('writes over a picture on %j', (veil, style) => expect(veilStyle(veil)).toEqual(style))

  it('tells again whether it has something to show when the page brings a fresh record', async () => {
    const props = reactive({ component: item('a'), index: 0 })
    const told = vi.fn()
    openPage(() => reportShown(props, (_event, shown) => told(shown), () => false))
    // The widget has nothing to show both times, so the second report can't come from a changed
    // answer, only from the new record.
    props.component = item('a')
    await nextTick()
    expect(told.mock.calls).toEqual([[false], [false]])
  })

  describe('with data of its own', () => {
    const open = (ofMember = false) => {
      // The query reads this reactive number, so a test can change what is asked for while the
      // page stays open.
      const asked = reactive({ num: 6 })
      const { page } = openPage(() => useWidgetData({
        query: () => ({ num: asked.num }),
        load: query => apiClient.get<{ goods_id: number }[]>(path`shop/goods/components`, query),
        sample: () => [],
        ofMember,
      }))
      return { ...page, asked }
    }
    const requests = () => shop.log('shop/goods/components').length

    it('loads once, and again only after a failure, a login or a change of what it asks for', async () => {
      // Only the first request fails; those after it get the shop's normal answer.
      shop.trouble({ path: 'shop/goods/components', code: 0, times: 1 })
      const { data, failed, refresh, asked } = open()
      await vi.waitFor(() => expect(failed.value).toBe(true))
      await refresh()
      expect(data.value).toHaveLength(6)
      // The data is there and nothing has changed, so this call sends nothing: one failed and one
      // good request make two.
      await refresh()
      expect(requests()).toBe(2)

      // The login and the refresh after it must add one request together, not one each.
      await useMemberStore().setToken('member-1-test')
      await refresh()
      expect(requests()).toBe(3)
      asked.num = 2
      await refresh()
      expect(data.value).toHaveLength(2)

      // The app has been in the background for a while: prices may have changed.
      vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 6 * 60_000 })
      // Only Date is faked, so the promises and timers of the request still run. Four requests
      // have gone out by now, and a clock six minutes ahead brings the fifth.
      await refresh()
      vi.useRealTimers()
      expect(requests()).toBe(5)
    })

    it('asks nothing for a guest when it shows the member\'s numbers, and forgets them at logout', async () => {
      const { data, refresh } = open(true)
      await refresh()
      expect(requests()).toBe(0)
      // A login that comes while the page is open.
      await useMemberStore().setToken('member-1-test')
      // Nobody calls refresh here; the login alone has to bring the data.
      await vi.waitFor(() => expect(data.value).toHaveLength(6))
      // Unlike the shop's data above, the member's numbers are read again although they are there:
      // one request for the login and one for this call.
      await refresh()
      expect(requests()).toBe(2)
      // Left under way on purpose: its answer comes after the logout and must not bring the
      // numbers back.
      const late = refresh()
      useMemberStore().logout()
      expect(data.value).toBeUndefined()
      await late
      // Counted after the late request has ended, so that the difference shows the guest's refresh
      // alone.
      const asked = requests()
      await refresh()
      expect([requests() - asked, data.value]).toEqual([0, undefined])
    })
  })
})
