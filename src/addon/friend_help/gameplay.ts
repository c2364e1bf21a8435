import type { ActivityStep } from '@/components/activity/ActivitySteps.vue'
import { translate } from '@/locale'
import type { HelpKind } from './api'

/** How a launch goes, in short. */
export const launchSteps = (type: HelpKind): ActivityStep[] => [
  { icon: 'i-ri-flag-line', title: translate(`launch.${type}.steps.start`) },
  { icon: 'i-ri-user-add-line', title: translate(`launch.${type}.steps.invite`) },
  { icon: 'i-ri-shopping-bag-3-line', title: translate(`launch.${type}.steps.buy`) },
]
