import { inBrowser } from './build'

const memory = () => (inBrowser() ? globalThis.sessionStorage : undefined)

/** What a browser's tab knows until it is closed: a reload forgets nothing. Phones have no tabs. */
export const tabMemory = {
  read: (key: string) => memory()?.getItem(key) ?? '',
  write: (key: string, text: string) => memory()?.setItem(key, text),
}
