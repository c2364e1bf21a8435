import { onUnload } from '@dcloudio/uni-app'
import { defineStore } from 'pinia'
import type { ComponentInternalInstance } from 'vue'
import { getCurrentRoute, getToken, getTopPage } from '@/routing/currentPage'
import { getLinkPage, openDiyLink, phoneOf } from '@/diy/link'
import type { DiyComponentData, DiyGlobal, DiyLink } from '@/diy/design'
import { setLoginBack } from '@/routing/loginBack'
import { previewPages } from '@/routing/navigation'
import { hasPage } from '@/routing/pageTable'

const MEMBER_CENTRE = 'app/pages/member/index'

const newDesign = () => ({
  /** "decorate" while a design is previewed: widgets show sample data. */
  mode: '' as '' | 'decorate',
  id: 0 as number | string,
  pageMode: 'diy',
  title: '',
  currentIndex: -99,
  global: {
    title: '',
    pageStartBgColor: '',
    pageEndBgColor: '',
    bottomTabBar: { control: true, isShow: true, designNav: { title: '', key: '' } },
    copyright: { control: true, isShow: false, textColor: '#ccc' },
    bgUrl: '',
  } as DiyGlobal,
  value: [] as DiyComponentData[],
})

export const useDiyStore = defineStore('diy', {
  state: () => ({
    ...newDesign(),
    /** How the top bar of the page-builder page on top behaves. */
    topFixedStatus: 'home' as 'home' | 'diy',
    scrollTop: 0,
    topTabarHeight: 0,
    componentRefs: null as unknown,
    imageAdsSameScreen: false,
  }),

  actions: {
    /** The designer listens to these; in the app nobody does. */
    init() {},
    postMessage(_type?: unknown, _data?: unknown) {},
    changeCurrentIndex(_index: number, _component: unknown = null) {},

    /** Shows a design in place of real data until the page on top unloads. */
    enterPreview(design: Partial<ReturnType<typeof newDesign>> = {}) {
      const page = getTopPage() as { $?: ComponentInternalInstance } | undefined
      if (page) previewPages.add(page)
      // Copies, since a page follows its own list less deeply than a designer changes it.
      Object.assign(this, design, { mode: 'decorate', value: design.value?.map(item => ({ ...item })) ?? [] })
      onUnload(() => {
        if (page) previewPages.delete(page)
        Object.assign(this, newDesign())
      }, page?.$)
    },

    /** A tap on a widget's link. On the member centre a guest logs in first, unless it calls the shop. */
    toRedirect(link?: DiyLink | null) {
      if (!link?.name) return
      if (getCurrentRoute() === MEMBER_CENTRE && !getToken() && !phoneOf(link)) {
        const page = getLinkPage(link)
        setLoginBack({ url: hasPage(page) ? page : `/${MEMBER_CENTRE}` })
      } else {
        openDiyLink(link)
      }
    },
  },
})
