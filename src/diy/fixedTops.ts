import { getCurrentInstance, onMounted, ref, watch } from 'vue'
import type { DiyComponentData } from '@/diy/design'
import { staysWhole } from './groupLogic'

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
      const heights = (rects as { height?: number }[]).map(({ height = 0 }) => height)
      let sum = 0
      above.value = Object.fromEntries(fixed.map((item) => {
        const entry = [item.id, sum]
        if (staysWhole(item)) sum += heights.shift() ?? 0
        return entry
      }))
    }).exec()
  }

  // A phone can't measure what isn't there yet.
  onMounted(measure)
  watch([() => items().filter(({ position }) => position === 'top_fixed').length, scrolled], measure, { flush: 'post' })
  return above
}
