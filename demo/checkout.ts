import { addressesOf } from './features/address'
import { addInvoice, type InvoiceEntries } from './features/invoice'
import type { Address } from './data/addresses'
import type { Goods } from './data/goods'
import { kilometres, stores, type Store } from './data/stores'
import { fail, worldState, type Call } from './kit'
import { allOrders, DELIVERY_NAMES, tradeTime, type Order } from './orders'

/** What every checkout sends. */
export interface OrderRequest {
  order_key?: string
  member_remark?: string
  invoice?: Partial<InvoiceEntries>
  delivery?: {
    delivery_type?: string
    take_address_id?: string | number
    take_store_id?: string | number
    buyer_ask_delivery_time?: string
    taker_name?: string
    taker_mobile?: string
  }
}

/** Order key → what was priced under it. A created order uses its key up. */
const quotes = worldState(() => ({} as Record<string, OrderRequest>))
const quoteCount = worldState(() => ({ number: 0 }))

/** Keeps what was priced, and gives the key under which it can be ordered. */
export function keepQuote(call: Call, payload: OrderRequest): string {
  const key = payload.order_key || `order-${++quoteCount(call).number}`
  quotes(call)[key] = payload
  return key
}

export const quoteOf = <Payload extends OrderRequest>(call: Call, key = '') => quotes(call)[key] as Payload | undefined

export const checkQuote = (call: Call, { order_key }: OrderRequest) => {
  if (!quoteOf(call, order_key)) throw fail('订单信息已过期，请刷新后重试')
}

/** An order was made of it: its key can't be used again. */
export const dropQuote = (call: Call, { order_key = '' }: OrderRequest) => void delete quotes(call)[order_key]

const RANGE = 10

const pointOf = (address?: Address) => address?.lat ? { lat: Number(address.lat), lng: Number(address.lng) } : undefined

const near = (from?: { lat: number, lng: number }) =>
  from?.lat ? [...stores].sort((a, b) => kilometres(from, a) - kilometres(from, b)) : stores

const storeRecord = (store: Store, from?: { lat: number, lng: number }) => ({
  store_id: store.id, store_name: store.name, full_address: store.address, store_mobile: store.mobile,
  trade_time: tradeTime(store), time_interval: 60, time_week: store.days, time_is_open: 1,
  trade_time_json: [{ start_time: store.open * 3600, end_time: store.close * 3600 }],
  ...from?.lat ? { distance: Number(kilometres(from, store).toFixed(3)) } : {},
})

/** The stores, the nearest first. */
export const storeRecords = (from?: { lat: number, lng: number }) => near(from).map(store => storeRecord(store, from))

export type Way = ReturnType<typeof wayOf>

/** How an order gets to its buyer: by which way, to which address, from which store. Goods that aren't sent have none. */
export function wayOf(call: Call, asked: OrderRequest['delivery'] = {}, real = true) {
  const type = real ? asked.delivery_type || 'express' : 'virtual'
  const addresses = addressesOf(call)
  const address = type === 'express' || type === 'local_delivery'
    ? addresses.find(({ id }) => id === Number(asked.take_address_id)) ?? addresses.find(({ is_default }) => is_default)
    : undefined
  const point = pointOf(address)
  const chosen = stores.find(({ id }) => id === Number(asked.take_store_id))
  const store = type === 'local_delivery' ? chosen ?? near(point)[0] : type === 'store' ? chosen : undefined

  let error = ''
  if (type === 'local_delivery' && address && !point) error = '缺少经纬度，请在地图上重新选点'
  if (type === 'local_delivery' && point && kilometres(point, store!) > RANGE) error = '收货地址超出配送范围'
  return { type, address, store, error, real }
}

export const wayRecord = ({ type, address, store, error, real }: Way) => ({
  delivery_type: type,
  delivery_type_list: real ? Object.fromEntries(['express', 'store', 'local_delivery'].map(key => [key, { key, name: DELIVERY_NAMES[key] }])) : {},
  take_address: address ?? null,
  take_store: store ? storeRecord(store, pointOf(address)) : null,
  take_store_list: storeRecords(pointOf(address)),
  error,
})

/** Ends a creation whose order couldn't arrive. */
export function checkWay({ type, address, store, error }: Way, ordered: Goods[]) {
  if (type === 'store' && !store) throw fail('请选择自提点')
  if (type !== 'store' && type !== 'virtual' && !address) throw fail('请选择收货地址')
  if (error) throw fail(error)
  if (ordered.some(({ kind, delivery }) => kind === 'real' && !delivery.includes(type))) throw fail('有商品不支持当前所选配送方式')
}

/** What a new order takes over from its checkout. */
export const takenOver = ({ type, address, store }: Way, { member_remark = '', delivery = {} }: OrderRequest) => ({
  address, store, delivery_type: type, member_remark,
  buyer_ask_delivery_time: delivery.buyer_ask_delivery_time ?? '',
  ...type === 'store' ? { taker_name: delivery.taker_name ?? '', taker_mobile: delivery.taker_mobile ?? '' } : {},
})

/** Puts a new order among the others, with the invoice that was asked for. Its key is used up. */
export function placeOrder(call: Call, order: Order, payload: OrderRequest) {
  const { invoice } = payload
  allOrders(call).push(order)
  if (invoice?.header_name) addInvoice(call, [order], invoice, 0, 100 + order.order_id)
  dropQuote(call, payload)
}
