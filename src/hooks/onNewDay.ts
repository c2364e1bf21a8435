import { ref } from 'vue'
import { shopDay } from '@/utils/time'
import { useCountDown } from './useCountDown'

/** For what holds for one day of the shop: who leaves the page open overnight sees the new day's. */
export function onNewDay(run: () => unknown) {
  const midnight = () => shopDay() + 24 * 3_600_000
  const end = ref(midnight())
  useCountDown(() => end.value, () => {
    end.value = midnight()
    run()
  })
}
