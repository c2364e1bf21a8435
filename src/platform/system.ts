import { inBrowser, onHarmony } from './build'

export type SystemInfo = Partial<UniApp.GetSystemInfoResult>

export const readSystemInfo = (): SystemInfo => {
  try {
    return uni.getSystemInfoSync()
  } catch {
    return {}
  }
}

let pageWidth = 0
/** So many rpx in px. HarmonyOS's own answer counts the physical pixels of the screen. */
export const rpxToPx = (rpx: number): number => {
  if (!onHarmony()) return uni.upx2px(rpx)
  pageWidth ||= readSystemInfo().windowWidth ?? 0
  return pageWidth ? rpx * pageWidth / 750 : uni.upx2px(rpx)
}

export type Device = 'android' | 'ios' | 'harmony' | 'browser'

/** The device by its build: a browser that calls itself Android has none of Android's services. */
export const device = (): Device => {
  if (inBrowser()) return 'browser'
  if (onHarmony()) return 'harmony'
  return uni.getDeviceInfo().platform === 'ios' ? 'ios' : 'android'
}

/** Where the page came from; a phone's app came from nowhere. */
export const pageOrigin = () => (inBrowser() ? globalThis.location?.origin ?? '' : '')
