import { onBackPress } from '@dcloudio/uni-app'
import type { Ref } from 'vue'

/** Closing a sheet or dialog: never while something is being saved, and by the phone's back key too. */
export function useOverlay(open: Ref<boolean>, isBusy: () => boolean, closed: () => void) {
  function close() {
    if (isBusy()) return
    open.value = false
    closed()
  }

  onBackPress(({ from }) => {
    if (from !== 'backbutton' || !open.value) return false
    close()
    return true
  })

  return close
}
