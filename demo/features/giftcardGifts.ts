/*
 * Handles what happens to a gift card after it is bought: using it, activating a printed one, and
 * giving it to friends. Giving starts in prepare, which records an offer in gives without moving a
 * card; the receive endpoint later moves one card to the friend and notes it in gifts. What is
 * still available is not stored but worked out by offered from the cards, the offer and the gifts
 * taken so far. Both lists only grow here, which keeps their ids unique and their lookups valid.
 */
import { book } from '../accounts'
import { addCards, cardRecord, cardsOf, checkPieces, findGiftcard, FIRST, heldCards, stateOf, usableCard, type Held } from '../giftcards'
import { body, fail, guestOrMember, member, members, ok, picture, query, rows, worldState, type Api, type Call } from '../kit'

const wishes = ['愿你和毛孩子每天都开心', '生日快乐，也祝它健康长大', '谢谢你一直照顾它'].map((blessing, index) => ({ id: index + 1, blessing }))

/**
 * One offer to friends, covering either a single card or a bag. Either card_id or bag is set and
 * the other is 0.
 */
interface Give {
  give_id: number
  /** Who gives. */
  member_id: number
  card_id: number
  /** Instead of one card all of a bag. */
  bag: number
  blessing: string
  /**
   * How many cards may be taken in total; limit_num is how many of them one friend may take.
   */
  give_num: number
  limit_num: number
}

/**
 * The first offer is a bag with five cards to take, at most two each. The other two are single
 * cards already taken, so each has its entry in gifts.
 */
const gives = worldState((): Give[] => [
  { give_id: FIRST.give, member_id: 2, card_id: 0, bag: FIRST.bag + 1, blessing: '给小区里的铲屎官们', give_num: 5, limit_num: 2 },
  { give_id: FIRST.give + 1, member_id: 1, card_id: FIRST.card + 17, bag: 0, blessing: wishes[1]!.blessing, give_num: 1, limit_num: 1 },
  { give_id: FIRST.give + 2, member_id: 2, card_id: FIRST.card + 4, bag: 0, blessing: wishes[0]!.blessing, give_num: 1, limit_num: 1 },
])

interface Gift { id: number, give_id: number, card_id: number, to: number }

/** Each card that a friend has taken. */
const gifts = worldState((): Gift[] => [
  { id: FIRST.given, give_id: FIRST.give + 1, card_id: FIRST.card + 17, to: 3 },
  { id: FIRST.given + 1, give_id: FIRST.give + 2, card_id: FIRST.card + 4, to: 1 },
])

const findGive = (call: Call, id: unknown) => gives(call).find(({ give_id }) => give_id === Number(id))
/**
 * An unknown member gives empty texts, so a record can still be shown.
 */
const person = (call: Call, id: number) => {
  const { headimg = '', nickname = '' } = members(call).find(({ member_id }) => member_id === id) ?? {}
  return { headimg, nickname }
}
/**
 * Searches the cards of all holders, because a given card belongs to someone else by the time its
 * record is read. The id must exist.
 */
const cardById = (call: Call, id: number) => heldCards(call).find(({ card_id }) => card_id === id)!

/** The cards of a gift that a friend can still take: nothing holds them back for it. */
function offered(call: Call, { member_id, card_id, bag, give_num, give_id }: Give): Held[] {
  // With give_num 5 and two cards taken, left is 3, so at most three cards are offered even if the
  // bag holds more. Cards the giver has used or no longer owns are filtered out, so there may be
  // fewer.
  const left = give_num - gifts(call).filter(gift => gift.give_id === give_id).length
  return heldCards(call)
    .filter(card => card.member_id === member_id && (bag ? card.bag === bag : card.card_id === card_id) && stateOf(card) === 'to_use')
    .slice(0, left)
}

const takenBy = (call: Call, { give_id }: Give, memberId?: number) => gifts(call).filter(gift => gift.give_id === give_id && (!memberId || gift.to === memberId)).length

interface Asked { card_id?: string, card_bag_id?: string, give_id?: number, blessing?: string, give_num?: string, limit_num?: string }

/**
 * Serves both the single and the bag endpoint. It can be called twice for one gift: the first call
 * creates the offer and returns its give_id, and a call with that id changes the blessing alone,
 * leaving the counts as first recorded.
 */
async function prepare(call: Call, isBag: boolean) {
  const { member_id } = member(call)
  const { card_id, card_bag_id, give_id, blessing = '', give_num, limit_num } = await body<Asked>(call)
  // A bag of 0 means that a card is in no bag. Without the first test, a card_bag_id of 0 or an
  // empty text would match all such loose cards.
  const cards = cardsOf(call).filter(card => (isBag ? card.bag && card.bag === Number(card_bag_id) : card.card_id === Number(card_id)) && stateOf(card) === 'to_use')
  const [card] = cards
  if (!card) return fail('没有可以赠送的礼品卡')
  // A missing count is NaN, which is never greater, so it passes and later defaults to all the
  // usable cards.
  if (Number(give_num) > cards.length) return fail(`只有${cards.length}张卡可以赠送`)
  if (Number(limit_num) > Number(give_num)) return fail('每人可领数量过多')
  const known = give_id ? findGive(call, give_id) : undefined
  // Refuses both an id that doesn't exist and one that belongs to another member.
  if (give_id && known?.member_id !== member_id) return fail('赠送记录不存在')
  // Ids follow the length of the list, so with the three starting offers the next is FIRST.give +
  // 3. This holds as long as offers are never removed.
  const give = known ?? {
    give_id: FIRST.give + gives(call).length, member_id, card_id: isBag ? 0 : card.card_id, bag: isBag ? card.bag : 0, blessing, give_num: Number(give_num) || cards.length, limit_num: Number(limit_num) || 1,
  }
  if (!known) gives(call).push(give)
  give.blessing = blessing
  const { card_cover, balance, status, giftcard } = cardRecord(call, card)
  return ok({
    give_id: give.give_id, card_cover, balance, status, to_use_count: cards.length,
    giftcard: { ...giftcard, blessing_json: giftcard.card_right_type === 'balance' || card.giftcard === 2 ? wishes : [], poster_id: 0 },
  })
}

/** A card that waits for whoever has its number and key. */
const printed = worldState(() => ({ card_no: 'LYS20270101', card_key: '668899', isOpen: true }))

export default function giftcardGifts(api: Api) {
  api.post('shop_giftcard/records/use/balance', async (call) => {
    const card = usableCard(call, (await body(call)).card_id)
    // Checked before the card is marked, so a card without a balance stays as it was.
    if (!card.balance) return fail('该礼品卡不能充值')
    card.used[0] = 1
    book(call, card.member_id, 'balance', card.balance, '礼品卡充值')
    return ok({ card_id: card.card_id })
  })

  api.post('shop_giftcard/records/use/goods', async (call) => {
    const { card_id, sku_data = [] } = await body<{ card_id?: number, sku_data?: { sku_id: number, num: number }[] }>(call)
    // Checks the chosen goods against the card. The handler itself marks nothing as used; it
    // returns the choice with extend_data, which ties it to the card through relate_id.
    checkPieces(call, card_id, sku_data)
    return ok({ sku_data, extend_data: { activity_type: 'giftcard', relate_id: card_id } })
  })

  api.get('shop_giftcard/config', (call) => {
    const { card_no, card_key } = printed(call)
    return ok({ banner: picture('banners/membership.svg'), tips: `<p>编号和密码印在实体卡背面，刮开涂层可见。每张卡只能激活一次。</p><p>体验卡：编号 ${card_no}，密码 ${card_key}</p>` })
  })

  api.post('shop_giftcard/card/activate', async (call) => {
    const { member_id } = member(call)
    const { card_no, card_key } = await body(call)
    const card = printed(call)
    // Both values are compared strictly as text, so they must be sent as strings. A wrong pair is
    // reported before the activated state is looked at.
    if (card_no !== card.card_no || card_key !== card.card_key) return fail('卡片编号或密码不正确')
    if (!card.isOpen) return fail('该卡片已被激活')
    card.isOpen = false
    // Order id 0 marks a card that no order paid for.
    addCards(call, 1, { order_id: 0, member_id, giftcard: 1, cover: findGiftcard(1)!.covers[0]!, balance: 100 })
    return ok({ card_no })
  })

  api.post('shop_giftcard/card/give', call => prepare(call, false))
  api.post('shop_giftcard/card/give_batch', call => prepare(call, true))

  api.get('shop_giftcard/card/give/:id{\\d+}', (call) => {
    const give = findGive(call, call.req.param('id'))
    if (!give) return ok([])
    // Guests may open a gift too; they have no id, so the number they have taken is 0.
    const reader = guestOrMember(call)?.member_id
    const left = offered(call, give).length
    const had = reader ? takenBy(call, give, reader) : 0
    // A single gift names its card. For a bag any card still in it will do, and once the bag is
    // empty the first card taken from it stands for the gift, since receiving resets a card's bag
    // to 0.
    const card = cardRecord(call, give.card_id ? cardById(call, give.card_id) : heldCards(call).find(({ bag }) => bag === give.bag) ?? cardById(call, gifts(call).find(({ give_id }) => give_id === give.give_id)!.card_id))
    // A friend who already took a card still sees receiving after the last one is gone; others
    // then see receive_finish.
    return ok({
      give_status: left || had ? 'receiving' : 'receive_finish', message: left || had ? '' : '来晚了，礼品卡已被领完',
      member: person(call, give.member_id), card_info: card, blessing: give.blessing, give_num: give.give_num, limit_num: give.limit_num,
      total_receive_num: takenBy(call, give), total_leave_num: left, receive_num: had,
      to_have: give.bag && reader === give.member_id ? 'my' : '', card_bag_id: give.bag,
    })
  })

  api.post('shop_giftcard/card/receive', async (call) => {
    const { member_id } = member(call)
    const give = findGive(call, (await body(call)).give_id)
    if (!give) return fail('礼品卡不存在')
    if (give.member_id === member_id) return fail('不能领取自己送出的礼品卡')
    // With a limit of 2, a friend who has taken one may take another, and the third attempt is
    // refused.
    if (takenBy(call, give, member_id) >= give.limit_num) return fail('您已领取过了')
    const [card] = offered(call, give)
    if (!card) return fail('来晚了，礼品卡已被领完')
    // It comes on top of what the friend has, and alone.
    const all = heldCards(call)
    // The inner splice runs first, so the card leaves its old place before it is appended: taking
    // B turns [A, B, C] into [A, C, B]. It works on the stored list itself, and the card must be
    // the same object for indexOf to find it.
    all.push(...all.splice(all.indexOf(card), 1))
    // Changing the owner and the bag takes the card out of what offered finds for this gift.
    Object.assign(card, { member_id, bag: 0 })
    gifts(call).push({ id: FIRST.given + gifts(call).length, give_id: give.give_id, card_id: card.card_id, to: member_id })
    return ok({ card_id: card.card_id })
  })

  // Despite its name, giveMember holds the friend who received the card.
  const givenRecord = (call: Call, { id, give_id, card_id, to }: Gift) => ({
    member_card_id: id, card_info: cardRecord(call, cardById(call, card_id)), give: { blessing: findGive(call, give_id)!.blessing }, giveMember: person(call, to),
  })
  // Returns a filtered copy, so the list endpoint can reverse it without touching gifts.
  const givenBy = (call: Call) => {
    const { member_id } = member(call)
    return gifts(call).filter(({ give_id }) => findGive(call, give_id)!.member_id === member_id)
  }

  api.get('shop_giftcard/member_records/give', call => ok(rows(givenBy(call).reverse().map(gift => givenRecord(call, gift)), query(call))))
  api.get('shop_giftcard/member_records/give/:id{\\d+}', (call) => {
    const gift = givenBy(call).find(({ id }) => id === Number(call.req.param('id')))
    return ok(gift ? givenRecord(call, gift) : [])
  })

  api.get('shop_giftcard/member_records/receive', (call) => {
    const { status, ...page } = query(call)
    const received = cardsOf(call).flatMap((card) => {
      // A card can change hands several times. If it went from 2 to 1, on to 3 and back to 1, the
      // last match names 3 as the giver.
      const gift = gifts(call).findLast(({ card_id, to }) => card_id === card.card_id && to === card.member_id)
      return gift && (!status || stateOf(card) === status) ? { ...cardRecord(call, card), record_info: { fromMember: person(call, findGive(call, gift.give_id)!.member_id) } } : []
    })
    return ok(rows(received, page))
  })
}
