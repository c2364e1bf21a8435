import { onHide, onLoad, onPageScroll, onShow, onUnload } from '@dcloudio/uni-app'
import { computed, reactive, ref, shallowReactive, shallowRef, watch } from 'vue'
import { registerRead, type ReadState } from '@/hooks/pageReads'
import { useDiyStore } from '@/diy/store'
import { pictureInStyle } from '@/utils/address'
import { inkOn } from '@/utils/ink'
import { createTicket } from '@/utils/async'
import { getCurrentRoute, getToken } from '@/routing/currentPage'
import { isStale } from '@/routing/navigation'
import { getDiyInfo, type DiyComponentData, type DiyGlobal, type DiyPageData, type DiyPageInfo } from '@/diy/design'
import { readJson } from '@/utils/json'
import { refusalText } from '@/utils/request'

export { getDiyInfo }
export type { DiyComponentData, DiyGlobal, DiyLink, DiyPageData, DiyPageInfo } from '@/diy/design'

/** Routes whose top bar was away from its resting place when the page was left. */
const BLANK_KEY = 'diyPageBlank'

/** What a page's request brings; nothing when the page has dealt with the answer itself. */
interface LoadedDesign {
  data?: Partial<DiyPageInfo> | null
  /** Widgets that stay out of sight until they report that they have something to show; all others are in sight. */
  hidden?: string[]
  /** Runs once the design is drawn, unless a newer request has overtaken this one. */
  drawn?: () => void
}

interface DiyOptions {
  name?: string
  /** For designs that come with something else, such as a goods. */
  load?: (query: { id: string; name: string }) => Promise<LoadedDesign | undefined>
}

/** One page-builder page, loaded at every show of the page that uses it. Without a name the page's query tells which. */
export function useDiy({ name = '', load = getDiyInfo }: DiyOptions = {}) {
  const store = useDiyStore()
  const record: Partial<DiyPageInfo> = {}
  // Only the list and the items are followed: a design is large, and its settings never change once drawn.
  const own = shallowReactive<DiyPageData>({ pageMode: 'diy', title: '', global: {}, value: [] })
  const state = shallowRef<'loading' | 'ready' | 'failed'>('loading')
  const refusal = ref('')
  const isShowTopTabbar = ref(false)
  const turns = createTicket()
  const query = { id: '', name }
  let route = ''
  let shown = false
  let onRecord: ((record: Partial<DiyPageInfo>) => void) | undefined

  async function reload() {
    if (state.value === 'failed') state.value = 'loading'
    const isLatest = turns.take()
    let loaded: LoadedDesign | undefined
    try {
      loaded = await load(query)
      if (!loaded || !isLatest()) return
      const { data, hidden } = loaded
      if (data?.value && data.value !== record.value) draw(data, hidden)
      Object.assign(record, data)
      state.value = 'ready'
    } catch (failure) {
      // What is drawn already stays.
      if (!isLatest() || state.value !== 'loading') return
      refusal.value = refusalText(failure)
      state.value = 'failed'
      return
    }
    loaded.drawn?.()
    if (shown) onRecord?.(record)
  }

  registerRead(() => state.value === 'failed', reload)
  // A shop may show everybody their own: a login that ends takes that along.
  watch(getToken, () => { if (shown && store.mode !== 'decorate' && !isStale()) void reload() })

  /** Throws when the design can't be read. */
  function draw(design: Partial<DiyPageInfo>, hidden?: string[]) {
    Object.assign(own, readDesign(design, hidden))
    isShowTopTabbar.value = own.value.some(item => item.position === 'top_fixed')
  }

  const readBlankRoutes = () => readJson<string[]>(uni.getStorageSync(BLANK_KEY), [])
  const getData = (): DiyPageData => (store.mode === 'decorate' ? store : own)

  return {
    getLoading: () => state.value === 'loading',
    read: reactive({ loading: computed(() => state.value === 'loading'), failed: computed(() => state.value === 'failed'), refusal }) as ReadState,
    reload,
    get data() { return getData() },
    isShowTopTabbar,
    pageStyle: () => pageStyle(getData().global),

    onLoad: () => onLoad(options => {
      query.id = options?.id ?? ''
      query.name = name || options?.name || ''
    }),

    /** The callback gets the page's record at every show, unless the page was left before it came. */
    onShow: (callback?: typeof onRecord) => {
      onRecord = callback
      onShow(() => {
        shown = true
        route = getCurrentRoute()
        store.topFixedStatus = readBlankRoutes().includes(route) ? 'diy' : 'home'
        if (store.mode === 'decorate') store.init()
        else void reload()
      })
    },

    onHide: (callback?: () => void) => onHide(() => {
      shown = false
      const others = new Set(readBlankRoutes().filter(blank => blank !== route))
      if (store.topFixedStatus === 'diy') others.add(route)
      uni.setStorageSync(BLANK_KEY, [...others])
      callback?.()
    }),

    onUnload: (callback?: () => void) => onUnload(() => callback?.()),

    onPageScroll: () => onPageScroll(({ scrollTop }) => {
      if (scrollTop > 0) store.scrollTop = scrollTop
    }),
  }
}

const SWITCHES = /^(isShow|componentIsShow|show|control|indicator|isShowOriginalBuy)$/

/** Servers write a switch as true, 1 or "1", and what nobody has set as null: from here on it is true or false, or isn't there. */
function readSetting(key: string, value: unknown): unknown {
  if (value === null) return undefined
  // Without the gaps that such ones have left.
  if (Array.isArray(value)) return value.filter(() => true)
  return SWITCHES.test(key) && ['0', '1'].includes(String(value)) ? String(value) === '1' : value
}

/** A design with its items ready to be drawn: what staff have switched off isn't among them. Throws when it can't be read. */
export function readDesign({ id, mode = 'diy', title = '', value = '' }: Partial<DiyPageInfo>, hidden?: string[]): DiyPageData {
  const { global = {}, value: widgets = [] } = JSON.parse(value, readSetting) as Partial<DiyPageData>
  if (global.popWindow?.show) global.popWindow.id = id
  const startsShown = ({ componentName }: DiyComponentData) => !hidden?.includes(componentName)
  // A page that hides some until they have something to show knows better than what was stored with them.
  const items = widgets.filter(item => item.isShow !== false && (hidden || item.componentIsShow !== false)).map(item => shallowReactive({ ...item, componentIsShow: startsShown(item), pageStyle: itemStyle(item) }))
  return { pageMode: mode, title, global, value: items }
}

/** The ground of a page, or of the band around a widget, with what can be read on it. Nobody knows what a picture looks like that covers all of it. */
export function groundOf({ pageStartBgColor: start, pageEndBgColor: end, pageGradientAngle: angle, bgUrl, bgHeightScale }: DiyGlobal) {
  if (!start) return { ground: '', ink: undefined }
  const gradient = end && `linear-gradient(${angle || 'to bottom'},${start},${end})`
  return {
    gradient,
    ground: gradient ? `background:${gradient};` : `background-color:${start};`,
    ink: bgUrl && Number(bgHeightScale) >= 100 ? undefined : inkOn(start, end),
  }
}

/** The designer measures on a screen 375 wide, a phone in 750ths. */
export function itemStyle({ margin, ...item }: DiyComponentData): string {
  if (!margin) return groundOf(item).ground
  const { top = 0, bottom = 0, both = 0 } = margin
  const head = top > 0 ? `padding-top:${2 * top}rpx;` : ''
  return `${groundOf(item).ground}${head}padding-bottom:${2 * bottom}rpx;padding-right:${2 * both}rpx;padding-left:${2 * both}rpx;`
}

export function pageStyle(global: DiyGlobal): string {
  const height = global.bottomTabBar?.isShow ? 'min-height:calc(var(--screen-height) - 50px);' : 'min-height:var(--screen-height);'
  const { ground, gradient } = groundOf(global)
  // A picture seldom reaches down to the end of the page: there the colours are the ground.
  const below = global.bgUrl && gradient
  const picture = global.bgUrl ? `background-image:${pictureInStyle(global.bgUrl)}${below ? `,${below}` : ''};` : ''
  const scale = global.bgHeightScale ? `background-size: 100% ${global.bgHeightScale}%${below ? ',100% 100%' : ''};` : ''
  return ground + height + picture + scale
}
