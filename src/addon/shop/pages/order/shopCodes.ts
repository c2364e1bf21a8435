import { getVerifyCode } from '@/api/site'
import type { ShopOrder } from '../../order'
import { awaitsPickup, verifiedRow } from '../../orderText'

/** The codes that a store checks for an order: to hand it over, or to let its services be used. */
export function readShopCodes(order: ShopOrder) {
  const row = verifiedRow(order)
  if (row) return getVerifyCode('shopVirtualGoods', { order_goods_id: row.order_goods_id }).then(({ data }) => data)
  return awaitsPickup(order) ? getVerifyCode('shopPickUpOrder', { order_id: order.order_id }).then(({ data }) => data) : undefined
}
