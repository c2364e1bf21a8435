/*
 * Keeps the ids of the orders that a member marks for one joint invoice and hands them to
 * `askInvoice`. What counts as chosen is worked out anew from these ids and the current list.
 */
import { computed, ref } from 'vue'
import { translate } from '@/locale'
import { showToast } from '@/utils/toast'
import type { ShopOrder } from '../../order'
import { askInvoice } from '../../orderActions'

export const takesInvoice = (order: ShopOrder) => Number(order.is_can_invoice) === 1

/** Several orders on one invoice: the member marks them in the list. */
export function useInvoiceChoice(orders: () => ShopOrder[]) {
  const choosing = ref(false)
  const marked = ref(new Set<number>())

  const open = computed(() => orders().filter(takesInvoice))
  // An id stays marked when its order leaves the list, but is neither counted nor sent then.
  const chosen = computed(() => open.value.filter(order => marked.value.has(order.order_id)))
  const allChosen = computed(() => open.value.length > 0 && chosen.value.length === open.value.length)

  function toggle(order: ShopOrder) {
    if (!takesInvoice(order)) return
    // `delete` tells whether the id was there: if so it is unmarked by now, else it gets marked.
    if (!marked.value.delete(order.order_id)) marked.value.add(order.order_id)
  }

  function toggleAll() {
    marked.value = new Set(allChosen.value ? [] : open.value.map(order => order.order_id))
  }

  function ask() {
    if (!chosen.value.length) return showToast(translate('nothingChosen'))
    askInvoice(chosen.value.map(order => order.order_id))
    choosing.value = false
    marked.value = new Set()
  }

  return { choosing, chosen, allChosen, isChosen: (order: ShopOrder) => marked.value.has(order.order_id), toggle, toggleAll, ask }
}
