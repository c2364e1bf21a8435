import { computed, onUnmounted, ref, watch } from 'vue'

const STEP = 4

/** A long design, or a widget's many goods, are drawn from the top, a few a turn, so that the first screen doesn't wait for the last one. */
export function useGradualList<Item>(list: () => Item[], first = 8) {
  const drawn = ref(first)
  let timer: ReturnType<typeof setTimeout> | undefined

  function more() {
    if (drawn.value >= list().length) return
    timer = setTimeout(() => {
      drawn.value += STEP
      more()
    }, 30)
  }

  watch(() => list().length, () => {
    clearTimeout(timer)
    more()
  }, { immediate: true })
  onUnmounted(() => clearTimeout(timer))
  return computed(() => (drawn.value < list().length ? list().slice(0, drawn.value) : list()))
}
