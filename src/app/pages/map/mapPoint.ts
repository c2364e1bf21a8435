import type { WebMessage } from '@/platform/webMessages'

export interface MapQuery {
  lat?: string
  lng?: string
  /** Area to begin with where there is no point. */
  region_id?: string
}

/** Address of the site's map page. The time makes each opening load it afresh. */
export function mapAddress(site: string, key: string, { lat, lng, region_id = '' }: MapQuery, now = Date.now()): string {
  const start = lat && lng ? `latng=${[lat, lng].map(encodeURIComponent)}` : `region_id=${encodeURIComponent(region_id)}`
  return `${site}/tianmap/index.html?key=${key}&${start}&t=${now}`
}

/** The point in a message, written "latitude,longitude"; empty when half of it is missing. */
export function pointOf({ data }: WebMessage): string {
  const point = (data ?? {}) as Record<'lat' | 'latitude' | 'lng' | 'longitude', string | number | undefined>
  const [lat, lng] = [point.lat ?? point.latitude, point.lng ?? point.longitude]
  return lat && lng ? `${lat},${lng}` : ''
}
