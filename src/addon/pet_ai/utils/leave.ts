import { getPageStack, markPage } from '@/routing/currentPage'

/** Back one page; to the assistant's hub when there is none below. */
export function leave() {
  if (getPageStack().length > 1) uni.navigateBack()
  else uni.reLaunch({ url: '/addon/pet_ai/pages/capabilities/index' })
}

/** Leaves once the member has read the message, unless they have left already. */
export function leaveSoon(ms: number, isOnTop = markPage()) {
  setTimeout(() => {
    if (isOnTop()) leave()
  }, ms)
}
