import { translate } from '@/locale'
import { type Amount, formatMoney } from '@/utils/money'
import type { GoodsLine, ShopOrder, ShopOrderDelivery, ShopOrderGoods } from './order'

/** Whole points, and the money beside them: empty where there is none. */
export const pointParts = (point: Amount | undefined, money: Amount | undefined) => ({ points: Math.trunc(Number(point) || 0), money: Number(money) ? formatMoney(money) : '' })

/** What was paid with points, and with money beside them: "600积分+8.50元". Empty where no points were paid. */
export function pointsText(point: Amount | undefined, money: Amount | undefined): string {
  const parts = pointParts(point, money)
  return parts.points ? `${parts.points}${translate('point')}${parts.money && `+${parts.money}${translate('orders.yuan')}`}` : ''
}

interface PricedRow {
  num: number | string
  unit?: string
  price: Amount | undefined
  /** The first piece costs `newcomer_price`. */
  is_newcomer?: number
  newcomer_price?: Amount
}

/** What one piece costs: for a newcomer who takes a single one, the price made for them. */
export const piecePrice = ({ num, price, is_newcomer, newcomer_price }: PricedRow): Amount | undefined =>
  (is_newcomer && Number(num) === 1 && Number(newcomer_price) ? newcomer_price : price)

/** The price that a goods row tells: of one piece, or of all of them for what was added at the checkout. */
export const rowPrice = (row: GoodsLine): Amount | undefined =>
  (row.extend?.is_impulse_buy ? row.goods_money : piecePrice({ ...row, ...row.extend }))

/** How the pieces of a row are priced: only the first one has the newcomer price. Empty where that tells nothing. */
export function newcomerText({ num, unit = '', price, is_newcomer, newcomer_price }: PricedRow): string {
  if (!is_newcomer || !Number(newcomer_price) || Number(newcomer_price) === Number(price) || Number(num) < 2) return ''
  const others = Number(num) === 2 ? '2' : `2~${num}`
  return translate('orders.newcomer', { unit, first: formatMoney(newcomer_price), others, price: formatMoney(price) })
}

export interface Parcel {
  id: number
  name: string
  mobile?: string
}

/** The parcels of an order, named by their place among all its deliveries. */
export const parcelsOf = (order: ShopOrder): Parcel[] =>
  (order.order_delivery ?? []).flatMap(({ id, delivery_type, sub_delivery_type }, index) =>
    delivery_type === 'express' && ['express', 'none_express'].includes(sub_delivery_type ?? '')
      ? [{ id, name: translate('parcel', { n: index + 1 }), mobile: order.taker_mobile }]
      : [])

/** The courier service that brings a local delivery, once it is on its way. */
export function outsideCourier(order: ShopOrder): ShopOrderDelivery | undefined {
  if (order.delivery_type !== 'local_delivery' || ['1', '2'].includes(String(order.status_name?.status))) return undefined
  return order.order_delivery?.[0]
}

/** The goods row whose codes a store checks: the only one of a virtual order that has been sent. */
export function verifiedRow(order: ShopOrder): ShopOrderGoods | undefined {
  const [row, ...others] = order.order_goods
  const isVerified = Number(row?.is_verify) === 1 && row?.goods_type === 'virtual' && row.delivery_status === 'delivery_finish'
  return isVerified && !others.length && String(order.status) === '3' ? row : undefined
}

export const awaitsPickup = (order: ShopOrder) => order.delivery_type === 'store' && String(order.status) === '2'
