import {
  androidSdkLevel,
  askAndroid,
  type Authorization,
  type AuthorizationField,
  holdsAndroidPermission,
  openAppSettings,
  readAuthorization,
} from '@/platform/permission'
import { failureText } from '@/platform/call'
import { openLocationSwitch, readLocationSwitch } from '@/platform/location'
import { device } from '@/platform/system'
import { withDeadline } from './async'
import { showToast } from './toast'

/** "album" writes into the photo album, "mediaRead" reads photos and videos from it. */
export type PermissionKind = 'location' | 'album' | 'camera' | 'mediaRead' | 'microphone'

export type PermissionStatus = 'granted' | 'denied' | 'config_error' | 'undetermined'

interface PermissionSpec {
  name: string
  appField: AuthorizationField
  androidPermissions: string[]
  rationaleTitle: string
  rationaleContent: string
  deniedContent: string
}

export const permissionCatalogue: Record<PermissionKind, PermissionSpec> = {
  location: {
    name: '位置',
    appField: 'locationAuthorized',
    androidPermissions: ['android.permission.ACCESS_FINE_LOCATION', 'android.permission.ACCESS_COARSE_LOCATION'],
    rationaleTitle: '位置权限申请',
    rationaleContent:
      '为了向你展示附近的门店与商品，并在填写收货地址时快速定位，需要获取你的位置信息。位置信息仅用于为你提供本地化服务。',
    deniedContent:
      '未开启位置权限，无法获取当前位置，也无法使用地图选点为收货地址定位。请到系统设置中开启「位置」权限后再继续。',
  },
  album: {
    name: '相册',
    appField: 'albumAuthorized',
    androidPermissions: ['android.permission.WRITE_EXTERNAL_STORAGE'],
    rationaleTitle: '相册权限申请',
    rationaleContent: '保存海报需要把图片写入你的相册，因此需要访问相册权限。',
    deniedContent: '未开启相册权限，无法把海报保存到相册。请到系统设置中开启「相册」权限后再继续。',
  },
  camera: {
    name: '相机',
    appField: 'cameraAuthorized',
    androidPermissions: ['android.permission.CAMERA'],
    rationaleTitle: '相机权限申请',
    rationaleContent: '拍摄照片/视频并上传（如设置头像、发表评价晒图、提交退款凭证）需要使用相机。',
    deniedContent: '未开启相机权限，无法拍摄照片或视频。请到系统设置中开启「相机」权限后再继续。',
  },
  mediaRead: {
    name: '照片',
    appField: 'albumAuthorized',
    androidPermissions: [
      'android.permission.READ_MEDIA_IMAGES',
      'android.permission.READ_MEDIA_VIDEO',
      'android.permission.READ_EXTERNAL_STORAGE',
    ],
    rationaleTitle: '照片/存储权限申请',
    rationaleContent:
      '从相册选择图片/视频并上传（如设置头像、发表评价晒图、提交退款凭证）需要访问你设备中的照片和媒体内容。',
    deniedContent: '未开启照片权限，无法从相册选择图片或视频。请到系统设置中开启「照片」权限后再继续。',
  },
  microphone: {
    name: '麦克风',
    appField: 'microphoneAuthorized',
    androidPermissions: ['android.permission.RECORD_AUDIO'],
    rationaleTitle: '麦克风权限使用说明',
    rationaleContent:
      '录制宠物叫声/语音用于 AI 分析（如叫声识别、语音提问）需要使用麦克风。麦克风仅在你主动录音时开启，不会在后台使用。',
    deniedContent: '未开启麦克风权限，无法录制音频。请到系统设置中开启「麦克风」权限后再继续。',
  },
}

export const cameraRationaleTexts = {
  title: '相机权限使用说明',
  content:
    '你选择了拍摄照片/视频用于上传（如设置头像、发表评价晒图、提交退款凭证），需要使用相机。相机仅在你主动拍摄时使用，不会在后台开启。',
}

export const mediaRationaleTexts = {
  title: '照片/存储权限使用说明',
  content:
    '你选择了从相册选择图片/视频用于上传（如设置头像、发表评价晒图、提交退款凭证），需要访问你设备中的照片和媒体内容。相册内容仅在你主动选择时读取，不会在后台获取。',
}

const ASK_WAIT = 3000
const DENIED_MODAL_PAUSE = 3000

/* The denied mark outlives the run: a member who refused is not asked again out of the blue. */

export interface PermissionState {
  denied: boolean
  /** ms; 0 when not denied. */
  ts: number
}

const permissionStateKeyPrefix = 'permission_state_'

export function isPermissionDenied(kind: PermissionKind): boolean {
  try {
    const state = uni.getStorageSync(permissionStateKeyPrefix + kind) as Partial<PermissionState> | undefined
    return state?.denied === true
  } catch {
    return false
  }
}

export function savePermissionState(kind: PermissionKind, state: PermissionState) {
  try {
    uni.setStorageSync(permissionStateKeyPrefix + kind, state)
  } catch {
    // Without the mark the member is asked once more.
  }
}

export function markPermissionDenied(kind: PermissionKind) {
  if (!isPermissionDenied(kind)) savePermissionState(kind, { denied: true, ts: Date.now() })
}

export function clearPermissionDenied(kind: PermissionKind) {
  if (isPermissionDenied(kind)) savePermissionState(kind, { denied: false, ts: 0 })
}

const statuses: Record<Authorization, PermissionStatus> = {
  authorized: 'granted',
  denied: 'denied',
  'config error': 'config_error',
  'not determined': 'undetermined',
}

export async function getPermissionStatus(kind: PermissionKind): Promise<PermissionStatus> {
  if (kind === 'album' && device() === 'harmony') return 'granted'
  try {
    return statuses[await readAuthorization(permissionCatalogue[kind].appField)] ?? 'undetermined'
  } catch {
    return 'undetermined'
  }
}

export interface EnsureOptions {
  /** The member started this by a tap; otherwise nothing of ours is shown. */
  userInitiated?: boolean
  toast?: boolean
  /** Texts in place of the catalogue's. */
  title?: string
  content?: string
  deniedContent?: string
}

/** Whether the feature may go on; explains, asks and leads to the settings on the way. */
export async function ensurePermission(kind: PermissionKind, options: EnsureOptions = {}): Promise<boolean> {
  const { userInitiated = true, toast = true, title, content, deniedContent } = options
  const { name } = permissionCatalogue[kind]
  const tell = (text: string) => {
    if (toast) showToast(text)
  }

  // Newer Androids let every app add pictures to the album.
  if (kind === 'album' && androidSdkLevel() >= 29) return granted(kind)

  const status = await getPermissionStatus(kind)
  if (status === 'granted') return granted(kind)
  if (status === 'denied') {
    markPermissionDenied(kind)
    if (userInitiated) {
      const { shown } = await showPermissionDeniedModal(kind, deniedContent)
      if (!shown) tell(`未开启${name}权限，请在系统设置中开启`)
    }
    return false
  }
  if (status === 'config_error') {
    console.warn(`${kind}: the app package doesn't declare this permission`)
    if (userInitiated) tell(`${name}功能暂不可用`)
    return false
  }

  if (isPermissionDenied(kind)) {
    if (!userInitiated) return false
    const { retry } = await showPermissionDeniedModal(kind, deniedContent)
    if (!retry) return false
  } else if (userInitiated && !(await showPermissionRationale(kind, title, content))) {
    markPermissionDenied(kind)
    tell(`未开启${name}权限，相关功能将无法使用`)
    return false
  }

  if ((await requestAndroidPermissions(kind)) && (await getPermissionStatus(kind)) !== 'denied') return granted(kind)
  markPermissionDenied(kind)
  if (userInitiated) tell(`已拒绝${name}授权，可在系统设置中开启`)
  return false
}

function granted(kind: PermissionKind): true {
  clearPermissionDenied(kind)
  return true
}

type Answer = 'confirm' | 'cancel' | 'failed'

const ask = (title: string, content: string, confirmText: string, cancelText: string) =>
  new Promise<Answer>(resolve => {
    uni.showModal({
      title,
      content,
      confirmText,
      cancelText,
      success: ({ confirm }) => resolve(confirm ? 'confirm' : 'cancel'),
      fail: () => resolve('failed'),
    })
  })

export const showPermissionRationale = async (kind: PermissionKind, title?: string, content?: string) => {
  const { rationaleTitle, rationaleContent } = permissionCatalogue[kind]
  return (await ask(title || rationaleTitle, content || rationaleContent, '同意', '拒绝')) === 'confirm'
}

const deniedModalShownAt: Partial<Record<PermissionKind, number>> = {}

/** Leads to the phone's settings, at most once in 3 s. `retry`: the member says that the permission is on now. */
export async function showPermissionDeniedModal(kind: PermissionKind, content?: string) {
  if (Date.now() - (deniedModalShownAt[kind] ?? 0) < DENIED_MODAL_PAUSE) return { shown: false, retry: false }
  deniedModalShownAt[kind] = Date.now()
  const { name, deniedContent } = permissionCatalogue[kind]
  const answer = await ask(`${name}权限未开启`, content || deniedContent, '去设置', '我已开启')
  if (answer === 'confirm') openAppSettings()
  if (answer === 'cancel') clearPermissionDenied(kind)
  return { shown: answer !== 'failed', retry: answer === 'cancel' }
}

/** For a phone call that failed for lack of authorisation. False: nothing was shown, so tell the member yourself. */
export async function reportPermissionDenied(kind: PermissionKind, deniedContent?: string) {
  markPermissionDenied(kind)
  return (await showPermissionDeniedModal(kind, deniedContent)).shown
}

/** Android 13 split the leave to read files by kind; older ones don't know the new names, newer ones ignore the old. */
export function filterPermissionsBySdk(permissions: string[]) {
  const split = androidSdkLevel() >= 33
  return permissions.filter(permission =>
    split
      ? permission !== 'android.permission.READ_EXTERNAL_STORAGE'
      : !permission.startsWith('android.permission.READ_MEDIA_'),
  )
}

/** Android's own dialog. True unless all was refused, since an approximate place is a place; a request that neither shows nor answers counts as allowed. */
export async function requestAndroidPermissions(kind: PermissionKind): Promise<boolean> {
  if (device() !== 'android') return true
  const { appField, androidPermissions } = permissionCatalogue[kind]
  let onScreen = false
  const noticeDialog = () => {
    onScreen = true
  }
  uni.onAppHide(noticeDialog)
  const wanted = filterPermissionsBySdk(androidPermissions)
  const allowed = askAndroid(appField, wanted).then(
    refused => refused.length < wanted.length,
    () => false,
  )
  const answer = await withDeadline(allowed, ASK_WAIT, undefined)
  uni.offAppHide(noticeDialog)
  // Some take their time to read the dialog.
  return answer ?? (onScreen ? allowed : true)
}

export const checkAndroidSelfPermission = holdsAndroidPermission

/** What was allowed in the phone's settings meanwhile is no longer refused. */
export async function forgetOldRefusals() {
  for (const kind of ['location', 'album'] as const) {
    if (isPermissionDenied(kind) && (await getPermissionStatus(kind)) === 'granted') clearPermissionDenied(kind)
  }
}

/** For work without a tap: never shows anything. */
export async function checkLocationPermission(): Promise<boolean> {
  const status = await getPermissionStatus('location')
  if (status === 'granted') clearPermissionDenied('location')
  if (status === 'denied') markPermissionDenied('location')
  return status === 'granted'
}

/** True when the member went to switch the location service on. */
export async function showLocationServiceModal(): Promise<boolean> {
  const content = '获取当前位置需要开启系统的定位服务。请在系统「设置」中开启「定位服务」（位置信息）后重试。'
  if ((await ask('定位服务未开启', content, '去开启', '取消')) !== 'confirm') return false
  if (!openLocationSwitch() && !openAppSettings()) showToast('请在系统设置中开启「定位服务」')
  return true
}

/** Whether a failed locate was caused by the phone's location service being off. */
export const isLocationServiceOff = (error: unknown): boolean =>
  readLocationSwitch() === false ||
  /system location permission|LOCATIONSWITCHOFF|switch\s*is\s*off|switch\s*off/i.test(failureText(error))
