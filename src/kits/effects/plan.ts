import { onMounted, onUnmounted, ref, watch } from 'vue'
import { usePageShown } from '@/hooks/usePageShown'

/** What an activity lets rain over its page: the name of the picture, by the key of the effect. */
export const activityEffectImages: Record<string, string | undefined> = {
  red_packet: 'hongbao',
  gift_box: 'lihe',
  big_wing: 'yuangbao',
  blessing: 'huaban',
  kongmin_light: 'kmd',
  i_love_you: 'aixin',
}

export interface EffectRun {
  type: 'simple-firework' | 'red-packet-rain'
  /** Milliseconds after the first run. */
  start: number
  duration: number
}

/** The runs of an effect. Those of a rain overlap, so that it falls without a break. */
export function planEffect(key: string | null | undefined, runs: number): EffectRun[] {
  if (!key) return []
  const fireworks = key === 'firecrackers'
  return Array.from({ length: runs }, (_, run) => fireworks
    ? { type: 'simple-firework', start: run * 12_000, duration: 10_000 }
    : { type: 'red-packet-rain', start: run * 6_000, duration: 8_000 })
}

/** Starts each run at its time. Leaving the page ends them all for good: `over` tells it. */
export function useEffectRuns(runs: EffectRun[], show: (run: EffectRun) => void) {
  const shown = usePageShown()
  const over = ref(!shown.value)
  let timers: ReturnType<typeof setTimeout>[] = []
  function end() {
    over.value = true
    timers.forEach(clearTimeout)
  }
  onMounted(() => {
    if (!over.value) timers = runs.map(run => setTimeout(() => show(run), run.start))
  })
  watch(shown, end, { flush: 'sync' })
  onUnmounted(end)
  return over
}
