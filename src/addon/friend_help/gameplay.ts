import type { ActivityStep } from '@/kits/activity/ActivitySteps.vue'
import type { HelpKind } from './api'
import { wordOf } from './kind'

/** How a launch goes, in short. */
export const launchSteps = (type: HelpKind): ActivityStep[] => [
  { icon: 'i-ri-flag-line', title: wordOf(type, 'steps.start') },
  { icon: 'i-ri-user-add-line', title: wordOf(type, 'steps.invite') },
  { icon: 'i-ri-shopping-bag-3-line', title: wordOf(type, 'steps.buy') },
]

/** The same for who hears of it for the first time. */
export const launchLessons = (type: HelpKind): ActivityStep[] => launchSteps(type).map(({ icon }, place) => (
  { icon, title: wordOf(type, `lessons.${place + 1}.title`), text: wordOf(type, `lessons.${place + 1}.text`) }
))
