type Close = () => void

/** The framework's router, which learns of a way through the browser's history only by `popstate`. */
const routerHistory = () => (getApp() as unknown as { $router: { options: { history: { state: unknown } } } }).$router.options.history

/** How many pages lie behind one, as the router notes it with each. */
const placeOf = (state: unknown) => Number((state as { position?: number } | null)?.position ?? 0)

/** How far it is from the browser's address to the page that is shown. */
const pagesAhead = () => placeOf(routerHistory().state) - placeOf(history.state)

/** Pictures, questions and choices that the framework itself shows, above everything else. */
const FRAMEWORK = '#u-a-p > *, uni-modal:not([style*="display: none"], .uni-fade-leave-active), .uni-actionsheet_toggle'

/** They close by this key; for a question it means no. */
const pressEscape = () => void document.dispatchEvent(new KeyboardEvent('keyup', { key: 'Escape' }))

let findOverlay = (): Close | undefined => undefined

/** What closes the app's own topmost sheet or dialog; nothing where none is open. */
export const onBrowserBack = (topmost: typeof findOverlay) => void (findOverlay = topmost)

const findTopmost = () => (document.querySelector(FRAMEWORK) ? pressEscape : findOverlay())

/** The browser has moved once more on its way: it is corrected when it stands still. */
const SETTLED_MS = 100
/** Browsers drop a step that another one overtakes. */
const DROPPED_MS = 1000

/**
 * The browser's back closes what is open instead of leaving the page. For the start, before the framework listens: it
 * hears nothing until the browser is back on the page that is shown.
 */
export function watchBrowserBack() {
  /** It is the app itself that goes back. */
  let isLeaving = false
  uni.addInterceptor('navigateBack', { invoke: () => { isLeaving = true }, fail: () => { isLeaving = false } })

  let isReturning = false
  let timer: ReturnType<typeof setTimeout> | undefined

  function comeBack() {
    const pages = pagesAhead()
    isReturning = pages !== 0
    if (!isReturning) return findTopmost()?.()
    history.go(pages)
    timer = setTimeout(comeBack, DROPPED_MS)
  }

  window.addEventListener('popstate', (event) => {
    clearTimeout(timer)
    const pages = isReturning || findTopmost() ? pagesAhead() : 0
    if (isReturning ? pages && isLeaving : pages <= 0 || isLeaving) {
      isReturning = isLeaving = false
      return
    }
    event.stopImmediatePropagation()
    if (isReturning && pages) timer = setTimeout(comeBack, SETTLED_MS)
    else comeBack()
  })
}
