import { onHide, onShow } from '@dcloudio/uni-app'
import { onScopeDispose, ref, watch } from 'vue'
import { comeBack, type Errand, openErrand } from '@/platform/away'
import { isStale } from '@/routing/navigation'

const lateChanges = ref(0)

/** A page has sent something and was left before the answer came: what is shown now was read before it was done. */
export const tellLateChange = () => { lateChanges.value++ }

/**
 * Runs `load` whenever the page shows, the first time included, and when something is done late that was sent from a page
 * before. Not when the member comes back from the camera, the album or a permission dialog: what they have just chosen
 * there stands on the page and must stay.
 */
export function reloadOnShow(load: () => unknown) {
  let errand: Errand | undefined
  let gone = false
  let shown = false
  // The page keeps the hooks of a component that it no longer shows.
  onScopeDispose(() => { gone = true })
  onHide(() => {
    errand = openErrand()
    shown = false
  })
  onShow(() => {
    shown = true
    if (errand && !errand.isLeft) comeBack()
    else if (!gone && !isStale()) load()
    errand = undefined
  })
  watch(lateChanges, () => { if (shown && !gone && !isStale()) load() })
}
