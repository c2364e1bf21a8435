import { inBrowser } from './build'

/** Whether the phone itself knows that there is no network; false where it doesn't tell. */
export function isOffline(): boolean {
  if (inBrowser()) return globalThis.navigator?.onLine === false
  const network = typeof plus === 'undefined' ? undefined : plus.networkinfo
  return !!network && network.getCurrentType() === network.CONNECTION_NONE
}

/** Tells when there is a network again. */
export const onNetworkBack = (back: () => void) => uni.onNetworkStatusChange(({ isConnected }) => { if (isConnected) back() })
