import { getCurrentInstance, ref, watch } from 'vue'
import type { DiyComponentData } from '@/diy/design'

/**
 * Widgets that stay at the top come to rest one below the other: how much of the screen those above take, by id.
 * Only the screen knows their heights. They are measured when such widgets come, and anew when the page leaves its top.
 */
export function useFixedTops(items: () => DiyComponentData[], scrolled: () => boolean) {
  const above = ref<Record<string, number>>({})
  const group = getCurrentInstance()?.proxy

  function measure() {
    const fixed = items().filter(({ position }) => position === 'top_fixed')
    if (fixed.length < 2) return
    uni.createSelectorQuery().in(group).selectAll('.diy-top-fixed').boundingClientRect((rects) => {
      let sum = 0
      above.value = Object.fromEntries((rects as { height?: number }[]).map(({ height = 0 }, place) => {
        const entry = [fixed[place]?.id, sum]
        sum += height
        return entry
      }))
    }).exec()
  }

  watch([() => items().filter(({ position }) => position === 'top_fixed').length, scrolled], measure, { immediate: true, flush: 'post' })
  return above
}
