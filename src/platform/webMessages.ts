import { inBrowser } from './build'

/** What the web page in a web view posts to the app. */
export interface WebMessage {
  type?: string
  data?: unknown
}

/** The web view's own event brings all that was posted so far; the last message counts. */
export const lastWebMessage = (event: unknown): WebMessage => {
  const { data } = (event as { detail?: { data?: unknown } } | null)?.detail ?? {}
  return (Array.isArray(data) && data[data.length - 1]) || {}
}

/** A browser doesn't hand messages on to the web view's event: there they come to the window, here from one address only. */
export const listenToWebPage = (address: string, tell: (message: WebMessage) => void): (() => void) => {
  if (!inBrowser()) return () => {}
  const { origin } = new URL(address, location.href)
  const receive = ({ data, origin: sender }: MessageEvent) => {
    if (sender === origin && data?.type === 'WEB_INVOKE_APPSERVICE' && data.data?.name === 'postMessage') tell(data.data.arg?.data ?? {})
  }
  window.addEventListener('message', receive)
  return () => window.removeEventListener('message', receive)
}
