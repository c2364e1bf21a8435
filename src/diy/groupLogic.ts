import { nextTick, provide, reactive } from 'vue'
import { onPageScroll as onScroll } from '@dcloudio/uni-app'
import { useDiyStore } from '@/diy/store'
import type { DiyComponentData, DiyPageData } from '@/diy/design'
import { refreshes } from './widget/useWidgetData'

const below = (margin?: number | string) => (Number(margin) < 0 ? `${Number(margin) * 2}rpx` : '0')

/** Hangs over the page and takes no room in it, whatever margins came with it. */
const floats = ({ componentName }: DiyComponentData) => ['FloatBtn', 'SvipGuideBar'].includes(componentName)

/** A negative margin pulls a widget over its neighbour; positive ones are already padding of the wrapper. */
export const pulled = ({ margin }: DiyComponentData) => ({ marginTop: below(margin?.top), marginBottom: below(margin?.bottom) })

/** Whether it stays at the top as a whole. A list would hide all that stands below it: of that only the tabs stay. */
export const staysWhole = ({ position, componentName }: DiyComponentData) => position === 'top_fixed' && !/(List|Goods|Article|Ranking)$/.test(componentName)

export function useDiyGroupLogic(props: { data: DiyPageData }) {
  const diy = useDiyStore()
  const ofWidgets = new Set<() => unknown>()
  provide(refreshes, ofWidgets)

  /** Whether the page is scrolled, for the top bar and for the widgets that stay at the top. */
  const componentsScrollBool = reactive<Record<string, boolean>>({ TopTabbar: false })

  function getComponentClass(index: number, item: DiyComponentData) {
    return {
      'diy-top-fixed': staysWhole(item),
      'absolute': !diy.mode && floats(item),
      'draggable-element decorate': diy.mode === 'decorate',
      selected: diy.mode === 'decorate' && diy.currentIndex === index,
    }
  }

  const isShowPlaceHolder = (item: DiyComponentData) => diy.mode === 'decorate' && Number(item.margin?.top) < 0

  async function refresh() {
    // A design that was just read reaches its widgets with the next drawing.
    await nextTick()
    await Promise.all([...ofWidgets].map(refresh => refresh()))
  }

  function onPageScroll() {
    onScroll(({ scrollTop }) => {
      const scrolled = scrollTop > 0
      if (scrolled === componentsScrollBool.TopTabbar) return
      componentsScrollBool.TopTabbar = scrolled
      for (const item of props.data.value) {
        if (item.position === 'top_fixed') componentsScrollBool[item.componentName] = scrolled
      }
    })
  }

  return { componentsScrollBool, getComponentClass, isShowPlaceHolder, refresh, onPageScroll }
}
