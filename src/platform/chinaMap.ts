import type { Position } from './location'

/** Half of the longer and the flatness of the ellipsoid that the shift is made with. */
const RADIUS = 6378245
const FLATNESS = 0.00669342162296594323

const { PI, abs, cos, sin, sqrt } = Math

const waves = (turns: number, ...parts: [height: number, length: number][]) =>
  parts.reduce((sum, [height, length]) => sum + height * sin((turns * PI) / length), 0) * 2 / 3

/** Chinese maps and the shop's server shift every place in China by some hundred metres ("gcj02"), a phone by itself does not. */
export function toChinaMap({ latitude, longitude }: Position): Position {
  if (longitude < 72.004 || longitude > 137.8347 || latitude < 0.8293 || latitude > 55.8271) return { latitude, longitude }
  const x = longitude - 105
  const y = latitude - 35
  const ripple = waves(x, [20, 1 / 6], [20, 1 / 2])
  const north = -100 + 2 * x + 3 * y + 0.2 * y * y + 0.1 * x * y + 0.2 * sqrt(abs(x)) + ripple + waves(y, [20, 1], [40, 3], [160, 12], [320, 30])
  const east = 300 + x + 2 * y + 0.1 * x * x + 0.1 * x * y + 0.1 * sqrt(abs(x)) + ripple + waves(x, [20, 1], [40, 3], [150, 12], [300, 30])

  const angle = (latitude * PI) / 180
  const bend = 1 - FLATNESS * sin(angle) ** 2
  return {
    latitude: latitude + (north * 180 * bend * sqrt(bend)) / (RADIUS * (1 - FLATNESS) * PI),
    longitude: longitude + (east * 180 * sqrt(bend)) / (RADIUS * cos(angle) * PI),
  }
}

/** The way back, right to some two metres. */
export function fromChinaMap(shown: Position): Position {
  const { latitude, longitude } = toChinaMap(shown)
  return { latitude: 2 * shown.latitude - latitude, longitude: 2 * shown.longitude - longitude }
}
