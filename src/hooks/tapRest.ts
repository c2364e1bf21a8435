import { onBeforeUnmount, ref, watch } from 'vue'

const REST_MS = 350
/** So soon after a button's work has ended, what comes up stands in its place. */
const IN_PLACE_MS = 50

let endedAt = 0

/**
 * The second of two quick taps was meant for what stood there before: a button takes none right after its work, which may
 * have changed what it does, nor does another one that has come in its place.
 */
export function useTapRest(works: () => boolean) {
  const resting = ref(false)

  function rest() {
    resting.value = true
    setTimeout(() => { resting.value = false }, REST_MS)
  }

  if (Date.now() - endedAt < IN_PLACE_MS) rest()
  watch(works, (on) => {
    if (on) return
    endedAt = Date.now()
    rest()
  })
  onBeforeUnmount(() => { if (works()) endedAt = Date.now() })

  return resting
}
