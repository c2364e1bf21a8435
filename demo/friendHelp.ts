import { rowOf } from './activityGoods'
import { findGoods, findSku, shownSku, stockOf } from './catalogue'
import { helpOffers, type HelpOffer } from './data/friendHelp'
import type { Sku } from './data/goods'
import { strangers } from './data/pintuan'
import { guestOrMember, members, moment, picture, worldState, type Call } from './kit'
import { fen, sum, yuan } from './pricing'

/** One member's try at a lower price; or, `alone`, a purchase at the usual one, which stands in the same list. */
export interface Launch {
  id: number
  offer: number
  sku: number
  member: number
  alone: boolean
  /** Who helped, the first one first; times in milliseconds. */
  helpers: { member: number, at: number }[]
  begun: number
  /** Until when friends can help. */
  expires: number
}

export interface LaunchOrder { id: number, order_no: string, status: string, status_name: string, refund_status_name: string }

/** The order that was made for a launch, if any: told by who keeps the orders. */
export const launchOrders = { find: (_call: Call, _launch: Launch): LaunchOrder | undefined => undefined }

const MINUTE = 60_000
/** So long can friends help, and so long is the price held afterwards. */
const DAY = 24 * 60 * MINUTE

/** The launches at the first look: minutes that are left, and who has helped. */
const launches = worldState((): Launch[] => {
  const seeds: [offer: number, sku: number, member: number, minutes: number, helpers?: number[], alone?: boolean][] = [
    // Of others, for 林小满 to help with.
    [1, 201, 2, 9 * 60, [901]],
    [2, 401, 2, 95, [900, 902]],
    [1, 203, 903, 120, [904, 905]],
    [2, 402, 905, 300, [901]],
    // Of others: reached, and out of time.
    [2, 401, 900, 400, [901, 902, 903]],
    [1, 201, 904, -30, [905]],
    // Of 林小满, under way: with a lower price already, and before its last cut.
    [6, 1802, 1, 20 * 60, [2, 901, 905]],
    [7, 1001, 1, 19 * 60, [900, 902, 904]],
    [9, 702, 1, 340, [901, 903]],
    // Ends while she looks at it.
    [10, 1901, 1, 0.5, [900]],
    // The price is held for her.
    [8, 2101, 1, 300, [2, 900, 901, 902, 903, 904, 905, 3]],
    [13, 1202, 1, 47, [2, 904]],
    // Out of time.
    [11, 1301, 1, -600, [901]],
    // 114 to 118, ordered: to be paid, closed, paid, with codes for the store, and alone. Their orders stand with the others.
    [12, 1602, 1, 600, [2, 903]],
    [13, 1201, 1, -3000, [900, 901]],
    [11, 1302, 1, -2000, [902, 2]],
    [5, 2501, 1, -1300, [900, 901, 903]],
    [1, 201, 1, 0, [], true],
    // 林小满 has no help left for this one.
    [10, 1902, 900, 700, [1]],
    [10, 1902, 2, 800, []],
    [8, 2101, 903, 500, [901, 902, 904]],
  ]
  const now = Date.now()
  return seeds.map(([offer, sku, member, minutes, helpers = [], alone = false], index) => {
    const expires = now + minutes * MINUTE
    const begun = expires - DAY
    return { id: 101 + index, offer, sku, member, alone, begun, expires, helpers: helpers.map((member, place) => ({ member, at: Math.min(now, expires) - (helpers.length - place) * 17 * MINUTE })) }
  })
})

export const allLaunches = launches
export const findOffer = (id: unknown) => helpOffers.find(offer => offer.id === Number(id))
export const findLaunch = (call: Call, id: unknown) => launches(call).find(launch => launch.id === Number(id))
export const goodsOf = ({ goods }: HelpOffer) => findGoods(goods)!

const offerOf = (launch: Launch) => findOffer(launch.offer)!
const mostOf = ({ levels }: HelpOffer) => levels.at(-1)!

/** Of one piece at a level, in fen. */
export const levelPrice = (sku: Sku, [, rate]: HelpOffer['levels'][number]) => Math.round(fen(sku.price) * rate / 10) * 10
export const lowestPrice = (offer: HelpOffer, sku: Sku) => levelPrice(sku, mostOf(offer))

/** What each of the first cuts takes off, in fen: about the same, and the last one what is left. */
function cutsOf(offer: HelpOffer, sku: Sku): number[] {
  const all = fen(sku.price) - lowestPrice(offer, sku)
  const [count] = mostOf(offer)
  const cuts = Array.from({ length: count - 1 }, (_, place) => Math.round(all / count * (place % 2 ? 0.85 : 1.1)))
  return [...cuts, all - sum(cuts)]
}

/** What one piece costs its launcher now, in fen. */
export function priceNow(launch: Launch): number {
  const offer = offerOf(launch)
  const { sku } = findSku(launch.sku)!
  if (launch.alone) return fen(sku.price)
  if (offer.type === 'bargain') return fen(sku.price) - sum(cutsOf(offer, sku).slice(0, launch.helpers.length))
  const reached = offer.levels.findLast(([helps]) => launch.helpers.length >= helps)
  return reached ? levelPrice(sku, reached) : fen(sku.price)
}

const isReached = (launch: Launch) => launch.helpers.length >= mostOf(offerOf(launch))[0]
export const heldUntil = (launch: Launch) => (isReached(launch) ? launch.helpers.at(-1)!.at + DAY : launch.expires)

export type State = 'process' | 'lock' | 'order' | 'bought' | 'invalid'
export const launchStates: Record<State, string> = { process: '进行中', lock: '待购买', order: '待付款', bought: '已购买', invalid: '已失效' }

export function stateOf(call: Call, launch: Launch): State {
  const order = launchOrders.find(call, launch)
  if (order) return ['wait_pay', 'close'].includes(order.status) ? 'order' : 'bought'
  if (heldUntil(launch) <= Date.now()) return 'invalid'
  return isReached(launch) ? 'lock' : 'process'
}

/** Begins a launch; or notes a purchase `alone`, which its order belongs to. */
export function openLaunch(call: Call, offer: HelpOffer, sku: number, member: number, alone = false): Launch {
  const now = Date.now()
  const launch: Launch = { id: Math.max(...launches(call).map(({ id }) => id)) + 1, offer: offer.id, sku, member, alone, helpers: [], begun: now, expires: now + DAY }
  launches(call).push(launch)
  return launch
}

/** Pieces that a member has had at a lowered price. */
export const boughtBy = (call: Call, offer: HelpOffer, member: number) =>
  launches(call).filter(launch => launch.offer === offer.id && launch.member === member && !launch.alone && stateOf(call, launch) === 'bought').length

/** The member's launch of this goods that isn't over yet: friends help, the price is held, or the order isn't paid. */
export const launchUnderWay = (call: Call, offer: HelpOffer, member?: number) => launches(call).findLast((launch) => {
  if (launch.offer !== offer.id || launch.member !== member || launch.alone) return false
  return ['process', 'lock'].includes(stateOf(call, launch)) || launchOrders.find(call, launch)?.status === 'wait_pay'
})

/** 1: the member has helped it. 2: they have no help left for this goods. */
export function helpOf(call: Call, launch: Launch, member?: number): 0 | 1 | 2 {
  const isHelper = ({ helpers }: Launch) => helpers.some(helper => helper.member === member)
  if (isHelper(launch)) return 1
  const { id, helps } = offerOf(launch)
  const others = launches(call).filter(other => other.offer === id && other.member !== member && isHelper(other)).length
  return launch.member !== member && helps && others >= helps ? 2 : 0
}

/** Why the member can't help it; empty when they can. */
export function refusalOfHelp(call: Call, launch: Launch, member: number): string {
  if (stateOf(call, launch) !== 'process') return '该活动已结束，无法继续助力'
  const help = helpOf(call, launch, member)
  if (help) return help === 1 ? '您已经助力过了' : '您的助力次数已用完'
  return launch.member === member && !offerOf(launch).self ? '不能给自己助力' : ''
}

const personOf = (call: Call, id: number) => {
  const { nickname, headimg } = [...members(call), ...strangers].find(({ member_id }) => member_id === id)!
  return { nickname, headimg }
}

const momentOf = (milliseconds: number) => moment((milliseconds - Date.now()) / DAY)
export const shareTexts = (name: string) => ({
  launch: { title: `帮我点一下，${name}更便宜`, desc: '就差你了，帮完你也能参与' }, common: { title: `${name} 好友帮忙更便宜`, desc: '邀请好友，一起省钱' },
})

/** As the app gets it. */
export function launchRecord(call: Call, launch: Launch) {
  const offer = offerOf(launch)
  const { goods, sku } = findSku(launch.sku)!
  const me = guestOrMember(call)?.member_id
  const status = stateOf(call, launch)
  const order = launchOrders.find(call, launch)
  const cover = picture(goods.picture)
  const cuts = offer.type === 'bargain' ? cutsOf(offer, sku) : undefined
  return {
    id: launch.id, friend_help_id: offer.id, goods_id: goods.id, sku_id: rowOf(sku.id), status, status_name: launchStates[status],
    create_time: momentOf(launch.begun), expire_time: momentOf(launch.expires), price_expire_time: momentOf(heldUntil(launch)),
    original_price: sku.price.toFixed(2), min_price: yuan(lowestPrice(offer, sku)), current_price: yuan(priceNow(launch)),
    help_member_num: launch.helpers.length, help_member_max: cuts ? cuts.length : '',
    process_list: cuts ? [] : offer.levels.map(level => ({ member_num: level[0], price: yuan(levelPrice(sku, level)) })).reverse(),
    helpers: launch.helpers.map(({ member, at }, place) => ({ id: launch.id * 100 + place, member: personOf(call, member), create_time: momentOf(at), cut_price: cuts ? yuan(cuts[place] ?? 0) : '' })).reverse(),
    is_launcher: launch.member === me ? 1 : 0, is_help: helpOf(call, launch, me), is_single_buy: launch.alone ? 1 : 0,
    invalid_type_name: status === 'invalid' ? isReached(launch) ? '未在规定时间内购买' : '时间已到，帮忙的好友不够' : order?.status === 'close' ? '订单已关闭' : '',
    friend_help: { type: offer.type, is_help_self: offer.self ? 1 : 0, poster_id: 1 },
    goods: { title: goods.name, sub_title: goods.subTitle, cover_thumb_big: cover, cover_thumb_mid: cover, cover_thumb_small: cover },
    sku: { sku_name: sku.values.join() }, order_info: order ?? [], share_config: shareTexts(goods.name), launcher: personOf(call, launch.member),
  }
}

export function skuRecord(call: Call, offer: HelpOffer, sku: Sku) {
  const member = guestOrMember(call)
  return {
    id: rowOf(sku.id), sku_id: sku.id, goods_id: offer.goods, sku_image: '', sku_spec_format: sku.values.join(), stock: stockOf(call, sku),
    price_config: {
      original: sku.price.toFixed(2),
      help: offer.type === 'help' ? offer.levels.map(level => ({ member_num: level[0], price: yuan(levelPrice(sku, level)) })).reverse() : [],
    },
    order_limit_buy: offer.perOrder, member_limit_buy: offer.perMember, member_buy_num: member ? boughtBy(call, offer, member.member_id) : 0,
  }
}

/** The prices of the SKU that its lists show. */
export function pricesOf(offer: HelpOffer) {
  const sku = shownSku(goodsOf(offer))
  return { lowest: yuan(lowestPrice(offer, sku)), usual: sku.price.toFixed(2) }
}
