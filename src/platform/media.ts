import { whileAway } from './away'
import { inBrowser } from './build'
import { call } from './call'
import { chooseFiles } from './fileChooser'
import { noteFileSize } from './files'

export type MediaKind = 'image' | 'video'
export type MediaSource = 'album' | 'camera'

export interface MediaRequest {
  kind: MediaKind
  /** Nothing lets a browser decide. */
  source?: MediaSource
  /** Pictures: 1 to 9. A video always comes alone. */
  count: number
  sizeType?: string[]
  /** Seconds of a video. */
  maxDuration?: number
  camera?: 'back' | 'front'
}

/** A chosen file: its local path, bytes where the phone tells them, and for a video its seconds, px and cover. */
export interface PickedFile {
  path: string
  size?: number
  type: MediaKind
  duration?: number
  width?: number
  height?: number
  thumb?: string
}

/** Opens the camera or the album. Not every chooser keeps to `count`. Rejects with the phone's failure, also when the member turns back. */
export const openChooser = (request: MediaRequest): Promise<PickedFile[]> =>
  whileAway(() => (inBrowser() ? chooseInBrowser(request) : chooseOnPhone(request)))

/** Some phones have one chooser for both kinds, which asks for its permissions itself. */
export const hasJointChooser = () => !inBrowser() && typeof uni.chooseMedia === 'function'

type Chooser = (options: never) => unknown

/** The phone's own choosers, once `replaceChoosers` has put others in their place. */
const own: { chooseImage?: typeof uni.chooseImage; chooseVideo?: typeof uni.chooseVideo } = {}

/** Sends every direct call of the phone's choosers, such as those of the kit's upload control, to ours. */
export const replaceChoosers = (choosers: { chooseImage: Chooser; chooseVideo: Chooser }) => {
  if (inBrowser() || own.chooseImage) return
  const { chooseImage, chooseVideo } = uni
  Object.assign(own, { chooseImage, chooseVideo })
  Object.assign(uni, choosers)
}

const chooseOnPhone = async (request: MediaRequest): Promise<PickedFile[]> => {
  if (hasJointChooser()) return chooseJointly(request)
  return request.kind === 'image' ? choosePictures(request) : chooseVideo(request)
}

const chooseJointly = async ({ kind, source = 'album', count, sizeType, maxDuration, camera }: MediaRequest) => {
  const { tempFiles } = await call<UniApp.ChooseMediaSuccessCallbackResult>(settle =>
    uni.chooseMedia({ mediaType: [kind], sourceType: [source], count, sizeType, maxDuration, camera, ...settle }),
  )
  return tempFiles.map(({ tempFilePath, thumbTempFilePath, size: kilobytes, ...file }) => {
    // Of pictures some phones tell the bytes instead.
    const size = kind === 'video' ? kilobytes * 1024 : undefined
    if (size) noteFileSize(tempFilePath, size)
    return { ...file, size, path: tempFilePath, thumb: thumbTempFilePath, type: kind }
  })
}

const choosePictures = async ({ source = 'album', count, sizeType }: MediaRequest): Promise<PickedFile[]> => {
  const chooser = own.chooseImage ?? uni.chooseImage
  const { tempFiles } = await call<{ tempFiles: { path: string; size: number }[] }>(settle =>
    chooser({ count, sizeType, sourceType: [source], ...settle } as UniApp.ChooseImageOptions),
  )
  return tempFiles.map(({ path, size }) => ({ path, size, type: 'image' }))
}

const chooseVideo = async ({ source = 'album', maxDuration, camera }: MediaRequest): Promise<PickedFile[]> => {
  const chooser = own.chooseVideo ?? uni.chooseVideo
  const { tempFilePath, size, duration, width, height } = await call<UniApp.ChooseVideoSuccess>(settle =>
    chooser({ sourceType: [source], maxDuration, camera, ...settle }),
  )
  return [{ path: tempFilePath, size, duration, width, height, type: 'video' }]
}

const chooseInBrowser = async ({ kind, source, count }: MediaRequest): Promise<PickedFile[]> =>
  (await chooseFiles({ accept: `${kind}/*`, many: kind === 'image' && count > 1, camera: source === 'camera' }))
    .map(({ path, size }) => ({ path, size, type: kind }))
