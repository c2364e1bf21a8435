import { reactive } from 'vue'
import { onPageScroll as onScroll } from '@dcloudio/uni-app'
import { useDiyStore } from '@/diy/store'
import type { DiyComponentData, DiyPageData } from '@/diy/design'

interface WidgetInstance {
  refresh?: () => unknown
}

const below = (margin?: number | string) => (Number(margin) < 0 ? `${Number(margin) * 2}rpx` : '0')

/** A negative margin pulls a widget over its neighbour; positive ones are already padding of the wrapper. */
export const pulled = ({ margin }: DiyComponentData) => ({ marginTop: below(margin?.top), marginBottom: below(margin?.bottom) })

export function useDiyGroupLogic(props: { data: DiyPageData }) {
  const diy = useDiyStore()
  const instances = new Map<unknown, WidgetInstance>()
  const keepers = new Map<unknown, (instance: unknown) => void>()

  /** Whether the page is scrolled, for the top bar and for the widgets that stay at the top. */
  const componentsScrollBool = reactive<Record<string, boolean>>({ TopTabbar: false })

  /** One function for each item, so that drawing again doesn't bind every widget anew. */
  function keep({ id }: DiyComponentData) {
    let keeper = keepers.get(id)
    if (!keeper) {
      keeper = instance => (instance ? instances.set(id, instance as WidgetInstance) : instances.delete(id))
      keepers.set(id, keeper)
    }
    return keeper
  }

  /** The drawn widgets by "diy" + name + "Ref", each a list in draw order. */
  function getFormRef() {
    const componentRefs: Record<string, WidgetInstance[]> = {}
    for (const { id, componentName } of props.data.value) {
      const instance = instances.get(id)
      if (instance) (componentRefs[`diy${componentName}Ref`] ??= []).push(instance)
    }
    return { componentRefs }
  }

  function getComponentClass(index: number, item: DiyComponentData) {
    return {
      'diy-top-fixed': item.position === 'top_fixed',
      'draggable-element decorate': diy.mode === 'decorate',
      selected: diy.mode === 'decorate' && diy.currentIndex === index,
    }
  }

  const isShowPlaceHolder = (item: DiyComponentData) => diy.mode === 'decorate' && Number(item.margin?.top) < 0

  const refresh = () => Promise.all([...instances.values()].map(widget => widget.refresh?.()))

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

  return { componentsScrollBool, keep, getFormRef, getComponentClass, isShowPlaceHolder, refresh, onPageScroll }
}
