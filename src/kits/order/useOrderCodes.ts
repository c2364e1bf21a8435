import { shallowRef, watch } from 'vue'
import { registerRead, type ReadState } from '@/hooks/pageReads'
import { createTicket } from '@/utils/async'
import { refusalText } from '@/utils/request'
import type { OrderCode } from './CodeCards.vue'

/**
 * The codes of an order, read with every reading of the order; undefined until the first have come. `read` gives
 * nothing for an order without codes. A failure leaves the codes that are shown; `failure` tells of it where there are none yet.
 */
export function useOrderCodes<Order extends object>(order: () => Order | undefined, read: (order: Order) => Promise<OrderCode[]> | undefined) {
  const codes = shallowRef<OrderCode[]>()
  const failure = shallowRef<Pick<ReadState, 'refusal'>>()
  const ticket = createTicket()

  async function load() {
    const isLatest = ticket.take()
    const shown = order()
    const reading = shown && read(shown)
    failure.value = undefined
    if (!reading) return void (codes.value = shown && [])
    try {
      const found = await reading
      if (isLatest()) codes.value = found
    } catch (reason) {
      if (isLatest() && !codes.value) failure.value = { refusal: refusalText(reason) }
    }
  }
  watch(order, load, { immediate: true })
  registerRead(() => !!failure.value, load)

  return { codes, failure }
}
