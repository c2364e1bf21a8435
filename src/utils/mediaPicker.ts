import { translateOr } from '@/locale'
import { failureText, type PhoneFailure } from '@/platform/call'
import {
  hasJointChooser,
  openChooser,
  type MediaKind,
  type MediaRequest,
  type MediaSource,
  type PickedFile,
  replaceChoosers,
} from '@/platform/media'
import { openAppSettings } from '@/platform/permission'
import { device } from '@/platform/system'
import {
  cameraRationaleTexts,
  checkAndroidSelfPermission,
  clearPermissionDenied,
  getPermissionStatus,
  markPermissionDenied,
  mediaRationaleTexts,
  requestAndroidPermissions,
  showPermissionDeniedModal,
  showPermissionRationale,
} from './permission'
import { showToast } from './toast'

export type { PickedFile } from '@/platform/media'

const ALBUM_EXPLAINED = 'media_album_purpose_explained_v1'
const CAMERA_EXPLAINED = 'media_camera_purpose_explained_v1'
const MICROPHONE_EXPLAINED = 'media_microphone_purpose_explained_v1'

export interface MediaOptions {
  /** Both by default: the member is asked "拍摄" or "从相册选择". */
  sourceType?: MediaSource[]
  /** Pictures at most, 9 by default. */
  count?: number
  sizeType?: ('original' | 'compressed')[]
  /** Seconds of a video, 3 to 30. */
  maxDuration?: number
  camera?: 'back' | 'front'
}

export interface ChooseOptions extends MediaOptions {
  /** Takes the place of the app's own way to the settings when access was refused. */
  onDenied?: () => void
}

/** The pictures that the member took or picked; none when they turned back or refused access. */
export const chooseImages = (options: ChooseOptions = {}) => choose('image', options)

/** The video that the member took or picked, if any. */
export const chooseVideo = async (options: ChooseOptions = {}): Promise<PickedFile | undefined> =>
  (await choose('video', options))[0]

/** Those of the chosen files that there is room for. When others are left out, the member reads why. */
export function fitting<Picked>(files: Picked[], room: number, why: string): Picked[] {
  if (files.length > room) showToast(why)
  return files.slice(0, Math.max(0, room))
}

async function choose(kind: MediaKind, { onDenied, ...options }: ChooseOptions): Promise<PickedFile[]> {
  try {
    return await pick(kind, options, !onDenied)
  } catch (failure) {
    if (isDenied(failure)) onDenied?.()
    else if (!isCancel(failure)) showToast(translateOr('uploadFileNotReadable', '读取所选文件失败，请重新选择'))
    return []
  }
}

const chooserNames = { image: 'chooseImage', video: 'chooseVideo' } as const

/** Android's camera has words of its own for a member who turns back. */
export const isCancel = (failure: unknown) => /cancel|取消|resultCode is wrong/i.test(failureText(failure))
/** Whether the phone keeps the device or the album from us. */
export const isDenied = (failure: unknown) => /auth|permission|deny|denied|reject/i.test(failureText(failure)) && !isCancel(failure)

/** Rejects as the phone's own choosers do: "chooseImage:fail cancel", "chooseImage:fail auth deny", or their failure. */
async function pick(kind: MediaKind, options: MediaOptions, guideOnDenied: boolean): Promise<PickedFile[]> {
  const { sourceType, count = 9, maxDuration, ...rest } = options
  const request: MediaRequest = {
    ...rest,
    kind,
    count: kind === 'image' ? Math.min(count, 9) : 1,
    ...(kind === 'video' && { maxDuration: Math.min(Math.max(Number(maxDuration) || 30, 3), 30) }),
  }
  if (device() === 'browser') return openChooser({ ...request, source: sourceType?.length === 1 ? sourceType[0] : undefined })

  const failure = (reason: string) => ({ errMsg: `${chooserNames[kind]}:fail ${reason}` })
  const source = await askSource(sourceType)
  if (!source) throw failure('cancel')
  if (source === 'camera' || !hasJointChooser()) {
    const leave = await (source === 'camera' ? leaveFor('camera', guideOnDenied) : leaveForAlbum())
    if (leave !== 'granted') throw failure(leave === 'denied' ? 'auth deny' : 'cancel')
  }
  try {
    return await openChooser({ ...request, source })
  } catch (failure) {
    // An iPhone asks for itself, and so do albums: only their answer tells of a refusal.
    if (guideOnDenied && isDenied(failure)) await showPermissionDeniedModal(source === 'camera' ? 'camera' : 'mediaRead')
    throw failure
  }
}

function askSource(sources: MediaSource[] = []): Promise<MediaSource | undefined> {
  if (sources.length === 1) return Promise.resolve(sources[0])
  return new Promise(resolve => {
    uni.showActionSheet({
      itemList: ['拍摄', '从相册选择'],
      success: ({ tapIndex }) => resolve(tapIndex === 0 ? 'camera' : 'album'),
      fail: () => resolve(undefined),
    })
  })
}

type Leave = 'granted' | 'denied' | 'cancelled'

/** Explained once; the album then asks for its permission itself. */
async function leaveForAlbum(): Promise<Leave> {
  if (device() === 'ios' || isExplained(ALBUM_EXPLAINED)) return 'granted'
  const { title, content } = mediaRationaleTexts
  if (!(await showPermissionRationale('mediaRead', title, content))) return 'cancelled'
  setExplained(ALBUM_EXPLAINED)
  return 'granted'
}

const devices = {
  camera: { explained: CAMERA_EXPLAINED, android: 'android.permission.CAMERA', texts: cameraRationaleTexts },
  microphone: { explained: MICROPHONE_EXPLAINED, android: 'android.permission.RECORD_AUDIO', texts: undefined },
}
type DeviceKind = keyof typeof devices

/** Explains and asks before the camera or the microphone is used; an iPhone asks for itself. */
export async function leaveFor(kind: DeviceKind, guideOnDenied = true): Promise<Leave> {
  if (device() === 'ios' || device() === 'browser') return 'granted'
  const { explained, android, texts } = devices[kind]
  const refuse = async (): Promise<Leave> => {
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
  if (!onHarmony || !isExplained(explained)) {
    if (!(await showPermissionRationale(kind, texts?.title, texts?.content))) return 'cancelled'
    if (onHarmony) setExplained(explained)
  }

  // It asks by itself.
  if (onHarmony) return 'granted'
  const allowed = await requestAndroidPermissions(kind)
  return allowed && checkAndroidSelfPermission(android) !== false ? grant() : refuse()
}

/** Android's own check can't tell "refused" from "never asked". */
async function stateOf(kind: DeviceKind) {
  const held = checkAndroidSelfPermission(devices[kind].android)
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

interface ChooserCallbacks {
  success?: (result: unknown) => void
  fail?: (failure: PhoneFailure) => void
  complete?: (result: unknown) => void
}

/**
 * Sends the phone's own choosers through the same steps, for controls that call them directly (the kit's upload).
 * Once a run, at launch.
 */
export function installMediaPickerShim() {
  const through = (kind: MediaKind) => (options: MediaOptions & ChooserCallbacks) => {
    const { success, fail, complete, ...rest } = options
    pick(kind, rest, true).then(
      files => {
        const result = { errMsg: `${chooserNames[kind]}:ok`, ...(kind === 'image' ? asPictures(files) : asVideo(files)) }
        success?.(result)
        complete?.(result)
      },
      (failure: PhoneFailure) => {
        fail?.(failure)
        complete?.(failure)
      },
    )
  }
  replaceChoosers({ chooseImage: through('image'), chooseVideo: through('video') })
}

const asPictures = (files: PickedFile[]) => ({ tempFilePaths: files.map(file => file.path), tempFiles: files })

const asVideo = ([video]: PickedFile[]) => ({ ...video, tempFilePath: video?.path ?? '', thumbTempFilePath: video?.thumb })

interface SettingsTexts {
  title?: string
  content?: string
  confirmText?: string
  cancelText?: string
}

/** For pages that tell of a refused permission in their own words. */
export function showPermissionSettingsModal(texts: SettingsTexts = {}) {
  uni.showModal({
    title: '权限未开启',
    content: '相关权限已被拒绝，请在系统设置中手动开启后重试。',
    confirmText: '去设置',
    cancelText: '取消',
    ...texts,
    success: ({ confirm }) => {
      if (confirm) openAppSettings()
    },
  })
}
