import type { OrderAction } from '@/kits/order/actions'
import type { PageFormOptions } from '@/hooks/usePageForm'
import { translate } from '@/locale'
import { type Amount, fenOf, isMoney } from '@/utils/money'
import type { LoadQuery } from '@/routing/currentPage'
import { goToPage, type PageParam } from '@/routing/navigation'
import type { ApiResponse, Paged, PageQuery } from '@/utils/request'

export interface RefundGoods {
  image?: string
  name: string
  sku?: string
  price: Amount
  /** Stands in place of the price: "600积分+8.50元". */
  points?: string
  num: number | string
  /** Its own page. */
  page?: { url: string; param: PageParam }
}

/** A refund as its pages draw it, whichever feature it belongs to. */
export interface Refund {
  /** Names it in addresses and requests. */
  id: string
  /** As the member reads it. */
  no: string
  state?: string
  icon?: string
  /** With or without sending the goods back. */
  kind?: string
  money: Amount
  reason?: string
  /** The member's explanation; absent: no row for it. */
  remark?: string
  /** Why the shop says no. */
  refusal?: string
  time?: string
  goods?: RefundGoods
  /** The keys of what can be done with it where it is shown. */
  offers: string[]
}

/** One step of the talks between member and shop. */
export interface RefundStep {
  type_name?: string
  main_type_name: string
  main_name: string
  create_time: string
}

/** What makes the refunds of one feature differ from another's. */
export interface RefundFeature<Row> {
  /** The folder of its refund pages: "/addon/shop/pages/refund". */
  pages: string
  /** The query value that names a refund, and the log's where that has another one. */
  key: string
  logKey?: string
  list: (page: PageQuery) => Promise<ApiResponse<Paged<Row>>>
  /** Gives null for a refund that the server doesn't know. */
  read: (id: string) => Promise<Row | null>
  log: (id: string) => Promise<RefundStep[]>
  cancel: (id: string) => Promise<unknown>
  show: (row: Row, place: 'list' | 'detail') => Refund
  /** What can be done besides "cancel" and "edit". */
  actions?: OrderAction<Refund>[]
}

export const refundActions = <Row>({ pages, key, cancel, actions = [] }: RefundFeature<Row>): OrderAction<Refund>[] => [
  {
    key: 'cancel',
    text: () => translate('refundApply'),
    offered: ({ offers }) => offers.includes('cancel'),
    question: () => translate('cancelRefundContent'),
    run: ({ id }) => cancel(id),
  },
  {
    key: 'edit',
    kind: 'second',
    text: () => translate('refund.edit'),
    offered: ({ offers }) => offers.includes('edit'),
    run: ({ id }) => goToPage({ url: `${pages}/edit_apply`, param: { [key]: id } }),
  },
  ...actions,
]

/** For a page that opens without the refund that it is about. */
export const missingRefund = (pages: string) => ({ url: `${pages}/list`, title: translate('refund.notFound'), noId: translate('refund.missingNo') })

/** 1: the money only; 2: for goods that go back. */
export type RefundKind = 1 | 2

export interface RefundEntries {
  refund_type: RefundKind
  reason: string
  apply_money: string
  remark: string
  /** Pictures that show what is wrong. */
  voucher: string[]
}

/** What a refund can be asked for. */
export interface RefundCase {
  goods: RefundGoods
  /** The most that can be refunded, where anything tells it; read it by `mostOf`. */
  most?: Amount
  /** There is nothing that could be sent back, ever. */
  virtual?: boolean
  /** The goods have been sent, and can come back. */
  returnable?: boolean
  reasons: string[]
  /** The application that is being changed. */
  former?: RefundEntries
}

/** What is sent of a changed application. The server may not have told of its pictures: those that nobody has touched stay. */
export const changesOf = ({ voucher, ...entries }: RefundEntries, { former }: RefundCase): Partial<RefundEntries> =>
  (voucher.length || former?.voucher.length ? { ...entries, voucher } : entries)

/** How refunds of one feature are asked for, or changed. The reply names a new one by the feature's query value. */
export interface RefundForm extends Pick<PageFormOptions<RefundEntries, RefundCase, PageParam | null>, 'name' | 'id' | 'send'> {
  read: (query: LoadQuery) => Promise<RefundCase | null>
  /** Whether it has arrived, from whatever phone: the refund's query value then. */
  isDone: (query: LoadQuery) => Promise<PageParam | false | undefined>
  /** The list of orders, where the form leads without its order. One that changes a refund leads to the refunds. */
  orders?: string
}

/** The most that can be asked for, in yuan: never less than was asked for before. Undefined where only the server knows. */
export function mostOf({ most, former }: Pick<RefundCase, 'most' | 'former'>): number | undefined {
  const known = fenOf(most)
  return known === undefined ? undefined : Math.max(known, fenOf(former?.apply_money) ?? 0) / 100
}

/** Why the application can't be sent. */
export function refundFault({ reason, apply_money }: RefundEntries, given: RefundCase): string | undefined {
  if (!reason) return translate('refund.noReason')
  if (!isMoney(apply_money)) return translate('refund.badMoney')
  if (Number(apply_money) > (mostOf(given) ?? Infinity)) return translate('refund.tooMuch')
  return undefined
}
