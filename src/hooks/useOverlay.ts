import { onBackPress } from '@dcloudio/uni-app'
import { computed, onUnmounted, ref, watch, type Ref } from 'vue'

const openOverlays = ref(0)

/** Whether a sheet or dialog is open. The phone draws its maps above everything else, so they hide meanwhile. */
export const isCovered = computed(() => openOverlays.value > 0)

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

  let counted = false
  const count = (now: boolean) => {
    if (now !== counted) openOverlays.value += now ? 1 : -1
    counted = now
  }
  watch(open, count, { immediate: true })
  onUnmounted(() => count(false))

  return close
}
