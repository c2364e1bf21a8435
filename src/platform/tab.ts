import { inBrowser } from './build'

const memory = () => (inBrowser() ? globalThis.sessionStorage : undefined)

/** What a browser's tab knows until it is closed: a reload forgets nothing. Phones have no tabs. */
export const tabMemory = {
  read: (key: string) => memory()?.getItem(key) ?? '',
  write: (key: string, text: string) => memory()?.setItem(key, text),
}

/**
 * Another tab of this browser has logged in or out. This one starts anew: what it shows was the last member's, and the
 * end of that login would take the new one away as well.
 */
export function followOtherTabs(tokenKey: string) {
  addEventListener('storage', ({ key, storageArea }) => {
    if (storageArea === localStorage && (key === tokenKey || key === null)) location.reload()
  })
}
