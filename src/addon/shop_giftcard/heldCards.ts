import { useOrderList } from '@/kits/order/useOrderList'
import { goToPage } from '@/routing/navigation'
import type { ApiResponse, Paged, PageQuery } from '@/utils/request'
import { GIFTCARDS, giftcardApi, type BagEntry } from './api'

export const CARD_BAG = `${GIFTCARDS}/my_card_list`

/** What can be done with a card, or why nothing can, each by the name of its text. */
export type CardAction = 'giftToFriends' | 'canUse' | 'seeCardBag' | 'used' | 'invalid'

const STATE_ACTIONS: Record<string, CardAction | undefined> = { to_use: 'canUse', can_use: 'canUse', used: 'used', invalid: 'invalid' }

/** What a card offers. Only one that nothing was taken from can be given away, where its kind allows it. */
export function cardActions(status: string, is_give: unknown): CardAction[] {
  const action = STATE_ACTIONS[status]
  if (!action) return []
  return status === 'to_use' && Number(is_give) ? ['giftToFriends', action] : [action]
}

/** What an entry of the card bag offers: a card as above, a bag of several to look into it. */
export function entryActions({ tag, is_give, to_use_count, can_use_count, invalid_count }: BagEntry): CardAction[] {
  const status = Number(to_use_count) ? 'to_use' : Number(can_use_count) ? 'can_use' : Number(invalid_count) ? 'invalid' : 'used'
  const actions = cardActions(status, is_give)
  return tag === 'group' ? [...actions.slice(0, -1), 'seeCardBag'] : actions
}

/** How many cards a bag holds in the state that the list shows; under "all" those that can still be used, of how many. */
export function entryCount(entry: BagEntry): string | undefined {
  if (!entry.status) return `${Number(entry.to_use_count) + Number(entry.can_use_count)}/${entry.total_count}`
  const count = entry[`${entry.status}_count`]
  return count === undefined ? undefined : String(count)
}

const GIVE_KEY = 'give_id'

/** The gift that is being prepared, until another one begins. */
export const keepGive = (id: number) => uni.setStorageSync(GIVE_KEY, id)

/** Begins a gift: of one card, or of those in a bag. */
export function openGive(param: { card_id?: number } | { card_bag_id?: number }) {
  uni.removeStorageSync(GIVE_KEY)
  goToPage({ url: `${GIFTCARDS}/give`, param })
}

export const openCard = (card_id?: number) => goToPage({ url: `${GIFTCARDS}/use_card`, param: { card_id } })

type CardOrBag = Pick<BagEntry, 'tag' | 'card_id' | 'card_bag_id'>
export const isBag = ({ tag }: CardOrBag) => tag === 'group'
/** Cards and bags count their ids each by themselves. */
export const cardKey = (entry: CardOrBag) => (isBag(entry) ? `bag ${entry.card_bag_id}` : String(entry.card_id))

/** Held cards under their states, for `OrderListPage`. */
export const useCardList = <Card extends CardOrBag>(readCards: (query: PageQuery & { status: string }) => Promise<ApiResponse<Paged<Card>>>) => useOrderList<Card>({
  readTabs: async () => Object.entries((await giftcardApi.getGiftcardCardStatus()).data ?? {}).map(([status, name]) => ({ status, name })),
  readOrders: ({ page, limit, status }) => readCards({ page, limit, status }),
  id: cardKey,
})
