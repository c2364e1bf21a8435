/*
 * Lists group offers for the overview page and for the cards on designed pages. Both take their
 * prices from `pricesOf`; the cards can also carry a group to join.
 */
import { shownSku } from '../catalogue'
import { groupOffers, strangers, type GroupOffer } from '../data/pintuan'
import { guestOrMember, ok, picture, query, rows, type Api, type Call } from '../kit'
import { findOffer, goodsOf, groupPrice, groupRecord, openGroups, sizeOf } from '../pintuan'
import { sum, yuan } from '../pricing'

function pricesOf(offer: GroupOffer) {
  const sku = shownSku(goodsOf(offer))
  return { group: yuan(groupPrice(offer, sku)), usual: sku.price.toFixed(2) }
}

/** The member's own group, else the one that is closest to being full. */
function groupToJoin(call: Call, offer: GroupOffer) {
  // A guest is looked up as 0.
  const me = guestOrMember(call)?.member_id ?? 0
  const missing = (group: Parameters<typeof sizeOf>[0]) => sizeOf(group) - group.members.length
  // Own groups come first, then those missing fewer people, then those that expire later. A group
  // lacking 1 thus beats one lacking 2, unless the member is in the latter.
  const [first] = openGroups(call, offer).sort((a, b) => Number(b.members.includes(me)) - Number(a.members.includes(me)) || missing(a) - missing(b) || b.expires - a.expires)
  if (!first) return {}
  // The two flags move up beside the group, where the card reads them.
  const { is_me, is_join, ...group } = groupRecord(call, first)
  return { is_me, is_join, process_group: { ...group, diff_seconds: Math.round((first.expires - Date.now()) / 1000) } }
}

function item(call: Call, offer: GroupOffer, joins: boolean) {
  const goods = goodsOf(offer)
  const { group, usual } = pricesOf(offer)
  return {
    id: offer.id, status: offer.status, target_num: offer.sizes[0], success_group_num: offer.gone,
    goods: { title: goods.name, sub_title: goods.subTitle, cover_thumb_mid: picture(goods.picture), show_price: group, original_price: usual },
    ...joins ? groupToJoin(call, offer) : {},
  }
}

export default function pintuanLists(api: Api) {
  // Only running offers are listed and then paged. The price difference is rounded to cents
  // because subtraction leaves residue: 0.3 - 0.1 gives 0.19999999999999998, shown as 0.2.
  api.get('pintuan/pages', call => ok(rows(groupOffers.filter(({ status }) => status === 'process').map((offer) => {
    const goods = goodsOf(offer)
    const { group, usual } = pricesOf(offer)
    return {
      pintuan_id: offer.id, title: goods.name, sub_title: goods.subTitle, cover_thumb_mid: picture(goods.picture), pintuan: { target_num: offer.sizes[0] },
      success_group_num: offer.gone, show_diff_price: Number((Number(usual) - Number(group)).toFixed(2)), show_pintuan_price: group, show_original_price: usual,
    }
  }), query(call))))

  api.get('pintuan/components', (call) => {
    const { num, pintuan_ids, has_join } = query<{ num?: string, pintuan_ids?: string | string[], has_join?: string }>(call)
    // Accepts one id, several or none, and drops empty ones.
    const ids = [pintuan_ids ?? []].flat().filter(Boolean)
    // Chosen ids keep their order, and unknown ones vanish. Without ids, everything that hasn't
    // ended is taken.
    const chosen = ids.length ? ids.flatMap(id => findOffer(id) ?? []) : groupOffers.filter(({ status }) => status !== 'end')
    return ok(chosen.slice(0, Number(num) || 10).map(offer => item(call, offer, !!has_join)))
  })

  // Counts all offers, ended ones included.
  api.get('pintuan/components/total', () => ok({ num: sum(groupOffers.map(({ gone }) => gone)), member_list: strangers.map(({ headimg }) => ({ member: { headimg } })) }))
}
