import { ref, shallowRef, watch } from 'vue'
import { createTicket } from '@/utils/async'
import { isRefusal } from '@/utils/request'
import type { OrderCode } from './CodeCards.vue'

/**
 * The codes of an order, read with every reading of the order; undefined until the first have come. `read` gives
 * nothing for an order without codes. A failure leaves the codes that are shown; where there are none yet it is told
 * by `failed`, and `load` tries again.
 */
export function useOrderCodes<Order extends object>(order: () => Order | undefined, read: (order: Order) => Promise<OrderCode[]> | undefined) {
  const codes = shallowRef<OrderCode[]>()
  const failed = ref(false)
  const ticket = createTicket()

  async function load() {
    const isLatest = ticket.take()
    const shown = order()
    const reading = shown && read(shown)
    failed.value = false
    if (!reading) return void (codes.value = shown && [])
    const found = await reading.catch(failure => codes.value ?? (isRefusal(failure) ? [] : undefined))
    if (!isLatest()) return
    codes.value = found
    failed.value = !found
  }
  watch(order, load, { immediate: true })

  return { codes, failed, load }
}
