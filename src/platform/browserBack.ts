import { inBrowser } from './build'

type Instead = (() => void) | undefined

/** How many pages lie behind the one shown, as the framework notes it with each. */
const placeOf = (state: unknown) => Number((state as { position?: number } | null)?.position ?? 0)
let here = 0
let ask = (): Instead => undefined

/** For whatever lies over a page, when it comes: the browser's back is asked about from here on. */
export const notePlace = () => void (here = inBrowser() ? placeOf(globalThis.history?.state) : 0)

/** What the browser's own back does instead of leaving the page; nothing where it shall leave. */
export const onBrowserBack = (insteadOfLeaving: typeof ask) => void (ask = insteadOfLeaving)

/** For the start of a browser: before the framework listens, or it would have left the page already. */
export function watchBrowserBack() {
  /** Waits until the browser is back on the page. */
  let next: Instead
  window.addEventListener('popstate', (event) => {
    const to = placeOf(event.state)
    const instead = next ?? (to < here ? ask() : undefined)
    if (!instead) return
    event.stopImmediatePropagation()
    if (next) {
      next = undefined
      instead()
    } else {
      next = instead
      history.go(here - to)
    }
  })
}
