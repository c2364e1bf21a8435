import type { Page } from '@playwright/test'

// What stands in the page, for the functions that run there.
declare const document: { body: { textContent: string } }
declare const MutationObserver: new (run: () => void) => { observe(node: object, options: object): void }
declare const window: { seen: string[] }

/** From now on writes down which of these texts the page shows, be it for a moment. */
export const watchFor = (page: Page, texts: string[]) => page.evaluate((texts) => {
  window.seen = []
  const look = () => window.seen.push(...texts.filter(text => document.body.textContent.includes(text)))
  new MutationObserver(look).observe(document.body, { subtree: true, childList: true, characterData: true })
}, texts)
export const seen = (page: Page) => page.evaluate(() => window.seen)
