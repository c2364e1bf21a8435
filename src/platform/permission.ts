import { whileAway } from './away'
import { inBrowser } from './build'
import { device } from './system'

export type AuthorizationField =
  | 'locationAuthorized'
  | 'albumAuthorized'
  | 'cameraAuthorized'
  | 'microphoneAuthorized'

export type Authorization = 'authorized' | 'denied' | 'config error' | 'not determined'

const askedKey = (field: AuthorizationField) => `permission_asked_${field}`

/** Off iOS "denied" also stands for a permission never asked for, or given for that one time; only a refused request makes it a refusal. */
export const readAuthorization = async (field: AuthorizationField): Promise<Authorization> => {
  if (inBrowser()) return browserAuthorization(field)
  // From Android 12 on members may give their approximate place alone.
  if (field === 'locationAuthorized' && holdsAndroidPermission('android.permission.ACCESS_COARSE_LOCATION')) return 'authorized'
  const state = uni.getAppAuthorizeSetting()[field]
  if (state === 'denied' && device() !== 'ios' && !uni.getStorageSync(askedKey(field))) return 'not determined'
  return state ?? 'not determined'
}

/** A browser needs no leave for choosing and saving files. */
const browserAuthorization = async (field: AuthorizationField): Promise<Authorization> => {
  if (field === 'albumAuthorized' || field === 'cameraAuthorized') return 'authorized'
  const name = field === 'locationAuthorized' ? 'geolocation' : ('microphone' as PermissionName)
  const { state } = await navigator.permissions.query({ name })
  return state === 'prompt' ? 'not determined' : state === 'granted' ? 'authorized' : 'denied'
}

/** Opens the app's page in the phone's settings; false where there is none. */
export const openAppSettings = (): boolean => {
  if (inBrowser() || typeof uni.openAppAuthorizeSetting !== 'function') return false
  // The call answers before the settings cover the app.
  void whileAway(async () => {
    uni.openAppAuthorizeSetting({})
    await new Promise(resolve => setTimeout(resolve, 1500))
  })
  return true
}

/** The main activity, or nothing off Android. */
const androidActivity = () =>
  device() === 'android' && typeof plus !== 'undefined' ? plus.android?.runtimeMainActivity?.() : undefined

/** Android's API level; 0 when it can't be read. */
export const androidSdkLevel = (): number => {
  if (!androidActivity()) return 0
  try {
    const level = parseInt(String(plus.android.getAttribute('android.os.Build$VERSION', 'SDK_INT')), 10)
    return level > 0 ? level : 0
  } catch {
    return 0
  }
}

/** Whether the app holds an Android permission; nothing when the phone can't tell. */
export const holdsAndroidPermission = (permission: string): boolean | undefined => {
  try {
    const activity = androidActivity()
    if (!activity) return undefined
    const answer = Number(plus.android.invoke(activity, 'checkSelfPermission', permission))
    return Number.isFinite(answer) ? answer === 0 : undefined
  } catch {
    return undefined
  }
}

/** Android's own permission dialog; gives the refused permissions. Other phones ask at first use: nothing refused. */
export const askAndroid = async (field: AuthorizationField, permissions: string[]): Promise<string[]> => {
  if (!androidActivity()) return []
  const { deniedPresent = [], deniedAlways = [] } = await requestPermissions(permissions)
  const refused = [...deniedPresent, ...deniedAlways]
  uni.setStorageSync(askedKey(field), refused.length === permissions.length)
  return refused
}

const requestPermissions = (permissions: string[]) =>
  whileAway(
    () =>
      new Promise<{ deniedPresent?: string[]; deniedAlways?: string[] }>((resolve, reject) =>
        plus.android.requestPermissions(permissions, resolve, reject),
      ),
  )
