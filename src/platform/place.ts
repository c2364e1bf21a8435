import { inBrowser } from './build'
import { call } from './call'

interface Place {
  latitude: number
  longitude: number
  address?: string
}

/** A browser has no map of its own to open. */
export const canOpenPlace = () => !inBrowser()

/** Shows a place on the phone's map. */
export const openPlace = (place: Place) => call<unknown>(settle => uni.openLocation({ ...place, ...settle })).catch(() => {})
