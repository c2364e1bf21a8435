import { onUnmounted, shallowRef, watch } from 'vue'
import { serverNow } from '@/utils/clock'

export interface BarrageBuyer {
  id?: number | string
  nickname?: string
  headimg?: string
  /** When they ordered, in milliseconds. */
  time?: number | null
}

/** Designs and bubbles keep to Chinese on the pages that show them. */
const UNITS: [seconds: number, name: string][] = [[31_536_000, '年'], [2_592_000, '个月'], [604_800, '周'], [86_400, '天'], [3600, '小时'], [60, '分钟']]

/** "3分钟前"; nothing for a moment that isn't known. */
export function orderAge(time?: number | null): string {
  if (!time) return ''
  const age = Math.round((serverNow() - time) / 1000)
  if (age < 0) return '未来'
  const unit = UNITS.find(([seconds]) => age >= seconds)
  return unit ? `${Math.floor(age / unit[0])}${unit[1]}前` : '刚刚'
}

interface Stream {
  data: BarrageBuyer[]
  /** Seconds that a bubble rises, and that lie between two of them. */
  speed: number
  interval: number
  play: boolean
}

/** The bubbles of one pass after the other. Styles let them wait and rise, so that a pass takes one step of script. */
export function useBarrage(stream: Stream) {
  /** `place` counts those that are seen together, for phones where they don't rise. */
  const bubbles = shallowRef<{ key: string; buyer: BarrageBuyer; age: string; delay: number; place: number }[]>([])
  let timer: ReturnType<typeof setTimeout> | undefined

  function pass(buyers: { buyer: BarrageBuyer; age: string }[], count = 0) {
    const together = Math.ceil(stream.speed / stream.interval)
    bubbles.value = buyers.map((row, index) => ({ ...row, key: `${count}-${index}`, delay: index * stream.interval, place: index % together }))
    const seconds = (buyers.length - 1) * stream.interval + stream.speed
    timer = setTimeout(() => pass(buyers, count + 1), (seconds + 1) * 1000)
  }
  function clear() {
    clearTimeout(timer)
    bubbles.value = []
  }
  watch(() => stream.play && stream.data.length > 0, (play) => {
    clear()
    if (play) pass(stream.data.map(buyer => ({ buyer, age: orderAge(buyer.time) })))
  }, { immediate: true })
  onUnmounted(clear)
  return bubbles
}
