import { onHide, onShow } from '@dcloudio/uni-app'
import { onScopeDispose } from 'vue'
import { comeBack, type Errand, openErrand } from '@/platform/away'
import { isStale } from '@/routing/navigation'

/**
 * Runs `load` whenever the page shows, the first time included. Not when the member comes back from the camera, the
 * album or a permission dialog: what they have just chosen there stands on the page and must stay.
 */
export function reloadOnShow(load: () => unknown) {
  let errand: Errand | undefined
  let gone = false
  // The page keeps the hooks of a component that it no longer shows.
  onScopeDispose(() => { gone = true })
  onHide(() => {
    errand = openErrand()
  })
  onShow(() => {
    if (errand && !errand.isLeft) comeBack()
    else if (!gone && !isStale()) load()
    errand = undefined
  })
}
