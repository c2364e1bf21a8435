import { useSystemStore } from '@/stores/system'
import { getSiteH5Url } from '@/stores/siteAddress'
import { createBusy } from '@/utils/async'
import { getTopPage } from '@/routing/currentPage'
import { goToPage } from '@/routing/navigation'
import { getMapTicket } from '../../tracking'
import type { ShopOrder } from '../../order'

/** The site's own map page of a local delivery, for the map service that only web pages can show. */
export function useTrackWebMap(order: () => ShopOrder | undefined) {
  const system = useSystemStore()
  const { busy, run } = createBusy()

  const hasWebMap = () => system.mapConfig.map_type === 'tianditu'

  const openTrackWebMap = () => run(async () => {
    const shown = order()
    if (!shown || !hasWebMap()) return
    const page = getTopPage()
    const ticket = await getMapTicket(shown.order_no).then(({ data }) => data.ticket, () => undefined)
    // The member may have left, or the page may show another order by now.
    if (!ticket || getTopPage() !== page || order()?.order_no !== shown.order_no) return
    const query = `member_id=${shown.member_id}&trade_no=${shown.order_no}&key=${system.mapConfig.tianditu_map_web_key}`
    const url = `${getSiteH5Url()}/addon/shop/tianmap/order_detail_track.html?${query}#map_ticket=${encodeURIComponent(ticket)}`
    goToPage({ url })
  })

  return { hasWebMap, openingMap: busy, openTrackWebMap }
}
