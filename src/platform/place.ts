import { call } from './call'

interface Place {
  latitude: number
  longitude: number
  address?: string
}

/** Shows a place on the phone's map. */
export const openPlace = (place: Place) => call<unknown>(settle => uni.openLocation({ ...place, ...settle })).catch(() => {})
