import { inBrowser } from './build'

/**
 * In a browser the way back to a page lays out all of it anew. From then on the rows of the class `drawn-near` are drawn
 * near the screen only; the others keep the height that they have now, and the member finds their place.
 */
export function keepRowHeights() {
  if (!inBrowser() || !window.CSS?.supports('contain-intrinsic-height: auto 1px')) return
  const rows = [...document.querySelectorAll<HTMLElement>('.drawn-near')]
  const [first] = rows
  if (!first?.firstElementChild) return
  // Browsers cut lengths to a unit of their own. The padding is taken as drawn, and a hair is added: else each way back would take a bit off every row.
  const padding = first.firstElementChild.getBoundingClientRect().top - first.getBoundingClientRect().top
  const heights = rows.map(row => row.getBoundingClientRect().height - 2 * padding + 0.003)
  rows.forEach((row, at) => {
    row.style.setProperty('contain-intrinsic-height', `auto ${heights[at]}px`)
    row.style.setProperty('content-visibility', 'auto')
  })
}
