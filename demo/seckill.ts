/*
 * Works out a timed sale afresh for each request: the slots of the day, the price of a piece and
 * how many are left. The slots are a fixed plan laid around a moment that is kept per world.
 * Pieces taken by orders are kept as rows, also per world, and the counts are sums over them, so
 * an order that is undone adds a negative row instead of removing one.
 */
import { findGoods } from './catalogue'
import { LATER, ON, OVER, sales, SOON, type Sale } from './data/seckill'
import type { Sku } from './data/goods'
import { guestOrMember, worldState, type Call } from './kit'
import { fen, sum, yuan } from './pricing'

const MINUTE = 60
const HOUR = 60 * MINUTE
const DAY = 24 * HOUR

/** The slots lie around the moment of the visit: `from` and `to` in seconds after it. */
const plan = [
  { id: OVER, name: '早场', from: -5 * HOUR, to: -2 * HOUR },
  { id: ON, name: '热抢', from: -2 * HOUR, to: 2 * HOUR },
  { id: SOON, name: '下一场', from: 2 * MINUTE, to: 3 * HOUR },
  { id: LATER, name: '晚场', from: 3 * HOUR, to: 6 * HOUR },
]

/** When the slots were laid, in seconds; a long visit gets new ones. */
const visit = worldState(() => ({ since: 0 }))

/**
 * Hours and minutes of a time of day in seconds: 37800 gives '10:30'.
 */
const clock = (seconds: number) => [Math.floor(seconds / HOUR), Math.floor(seconds / MINUTE) % 60].map(part => String(part).padStart(2, '0')).join(':')

/** The day's slots, the earliest first. */
export function slotsOf(call: Call) {
  const now = Math.floor(Date.now() / 1000)
  const state = visit(call)
  // `since` starts at 0, so the first call lays the slots around now. They stay put for two hours,
  // until the ON slot has run out, and are then laid anew.
  if (now - state.since > 2 * HOUR) state.since = now
  return plan.map(({ id, name, from, to }) => {
    // Eight hours are added to turn UTC into the time of day at UTC+8, and the remainder drops the
    // date. A slot across midnight therefore ends at a smaller number than it starts: 23:00 is
    // 82800, 03:00 is 10800.
    const [start_time, end_time] = [from, to].map(seconds => (state.since + 8 * HOUR + seconds) % DAY) as [number, number]
    // Compares whole timestamps, not times of day, so midnight doesn't matter. 1 is still to come,
    // 2 is running, 0 is over, and the number picks the name below. Two minutes after the laying,
    // ON and SOON run side by side.
    const status = now < state.since + from ? 1 : now < state.since + to ? 2 : 0
    return { id, name, start_time, end_time, start_time_format: clock(start_time), end_time_format: clock(end_time), status, status_name: ['已结束', '即将开抢', '抢购中'][status]! }
  })
}

export const findSlot = (call: Call, id: unknown) => slotsOf(call).find(slot => slot.id === Number(id))
export const findSale = (id: unknown) => sales.find(sale => sale.id === Number(id))

/** Pieces that this world's orders took at the price of the sale. */
const bought = worldState(() => [] as { sale: number, sku: number, member: number, num: number }[])

/** Takes pieces for an order; a negative number puts them back. */
export const takePieces = (call: Call, sale: Sale, sku: Sku, member: number, num: number) => void bought(call).push({ sale: sale.id, sku: sku.id, member, num })

/**
 * A sku or member that isn't given doesn't narrow the search. Two pieces taken and put back are
 * rows of 2 and -2, which add up to 0.
 */
const boughtOf = (call: Call, sale: Sale, wanted: { sku?: number, member?: number }) => sum(bought(call)
  .filter(row => row.sale === sale.id && (!wanted.sku || row.sku === wanted.sku) && (!wanted.member || row.member === wanted.member))
  .map(({ num }) => num))

/**
 * A sku listed as sold out counts as wholly gone, whatever was ordered; otherwise the pieces gone
 * from the start and those of this world add up.
 */
export const goneOf = (call: Call, sale: Sale, sku: Sku) => (sale.soldOut.includes(sku.id) ? sale.pieces : sale.gone + boughtOf(call, sale, { sku: sku.id }))
export const piecesLeft = (call: Call, sale: Sale, sku: Sku) => Math.max(0, sale.pieces - goneOf(call, sale, sku))
export const boughtBy = (call: Call, sale: Sale, member: number) => boughtOf(call, sale, { member })

/** Of one piece, in fen. */
export const salePrice = ({ rate }: Sale, sku: Sku) => Math.round(fen(sku.price) * rate / 10) * 10

export function skuRecord(call: Call, sale: Sale, sku: Sku) {
  // Rounded to ten fen: at a rate of 0.8, 1999 fen make 1599.2, which becomes 1600.
  const price = yuan(salePrice(sale, sku))
  // A guest may look too, and has 0 pieces ordered.
  const member = guestOrMember(call)
  return {
    sku_id: sku.id, sku_spec_format: sku.values.join(), sku_image: '', price: sku.price.toFixed(2), seckill_show_price: price, seckill_price: price,
    seckill_stock: piecesLeft(call, sale, sku), order_num: goneOf(call, sale, sku), sum_stock: sale.pieces,
    sum_num: sale.perMember, once_num: sale.perOrder, member_order_num: member ? boughtBy(call, sale, member.member_id) : 0,
    is_join: sale.outside.includes(sku.id) ? 0 : 1,
  }
}

/**
 * The goods of a sale must be in the catalogue, as nothing checks it here.
 */
export const goodsOf = (sale: Sale) => findGoods(sale.goods)!
