import { watch } from 'vue'
import { usePageShown } from './usePageShown'

const PAUSE_MS = 3000

/** Reads again every few seconds while something hasn't settled yet and the page shows. Whatever becomes of one reading, the next one follows. */
export function rereadWhile(isUnsettled: () => boolean, read: () => Promise<unknown>, pause = PAUSE_MS) {
  const shown = usePageShown()
  watch(() => shown.value && isUnsettled(), (waits, _, cleanUp) => {
    let timer: ReturnType<typeof setTimeout> | undefined
    const readSoon = () => {
      if (waits) timer = setTimeout(() => read().then(readSoon), pause)
    }
    readSoon()
    cleanUp(() => {
      waits = false
      clearTimeout(timer)
    })
  }, { immediate: true })
}
