import type { GameplayStep } from '@/components/activity/Gameplay.vue'
import { translate } from '@/locale'

/** How a group gets its goods, in short. */
export const groupSteps = (): GameplayStep[] => [
  { icon: 'i-ri-group-line', text: translate('pintuan.steps.open') },
  { icon: 'i-ri-user-add-line', text: translate('pintuan.inviteFriends') },
  { icon: 'i-ri-truck-line', text: translate('pintuan.steps.send') },
]
