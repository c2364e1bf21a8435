import { inBrowser } from './build'

/**
 * For rows of the class `drawn-near`, which are drawn near the screen only. A browser forgets how high the others are once
 * their page leaves the document, and the member's place with it: so it stands in their style.
 */
export function keepRowHeights() {
  if (!inBrowser()) return
  const heights = [...document.querySelectorAll<HTMLElement>('.drawn-near')].map((row) => {
    const { paddingTop, paddingBottom } = getComputedStyle(row)
    return [row, row.getBoundingClientRect().height - parseFloat(paddingTop) - parseFloat(paddingBottom)] as const
  })
  for (const [row, height] of heights) row.style.setProperty('contain-intrinsic-height', `auto ${height}px`)
}
