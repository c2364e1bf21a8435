import { createJustNow } from '@/utils/async'

/** The second of two quick taps on a tab: another bar may stand there by then. */
export const tabTapped = createJustNow()
/** The member goes from tab to tab: the page that comes leaves the bar open to the next tap. */
export const tabSwitched = createJustNow(1500)
