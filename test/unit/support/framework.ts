import { createRenderer, getCurrentInstance, h, type App } from 'vue'

/**
 * Stands in for the framework's page hooks, which can't run outside of it: `openPage` runs a page's set-up
 * and the test fires its hooks.
 */
type Hook = (options?: unknown) => unknown

const hooks = new WeakMap<App, Map<string, Hook[]>>()

const hook = (name: string) => (run: Hook, page = getCurrentInstance()) => {
  const app = page?.appContext.app
  if (!app) throw new Error(`${name} outside of a set-up`)
  const own = hooks.get(app) ?? new Map<string, Hook[]>()
  hooks.set(app, own.set(name, [...own.get(name) ?? [], run]))
}

export const onLaunch = hook('onLaunch')
export const onShow = hook('onShow')
export const onHide = hook('onHide')
export const onError = hook('onError')
export const onLoad = hook('onLoad')
export const onReady = hook('onReady')
export const onUnload = hook('onUnload')
export const onResize = hook('onResize')
export const onPageScroll = hook('onPageScroll')
export const onReachBottom = hook('onReachBottom')
export const onPullDownRefresh = hook('onPullDownRefresh')
export const onTabItemTap = hook('onTabItemTap')
export const onBackPress = hook('onBackPress')
export const onShareAppMessage = hook('onShareAppMessage')
export const onShareTimeline = hook('onShareTimeline')
export const onPageNotFound = hook('onPageNotFound')

// Draws nothing, but gives set-ups a real component to live in.
const { createApp } = createRenderer<object, object>({
  insert: () => {},
  remove: () => {},
  patchProp: () => {},
  createElement: () => ({}),
  createText: () => ({}),
  createComment: () => ({}),
  setText: () => {},
  setElementText: () => {},
  parentNode: () => ({}),
  nextSibling: () => null,
})

/** Runs `setup` as a page's (or the app root's) and gives what it returns, with the hooks to fire; `within` is the set-up of a component on it. */
export function openPage<T>(setup: () => T, prepare: (app: App) => void = () => {}, within?: () => void) {
  let shown: T | undefined
  const app = createApp({
    setup() {
      shown = setup()
      return () => within && h({ setup: () => (within(), () => null) })
    },
  })
  prepare(app)
  app.mount({})
  /** Runs the hooks of this name in their order and gives the results. */
  const fire = (name: string, options?: unknown) => (hooks.get(app)?.get(name) ?? []).map(run => run(options))
  return {
    page: shown as T,
    fire,
    /** Leaves the page for good. */
    close() {
      fire('onUnload')
      app.unmount()
    },
  }
}
