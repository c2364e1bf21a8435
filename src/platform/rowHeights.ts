import { inBrowser } from './build'

const rowsOnPage = () => [...document.querySelectorAll<HTMLElement>('.drawn-near')]

/**
 * In a browser the way back to a page lays out all of it anew. At first the rows of the class `drawn-near` are drawn near
 * the screen only; the others keep the height that they have now, and the member finds their place.
 */
export function keepRowHeights() {
  if (!inBrowser() || !window.CSS?.supports('contain-intrinsic-height: auto 1px')) return
  clearTimeout(drawing)
  const rows = rowsOnPage()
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

/** After the way back the others follow, a few at a time, the nearest first: a flick of the finger would run past empty ones. */
export function drawFarRows() {
  if (!inBrowser()) return
  clearTimeout(drawing)
  drawing = setTimeout(() => {
    const distance = new Map(rowsOnPage().filter(row => row.style.contentVisibility).map(row => [row, Math.abs(row.getBoundingClientRect().top)]))
    drawNext([...distance.keys()].sort((a, b) => distance.get(a)! - distance.get(b)!))
  }, 100)
}

let drawing: ReturnType<typeof setTimeout> | undefined

function drawNext(rows: HTMLElement[]) {
  for (const row of rows.splice(0, 4)) row.style.removeProperty('content-visibility')
  if (rows.length) drawing = setTimeout(drawNext, 50, rows)
}
