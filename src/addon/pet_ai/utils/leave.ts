import { getPageStack, getTopPage } from '@/utils/currentPage'

/** Back one page; to the assistant's home when there is none below. */
export function leave() {
  if (getPageStack().length > 1) uni.navigateBack()
  else uni.reLaunch({ url: '/addon/pet_ai/pages/home/index' })
}

/** Leaves once the member has read the message. */
export function leaveSoon(ms: number) {
  const page = getTopPage()
  setTimeout(() => {
    // Unless the member has left already.
    if (getTopPage() === page) leave()
  }, ms)
}
