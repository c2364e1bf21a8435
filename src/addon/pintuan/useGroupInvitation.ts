/*
 * Puts together the invitation to the group of an order, its link, words and picture, and hands it
 * to the shared `invite`.
 */
import { useInvitation } from '@/kits/activity/invitation'
import { getPintuanConfig } from './api'
import { groupLink } from './groupLink'
import { goodsOf, type GroupOrder } from './orders'

/** `useInvitation` for the group of an order. */
export function useGroupInvitation() {
  const { inviteSheet, poster, invite } = useInvitation()

  async function inviteTo(order: GroupOrder) {
    const { pintuan_id, group_id } = order
    const goods = goodsOf(order)
    // Only a missing title fetches the shop's words, so a group with a title but no description is
    // shared without one. If that request fails, the title of the goods steps in.
    const { title, desc } = order.share_config?.group ?? {}
    // The shop's general words, where the activity has none.
    const general = title ? undefined : (await getPintuanConfig().catch(() => null))?.data?.share_config?.common
    // The snapshot can lie on the order itself or, with a single order, under `order_detail`.
    const snapshot = order.pintuan_snapshot ?? order.order_detail?.pintuan_snapshot
    return invite({
      ...groupLink(pintuan_id, group_id, snapshot?.poster_id),
      title: title || general?.common_title || goods.title,
      desc: desc || general?.common_desc,
      image: goods.cover || goods.cover_thumb_big || goods.cover_thumb_small,
    })
  }

  return { inviteSheet, poster, inviteTo }
}
