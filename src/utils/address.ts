import { pageOrigin } from '@/platform/system'
import { appEnv } from './env'
import { apiClient } from './request'

/** Has a scheme, names its host, or is a folder of this phone. */
const isComplete = (path: string) => /^([a-z][a-z\d+.-]*:|\/\/|_(doc|downloads|documents|www)\/)/i.test(path)

/** The address of a server file; the empty text when there is none. */
export function resolveFileUrl(path: string | null | undefined): string {
  // The framework writes a picture's address between quotes into a style, and members choose some addresses: none may leave the quotes.
  const address = (path ?? '').replace(/["\\\t\r\n\f]/g, encodeURIComponent)
  if (!address || isComplete(address)) return address
  return `${appEnv.IMG_DOMAIN.replace(/\/+$/, '')}/${address.replace(/^@?\/+/, '')}`
}

/** The address of a picture or video: an upload ("upload/…") or one of the app's own ("static/resource/…", "addon/…"). */
export const resolveImageUrl = resolveFileUrl

/** The same for a style. */
export const pictureInStyle = (path: string) => `url("${resolveImageUrl(path)}")`

/** The shop's file host, without a "/" at its end: its own, else the server's. Empty for a phone that knows neither. */
export const fileHost = () => appEnv.IMG_DOMAIN.replace(/\/+$/, '') || apiClient.baseUrl.replace(/\/+$/, '').replace(/\/api$/, '') || pageOrigin()

/** Without a server: an address on the one that the browser has the app from. A browser reads past tabs and line breaks, and takes "\\" for "/". */
export const liesUnder = (address: string, server: string) => (server ? address.startsWith(`${server}/`) : /^\/(?![\s/\\])/.test(address))

/**
 * Whether a file lies on the shop's file host. What a member names elsewhere is never asked for: it could be exchanged
 * after somebody has looked at it, and its host would learn who reads.
 */
export function isShopFile(path: string | null | undefined): boolean {
  const address = resolveFileUrl(path)
  return liesUnder(address, '') || liesUnder(address, fileHost())
}
