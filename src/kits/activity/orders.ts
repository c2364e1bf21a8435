import { openDiyLink } from '@/diy/link'
import type { DiyLink } from '@/diy/design'
import { translate } from '@/locale'
import { serverNow } from '@/utils/clock'
import { canOpen, goToPage, type NavigationTarget, type PageParam } from '@/routing/navigation'
import type { Amount } from '@/utils/money'
import type { ApiResponse, Paged, PageQuery, RequestOptions } from '@/utils/request'
import { orderPlace, type PlacedAddress } from '../order/address'
import type { PricedOrder } from '../order/checkout'
import type { OrderCode } from '../order/CodeCards.vue'
import type { PriceLine } from '../order/PriceCard.vue'
import type { Activity } from './activity'

export interface OrderedGoods {
  image?: string
  name: string
  /** Word before the name. */
  tag?: string
  sku?: string
  price: Amount
  num: Amount
}

/** A priced order, as the checkout draws it. `form_id` is the form that the goods ask for. */
export interface PricedView extends PricedOrder {
  sku_id: Amount
  goods: OrderedGoods
  /** The goods need an address. */
  sent: boolean
  address?: PlacedAddress
  lines: PriceLine[]
  /** What is left to pay. */
  money: Amount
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
  /** Until when it stays as it is, where its time runs, in milliseconds of the shop's time. */
  until?: number
  /** It can be paid or closed. */
  unpaid: boolean
  trade: { type: string; id: Amount }

  goods: OrderedGoods
  /** The goods' own page. */
  page: NavigationTarget
  /** What its card in a list opens, when that isn't the order's page. */
  opens?: NavigationTarget
  /** How long it can be used. */
  validity?: string
  /** What was paid, for orders that tell it with their goods. */
  paid?: Amount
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
  form?: Amount
  tradeNo?: string
  remark?: string
  payType?: string
  payTime?: string
  /** Facts that only this activity has. */
  facts?: { label: string; value: string }[]
  /** Where it was placed. */
  source?: string
  lines: PriceLine[]
  money: Amount
  /** Something else takes the place of all this on its page: the slot `instead`. */
  instead?: boolean
}

export interface StateTab {
  name: string
  status: string | number
}

export interface OrderQuery extends PageQuery {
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
  /** The state that stands for all orders; the empty text unless the server has a word for it. */
  all?: string
  /** An order from the list, or by itself. */
  view(order: Order): OrderView
  tabs(): Promise<StateTab[]>
  list(query: OrderQuery): Promise<ApiResponse<Paged<Order>>>
  /** Names the order that has used up what the other one is to be made of: the price of a launch, a place in a group. */
  ordered?(wish: Partial<Order>): Promise<string | undefined>
  /** Gives null for an order that the server doesn't know. */
  read(id: string, options?: RequestOptions): Promise<Order | null>
  codes(order: Order): Promise<OrderCode[]>
  /** What the page about its used codes is opened with. */
  records(order: Order): PageParam
  close(order: Order): Promise<unknown>
  /** Why this order can't be paid now; asked before the payment opens. */
  refusal?(order: Order): Promise<string | undefined>
}

/** What the server's records of all activities' orders have in common. */
export interface OrderRecord {
  id: number
  order_no: string
  /** Trade type for paying. */
  order_type: string
  status_name?: string
  create_time: string
  num: Amount
  goods_money: Amount
  point?: Amount
  pay_money: Amount
  order_money?: Amount
  /** "verify", "exchange", "link", "page", or "default" without any of these. */
  delivery_type?: string
  is_need_address?: Amount | boolean
  taker_name?: string
  taker_mobile?: string
  taker_full_address?: string
  taker_address?: string
  form_record_id?: Amount
  out_trade_no?: string
  member_remark?: string
}

export const recordView = (order: OrderRecord) => ({
  no: order.order_no,
  time: order.create_time,
  state: order.status_name,
  trade: { type: order.order_type, id: order.id },
  address: Number(order.is_need_address) ? orderPlace(order) : undefined,
  form: Number(order.form_record_id) || undefined,
  tradeNo: order.out_trade_no,
  remark: order.member_remark,
}) satisfies Partial<OrderView>

/** The folder of an activity's order pages. */
export const orderPages = ({ key }: { key: string }) => `/addon/${key}/pages/order`

/** Absent where nothing would open. */
export const wayTo = (text: string, target: NavigationTarget): Way | undefined => (canOpen(target.url) ? { text, open: () => goToPage(target) } : undefined)

/** Until when something bought can be used, as the server writes it: 0 for ever, empty where it isn't told. */
export const validUntil = (end: Amount | undefined) =>
  (end === undefined || end === '' ? undefined : Number(end) === 0 ? translate('activityOrder.forEver') : translate('activityOrder.until', { date: end }))

/** Codes that a store checks: how many there are, how many are used, and their end in seconds and as the member reads it (0: for ever). */
interface StoreCodes { used?: Amount; total?: Amount; end?: Amount; date?: Amount }

/** How an order is used at a store, and until when. In state "other" nothing is said once all codes are used; "done" hides them. */
export function storeUse({ used: checked = 0, total: all = 0, end, date }: StoreCodes, state: 'paid' | 'done' | 'other'): Pick<OrderView, 'hint' | 'validity' | 'codes'> {
  const [used, total] = [Number(checked), Number(all)]
  const isValid = end !== undefined && end !== '' && (Number(end) === 0 || serverNow() < Number(end) * 1000)
  const useUp = state === 'paid' ? translate('activityOrder.allUsed') : undefined
  return {
    hint: used === total ? useUp : Number(date) === 0 || !date ? undefined : translate('activityOrder.useBefore', { date }),
    validity: validUntil(date),
    codes: isValid && state !== 'done' ? { kind: 'verify', used, total } : undefined,
  }
}

/** A code for use elsewhere, with the text of its end; 0: for ever. */
export const exchangeCode = (code: string, end: Amount): OrderCode =>
  ({ code, note: translate('activityOrder.exchangeUntil', { date: Number(end) === 0 ? translate('activityOrder.forEver') : end }) })

/** What was bought is a link, or a page of the app. */
export function contentWay(kind: string | undefined, { link, page }: { link?: DiyLink; page?: { url: string } }): Way | undefined {
  const target = kind === 'link' && link
  if (target) return { text: translate('activityOrder.openLink'), open: () => openDiyLink(target) }
  const own = kind === 'page' && page
  return own ? wayTo(translate('activityOrder.openPage'), { url: own.url }) : undefined
}
