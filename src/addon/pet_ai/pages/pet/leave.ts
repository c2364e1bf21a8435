import { getPageStack, getTopPage } from '@/utils/currentPage'

/** Goes back once the member has read the message; to the assistant's home when there is no page below. */
export function leaveSoon(ms: number) {
  const page = getTopPage()
  setTimeout(() => {
    // Left by the member already.
    if (getTopPage() !== page) return
    if (getPageStack().length > 1) uni.navigateBack()
    else uni.reLaunch({ url: '/addon/pet_ai/pages/home/index' })
  }, ms)
}
