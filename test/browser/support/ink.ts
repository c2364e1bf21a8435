/*
 * Finds texts inside #componentList whose contrast with the ground behind them is below 4.4, and
 * returns their words. All of it runs in the page.
 */
import type { Page } from '@playwright/test'

/** Texts that can hardly be told from the colour they stand on. */
export const faintTexts = (page: Page) => page.evaluate(() => {
  const parts = (color: string) => (color.match(/[\d.]+/g) ?? []).map(Number)
  // White gives 1.05 and black 0.05, a contrast of 21.
  const light = (color: string) => parts(color).slice(0, 3).reduce((sum, part, place) => sum + [0.2126, 0.7152, 0.0722][place]! * (part / 255) ** 2.2, 0.05)
  const styleOf = (element: Element) => getComputedStyle(element)
  const texts = document.evaluate('//*[@id="componentList"]//text()[normalize-space()]', document, null, XPathResult.ORDERED_NODE_SNAPSHOT_TYPE)
  return Array.from({ length: texts.snapshotLength }, (_, index) => texts.snapshotItem(index)!).filter(({ parentElement }) => {
    let ground = parentElement
    // Climbs past grounds that are less than half opaque; a colour without a fourth number counts
    // as solid. Text over a background image is left out, as it has no single colour to compare.
    while (ground && styleOf(ground).backgroundImage === 'none' && (parts(styleOf(ground).backgroundColor)[3] ?? 1) < 0.5) ground = ground.parentElement
    if (!ground || styleOf(ground).backgroundImage !== 'none' || !parentElement!.getClientRects().length) return false
    const [low, high] = [light(styleOf(parentElement!).color), light(styleOf(ground).backgroundColor)].sort((a, b) => a - b)
    return high! / low! < 4.4
  }).map(({ textContent }) => textContent)
})
