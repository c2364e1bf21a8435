import { onBackPress } from '@dcloudio/uni-app'
import { computed, onUnmounted, shallowRef, watch, type Ref } from 'vue'
import { layFloor, onBrowserBack } from '@/platform/browserBack'
import { usePageShown } from './usePageShown'

/** Those that are open on the page shown, the latest last. */
const overlays = shallowRef<Ref<boolean>[]>([])

/** Whether a sheet or dialog is open. The phone draws its maps above everything else, so they hide meanwhile. */
export const isCovered = computed(() => overlays.value.length > 0)

/** What closes each. */
const closings = new WeakMap<Ref<boolean>, () => void>()

onBrowserBack(() => {
  const top = overlays.value[overlays.value.length - 1]
  return top && closings.get(top)
})

/** Closing a sheet or dialog: never while something is being saved, and by the phone's back key or the browser's back too, the topmost first. */
export function useOverlay(open: Ref<boolean>, isBusy: () => boolean, closed: () => void) {
  function close() {
    if (isBusy()) return
    open.value = false
    closed()
  }

  closings.set(open, close)
  onBackPress(({ from }) => {
    if (from !== 'backbutton' || !open.value) return false
    // Every open one is told of the key.
    if (overlays.value[overlays.value.length - 1] === open) close()
    return true
  })

  const note = (isOpen: boolean) => {
    const others = overlays.value.filter(overlay => overlay !== open)
    if (isOpen || others.length < overlays.value.length) overlays.value = isOpen ? [...others, open] : others
    if (isOpen) layFloor()
  }
  const pageShown = usePageShown()
  watch(() => open.value && pageShown.value, note, { immediate: true })
  onUnmounted(() => note(false))

  return close
}
