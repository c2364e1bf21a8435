/** Pixels a second of one that moves a pixel every frame. */
const FRAMES = 62.5
/** How far above the screen packets begin at most. */
export const ABOVE = 300

export const between = (one: number, other: number) => one + Math.random() * (other - one)

interface Packets {
  images: string[]
  speed: number
  minSize: number
  maxSize: number
  minAmount: number
  maxAmount: number
}

/** A packet that falls through a screen of this size. */
export function newPacket({ images, speed, minSize, maxSize, minAmount, maxAmount }: Packets, width: number, height: number) {
  const size = between(minSize, maxSize)
  const seconds = (height + ABOVE) / (between(speed, speed + 2) * FRAMES)
  return {
    seconds,
    left: between(0, width - 100),
    top: between(-ABOVE, -100),
    width: size,
    height: size * 0.8,
    /** Degrees by which it has turned at the bottom. */
    turn: between(-0.6, 0.6) * seconds * 57,
    image: images[Math.floor(Math.random() * images.length)],
    amount: between(minAmount, maxAmount).toFixed(2),
  }
}

const COLORS = ['#ff0000', '#00ff00', '#0000ff', '#ffff00', '#ff00ff', '#00ffff']
const SPARKS = 20
/** Seconds in which sparks fade. */
export const FADE = 0.8

/** A rocket from the lower edge to a point in the upper half, where it bursts. */
export function newRocket(width: number, height: number) {
  const left = between(0, width)
  const top = between(0, height / 2)
  const fromLeft = between(0, width) - left
  const fromTop = height - top
  const rise = Math.hypot(fromLeft, fromTop) / (5 * FRAMES)
  const color = COLORS[Math.floor(Math.random() * COLORS.length)]!
  // Sparks are shadows of one element, which grows: so a burst is a single thing to move.
  const sparks = Array.from({ length: SPARKS }, (_, spark) => {
    const angle = (2 * Math.PI * spark) / SPARKS
    const reach = between(2, 6) * FRAMES * FADE
    return `${Math.round(Math.cos(angle) * reach)}px ${Math.round(Math.sin(angle) * reach)}px 0 2px ${color}`
  })
  return { seconds: rise + FADE, left, top, fromLeft, fromTop, rise, color, sparks: sparks.join() }
}
