import { computed, ref, watch } from 'vue'
import { serverNow } from '@/utils/clock'
import { useCountDown } from './useCountDown'
import { usePageShown } from './usePageShown'

/** Every few seconds at first; what takes its time is asked for ever less often. */
const pauseAfter = (waited: number) => Math.min(Math.max(3000, waited / 10), 60_000)

/** Reads again and again while something hasn't settled yet and the page shows. Whatever becomes of one reading, the next one follows. */
export function rereadWhile(isUnsettled: () => boolean, read: () => Promise<unknown>, pause?: number) {
  const shown = usePageShown()
  watch(() => shown.value && isUnsettled(), (waits, _, cleanUp) => {
    let timer: ReturnType<typeof setTimeout> | undefined
    const since = Date.now()
    const readSoon = () => {
      if (waits) timer = setTimeout(() => read().then(readSoon), pause ?? pauseAfter(Date.now() - since))
    }
    readSoon()
    cleanUp(() => {
      waits = false
      clearTimeout(timer)
    })
  }, { immediate: true })
}

/** Rows that stay as they are until their moment, in milliseconds of the shop's time. Once that has passed they are read again, until the shop tells how they ended. */
export function rereadEnded<Row>(rows: () => Row[], until: (row: Row) => number | undefined, reread: (row: Row) => Promise<unknown>) {
  const passed = ref(0)
  const ends = computed(() => {
    void passed.value
    const now = serverNow()
    const moments = rows().map(row => ({ row, end: until(row) ?? Infinity }))
    return { over: moments.find(({ end }) => end <= now)?.row, next: Math.min(...moments.flatMap(({ end }) => (end > now ? end : []))) }
  })
  useCountDown(() => (ends.value.next < Infinity ? ends.value.next : undefined), () => { passed.value++ })
  rereadWhile(() => !!ends.value.over, async () => ends.value.over && reread(ends.value.over))
}
