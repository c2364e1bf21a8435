/*
 * Turns the server's activities into the offers that lists of goods show. Items of a designed page
 * and rows of the full list differ in shape, so each has its own mapping, but both link to the
 * same goods page by friend_help_id and share one loader. Rows bring their saving from the server
 * as a tag; for other offers it is worked out from the two prices.
 */
import { moneyOff, type ActivityOffer } from '@/kits/activity/offer'
import { stagesOf } from '@/kits/activity/groupsAndBargains/record'
import { translate } from '@/locale'
import { FRIEND_HELP_GOODS, getFriendHelpDetail, type FriendHelpItem, type FriendHelpRow } from './api'
import { readKind, wordOf } from './kind'

/** "最高省20元"; nothing when friends save nothing. */
const savingText = (money: number | string) => (Number(money) > 0 ? [translate('friend_help.common.list.saved', { n: Number(money) })] : [])
/**
 * A difference of zero or less, or one that is no number, gives an empty list, never a tag of 0.
 */
export const savingOf = ({ price, oldPrice }: Pick<ActivityOffer, 'price' | 'oldPrice'>) => savingText(moneyOff(price, oldPrice))

/**
 * The keys are query fields of getFriendHelpDetail; the links built here set only the first.
 */
const goods: ActivityOffer['goods'] = { load: getFriendHelpDetail, keys: ['friend_help_id', 'launch_id'] }

/** An activity on a designed page. */
export function offerOf(item: FriendHelpItem): ActivityOffer {
  // Only the title is certain here: a missing price becomes 0, a missing original_price stays
  // undefined.
  const { id, goods: { title, cover_thumb_mid, friend_help_price = 0, original_price } } = item
  return {
    id,
    name: title,
    image: cover_thumb_mid,
    price: friend_help_price,
    oldPrice: original_price,
    priceTag: wordOf(readKind(item), 'price'),
    stages: stagesOf(item),
    page: { url: FRIEND_HELP_GOODS, param: { friend_help_id: id } },
    goods,
  }
}

/** An activity in the list of all. */
export const offerOfRow = ({ friend_help_id, title, sub_title, cover_thumb_mid, friend_help, ...row }: FriendHelpRow): ActivityOffer => ({
  id: friend_help_id,
  name: title,
  note: sub_title,
  image: cover_thumb_mid,
  price: row.show_friend_help_price,
  oldPrice: row.show_original_price,
  tags: readKind(friend_help) === 'help' ? savingText(row.show_diff_price ?? 0) : [translate('friend_help.common.list.downTo')],
  page: { url: FRIEND_HELP_GOODS, param: { friend_help_id } },
  goods,
})
