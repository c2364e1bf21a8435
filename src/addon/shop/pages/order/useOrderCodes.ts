import { shallowRef, watch } from 'vue'
import { getVerifyCode, type VerifyCode } from '@/api/site'
import { createTicket } from '@/utils/async'
import type { ShopOrder } from '../../order'
import { awaitsPickup, verifiedRow } from '../../orderText'

/**
 * The codes that a store checks for an order: to hand it over, or to let its services be used. Read with every reading of the order;
 * undefined until the first have come.
 */
export function useOrderCodes(order: () => ShopOrder | undefined) {
  const codes = shallowRef<VerifyCode[]>()
  const ticket = createTicket()

  watch(order, async (shown) => {
    const isLatest = ticket.take()
    const reading = shown && readCodes(shown)
    if (!reading) codes.value = []
    const found = await reading?.catch(() => undefined)
    if (isLatest()) codes.value = found?.data ?? []
  })

  return codes
}

function readCodes(order: ShopOrder) {
  const row = verifiedRow(order)
  if (row) return getVerifyCode('shopVirtualGoods', { order_goods_id: row.order_goods_id })
  return awaitsPickup(order) ? getVerifyCode('shopPickUpOrder', { order_id: order.order_id }) : undefined
}
