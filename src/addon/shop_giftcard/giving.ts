import { computed, reactive, ref, shallowRef } from 'vue'
import { usePageRecord } from '@/hooks/usePageRecord'
import { translate } from '@/locale'
import type { LoadQuery } from '@/routing/currentPage'
import { memberRecord } from '@/utils/memberRecord'
import { isRefusal } from '@/utils/request'
import { askConfirm, showToast } from '@/utils/toast'
import { giftcardApi, type PreparedGive } from './api'
import { CARD_BAG, keepGive } from './heldCards'
import { readCard } from './useHeldCard'

export interface GiveNumbers { give_num: number; limit_num: number }

/** In characters. */
export const BLESSING_LENGTH = 20

type Gift = PreparedGive & { blessing: string }

/**
 * A gift that the server prepares as soon as the page shows, and again with every change that counts. One request at a
 * time: each goes on with the gift of the one before, and what was asked for last is what the page shows and shares.
 * `isAsked` tells whether the member has come by a tap of their own: a link alone gives nothing away, it leads to the card bag.
 */
export function useGiving(isAsked = () => true) {
  /** Of a bag; the server's own until the member sets them. New numbers begin a new gift. */
  const numbers = shallowRef<GiveNumbers>()
  /** What the server has got last. */
  let last: { give_id: number; numbers?: GiveNumbers; blessing?: string } = { give_id: 0 }
  /** Gifts that were shared, with the cards in each. They are their friends', and stay as they are. The phone keeps them for who comes back to give again. */
  let out = new Map<number, number>()
  /** The cards that there were before the first of them. */
  let all = 0
  let kept: ReturnType<typeof memberRecord<{ all: number; out: [number, number][] }>> | undefined

  function recall({ card_id, card_bag_id }: LoadQuery) {
    kept = memberRecord(card_bag_id ? `sharedBag:${card_bag_id}` : `sharedCard:${card_id}`)
    const before = kept.read()
    if (before) [all, out] = [before.all, new Map(before.out)]
  }

  /** The member is about to share it, once more perhaps. */
  let isSharing = false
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
  async function prepare(card: LoadQuery): Promise<Gift | null> {
    const { card_id = '', card_bag_id = '' } = card
    if (!isAsked() || (!card_id && !card_bag_id)) return null
    if (!kept) recall(card)
    const asked = numbers.value
    const { blessing } = wish.value
    const isSettled = out.has(last.give_id) && !isSharing
    const isKept = isSame(asked, last.numbers)
    // The page shows again behind the share sheet, too.
    if (isSettled && isKept && page.value) return page.value
    const give = card_bag_id ? giftcardApi.giveGiftcardBatch : giftcardApi.giveGiftcard
    try {
      const { data } = await give({ card_id, card_bag_id, give_id: isKept && !isSettled ? last.give_id : 0, give_num: '', limit_num: '', ...asked, ...wish.value })
      if (!data) return null
      last = { give_id: data.give_id, numbers: asked, blessing }
      keepGive(data.give_id)
      return { ...data, blessing }
    } catch (failure) {
      if (!isRefusal(failure)) throw failure
      const left = await countLeft(card, asked?.give_num)
      if (!left) return null
      if (!asked || left >= asked.give_num) throw failure
      // There aren't so many any more. The member has read it, and sees how many are given now.
      if (numbers.value === asked) numbers.value = { give_num: left, limit_num: Math.min(left, asked.limit_num) }
      return prepare(card)
    }
  }

  /** Begins the next friend's gift when the last one was shared. False when the member would rather not. */
  async function beginNext(): Promise<boolean> {
    const isOut = out.has(last.give_id)
    const left = all - [...out.values()].reduce((sum, cards) => sum + cards, 0)
    if (out.size && cardsIn(numbers.value) > left) {
      // The same once more, for a friend who hasn't got the link.
      if (isOut && isSame(last, { give_id: last.give_id, numbers: numbers.value, blessing: wish.value.blessing })) return true
      if (!(await askConfirm({ content: translate('giveAgain') }))) return false
    }
    if (isOut) last = { give_id: 0 }
    return true
  }

  const cardsIn = (given?: GiveNumbers) => given?.give_num ?? (Number(page.value?.to_use_count) || 1)

  /** The gift as it stands in the fields, for the friend who gets its link now; nothing when the member has read why not. */
  async function share(): Promise<Gift | undefined> {
    if (!wish.value.blessing) return void showToast(translate('blessingPlaceholder'))
    if (!(await beginNext())) return undefined
    const asked = numbers.value
    isSharing = true
    await page.load()
    isSharing = false
    const gift = page.value
    if (!gift || !page.fresh || numbers.value !== asked) return undefined
    // Another blessing was chosen while this one was on its way.
    if (gift.blessing !== wish.value.blessing) return share()
    if (!out.size) all = Number(gift.to_use_count) || 1
    out.set(gift.give_id, cardsIn(asked))
    kept?.write({ all, out: [...out] })
    return gift
  }

  return reactive({
    page,
    presets,
    isOwn,
    words,
    chosen,
    numbers,
    setNumbers(wanted: GiveNumbers) {
      numbers.value = wanted
      return page.load()
    },
    share,
  })
}

const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)

/** How many cards, of so many, can still be given: friends may have taken some while their holder was looking at this page. */
async function countLeft({ card_id, card_bag_id }: LoadQuery, most = 1) {
  if (!card_bag_id) return await readCard(card_id!) ? 1 : 0
  const { data } = await giftcardApi.getHeldCards({ page: 1, limit: most, status: 'to_use', card_bag_id, order_id: '' })
  return data.data.length
}
