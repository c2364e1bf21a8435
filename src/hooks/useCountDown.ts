import { computed, onUnmounted, ref, watch } from 'vue'

const two = (part: number) => String(part).padStart(2, '0')

/** What is left until a moment, split for showing; ticks once a second while there is something left. */
export function useCountDown(end: () => number | undefined) {
  const now = ref(Date.now())
  let timer: ReturnType<typeof setInterval> | undefined

  const left = computed(() => Math.max(0, (end() ?? 0) - now.value))
  const stop = () => clearInterval(timer)

  watch(end, () => {
    stop()
    now.value = Date.now()
    if (!left.value) return
    timer = setInterval(() => {
      now.value = Date.now()
      if (!left.value) stop()
    }, 1000)
  }, { immediate: true })
  onUnmounted(stop)

  return computed(() => {
    const seconds = Math.floor(left.value / 1000)
    const hours = Math.floor(seconds / 3600)
    return {
      over: !left.value,
      days: String(Math.floor(hours / 24)),
      /** Hours of the last day, and all hours. */
      hours: two(hours % 24),
      allHours: two(hours),
      minutes: two(Math.floor(seconds / 60) % 60),
      seconds: two(seconds % 60),
    }
  })
}
