import { inBrowser } from './build'

/** Whether the phone itself knows that there is no network; false where it doesn't tell. */
export function isOffline(): boolean {
  if (inBrowser()) return globalThis.navigator?.onLine === false
  const network = typeof plus === 'undefined' ? undefined : plus.networkinfo
  return !!network && network.getCurrentType() === network.CONNECTION_NONE
}

/** Tells when there is a network again. */
export function onNetworkBack(back: () => void) {
  // Chrome tells the framework of another kind of network only.
  if (inBrowser()) globalThis.addEventListener?.('online', back)
  else uni.onNetworkStatusChange(({ isConnected }) => { if (isConnected) back() })
}
