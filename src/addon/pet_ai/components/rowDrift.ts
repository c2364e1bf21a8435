import { serverNow } from '@/utils/clock'

const PX_A_SECOND = 31.25
/** A row that was flung goes on for a while after the finger. */
const REST_MS = 1000

/**
 * Lets a row that is wider than its place move on slowly by itself, and leaves it to the member's finger. `style` moves it:
 * at rest the page has no work with it. Held, it stands where it was, scrolled by `offset`.
 */
export class RowDrift {
  offset = 0
  style = ''
  private overflow = 0
  private touching = false
  /** Where it stood when it began to move, and when that was. */
  private at = 0
  private since = 0
  private timer: ReturnType<typeof setTimeout> | undefined

  measure(place: number, row: number) {
    this.stop()
    this.overflow = Math.max(0, row - place)
    if (this.at > this.overflow) this.at = 0
    this.start()
  }

  touch(touching: boolean) {
    this.touching = touching
    if (touching) this.stop()
    else this.startLater()
  }

  /** The member's own scrolling: from there it goes on. */
  follow(offset: number) {
    if (this.style) return
    this.at = offset
    if (!this.touching) this.startLater()
  }

  start() {
    if (this.style || this.touching || this.overflow <= 1) return
    this.since = serverNow()
    this.offset = 0
    this.style = `--row-drift:-${this.overflow}px;animation-duration:${this.overflow / PX_A_SECOND}s;animation-delay:-${this.at / PX_A_SECOND}s`
  }

  stop() {
    clearTimeout(this.timer)
    if (!this.style) return
    this.at = (this.at + (serverNow() - this.since) / 1000 * PX_A_SECOND) % this.overflow
    this.style = ''
    // Never quite 0: what the finger makes of it has to be undone by a change.
    this.offset = this.at || 0.01
  }

  private startLater() {
    clearTimeout(this.timer)
    this.timer = setTimeout(() => this.start(), REST_MS)
  }
}
