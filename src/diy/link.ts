import type { DiyLink } from './design'
import { translate } from '@/locale'
import { goToPage, isWebAddress, pageFor } from '@/routing/navigation'
import { hasPage } from '@/routing/pageTable'
import { showToast } from '@/utils/toast'

/** The page of this app that shows a link's target; empty when the link leads nowhere. */
export function getLinkPage(link: DiyLink): string {
  const url = String(link.url ?? '').trim()
  if (isWebAddress(url)) return pageFor(url)
  return /^\/?(app|addon)\//.test(url) ? `/${url.replace(/^\//, '')}` : ''
}

/** Opens the target of a link that the site's staff chose in the page builder. */
export function openDiyLink(link: DiyLink) {
  const url = getLinkPage(link)
  if (!url) return
  if (hasPage(url)) goToPage({ url })
  else showToast(translate('kit.noPage'))
}

/** Where a search field leads; to the search of goods when the design names nothing. */
export const searchLink = (link?: DiyLink): DiyLink => ({ name: 'search', url: link?.url || '/addon/shop/pages/goods/search' })
