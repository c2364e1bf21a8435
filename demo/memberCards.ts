/*
 * Keeps the cards that members hold, their card orders and a ledger of AI points. A plan is looked
 * up in the card table first; granting it then books its points, adds a span of time, or both.
 * Card time is queued: a new span starts where the last unexpired one of the same kind ends. Point
 * balances are not stored but summed from the ledger, so spending means adding negative rows.
 */
import { memberCards, type CardKey, type CardPlan, type MemberCard } from './data/memberCards'
import { fail, member, moment, worldState, type Call } from './kit'

export type { CardKey }
export const cardKeys = Object.keys(memberCards) as CardKey[]

/** A card in a member's hands, from one moment to another. */
export interface HeldCard { key: CardKey, member_id: number, card: number, plan: number, start_time: string, expire_time: string }

/**
 * The times are texts as moment gives them; an empty one means that it does not apply, as with
 * pay_time on an unpaid order.
 */
export interface CardOrder {
  id: number
  key: CardKey
  member_id: number
  card: number
  plan: number
  /** 0 unpaid, 1 paid, 2 closed */
  status: 0 | 1 | 2
  create_time: string
  pay_time: string
  start_time: string
  expire_time: string
  iap_state?: string
  iap_phase?: string
}

/**
 * One booking in the ledger. A negative point is spending, and paid and gift points are summed
 * apart.
 */
interface PointRow { id: number, member_id: number, title: string, point: number, kind: 'paid' | 'gift', create_time: string }

/**
 * Ids may come as text, since both are turned into numbers. The plan is sought only within its own
 * card, and a miss on either throws, so callers need no null check.
 */
export function findPlan(key: CardKey, card: unknown, plan: unknown): { card: MemberCard, plan: CardPlan } {
  const found = memberCards[key].find(({ id }) => id === Number(card))
  const chosen = found?.plans.find(({ id }) => id === Number(plan))
  if (!found || !chosen) throw fail('该套餐已下架')
  return { card: found, plan: chosen }
}

// Member 1 and 2 hold AI cards, member 3 holds nothing.
const held = worldState((): HeldCard[] => [
  { key: 'ai_member_card', member_id: 1, card: 2, plan: 22, start_time: moment(-120), expire_time: moment(245) },
  { key: 'ai_member_card', member_id: 2, card: 1, plan: 12, start_time: moment(-9), expire_time: moment(21) },
])

/**
 * Ids start after 900, so the first order is 901. One day serves for both creation and payment,
 * and `more` comes last to override any default.
 */
const order = (id: number, key: CardKey, plan: number, day: number, status: CardOrder['status'], more: Partial<CardOrder> = {}): CardOrder =>
  ({ id: 900 + id, key, member_id: 1, card: 1, plan, status, create_time: moment(day), pay_time: status === 1 ? moment(day) : '', start_time: '', expire_time: '', ...more })

export const cardOrders = worldState((): CardOrder[] => [
  order(1, 'svip_card', 1, -95, 1, { start_time: moment(-95), expire_time: moment(-65) }),
  order(2, 'svip_card', 2, -40, 2),
  order(3, 'ai_member_card', 22, -120, 1, { card: 2, start_time: moment(-120), expire_time: moment(245) }),
  order(4, 'ai_member_card', 12, -121, 2),
  order(5, 'ai_member_card', 12, -30, 2, { iap_state: 'purchased', iap_phase: 'refunded' }),
  order(6, 'ai_member_card', 12, -0.2, 0),
  order(7, 'ai_point_card', 32, -60, 1),
  order(8, 'ai_point_card', 31, -2, 2),
])

/** The cards that a member holds now and later, the one in force first. */
const cardsOf = (call: Call, key: CardKey, member_id: number) =>
  held(call).filter(one => one.key === key && one.member_id === member_id && one.expire_time > moment()).sort((one, other) => one.start_time < other.start_time ? -1 : 1)

/** Whether such a card is in force: `hasCard(call, 'svip_card', 1)`. */
export const hasCard = (call: Call, key: CardKey, member_id: number) => cardsOf(call, key, member_id).length > 0

/** The member's AI card with what it unlocks, if any. */
export function aiCardOf(call: Call) {
  // Only the card in front counts; one queued behind it unlocks nothing yet.
  const card = cardSummary(call, 'ai_member_card').near_card
  return card && { ...card, ai_functions: memberCards.ai_member_card.find(({ id }) => id === card.card_id)!.functions! }
}

/**
 * With one card, near and far are the same and next is null; without cards all three are null.
 */
export function cardSummary(call: Call, key: CardKey) {
  const cards = cardsOf(call, key, member(call).member_id)
  const show = (one: HeldCard | undefined) => {
    if (!one) return null
    const { card, plan } = findPlan(key, one.card, one.plan)
    return { card_id: card.id, card_name: card.name, spec_name: plan.name, expire_time: one.expire_time }
  }
  return { near_card: show(cards[0]), next_card: show(cards[1]), far_card: show(cards.at(-1)) }
}

/**
 * Reads the text as UTC+8 whatever the zone of the server. The result has fractions and is
 * negative for a time gone by.
 */
const daysUntil = (time: string) => (Date.parse(`${time.replace(' ', 'T')}+08:00`) - Date.now()) / 86400_000

/** Gives a member what a plan brings. Time as a member follows what is left of the card before. */
export function grantCard(call: Call, member_id: number, key: CardKey, chosen: { card: number, plan: number }): Pick<HeldCard, 'start_time' | 'expire_time'> {
  // Must come first: an unknown plan throws here, before points or time are booked.
  const { card, plan } = findPlan(key, chosen.card, chosen.plan)
  // Points that come along with card time count as gifts; those of a plan without days count as
  // paid.
  if (plan.points) bookPoints(call, member_id, plan.points, `${card.name} ${plan.name}`, plan.days ? 'gift' : 'paid')
  if (!plan.days) return { start_time: '', expire_time: '' }
  // Expired cards are left out of cardsOf, so a member whose card has lapsed starts now rather
  // than in the past.
  const start_time = cardsOf(call, key, member_id).at(-1)?.expire_time ?? moment()
  // moment counts days from now, hence the detour over daysUntil: a card ending in 21 days plus a
  // plan of 30 expires at moment(51).
  const time = { start_time, expire_time: moment(daysUntil(start_time) + plan.days) }
  held(call).push({ key, member_id, card: card.id, plan: plan.id, ...time })
  return time
}

/**
 * Rows stand oldest first, and bookPoints appends, which is what lets aiPointRows simply reverse
 * them. Member 1 starts with 260 paid and 0 gift points, member 2 with 60 paid.
 */
const points = worldState((): PointRow[] => ([
  [1, 'AI积分卡 常用包', 500, 'paid', -60], [1, '健康测评', -240, 'paid', -41], [1, '新人体验', 30, 'gift', -31], [1, 'AI管家对话', -30, 'gift', -6],
  [2, 'AI积分卡 尝鲜包', 100, 'paid', -9], [2, '健康测评', -40, 'paid', -3],
] as const).map(([member_id, title, point, kind, day], index) => ({ id: index + 1, member_id, title, point, kind, create_time: moment(day) })))

/** The latest first. */
export const aiPointRows = (call: Call, member_id: number) => points(call).filter(row => row.member_id === member_id).reverse()

export function aiPointsOf(call: Call) {
  const rows = aiPointRows(call, member(call).member_id)
  const left = (kind: PointRow['kind']) => rows.filter(row => row.kind === kind).reduce((sum, { point }) => sum + point, 0)
  return { total: left('paid') + left('gift'), paid: left('paid'), gift: left('gift') }
}

/**
 * An amount of zero leaves no row. Ids follow the length of the ledger, so they stay unique only
 * as long as rows are never removed.
 */
function bookPoints(call: Call, member_id: number, point: number, title: string, kind: PointRow['kind']) {
  if (point) points(call).push({ id: points(call).length + 1, member_id, title, point, kind, create_time: moment() })
}

/** Takes points for what the AI did, those that were given first; false when there are too few. */
export function spendAiPoints(call: Call, amount: number, title: string): boolean {
  const { member_id } = member(call)
  const { total, gift } = aiPointsOf(call)
  // Checked before any booking, so a refusal leaves the ledger as it was.
  if (total < amount) return false
  // With 30 gift points and an amount of 50, 30 go from the gifts and 20 from the paid ones. The
  // half that comes to zero is not booked.
  const given = Math.min(gift, amount)
  bookPoints(call, member_id, -given, title, 'gift')
  bookPoints(call, member_id, given - amount, title, 'paid')
  return true
}
