import { inBrowser, onHarmony } from './build'

/** HarmonyOS tells only who listens. */
let isCutOff = false

/** Whether the phone itself knows that there is no network; false where it doesn't tell. */
export function isOffline(): boolean {
  if (inBrowser()) return globalThis.navigator?.onLine === false
  if (onHarmony()) return isCutOff
  const network = typeof plus === 'undefined' ? undefined : plus.networkinfo
  return !!network && network.getCurrentType() === network.CONNECTION_NONE
}

/** Tells when there is a network again. Once, as the app starts: `isOffline` learns by it, too. */
export function onNetworkBack(back: () => void) {
  // Chrome tells the framework of another kind of network only.
  if (inBrowser()) return globalThis.addEventListener?.('online', back)
  uni.onNetworkStatusChange(({ isConnected }) => {
    isCutOff = !isConnected
    if (isConnected) back()
  })
  if (onHarmony()) uni.getNetworkType({ success: ({ networkType }) => { isCutOff = networkType === 'none' } })
}
