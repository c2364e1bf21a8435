/*
 * Settles whether the caller may go on before the album, a camera or a microphone is used, and
 * answers with a `Leave` instead of throwing when the member declines. For a device, the known
 * state is read first and ends the matter if it is clear; only an open one leads to the
 * explanation and then to the system's own question. Stored flags remember which explanations were
 * accepted.
 */
import { holdsAndroidPermission } from '@/platform/permission'
import { device } from '@/platform/system'
import {
  clearPermissionDenied,
  getPermissionStatus,
  markPermissionDenied,
  requestAndroidPermissions,
  showPermissionDeniedModal,
  showPermissionRationale,
  tryHarmonyRequestPermissions,
} from './permission'
import { cameraRationaleTexts, mediaRationaleTexts } from './permissionTexts'

/**
 * `mediaPicker.ts` stores under the same three keys, so an explanation accepted there counts here
 * too.
 */
const ALBUM_EXPLAINED = 'media_album_purpose_explained_v1'
const CAMERA_EXPLAINED = 'media_camera_purpose_explained_v1'
const MICROPHONE_EXPLAINED = 'media_microphone_purpose_explained_v1'

type Leave = 'granted' | 'denied' | 'cancelled'

/** Explained once; the album then asks for its permission itself. */
export async function leaveForAlbum(): Promise<Leave> {
  if (device() === 'ios' || isExplained(ALBUM_EXPLAINED)) return 'granted'
  const { title, content } = mediaRationaleTexts
  if (!(await showPermissionRationale('mediaRead', title, content))) return 'cancelled'
  setExplained(ALBUM_EXPLAINED)
  return 'granted'
}

const devices = {
  camera: { explained: CAMERA_EXPLAINED, android: 'android.permission.CAMERA', harmony: 'ohos.permission.CAMERA', texts: cameraRationaleTexts },
  microphone: { explained: MICROPHONE_EXPLAINED, android: 'android.permission.RECORD_AUDIO', harmony: 'ohos.permission.MICROPHONE', texts: undefined },
}
type DeviceKind = keyof typeof devices

/** Explains and asks before the camera or the microphone is used; an iPhone asks for itself. */
export async function leaveFor(kind: DeviceKind, guideOnDenied = true): Promise<Leave> {
  if (device() === 'ios' || device() === 'browser') return 'granted'
  const { explained, android, harmony, texts } = devices[kind]
  const refuse = async (): Promise<Leave> => {
    // Without the guide nothing is marked either: the caller gets only "denied".
    if (guideOnDenied) {
      markPermissionDenied(kind)
      await showPermissionDeniedModal(kind)
    }
    return 'denied'
  }
  const grant = (): Leave => {
    clearPermissionDenied(kind)
    return 'granted'
  }

  const state = await stateOf(kind)
  if (state === 'granted') return grant()
  if (state === 'denied') return refuse()

  const onHarmony = device() === 'harmony'
  // Android explains each time the state is open, HarmonyOS only until the flag is set. Turning
  // back leaves the flag unset, so the next try explains again.
  if (!onHarmony || !isExplained(explained)) {
    if (!(await showPermissionRationale(kind, texts?.title, texts?.content))) return 'cancelled'
    if (onHarmony) setExplained(explained)
  }

  if (onHarmony) {
    // Where the app can't ask ahead, the device does.
    if (!(await tryHarmonyRequestPermissions([harmony]))) return 'granted'
    // Asking doesn't tell the outcome, so the state is read anew; one still undetermined counts as
    // refused.
    return (await stateOf(kind)) === 'granted' ? grant() : refuse()
  }
  const allowed = await requestAndroidPermissions(kind)
  // Only a plain false overrules the member's yes; undefined, where the check can't tell, lets it
  // stand.
  return allowed && holdsAndroidPermission(android) !== false ? grant() : refuse()
}

/** Android's own check can't tell "refused" from "never asked". */
async function stateOf(kind: DeviceKind) {
  const held = holdsAndroidPermission(devices[kind].android)
  if (held === undefined) return getPermissionStatus(kind)
  return held ? 'granted' : 'undetermined'
}

function isExplained(key: string) {
  return uni.getStorageSync(key) === true
}

function setExplained(key: string) {
  try {
    uni.setStorageSync(key, true)
  } catch {
    // Then it is explained once more.
  }
}
