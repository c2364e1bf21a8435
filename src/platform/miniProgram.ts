import { device } from './system'

/** What the phone's share services offer for opening a mini-program. */
export interface ShareServices {
  getServices(found: (services: ShareService[]) => void, failed: (error: unknown) => void): void
}

export interface ShareService {
  id: string
  /** The other app is installed. */
  nativeClient?: boolean
  launchMiniProgram?(target: MiniProgramTarget, opened: () => void, failed: (error: unknown) => void): void
}

export interface MiniProgramTarget {
  id: string
  /** 0 release, 1 test, 2 preview */
  type: 0 | 1 | 2
  path: string
}

/** Only Android opens mini-programs from this app. */
export const shareServices = (): ShareServices | undefined =>
  device() === 'android' && typeof plus !== 'undefined' ? (plus.share as unknown as ShareServices | undefined) : undefined
