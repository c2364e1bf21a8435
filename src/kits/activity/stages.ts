import { computed, ref } from 'vue'
import { useCountDown } from '@/hooks/useCountDown'
import { serverNow } from '@/utils/clock'

/**
 * A stretch in the life of an activity, which has them in their order; the last one stays. Its word stands in the texts
 * of each activity under "activity.soon", that of the count-down to its end under "activity.left.soon".
 */
export interface Stage {
  /** Only while it is on there is the activity's price. */
  state: 'closed' | 'soon' | 'on' | 'over'
  /** When the next stage begins, in milliseconds of the shop's time. */
  until?: number
}

/** The stage that holds at this moment. */
export const stageAt = (stages: Stage[], now = serverNow()) => stages.find(({ until }) => !until || now < until) ?? stages[stages.length - 1]

/** The stage that holds now for each of several; they go on at their second, without a request. */
export function useStages(lives: () => Stage[][]) {
  const passed = ref(0)
  const stages = computed(() => {
    void passed.value
    return lives().map(life => stageAt(life))
  })
  const next = () => {
    const moments = stages.value.flatMap(stage => stage?.until ?? [])
    return moments.length ? Math.min(...moments) : undefined
  }
  useCountDown(next, () => { passed.value++ })
  return stages
}

export function useStage(stages: () => Stage[]) {
  const all = useStages(() => [stages()])
  return computed(() => all.value[0])
}
