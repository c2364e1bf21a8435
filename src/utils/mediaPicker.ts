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
import { device } from '@/platform/system'
import { leaveFor, leaveForAlbum } from './deviceLeave'
import { showPermissionDeniedModal } from './permission'
import { showToast } from './toast'

export type { PickedFile } from '@/platform/media'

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
