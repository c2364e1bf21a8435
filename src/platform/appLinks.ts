const APP_LINK = /^lanyushe:\/*([^/].*)/i

/** On a phone only. Tells where the app's own links lead ("lanyushe://…"): the one that started the app, then those that reach it while it runs. */
export function watchAppLinks(found: (place: string) => void) {
  if (typeof plus === 'undefined') return
  const look = () => {
    const [, place] = APP_LINK.exec(plus.runtime.arguments ?? '') ?? []
    if (place) found(`/${place}`)
  }
  look()
  // The published types lack the app's own events.
  ;(plus as unknown as { globalEvent: { addEventListener(name: string, happened: () => void): void } }).globalEvent.addEventListener('newintent', look)
}
