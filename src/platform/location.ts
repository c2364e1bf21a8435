// A service of the phone is one file: what the app asks for, how the phone does it, and how a browser stands in for it.
// `inBrowser()` is a constant of the build, so each build keeps only its own half, while both halves are type-checked
// and a test plays a phone with `vi.stubEnv('UNI_PLATFORM', 'app')`.
import { inBrowser } from './build'
import { call, inTime, QUESTION_WAIT } from './call'
import { fromChinaMap } from './chinaMap'
import { device } from './system'

export interface Position {
  latitude: number
  longitude: number
}

export const readPosition = (): Promise<Position> =>
  device() === 'android' ? positionOfAndroid() : inTime(inBrowser() ? positionOfBrowser() : locate('wgs84'), QUESTION_WAIT)

const locate = (type: 'wgs84' | 'gcj02') => call<Position>(settle => uni.getLocation({ type, ...settle }))

/** Under the sky a phone may need so long. */
const SKY_WAIT = 20_000

/** Many Androids in China can't find themselves, Huawei's among them: there the map service does, if it has a key. It tells the place as Chinese maps show it. */
const positionOfAndroid = () => inTime(locate('gcj02')).then(fromChinaMap, () => inTime(locate('wgs84'), SKY_WAIT))

const positionOfBrowser = () =>
  new Promise<Position>((resolve, reject) => {
    if (!navigator.geolocation) return reject(new Error('getLocation:fail not supported'))
    navigator.geolocation.getCurrentPosition(
      ({ coords }) => resolve({ latitude: coords.latitude, longitude: coords.longitude }),
      error => reject(new Error(`getLocation:fail ${error.message}`)),
    )
  })

/** Whether the phone's location service is on; nothing when the device doesn't tell. */
export const readLocationSwitch = (): boolean | undefined => {
  if (inBrowser()) return undefined
  try {
    const { locationEnabled } = uni.getSystemSetting()
    return typeof locationEnabled === 'boolean' ? locationEnabled : undefined
  } catch {
    return undefined
  }
}

/** Opens the screen with the switch of the location service. Only Android has a way to it. */
export const openLocationSwitch = (): boolean => {
  if (device() !== 'android' || typeof plus === 'undefined') return false
  try {
    const intent = plus.android.newObject('android.content.Intent', 'android.settings.LOCATION_SOURCE_SETTINGS')
    plus.android.invoke(plus.android.runtimeMainActivity(), 'startActivity', intent)
    return true
  } catch {
    return false
  }
}
