import { inBrowser } from './build'

/** Whether the phone itself knows that there is no network; false where it doesn't tell. */
export const isOffline = (): boolean => {
  if (inBrowser()) return globalThis.navigator?.onLine === false
  return typeof plus !== 'undefined' && plus.networkinfo.getCurrentType() === plus.networkinfo.CONNECTION_NONE
}
