import { readPosition } from '@/platform/location'
import type { AddressInfo } from '@/stores/system/place'
import { withDeadline } from '@/utils/async'
import { toChinaMap } from '@/platform/chinaMap'
import { readJson } from '@/utils/json'
import { checkLocationPermission } from '@/utils/permission'
import { apiClient, path } from '@/utils/request'
import type { DeliveryTimeRules } from './times'

/** A store that hands orders out, or brings them. */
export interface PickupStore extends Pick<DeliveryTimeRules, 'time_interval' | 'time_week' | 'trade_time_json'> {
  store_id: number | string
  store_name: string
  full_address?: string
  /** Opening hours in words. */
  trade_time?: string
  store_mobile?: string
  /** Kilometres from the member. */
  distance?: number | string
  /** Delivers at certain times only. */
  time_is_open?: number | string | boolean
}

interface Point { lat: number | string; lng: number | string }

const NOWHERE: Point = { lat: 0, lng: 0 }
/** A phone may take long to find itself; the stores then come without distances. */
const LOCATE_MS = 1500

const getStores = (latlng: Point) => apiClient.getList<PickupStore>(path`shop/order_create/store`, { latlng })

async function findMember(): Promise<Point> {
  const { latitude, longitude } = readJson<AddressInfo>(uni.getStorageSync('location_address'), {})
  if (latitude && longitude) return { lat: latitude, lng: longitude }
  if (!(await checkLocationPermission())) return NOWHERE
  const { latitude: lat, longitude: lng } = toChinaMap(await readPosition())
  return { lat, lng }
}

/** Reads the stores, the nearest first, once for all who ask; after a failure the next one asks anew. */
export function createStoreList() {
  let stores: Promise<PickupStore[]> | undefined
  return () => {
    stores ??= withDeadline(findMember().catch(() => NOWHERE), LOCATE_MS, NOWHERE).then(getStores).then(({ data }) => data)
    stores.catch(() => { stores = undefined })
    return stores
  }
}

/** "500m", "1.2km"; empty for no distance. */
export function distanceText(distance: PickupStore['distance']): string {
  const kilometres = Number(distance)
  if (!distance || !kilometres) return Number.isNaN(kilometres) ? String(distance ?? '') : ''
  return kilometres < 1 ? `${Math.floor(Number((kilometres * 1000).toFixed(3)))}m` : `${kilometres.toFixed(1)}km`
}
