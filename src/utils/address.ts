import { appEnv } from './env'

/** Has a scheme, names its host, or is a folder of this phone. */
const isComplete = (path: string) => /^([a-z][a-z\d+.-]*:|\/\/|_(doc|downloads|documents|www)\/)/i.test(path)

/** The address of a server file; the empty text when there is none. */
export function resolveFileUrl(path: string | null | undefined): string {
  if (!path || isComplete(path)) return path ?? ''
  return `${appEnv.IMG_DOMAIN.replace(/\/+$/, '')}/${path.replace(/^@?\/+/, '')}`
}

/** The address of a picture or video: an upload ("upload/…") or one of the app's own ("static/resource/…", "addon/…"). */
export const resolveImageUrl = resolveFileUrl
