import { onHarmony } from './build'

const APP_LINK = /^lanyushe:\/*([^/].*)/i

/** On a phone only. Tells where the app's own links lead ("lanyushe://…"): the one that started the app, then those that reach it while it runs. */
export function watchAppLinks(found: (place: string) => void) {
  const follow = (link = '') => {
    const [, place] = APP_LINK.exec(link) ?? []
    if (place) found(`/${place}`)
  }
  if (onHarmony()) return watchOnHarmony(follow)
  if (typeof plus === 'undefined') return
  const look = () => follow(plus.runtime.arguments)
  look()
  // The published types lack the app's own events.
  ;(plus as unknown as { globalEvent: { addEventListener(name: string, happened: () => void): void } }).globalEvent.addEventListener('newintent', look)
}

/** It tells the last link whenever the app shows, and has no sign for a new one. */
function watchOnHarmony(follow: (link?: string) => void) {
  let last: string | undefined
  const look = () => {
    // The published types lack it.
    const { appScheme } = uni.getEnterOptionsSync() as { appScheme?: string }
    if (appScheme !== last) follow(appScheme)
    last = appScheme
  }
  uni.onAppShow(look)
}
