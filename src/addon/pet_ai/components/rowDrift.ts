const STEP_PX = 0.5
const STEP_MS = 16

/** Lets a row that is wider than its place move on slowly by itself, and leaves it to the member's finger. */
export class RowDrift {
  offset = 0
  overflow = 0
  private touching = false
  private timer: ReturnType<typeof setInterval> | undefined

  measure(place: number, row: number) {
    this.overflow = Math.max(0, row - place)
    if (this.offset > this.overflow) this.offset = 0
    if (this.overflow > 1) this.start()
    else this.stop()
  }

  touch(touching: boolean) {
    this.touching = touching
  }

  /** The member's own scrolling: from there it goes on. */
  follow(offset: number) {
    if (this.touching) this.offset = offset
  }

  start() {
    if (this.overflow > 1) this.timer ??= setInterval(() => this.step(), STEP_MS)
  }

  stop() {
    clearInterval(this.timer)
    this.timer = undefined
  }

  private step() {
    if (!this.touching) this.offset = this.offset >= this.overflow ? 0 : this.offset + STEP_PX
  }
}
