import { onHide, onLoad, onShow, onUnload } from '@dcloudio/uni-app'
import { computed, provide, shallowRef, watch, type InjectionKey, type ShallowRef } from 'vue'
import { useDiyStore } from '@/diy/store'
import type { GoodsRequests, GoodsStore } from '@/diy/goods/store'
import type { LoadQuery } from '@/routing/currentPage'
import { getDiyInfo, type DiyPageInfo } from '@/diy/design'
import { toastRedirect } from '@/routing/navigation'
import { getHomePath } from '@/routing/pageTable'
import type { ApiResponse } from '@/utils/request'
import { translate } from '@/locale'
import { useDiy } from '../useDiy'
import { usualDesign } from './usualDesign'

export interface GoodsShare { title?: string; desc?: string; url?: string }

/** What one kind of goods page has of its own. */
export interface GoodsKind<Reply, Goods extends object> {
  /** The design that draws the page. */
  name: string
  store: GoodsStore<Goods>
  /** The page's query; a key that is absent is read from its alias, if it has one. */
  keys: Record<string, string | undefined>
  load: (query: LoadQuery) => Promise<ApiResponse<Reply | null>>
  design: (reply: Reply) => Partial<DiyPageInfo> | undefined
  /** The reply as the widgets read it. `former` is what this page has shown up to now. */
  record: (reply: Reply, query: LoadQuery, former: Partial<Goods>) => Goods
  title: (goods: Goods) => string | undefined
  share: (goods: Goods) => GoodsShare
  /** What the design hears of the goods. */
  parameter?: (query: LoadQuery) => Record<string, unknown>
  /** Widgets that show themselves once they have the goods. */
  hidden?: string[]
  /** After every load, with the page on top. */
  loaded?: (goods: Goods) => void
  /** Written into the goods when the page is left. */
  left?: Partial<Goods>
}

/** The goods of the page that a widget stands on; a page below another one keeps its own. */
export const PAGE_GOODS: InjectionKey<Readonly<ShallowRef<object>>> = Symbol('goods')
/** For a widget that learns of another price. */
export const REREAD_GOODS: InjectionKey<() => void> = Symbol('reread goods')

/** For the guide bar, which covers the end of the page while it shows. */
export const MAKE_ROOM: InjectionKey<(wanted: boolean) => void> = Symbol('make room')

/** Loads a goods together with the design that draws it, at every show of its page. Opened with the id of a design, the page previews that instead. */
export function useGoodsLoader<Reply extends object, Goods extends object>(kind: GoodsKind<Reply, Goods>) {
  const { store } = kind
  const me = Symbol(kind.name)
  const goods = shallowRef<Partial<Goods & GoodsRequests>>({})
  const hasGoods = computed(() => Object.keys(goods.value).length > 0)
  const query: LoadQuery = {}
  let onTop = false

  provide(PAGE_GOODS, goods)
  watch(() => store.goodsDetail, (now) => {
    if (store.holder === me) goods.value = now
  }, { flush: 'sync' })

  /** Only the page on top writes the store. */
  function install() {
    store.holder = me
    store.setGoodsDetail(goods.value, true)
  }

  const diy = useDiy({
    name: kind.name,
    load: design => (design.id ? preview(design) : loadGoods()),
  })

  async function preview(design: { id: string; name: string }) {
    const { data } = await getDiyInfo(design)
    return {
      data,
      drawn: () => {
        if (onTop) useDiyStore().enterPreview({ global: diy.data.global, value: diy.data.value })
      },
    }
  }

  async function loadGoods() {
    const { data: reply } = await kind.load(query)
    if (!reply) {
      if (onTop) toastRedirect({ title: translate('goods.notFound'), url: getHomePath(), mode: 'reLaunch' })
      return undefined
    }
    const design = kind.design(reply)
    return {
      // One without widgets is none.
      data: design?.value?.includes('"componentName"') ? design : { ...design, value: usualDesign(kind.name) },
      hidden: kind.hidden,
      drawn: () => {
        diy.data.global.goodsParameter = kind.parameter?.(query)
        const record = kind.record(reply, query, goods.value)
        goods.value = { ...record, isOpenSkuBuy: false, skuBuyType: '', isOpenSharePoster: false }
        if (!onTop) return
        install()
        uni.setNavigationBarTitle({ title: kind.title(record) ?? '' })
        kind.loaded?.(record)
      },
    }
  }

  provide(REREAD_GOODS, () => void diy.reload())

  return {
    goods,
    hasGoods,
    /** Changes the goods in the store, as long as it is this page's. */
    setGoods: (patch: Partial<Goods & GoodsRequests>) => {
      if (store.holder === me) store.setGoodsDetail(patch)
    },
    getLoading: diy.getLoading,
    read: diy.read,
    reload: diy.reload,
    get data() { return diy.data },
    isShowTopTabbar: diy.isShowTopTabbar,
    pageStyle: diy.pageStyle,
    /** Nothing while a design is previewed. */
    getShare: () => (hasGoods.value ? kind.share(goods.value as Goods) : undefined),

    onLoad: () => {
      onLoad((options = {}) => {
        for (const [key, alias = key] of Object.entries(kind.keys)) query[key] = options[key] ?? options[alias] ?? ''
      })
      diy.onLoad()
    },

    /** The callback runs after every load, with the goods in the store. */
    onShow: (callback?: (record: Partial<DiyPageInfo>) => void) => {
      onShow(() => {
        onTop = true
        if (hasGoods.value) install()
      })
      diy.onShow(callback)
    },

    onHide: (callback?: () => void) => {
      onHide(() => {
        onTop = false
        if (kind.left && store.holder === me) store.setGoodsDetail(kind.left as Partial<Goods & GoodsRequests>)
      })
      diy.onHide(callback)
    },

    onUnload: (callback?: () => void) => {
      onUnload(() => {
        onTop = false
        if (store.holder === me) store.removeGoodsDetail()
      })
      diy.onUnload(callback)
    },

    onPageScroll: diy.onPageScroll,
  }
}

export type GoodsLoader = ReturnType<typeof useGoodsLoader>
