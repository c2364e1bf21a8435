import { inBrowser } from './build'

type Close = () => void

/** What the framework's router notes with each entry of the browser's history, and what is added here. */
interface Entry {
  /** How many pages lie behind it. */
  position: number
  /** The page before; null where the app was entered. */
  back: string | null
  /** An entry below the first page that shows the same, and the one above it. */
  isFloor?: boolean
  hasFloor?: boolean
}

interface Router {
  options: { history: { state: Entry; location: string; createHref(location: string): string } }
  /** Called before a page that opens takes its entry; gives what ends that. */
  beforeResolve(guard: () => Promise<void>): () => void
}
const getRouter = () => (getApp() as unknown as { $router: Router }).$router

/** The router learns of a way through the browser's history only by `popstate`. */
const router = () => getRouter().options.history

/** How far it is from the browser's entry to the page that is shown; a floor lies half a page below it. */
function distance() {
  const entry = history.state as Entry | null
  return router().state.position - (entry?.position ?? 0) + (entry?.isFloor ? 0.5 : 0)
}

/** The browser is on its way back to the page that is shown. */
let isReturning = false

/**
 * For whatever opens over a page. From the first one the browser's back would leave the app, and nobody would hear of it:
 * there it gets an entry more to go back to. Browsers pass over those that no tap has led to.
 */
export function layFloor() {
  const entry = inBrowser() ? globalThis.history?.state as Entry | null : null
  if (entry?.back !== null || entry.hasFloor || isReturning || navigator.userActivation?.hasBeenActive === false) return
  history.replaceState({ ...entry, isFloor: true }, '')
  history.pushState({ ...entry, isFloor: false, hasFloor: true }, '')
}

/** Nothing was open: back to where the member came from. Where that is nowhere, the page stays with its own address. */
function leaveFloor() {
  const { state, location, createHref } = router()
  history.replaceState({ ...state, isFloor: true, hasFloor: false }, '', createHref(location))
  history.back()
}

/** The browser's next step, once the pages have followed it: what is done then comes before the member's next "back". A phone takes none. */
export const nextStep = async () => inBrowser() && new Promise<Event>(resolve => window.addEventListener('popstate', resolve, { once: true }))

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
  const position = () => router().state.position
  /** A step of the member's own that is on its way lands first, and counts: both together would lead too far. */
  const leave = (options: { delta?: number }) => new Promise((resolve) => {
    const goal = position() - (options.delta ?? 1)
    setTimeout(() => {
      const delta = position() - goal
      if (delta < 1) return
      isLeaving = true
      resolve({ ...options, delta })
    })
  })
  uni.addInterceptor('navigateBack', { invoke: leave, fail: () => { isLeaving = false } })
  for (const opening of ['previewImage', 'showModal', 'showActionSheet']) uni.addInterceptor(opening, { invoke: layFloor })

  let timer: ReturnType<typeof setTimeout> | undefined
  let letOpen: (() => boolean) | undefined

  /** A page that opens while the browser is elsewhere would get the entry of another one: it waits. */
  function holdOpening() {
    let open: (() => void) | undefined
    const end = getRouter().beforeResolve(() => new Promise((resolve) => { open = resolve }))
    return () => {
      end()
      open?.()
      return !!open
    }
  }

  function comeBack() {
    const way = distance()
    isReturning = way !== 0
    if (!isReturning) {
      const opens = letOpen?.()
      letOpen = undefined
      // What was open goes with its page.
      return opens || findTopmost()?.()
    }
    letOpen ??= holdOpening()
    // Over a floor it may take one step more: the next look tells.
    history.go(Math.floor(way) || 1)
    timer = setTimeout(comeBack, DROPPED_MS)
  }

  /** What is done about a step through the history; nothing where the router shall follow it. */
  function answerTo(entry: Entry | null) {
    if (isReturning) return distance() ? () => { timer = setTimeout(comeBack, SETTLED_MS) } : comeBack
    if (isLeaving) return void (isLeaving = false)
    if (findTopmost()) return distance() > 0 ? comeBack : undefined
    if (entry?.isFloor && distance() === 0.5) return leaveFloor
  }

  window.addEventListener('popstate', (event) => {
    clearTimeout(timer)
    const answer = answerTo(event.state)
    if (!answer) return
    event.stopImmediatePropagation()
    answer()
  })
}
