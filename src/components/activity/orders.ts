import { translate } from '@/locale'
import { goToPage, type NavigationTarget } from '@/utils/navigation'
import { hasPage } from '@/utils/pageTable'
import type { ApiResponse, Paged, PageQuery } from '@/utils/request'
import type { PlacedAddress } from '../order/address'
import type { PricedOrder } from '../order/checkout'
import type { OrderCode } from '../order/CodeCards.vue'
import type { PriceLine } from '../order/PriceCard.vue'
import type { Activity } from './activity'

type Money = number | string

export interface OrderedGoods {
  image?: string
  name: string
  /** Word before the name. */
  tag?: string
  sku?: string
  price: Money
  num: Money
}

/** A priced order, as the checkout draws it. `form_id` is the form that the goods ask for. */
export interface PricedView extends PricedOrder {
  sku_id: Money
  goods: OrderedGoods
  /** The goods need an address. */
  sent: boolean
  address?: PlacedAddress | [] | null
  lines: PriceLine[]
  /** What is left to pay. */
  money: Money
  /** Why it can't be ordered like this. */
  error?: string
}

/** A button that leads on from an order. */
export interface Way {
  text: string
  open: () => unknown
}

/** An order, as its card and its page draw it. */
export interface OrderView {
  /** Names it in addresses, under `pageKey`. */
  id: string
  no: string
  time: string
  /** The server's own label. */
  state?: string
  /** `due`: the member has to act; `past`: nothing more will happen. */
  tone?: 'due' | 'past'
  icon?: string
  /** What the member has to know or do next. */
  hint?: string
  /** It can be paid or closed. */
  unpaid: boolean
  trade: { type: string; id: Money }

  goods: OrderedGoods
  /** The goods' own page. */
  page: NavigationTarget
  /** How long it can be used. */
  validity?: string
  /** What was paid, for orders that tell it with their goods. */
  paid?: Money
  /** A refund, or the way to one. */
  refund?: Way
  /** What was bought is a link or a page. */
  content?: Way
  /** The same order where it was placed, outside the activity. */
  origin?: Way
  /** Codes that a store checks, and how many of them are used; or codes for use elsewhere. */
  codes?: { kind: 'verify'; used: number; total: number } | { kind: 'exchange' }

  address?: PlacedAddress
  /** What was filled in for it. */
  form?: Money
  tradeNo?: string
  remark?: string
  payType?: string
  payTime?: string
  /** Facts that only this activity has. */
  facts?: { label: string; value: string }[]
  /** Where it was placed. */
  source?: string
  lines: PriceLine[]
  money: Money
  /** Something else takes the place of all this on its page: the slot `instead`. */
  instead?: boolean
}

export interface StateTab {
  name: string
  status: string | number
}

export interface OrderQuery extends PageQuery {
  /** The empty text: all. */
  status: string
  goods_name: string
}

/** What makes the orders of one activity differ from another's. `Order` is the server's record: nothing else looks into it. */
export interface ActivityOrders<Order extends object> {
  /** Names its pages, its requests ("seckill/order/create") and the order that the goods page stores ("seckill0rderCreateData"). */
  key: Activity['key']
  /** How its pages name an order. */
  pageKey: 'order_id' | 'order_no'
  priced(reply: object): PricedView
  /** An order from the list, or by itself. */
  view(order: Order): OrderView
  tabs(): Promise<StateTab[]>
  list(query: OrderQuery): Promise<ApiResponse<Paged<Order>>>
  /** Gives null for an order that the server doesn't know. */
  read(id: string): Promise<Order | null>
  codes(order: Order): Promise<OrderCode[]>
  close(order: Order): Promise<unknown>
  /** Why this order can't be paid now; asked before the payment opens. */
  refusal?(order: Order): Promise<string | undefined>
}

/** The folder of an activity's order pages. */
export const orderPages = ({ key }: { key: string }) => `/addon/${key}/pages/order`

/** Absent where the app lacks the page. */
export const wayTo = (text: string, target: NavigationTarget): Way | undefined => (hasPage(target.url) ? { text, open: () => goToPage(target) } : undefined)

/** Until when something bought can be used, as the server writes it: 0 for ever, empty where it isn't told. */
export const validUntil = (end: Money | undefined) =>
  (end === undefined || end === '' ? undefined : Number(end) === 0 ? translate('activityOrder.forEver') : translate('activityOrder.until', { date: end }))
