import { shallowRef, watch } from 'vue'
import { createTicket } from '@/utils/async'
import type { OrderCode } from './CodeCards.vue'

/**
 * The codes of an order, read with every reading of the order; undefined until the first have come. `read` gives
 * nothing for an order without codes. A failure leaves the codes that are shown.
 */
export function useOrderCodes<Order extends object>(order: () => Order | undefined, read: (order: Order) => Promise<OrderCode[]> | undefined) {
  const codes = shallowRef<OrderCode[]>()
  const ticket = createTicket()

  watch(order, async (shown) => {
    const isLatest = ticket.take()
    const reading = shown && read(shown)
    if (!reading) return void (codes.value = shown && [])
    const found = await reading.catch(() => undefined)
    if (isLatest()) codes.value = found ?? codes.value ?? []
  }, { immediate: true })

  return codes
}
