import { useSystemStore } from '@/stores/system'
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

/** Base of the shop's web site, without a "/" at its end. */
export function getSiteH5Url(): string {
  const base = useSystemStore().site?.wap_url || appEnv.APP_BASE_URL.replace(/\/api\/?$/, '')
  return base.replace(/\/+$/, '')
}

/** Whether an address leads to the shop's own web site. A browser may have that under the app's own address. */
export function isSiteAddress(address: string): boolean {
  const site = getSiteH5Url()
  return site ? address.startsWith(`${site}/`) : /^\/(?![/\\])/.test(address)
}
