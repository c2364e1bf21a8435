import { onLoad } from '@dcloudio/uni-app'
import { computed, reactive, ref, shallowRef } from 'vue'
import { reloadOnShow } from '@/hooks/reloadOnShow'
import { translate } from '@/locale'
import { createTicket } from '@/utils/async'
import { getToken, type LoadQuery, markPage } from '@/utils/currentPage'
import { toastRedirect } from '@/utils/navigation'

/** What makes one feature's order page differ from another's. */
export interface OrderDetailSource<Order> {
  /** Query value that names the order. */
  key: string
  /** Where the member goes when there is no order to show. */
  listUrl: string
  /** Gives null for an order that the server doesn't know. */
  read: (id: string) => Promise<Order | null>
}

/** One order, read when its page opens and again on every show. Once shown it stays until the fresh one has come. */
export function useOrderDetail<Order extends object>({ key, listUrl, read }: OrderDetailSource<Order>) {
  const id = ref('')
  const order = shallowRef<Order>()
  const failed = ref(false)
  const ticket = createTicket()
  let isOnTop = () => true

  onLoad((query) => {
    isOnTop = markPage()
    id.value = (query as LoadQuery | undefined)?.[key] ?? ''
    if (!id.value) toastRedirect({ url: listUrl, title: translate('orders.missingId') })
  })
  reloadOnShow(load)

  async function load() {
    if (!id.value || !getToken()) return
    const isLatest = ticket.take()
    failed.value = false
    try {
      const found = await read(id.value)
      if (!isLatest()) return
      if (found) order.value = found
      else if (isOnTop()) toastRedirect({ url: listUrl, title: translate('orders.notFound') })
    } catch {
      // The request client has told why.
      if (isLatest()) failed.value = !order.value
    }
  }

  return reactive({
    id, order, failed, load,
    loading: computed(() => !order.value && !failed.value),
    /** Whether the member hasn't gone on from it. */
    isOnTop: () => isOnTop(),
  })
}
