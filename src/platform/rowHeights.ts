import { inBrowser } from './build'

/**
 * In a browser the way back to a page lays out all of it anew. From then on the rows of the class `drawn-near` are drawn
 * near the screen only; the others keep the height that they have now, and the member finds their place.
 */
export function keepRowHeights() {
  if (!inBrowser() || !window.CSS?.supports('contain-intrinsic-height: auto 1px')) return
  const rows = [...document.querySelectorAll<HTMLElement>('.drawn-near')].map((row) => {
    const { paddingTop, paddingBottom } = getComputedStyle(row)
    return { row, height: row.getBoundingClientRect().height - parseFloat(paddingTop) - parseFloat(paddingBottom) }
  })
  for (const { row, height } of rows) {
    row.style.setProperty('contain-intrinsic-height', `auto ${height}px`)
    row.style.setProperty('content-visibility', 'auto')
  }
}
