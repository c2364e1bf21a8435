/*
 * Describes flash-sale orders and holds the requests for them, from listing and closing to
 * refunds. A refund has no record of its own: the refund list returns `SeckillOrder` too, and the
 * `refund_…` fields on it tell how the refund stands. The methods keep no state; each sends one
 * request and hands back its reply.
 */
import type { OrderRecord } from '@/kits/activity/orders'
import type { PlacedAddress } from '@/kits/order/address'
import type { RefundEntries, RefundStep } from '@/kits/refund/refund'
import type { DiyLink } from '@/diy/design'
import type { Amount } from '@/utils/money'
import { apiClient, path, type PageQuery, type RequestOptions } from '@/utils/request'

export interface SeckillOrder extends OrderRecord {
  /** 0 to pay, 1 paid, 2 done, -1 closed; all above 0 are paid. */
  status: Amount
  /** "seckill"; other orders come from elsewhere, and their way back stands in `third_…`. */
  source: string
  source_order_id?: Amount
  third_name?: string
  third_desc?: { name: string; url: string }
  third_order_refund_page?: string

  seckill_id: Amount
  time_id: Amount
  sku_id: Amount
  time?: { name: string }
  goods: { goods_cover_thumb_small?: string } | null
  /**
   * Stands on the order itself, so there is a name to show even when `goods` is null.
   */
  goods_name: string
  sku_name?: string
  sku?: { price: Amount }
  order_money: Amount

  delivery_type_config?: {
    verify_num?: Amount
    verified_count?: Amount
    /** In seconds; 0: for ever. */
    verify_expire_time?: Amount
    verify_expire_time_format?: Amount
    /**
     * Each code has an expiry of its own, next to the one for the whole order.
     */
    code_list?: { code: string; code_expire_time: Amount }[]
    /** As text; 0: for ever. */
    code_express_time?: Amount
    link?: DiyLink
    page?: { url: string }
  }
  pay?: { type_name: string; pay_time: string }

  /** 1: not for this order. */
  is_enable_refund?: Amount
  /** 0, -1 and 4: none under way. */
  refund_status: Amount
  refund_status_name?: string
  refund_no?: string
  refund_type_name?: string
  refund_reason?: string
  refund_remark?: string
  refund_voucher?: string[] | null
  close_remark?: string
  goods_price?: Amount
  /** What was asked for, and what was paid back in the end. */
  refund_money?: Amount
  money?: Amount
}

/**
 * The amounts of an order with its goods, where `order_money` stands apart from the goods and
 * delivery money. It has no order id or status.
 */
export interface PricedSeckillOrder {
  order_money: Amount
  goods_money: Amount
  delivery_money?: Amount
  source?: string
  sku_id: Amount
  /**
   * May be a number, a text or a boolean. The text "0" is truthy, so convert it before testing.
   */
  is_need_address?: Amount | boolean
  take_info?: PlacedAddress
  goods_data: { name: string; sku_image?: string; sku_name?: string; price: Amount; num: Amount; form_id?: Amount }
}

interface SeckillOrderQuery extends PageQuery {
  /** The empty text: all. */
  status: string
  goods_name: string
}

/**
 * What the member enters may be partly absent, but the id is required: it is the only thing here
 * that ties the application to its record.
 */
type Application = Partial<RefundEntries> & { id: string }

export const seckillOrderApi = {
  getSeckillOrderStatus: () => apiClient.get<Record<string, string>>(path`seckill/order/status`),
  getSeckillOrderList: (query: SeckillOrderQuery) => apiClient.getPage<SeckillOrder>(path`seckill/order`, query),
  // The empty object fills the place of the query, so that `options` lands in the third one.
  getSeckillOrderDetail: (id: number | string, options?: RequestOptions) => apiClient.get<SeckillOrder>(path`seckill/order/detail/${id}`, {}, options),
  closeSeckillOrder: (order: { id: number | string }) => apiClient.post(path`seckill/order/close`, order),
  getBarCode: (query: { order_id: number; seckill_id: Amount; code: string }) => apiClient.get<{ barcode: string }>(path`seckill/order/getBarCode`, query),

  // Takes only the page, with no status or name to filter by, unlike the list of orders.
  getSeckillRefundList: (query: PageQuery) => apiClient.getPage<SeckillOrder>(path`seckill/order/refund`, query),
  getSeckillRefundReason: () => apiClient.getList<string>(path`seckill/refund/reason`),
  getSeckillRefundLog: (id: string) => apiClient.getList<RefundStep>(path`seckill/refund/log`, { id }),
  applySeckillRefund: (refund: Application) => apiClient.post<null>(path`seckill/refund/apply`, refund),
  // Same path and body as applying; only the method, PUT instead of POST, tells a change from a
  // new application.
  editSeckillRefund: (refund: Application) => apiClient.put<null>(path`seckill/refund/apply`, refund),
  cancelSeckillRefund: (order: { id: number | string }) => apiClient.post(path`seckill/refund/cancel`, order),
}
