/*
 * Builds the refund side of an activity's orders from its `key` and its goods page: the list and
 * detail of refunds, a form that asks for one and a form that changes one. Asking starts from the
 * order's number and reads the order; changing starts from the refund's number and reads the
 * refund, which brings its order along. Both forms draw the goods through `goodsOf`, and both tell
 * whether they are done by reading the server's record afresh.
 */
import { changesOf, type RefundEntries, type RefundFeature, type RefundForm, type RefundStep } from '@/kits/refund/refund'
import { formatMoney } from '@/utils/money'
import type { NavigationTarget, PageParam } from '@/routing/navigation'
import { apiClient, path, type RequestOptions } from '@/utils/request'
import { orderPages } from '../orders'
import { boughtIn, moneyOf, readSoldOrder, type SoldOrder } from './orders'

/** A refund as group buying and bargains have it. */
export interface SoldRefund<Order extends SoldOrder = SoldOrder> {
  order_refund_no: string
  /** "refund_refuse" can be changed; "refund_close" and "refund_finish" are the end; any other is under way. */
  status: string
  status_name?: string
  apply_money: number | string
  refund_type_name?: string
  reason?: string
  remark?: string
  voucher?: string[] | null
  shop_reason?: string
  create_time: string
  sku_name?: string
  order_info: Order
}

interface SoldRefundsOptions<Order extends SoldOrder> {
  key: 'pintuan' | 'friend_help'
  /** The goods' own page, with what the order belonged to. */
  page: (order: Order) => NavigationTarget & { param: PageParam }
}

const refundIcons: Record<string, string> = { refund_finish: 'i-ri-checkbox-circle-line', refund_close: 'i-ri-close-circle-line', refund_refuse: 'i-ri-close-circle-line' }
/**
 * The two final statuses need their empty lists: a status without an entry gets `['cancel']` in
 * `show`, so leaving them out would offer to cancel a refund that has ended.
 */
const offers: Record<string, string[]> = { refund_close: [], refund_finish: [], refund_refuse: ['cancel', 'edit'] }

/** The refunds of group buying and of bargains: their pages, the form that asks for one, and the one that changes it. */
export function soldRefunds<Order extends SoldOrder>({ key, page }: SoldRefundsOptions<Order>) {
  const root = path`${key}/order/refund`
  const read = async (no: string, options?: RequestOptions) =>
    (await apiClient.get<SoldRefund<Order>>(path`${root}/detail/${no}`, {}, options)).data

  const goodsOf = (order: Order) => {
    const { goods, sku_name, sku_price } = boughtIn(order)
    const { goods_money, num } = order
    const price = sku_price ?? Number(goods_money) / Number(num)
    return { image: goods.cover_thumb_big || goods.cover_thumb_small, name: goods.title, sku: sku_name || goods.sub_title, price, num, page: page(order) }
  }

  const refunds: RefundFeature<SoldRefund<Order>> = {
    pages: `/addon/${key}/pages/refund`,
    key: 'order_refund_no',
    logKey: 'order_id',
    list: query => apiClient.getPage<SoldRefund<Order>>(path`${root}/list`, query),
    read,
    log: async no => (await apiClient.getList<RefundStep>(path`${root}/log/${no}`)).data,
    cancel: no => apiClient.post(path`${root}/close/${no}`),
    // `order_info` has to be there, though its snapshot may be missing. The refund's own SKU name
    // wins over the order's; an empty one spreads nothing, so the name from `goodsOf` stays.
    show: ({ order_refund_no: no, status, order_info, ...refund }) => ({
      id: no,
      no,
      state: refund.status_name,
      icon: refundIcons[status] ?? 'i-ri-time-line',
      kind: refund.refund_type_name,
      money: refund.apply_money,
      reason: refund.reason,
      remark: refund.remark || undefined,
      refusal: refund.shop_reason,
      time: refund.create_time,
      goods: { ...goodsOf(order_info), ...(refund.sku_name && { sku: refund.sku_name }) },
      offers: offers[status] ?? ['cancel'],
    }),
  }

  // Both forms take their reasons from here; a reply without them gives an empty list.
  const readReasons = async () => (await apiClient.get<{ reason?: string[] }>(path`${root}/init`)).data?.reason ?? []

  const asked: RefundForm = {
    name: ({ order_no }) => `${key}Refund:${order_no}`,
    id: 'order_no',
    orders: `${orderPages({ key })}/list`,
    async read({ order_no }) {
      const order = await readSoldOrder<Order>(key, order_no!)
      if (!order) return null
      // The order has to be read first, since the sum is calculated by its `id` and the form knows
      // only its number. The other two requests don't depend on each other and run together; if
      // either fails, so does the whole read.
      const [{ data }, reasons] = await Promise.all([apiClient.get<{ refund_money?: number | string }>(path`${root}/calculate/${order.id}`), readReasons()])
      // Where the calculated sum comes out empty, the limit is what `moneyOf` gives: `pay_money`
      // if it is above 0, otherwise `order_money`.
      return { goods: goodsOf(order), most: formatMoney(data?.refund_money) || moneyOf(order), virtual: !Number(order.is_need_address), reasons }
    },
    send: (entries, _, { order_no }) => apiClient.post<PageParam | null>(path`${root}/apply`, { order_no, ...entries }),
    isDone: async ({ order_no }) => {
      const order = await readSoldOrder<Order>(key, order_no!, { silentFailure: true })
      // The order carries the refund's number only inside its link:
      // "detail?order_refund_no=R7&x=1" gives "R7". Without a match it stays undefined.
      const [, order_refund_no] = /[?&]order_refund_no=([^&]+)/.exec(order?.refund_page ?? '') ?? []
      // The status alone decides, so an order under refund counts as done even if its link held no
      // number.
      return order?.status === 'refund_ing' && { order_refund_no }
    },
  }

  const changed: RefundForm = {
    name: ({ order_refund_no }) => `${key}RefundEdit:${order_refund_no}`,
    id: 'order_refund_no',
    read: async ({ order_refund_no }) => {
      const refund = await read(order_refund_no!)
      if (!refund) return null
      const { reason = '', apply_money, remark = '', voucher, order_info } = refund
      // Fields that the record lacks become empty strings or an empty list, so that the form
      // starts from complete entries.
      const former: RefundEntries = { refund_type: 1, reason, apply_money: formatMoney(apply_money), remark, voucher: voucher ?? [] }
      // Its order may come here without what was paid; the server refuses what is too much.
      return { goods: goodsOf(order_info), most: moneyOf(order_info), reasons: await readReasons(), former }
    },
    send: (entries, given, { order_refund_no }) => apiClient.put<PageParam | null>(path`${root}/apply/${order_refund_no}`, changesOf(entries, given)),
    // Only a refused application can be changed, and is no refused one from then on.
    isDone: async ({ order_refund_no }) => {
      const refund = await read(order_refund_no!, { silentFailure: true })
      // A refund that isn't found counts as not done; any status but the refused one, even a
      // closed one, counts as done.
      return refund && refund.status !== 'refund_refuse' ? { order_refund_no } : false
    },
  }

  return { refunds, asked, changed }
}
