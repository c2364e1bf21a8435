import { shallowRef, type Ref } from 'vue'
import { inBrowser, onHarmony } from './build'

export type SystemInfo = Partial<UniApp.GetSystemInfoResult>

export const readSystemInfo = (): SystemInfo => {
  try {
    return uni.getSystemInfoSync()
  } catch {
    return {}
  }
}

let pageWidth: Ref<number | undefined> | undefined

function followWidth() {
  const width = shallowRef(readSystemInfo().windowWidth)
  uni.onWindowResize(({ size }) => { width.value = size.windowWidth })
  return width
}

/**
 * So many rpx in px. Read it where it is drawn: a foldable may be opened meanwhile. The framework by itself goes by the
 * width at the app's start, on HarmonyOS by the physical pixels of the screen.
 */
export function rpxToPx(rpx: number): number {
  pageWidth ??= followWidth()
  // The published types lack the width.
  return (uni.upx2px as (rpx: number, width?: number) => number)(rpx, pageWidth.value)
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
