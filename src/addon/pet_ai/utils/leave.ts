import { markPage } from '@/routing/currentPage'
import { goBack } from '@/routing/navigation'

/** Back one page; to the assistant's hub when there is none below. */
export const leave = () => goBack('/addon/pet_ai/pages/capabilities/index')

/** Leaves once the member has read the message, unless they have left already. */
export function leaveSoon(ms: number, isOnTop = markPage()) {
  setTimeout(() => {
    if (isOnTop()) leave()
  }, ms)
}
