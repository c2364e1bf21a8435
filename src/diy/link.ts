import type { DiyLink } from './design'
import { goToPage, withQuery } from '@/utils/navigation'

/** The page of this app that shows a link's target; empty when the link leads nowhere. */
export function getLinkPage(link: DiyLink): string {
  const url = String(link.url ?? '').trim()
  if (/^https?:\/\//i.test(url)) return withQuery('/app/pages/webview/index', { src: encodeURIComponent(url) })
  return /^\/?(app|addon)\//.test(url) ? `/${url.replace(/^\//, '')}` : ''
}

/** Opens the target of a link that the site's staff chose in the page builder. */
export function openDiyLink(link: DiyLink) {
  const url = getLinkPage(link)
  if (url) goToPage({ url })
}
