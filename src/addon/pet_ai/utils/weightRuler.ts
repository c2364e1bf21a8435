/**
 * The ruler for a pet's weight: one tick for each tenth of a kilogram, 0.1 to 100.0. Values are counted in tenths,
 * lengths in px.
 */
const LIGHTEST = 1
const HEAVIEST = 1000
const USUAL = 50
/** Ticks that are drawn at a time: more than the screen holds. */
const DRAWN = 80

const within = (value: number, least: number, most: number) => Math.min(Math.max(value, least), most)

export const tenthsOf = (kilograms: number | null): number =>
  kilograms !== null && Number.isFinite(kilograms) ? within(Math.round(kilograms * 10), LIGHTEST, HEAVIEST) : USUAL

/** `width` is the window's; 750 units of the design fill it. */
export function createRuler(width = 375) {
  const unit = width / 750
  const tick = 12 * unit
  /** Blank at both ends, so that the first and the last tick reach the middle. */
  const lead = 360 * unit
  const visible = width - 56 * unit

  return {
    tick,
    lead,
    visible,
    length: Math.round(HEAVIEST * tick) + 2 * lead,
    /** How far to scroll for this value to stand in the middle. */
    offsetOf: (value: number) => Math.max(0, Math.round(lead + (value - 0.5) * tick - visible / 2)),
    valueAt(offset: number) {
      const value = Math.round((offset + visible / 2 - lead) / tick - 0.5) + 1
      return Number.isFinite(value) ? within(value, LIGHTEST, HEAVIEST) : USUAL
    },
  }
}

/** The ticks around a value; `skipped` are the ones left of them. */
export function ticksAround(value: number) {
  const skipped = within(value - 1 - DRAWN / 2, 0, HEAVIEST - DRAWN)
  return { skipped, ticks: Array.from({ length: DRAWN }, (_, index) => skipped + index + 1) }
}
