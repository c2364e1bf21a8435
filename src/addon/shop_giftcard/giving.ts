import { computed, reactive, ref } from 'vue'
import { usePageRecord } from '@/hooks/usePageRecord'
import { translate } from '@/locale'
import type { LoadQuery } from '@/routing/currentPage'
import { filledRecord } from '@/utils/json'
import { isRefusal } from '@/utils/request'
import { giftcardApi, type PreparedGive } from './api'
import { CARD_BAG, keepGive } from './heldCards'
import { readCard } from './useHeldCard'

export interface GiveNumbers { give_num: number; limit_num: number }

/** In characters. */
export const BLESSING_LENGTH = 20

/**
 * A gift that the server prepares as soon as the page shows, and again with every change that counts. One request at a
 * time: each goes on with the gift of the one before, and what was asked for last is what the page shows and shares.
 * `isAsked` tells whether the member has come by a tap of their own: a link alone gives nothing away, it leads to the card bag.
 */
export function useGiving(isAsked = () => true) {
  /** Of a bag; the server's own until the member sets them. New numbers begin a new gift. */
  let numbers: GiveNumbers | undefined
  let last: { give_id: number; numbers?: GiveNumbers } = { give_id: 0 }
  let turn: Promise<unknown> = Promise.resolve()

  const page = usePageRecord((card) => {
    const given = turn.then(() => prepare(card))
    turn = given.catch(() => {})
    return given
  }, { missing: { url: CARD_BAG, get title() { return isAsked() ? translate('notCard') : '' } } })

  const presets = computed(() => page.value?.giftcard.blessing_json ?? [])
  /** The preset that was chosen, by its id, or the member's own words. */
  const chosen = ref<number | string>()
  const words = ref('')
  const isOwn = computed(() => chosen.value === 'own' || (!!page.value && !presets.value.length))
  const wish = computed(() => {
    const preset = presets.value.find(({ id }) => id === chosen.value)
    return preset ? { blessing: preset.blessing, blessing_id: preset.id } : { blessing: isOwn.value ? words.value.trim().slice(0, BLESSING_LENGTH) : '', blessing_id: '' }
  })

  /** Null when there is nothing to give any more. */
  async function prepare(card: LoadQuery): Promise<PreparedGive & { blessing: string } | null> {
    const { card_id = '', card_bag_id = '' } = card
    if (!isAsked() || (!card_id && !card_bag_id)) return null
    const asked = numbers
    const { blessing } = wish.value
    // The next friend's gift is a new one.
    if (last.give_id && await isTaken(last.give_id)) last.give_id = 0
    const give = card_bag_id ? giftcardApi.giveGiftcardBatch : giftcardApi.giveGiftcard
    try {
      const data = filledRecord((await give({ card_id, card_bag_id, give_id: asked === last.numbers ? last.give_id : 0, give_num: '', limit_num: '', ...asked, ...wish.value })).data)
      if (!data) return null
      last = { give_id: data.give_id, numbers: asked }
      keepGive(data.give_id)
      return { ...data, blessing }
    } catch (failure) {
      if (!isRefusal(failure)) throw failure
      // So many can't be given any more. The member has read it, and now sees how many can.
      if (asked !== last.numbers) {
        if (numbers === asked) numbers = last.numbers
        return prepare(card)
      }
      const left = await countLeft(card, asked?.give_num)
      if (!left) return null
      if (!asked || left >= asked.give_num) throw failure
      // Friends have taken some of them: the others are the next gift.
      last = { give_id: 0, numbers: { give_num: left, limit_num: Math.min(left, asked.limit_num) } }
      if (numbers === asked) numbers = last.numbers
      return prepare(card)
    }
  }

  return reactive({
    page,
    presets,
    isOwn,
    words,
    chosen,
    blessing: computed(() => wish.value.blessing),
    setNumbers(wanted: GiveNumbers) {
      numbers = wanted
      return page.load()
    },
  })
}

const isTaken = async (give_id: number) =>
  filledRecord((await giftcardApi.getGive(give_id, { silentFailure: true })).data)?.give_status === 'receive_finish'

/** How many cards, of so many, can still be given: friends may have taken some while their holder was looking at this page. */
async function countLeft({ card_id, card_bag_id }: LoadQuery, most = 1) {
  if (!card_bag_id) return await readCard(card_id!) ? 1 : 0
  const { data } = await giftcardApi.getHeldCards({ page: 1, limit: most, status: 'to_use', card_bag_id, order_id: '' })
  return data.data.length
}
