/*
 * Registers three read-only endpoints over the friend-help offers. The page list and the
 * components list both build their entries from item, which joins an offer with its goods and
 * prices; the page list then flattens that into the show_ fields. The total endpoint sums gone
 * over the offers.
 */
import { helpOffers, type HelpOffer } from '../data/friendHelp'
import { strangers } from '../data/pintuan'
import { findOffer, goodsOf, pricesOf } from '../friendHelp'
import { moment, ok, picture, query, rows, type Api } from '../kit'
import { sum } from '../pricing'

function item(offer: HelpOffer) {
  const { name, subTitle, picture: drawing } = goodsOf(offer)
  const { lowest, usual } = pricesOf(offer)
  return {
    id: offer.id, type: offer.type, status: offer.status, end_time: moment(offer.ends),
    goods: { title: name, sub_title: subTitle, cover_thumb_mid: picture(drawing), friend_help_price: lowest, original_price: usual },
  }
}

export default function friendHelpLists(api: Api) {
  api.get('friend_help/pages', call => ok(rows(helpOffers.filter(({ status }) => status === 'process').map((offer) => {
    const { id, type, goods: { friend_help_price, original_price, ...goods } } = item(offer)
    return {
      ...goods, friend_help_id: id, friend_help: { type }, show_diff_price: Number((Number(original_price) - Number(friend_help_price)).toFixed(2)),
      show_friend_help_price: friend_help_price, show_original_price: original_price,
    }
  }), query(call))))

  api.get('friend_help/components', (call) => {
    const { num, friend_help_ids } = query<{ num?: string, friend_help_ids?: string | string[] }>(call)
    const ids = [friend_help_ids ?? []].flat().filter(Boolean)
    // Ids that match no offer drop out, and offers asked for by id show whatever their status.
    // Without ids, offers that have ended are left out, whereas the page list keeps just those in
    // process. Ten are returned unless num says otherwise.
    const chosen = ids.length ? ids.flatMap(id => findOffer(id) ?? []) : helpOffers.filter(({ status }) => status !== 'end')
    return ok(chosen.slice(0, Number(num) || 10).map(item))
  })

  api.get('friend_help/components/total', () => ok({ num: sum(helpOffers.map(({ gone }) => gone)), member_list: strangers.map(({ headimg }) => ({ launcher: { headimg } })) }))
}
