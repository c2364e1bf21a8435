/** After so long the scrolling is over, and so is the shield over a page that has just been opened. */
const STILL_MS = 400

/** What stands in the middle of the screen, and how far down in it the middle is. Between two rows it is the next one. */
function findPlace() {
  const middle = innerHeight / 2
  const thing = [0, 20].map(below => document.elementFromPoint(innerWidth / 2, middle + below)).find(found => found && found.clientHeight < innerHeight)
  if (!thing || !scrollY) return
  const { top, height } = thing.getBoundingClientRect()
  return { thing, part: (middle - top) / height }
}

/**
 * On a turned phone lines break anew, above the screen, too. What was in the middle comes back there, and until the member
 * scrolls, it is the same thing at each turn: else each would lose a bit.
 */
export function keepPlaceOnTurn() {
  const width = () => document.documentElement.clientWidth
  let before = width()
  let place: ReturnType<typeof findPlace>
  /** Where the last turn has left the page. */
  let turnedTo: number | undefined
  let moving: ReturnType<typeof setTimeout> | undefined
  addEventListener('scroll', () => {
    clearTimeout(moving)
    moving = setTimeout(() => {
      moving = undefined
      if (scrollY !== turnedTo) place = findPlace()
    }, STILL_MS)
  }, { passive: true })
  addEventListener('resize', () => {
    if (width() === before) return
    before = width()
    if (moving || !place) return
    const { thing, part } = place
    requestAnimationFrame(() => {
      const { top, height } = thing.getBoundingClientRect()
      // What has left the page has no height.
      if (!height) return
      scrollBy(0, top + part * height - innerHeight / 2)
      turnedTo = scrollY
    })
  })
}
