import type { ActivityStep } from '@/kits/activity/ActivitySteps.vue'
import { translate } from '@/locale'

/** How a group gets its goods, in short. */
export const groupSteps = (): ActivityStep[] => [
  { icon: 'i-ri-group-line', title: translate('group.steps.open') },
  { icon: 'i-ri-user-add-line', title: translate('group.inviteFriends') },
  { icon: 'i-ri-truck-line', title: translate('group.steps.send') },
]

/** The same for who hears of it for the first time. */
export const groupLessons = (): ActivityStep[] => [
  { icon: 'i-ri-shopping-bag-3-line', title: translate('pintuan.howTo.open'), text: translate('pintuan.howTo.openText') },
  { icon: 'i-ri-user-add-line', title: translate('pintuan.howTo.invite'), text: translate('pintuan.howTo.inviteText') },
  { icon: 'i-ri-checkbox-circle-line', title: translate('pintuan.howTo.done'), text: translate('pintuan.howTo.doneText') },
]
