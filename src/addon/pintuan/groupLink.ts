import type { Invitation } from '@/kits/activity/invitation'
import { PINTUAN_GOODS } from './api'

/** Where friends join a group: the goods, opened with it. Without a group it is the goods alone. */
export function groupLink(pintuan_id: number | string, group_id?: number | string, poster_id: number | string = 0): Pick<Invitation, 'page' | 'poster'> {
  const param = { pintuan_id, ...(group_id && { group_id }) }
  return { page: { url: PINTUAN_GOODS, param }, poster: { posterId: poster_id, posterType: 'pintuan_goods', posterParam: param } }
}
