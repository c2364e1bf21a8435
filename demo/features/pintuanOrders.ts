/*
 * Registers the order routes, then lists the caller's own groups; the status filter runs before
 * paging, and an empty status keeps all.
 */
import { ok, query, rows, type Api } from '../kit'
import { ownGroups, pintuanOrderRequests } from '../pintuanOrders'

export default function pintuanOrders(api: Api) {
  pintuanOrderRequests(api)

  api.get('pintuan/group/my_list', (call) => {
    const { group_status, ...page } = query(call)
    return ok(rows(ownGroups(call).filter(row => !group_status || row.group_status === group_status), page))
  })
}
