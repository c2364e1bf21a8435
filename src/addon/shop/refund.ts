import type { RefundEntries, RefundStep } from '@/kits/refund/refund'
import type { Amount } from '@/utils/money'
import { apiClient, path, type PageQuery, type RequestOptions } from '@/utils/request'
import type { ShopOrderGoods } from './order'

/** What the member has sent back. */
export interface ReturnShipment {
  express_company: string
  express_number: string
  remark: string
}

/** How much was paid for it, and how far it has come, stands in its order only, as a rule. */
export type RefundedRow = Pick<ShopOrderGoods, 'goods_id' | 'goods_name' | 'sku_name' | 'price' | 'num' | 'goods_image_thumb_small'>
  & Partial<Pick<ShopOrderGoods, 'goods_type' | 'delivery_status' | 'refund_money' | 'extend'>>

export interface ShopRefund {
  order_refund_no: string
  /** 1 to 8, -1 and -3, as text or number; what is shown is the server's own label. */
  status: Amount
  status_name?: string
  /** 1 or 2, see `RefundKind`; the server may tell it by its label only. */
  refund_type?: Amount
  refund_type_name?: string
  apply_money: Amount
  /** What was paid back in the end. */
  money: Amount
  reason?: string
  remark?: string | null
  voucher?: string[] | null
  shop_reason?: string
  create_time?: string
  order_goods?: RefundedRow & { sku_image?: string }
  refund_address?: { contact_name?: string; mobile?: string; full_address?: string } | null
  delivery?: ReturnShipment | null
  refund_log?: RefundStep[] | null
}

interface Shipping {
  order_refund_no: string
  delivery: ReturnShipment
}

export const shopRefundApi = {
  getRefundList: (query: PageQuery) => apiClient.getPage<ShopRefund>(path`shop/order/refund`, query),
  /** Gives null for one that the server doesn't know. */
  getRefundDetail: async (order_refund_no: string, options?: RequestOptions): Promise<ShopRefund | null> =>
    (await apiClient.get<ShopRefund>(path`shop/order/refund/${order_refund_no}`, {}, options)).data,
  getRefundReason: () => apiClient.getList<string>(path`shop/refund/reason`),
  applyRefund: (refund: RefundEntries & { order_id: string; order_goods_id: string }) => apiClient.post<{ order_refund_no: string }>(path`shop/refund/apply`, refund),
  editRefund: (order_refund_no: string, refund: Partial<RefundEntries>) => apiClient.put<null>(path`shop/refund/apply/${order_refund_no}`, refund),
  closeRefund: (order_refund_no: string) => apiClient.put(path`shop/refund/close/${order_refund_no}`, {}, { showSuccessMessage: true }),
  addRefundDelivery: (shipping: Shipping) => apiClient.post(path`shop/refund/delivery/${shipping.order_refund_no}`, shipping, { showSuccessMessage: true }),
  editRefundDelivery: (shipping: Shipping) => apiClient.put(path`shop/refund/delivery/${shipping.order_refund_no}`, shipping, { showSuccessMessage: true }),
}
