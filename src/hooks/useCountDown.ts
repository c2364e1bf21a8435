import { computed, onMounted, onUnmounted, ref, watch } from 'vue'
import { serverNow } from '@/utils/clock'
import { usePageShown } from './usePageShown'

/** One clock for all count-downs; it ticks while one of them runs on a page that shows. */
const ticks = ref(0)
let running = 0
let timer: ReturnType<typeof setTimeout> | undefined

function tick() {
  ticks.value++
  // On the whole second, so that none is skipped.
  timer = setTimeout(tick, 1000 - (serverNow() % 1000))
}

function count(change: 1 | -1) {
  running += change
  clearTimeout(timer)
  if (running) tick()
}

const two = (part: number) => String(part).padStart(2, '0')

/**
 * What is left until a moment of the shop's time (milliseconds), split for showing.
 * `over` runs once for each such moment, as soon as it has passed and the page shows.
 */
export function useCountDown(end: () => number | undefined, over?: () => void) {
  const shown = usePageShown()
  const left = computed(() => {
    const rest = (end() ?? 0) - serverNow()
    // One that is over waits for no further tick.
    if (rest <= 0) return 0
    void ticks.value
    return rest
  })

  let counted = false
  function run(now: boolean) {
    if (now !== counted) count(now ? 1 : -1)
    counted = now
  }
  watch(() => shown.value && left.value > 0, run, { immediate: true })
  onUnmounted(() => run(false))

  if (over) {
    let told: number | undefined
    const passed = () => (shown.value && !left.value ? end() : undefined)
    const tell = (moment = passed()) => {
      if (!moment || moment === told) return
      told = moment
      over()
    }
    watch(passed, tell)
    onMounted(() => tell())
  }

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
