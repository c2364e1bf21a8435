import { resolveImageUrl } from '@/utils/address'
import type { LocalTrack, MapPoint } from '../../tracking'

export const START: MapPoint = { latitude: 39.909, longitude: 116.39742 }
const START_ZOOM = 12

/** The route of the rider, its points spelled out. */
export function decodeRoute({ driving }: LocalTrack): MapPoint[] {
  const values = (driving?.routes?.[0]?.polyline ?? []).map(Number)
  for (let place = 2; place < values.length; place++) values[place] = values[place - 2]! + values[place]! / 1_000_000
  return Array.from({ length: Math.floor(values.length / 2) }, (_, pair) => ({ latitude: values[pair * 2]!, longitude: values[pair * 2 + 1]! }))
}

/** Metres between two points on the ground. */
function distance(a: MapPoint, b: MapPoint): number {
  const rad = Math.PI / 180
  const half = Math.sin((b.latitude - a.latitude) * rad / 2) ** 2
    + Math.cos(a.latitude * rad) * Math.cos(b.latitude * rad) * Math.sin((b.longitude - a.longitude) * rad / 2) ** 2
  return 2 * 6_371_000 * Math.asin(Math.sqrt(half))
}

/** From which distance on, the zoom there, and how much it gains with every metre above `from`. */
const BANDS = [
  { above: 1_000_000, zoom: 5, from: 1_000_000, gain: -10 / 3_000_000 },
  { above: 100_000, zoom: 7, from: 100_000, gain: 6 / 900_000 },
  { above: 50_000, zoom: 10, from: 0, gain: 9 / 1_000_000 },
  { above: 10_000, zoom: 11, from: 0, gain: 6.5 / 1_000_000 },
  { above: 5000, zoom: 13, from: 0, gain: 6 / 100_000 },
  { above: 900, zoom: 14, from: 0, gain: 8 / 100_000 },
  { above: 500, zoom: 16, from: 0, gain: 3 / 10_000 },
  { above: 100, zoom: 16.5, from: 0, gain: 2 / 10_000 },
  { above: -1, zoom: 17, from: 0, gain: 2 / 10_000 },
]

/** How far the map has to be zoomed in to show all points. */
export function zoomOf(points: MapPoint[]): number {
  const [first, ...others] = points
  if (!first || !others.length) return START_ZOOM
  const metres = Math.max(...others.map(point => distance(first, point)))
  const { zoom, from, gain } = BANDS.find(({ above }) => metres > above)!
  return Math.floor(Math.min(19, Math.max(3, zoom + (metres - from) * gain)) - 1)
}

/** The points as the phone's map wants them. Two markers with one number would be one. */
export const markersOf = ({ points = [] }: LocalTrack) =>
  points.map(({ latitude, longitude, icon_path, callout }, index) => ({
    id: index + 1,
    latitude: Number(latitude),
    longitude: Number(longitude),
    iconPath: resolveImageUrl(icon_path),
    width: 40,
    height: 40,
    ...(callout?.content && {
      callout: {
        content: callout.content, padding: 11, display: 'ALWAYS' as const, textAlign: 'center' as const,
        bgColor: '#fa5050', color: '#fff', borderRadius: 6, borderWidth: 0, borderColor: '#fa5050', fontSize: 12,
      },
    }),
  }))

export interface Spot {
  x: number
  y: number
}

/** Puts points of the map into a square of 100 x 100, north at its top, as large as they fit. */
export function spotsOf(points: MapPoint[]): Spot[] {
  const narrow = Math.cos((points[0]?.latitude ?? 0) * Math.PI / 180)
  const flat = points.map(({ latitude, longitude }) => ({ x: longitude * narrow, y: -latitude }))
  const middle = (axis: keyof Spot) => {
    const values = flat.map(spot => spot[axis])
    return { at: (Math.min(...values) + Math.max(...values)) / 2, size: Math.max(...values) - Math.min(...values) }
  }
  const [across, down] = [middle('x'), middle('y')]
  const scale = 100 / (Math.max(across.size, down.size) || 1)
  const round = (value: number) => Math.round(value * 10) / 10
  return flat.map(({ x, y }) => ({ x: round(50 + (x - across.at) * scale), y: round(50 + (y - down.at) * scale) }))
}

/** The route as a picture of that square. */
export function drawRoute(spots: Spot[], color: string): string {
  const line = spots.map(({ x, y }) => `${x},${y}`).join(' ')
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 100 100"><polyline points="${line}" fill="none" stroke="${color}" stroke-width="2" stroke-linecap="round" stroke-linejoin="round"/></svg>`
  return `data:image/svg+xml,${encodeURIComponent(svg)}`
}
