import { apiClient, path } from '@/utils/request'

export interface ParcelTraces {
  /** "none_express": sent without a carrier. */
  sub_delivery_type?: string
  company?: { company_name?: string }
  express_number?: string
  /** `success` 0: the carrier told nothing. Newest first. */
  traces?: { success?: number; list?: { remark: string; datetime: string }[] }
}

/** Where a parcel is; `mobile` is its receiver's, which some carriers ask for. */
export const getParcelTraces = (parcel: { id: number; mobile?: string }) => apiClient.get<ParcelTraces>(path`shop/order/logistics`, parcel)

export interface MapPoint {
  latitude: number
  longitude: number
}

export interface LocalTrack {
  center?: MapPoint
  points?: (MapPoint & { icon_path?: string; callout?: { content?: string } })[]
  /** The polyline begins with a latitude and a longitude, and goes on with steps in millionths of a degree. */
  driving?: { routes?: { polyline?: (number | string)[] }[] }
  expected_finish_time?: string
}

/** The way of a local delivery; empty when there is none to see. */
export const getLocalTrack = (trade_no: string) => apiClient.get<LocalTrack>(path`shop/delivery/track_of_local`, { trade_no })

/** Lets the member see the delivery on the site's map page. */
export const getMapTicket = (trade_no: string) =>
  apiClient.post<{ ticket: string }>(path`shop/delivery/map_ticket`, { trade_no }, { write: false })
