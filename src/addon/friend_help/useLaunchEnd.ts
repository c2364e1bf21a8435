import { computed } from 'vue'
import { rereadWhile } from '@/hooks/rereadWhile'
import { useCountDown } from '@/hooks/useCountDown'
import { endOf, standOf, type Launch } from './launch'

/** Until when a launch stays as it is. Once that time is up, it is read again until the shop tells how it ended. */
export function useLaunchEnd(launch: () => Launch | undefined, reread: () => Promise<unknown>) {
  const end = computed(() => {
    const now = launch()
    return now && endOf(now)
  })
  const left = useCountDown(() => end.value)
  const isEnding = computed(() => !!end.value && left.value.over && standOf(launch()!) !== 'unpaid')
  rereadWhile(() => isEnding.value, reread)
  return { end, isEnding }
}
