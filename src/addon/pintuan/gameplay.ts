import type { ActivityStep } from '@/components/activity/ActivitySteps.vue'
import { translate } from '@/locale'

/** How a group gets its goods, in short. */
export const groupSteps = (): ActivityStep[] => [
  { icon: 'i-ri-group-line', title: translate('group.steps.open') },
  { icon: 'i-ri-user-add-line', title: translate('group.inviteFriends') },
  { icon: 'i-ri-truck-line', title: translate('group.steps.send') },
]
