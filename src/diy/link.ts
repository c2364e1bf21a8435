import type { DiyLink } from './design'
import { translate } from '@/locale'
import { asWebAddress, goToPage, isWebAddress, pageFor } from '@/routing/navigation'
import { hasPage } from '@/routing/pageTable'
import { callPhone } from '@/utils/callPhone'
import { showToast } from '@/utils/toast'

const addressOf = (link?: DiyLink | null) => String(link?.url ?? '').trim()

/** Whether staff have chosen a target: where they haven't, the record is there all the same. */
export const leadsOn = (link?: DiyLink | null): link is DiyLink => !!link?.name && !!addressOf(link)

/** Of several links for one place, the first that leads on. */
export const firstLink = (...links: (DiyLink | null | undefined)[]) => links.find(leadsOn)

/** The number of a link that calls; empty when it opens something. */
export const phoneOf = (link: DiyLink) => /^tel:(.*)/i.exec(addressOf(link))?.[1] ?? ''

/** The page of this app that shows a link's target; empty when the link leads nowhere. */
export function getLinkPage(link: DiyLink): string {
  const url = addressOf(link)
  if (/^\/?(app|addon)\//.test(url)) return `/${url.replace(/^\//, '')}`
  const address = asWebAddress(url)
  return isWebAddress(address) ? pageFor(address) : ''
}

/** Opens the target of a link that the site's staff chose in the page builder. */
export function openDiyLink(link: DiyLink) {
  const phone = phoneOf(link)
  if (phone) return void callPhone(phone)
  const url = getLinkPage(link)
  if (!url) return
  if (hasPage(url)) goToPage({ url })
  else showToast(translate('kit.noPage'))
}

/** Where a search field leads; to the search of goods when the design names nothing. */
export const searchLink = (link?: DiyLink): DiyLink => ({ name: 'search', url: link?.url || '/addon/shop/pages/goods/search' })
