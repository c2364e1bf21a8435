import { onLoad } from '@dcloudio/uni-app'
import { computed, reactive, ref } from 'vue'
import { reloadOnShow } from '@/hooks/reloadOnShow'
import { rereadEnded } from '@/hooks/rereadWhile'
import { usePagedRows } from '@/hooks/usePagedRows'
import { usePageRecord } from '@/hooks/usePageRecord'
import { translate } from '@/locale'
import type { LoadQuery } from '@/routing/currentPage'
import type { ApiResponse, Paged, PageQuery } from '@/utils/request'

/** What makes one feature's order list differ from another's. */
export interface OrderListSource<Order> {
  /** The state that stands for all orders; the empty text unless the server has a word for it. */
  all?: string
  readTabs: () => Promise<{ name: string; status: string | number }[]>
  readOrders: (query: PageQuery & { status: string; words: string }) => Promise<ApiResponse<Paged<Order>>>
  /** What an order is known by. */
  id: (order: Order) => unknown
  /** Until when an order stays as it is, where its time runs, in milliseconds of the shop's time. */
  until?: (order: Order) => number | undefined
}

/** The orders of a member by state and by the name of their goods, fresh whenever the page shows. For `OrderListPage`. */
export function useOrderList<Order>({ all = '', readTabs, readOrders, id, until }: OrderListSource<Order>) {
  const status = ref(all)
  const states = usePageRecord(readTabs, { once: true })
  const typed = ref('')
  /** What the rows are searched for; typing alone changes nothing. */
  let words = ''

  const { rows, list, reload, reread, restart } = usePagedRows(page => readOrders({ ...page, status: status.value, words }), { immediate: false, id })

  onLoad((query) => {
    status.value = (query as LoadQuery | undefined)?.status ?? all
  })
  reloadOnShow(reload)
  // A list that can't be read says so, and offers it: nobody is told of that again and again.
  if (until) rereadEnded(() => (list.foot === 'failed' ? [] : rows.value), until, reread)

  function search() {
    words = typed.value.trim()
    return restart()
  }

  function choose(wanted: string) {
    status.value = wanted
    return search()
  }

  return reactive({
    rows,
    list,
    status,
    typed,
    type: (text: string) => { typed.value = text },
    /** Absent while the states are on their way. */
    tabs: computed(() => (states.loading ? undefined : [{ value: all, text: translate('orders.all') }, ...(states.value ?? []).map(({ status, name }) => ({ value: String(status), text: name }))])),
    choose,
    search,
    reread,
  })
}

export type OrderList = Pick<ReturnType<typeof useOrderList>, 'list' | 'status' | 'typed' | 'type' | 'tabs' | 'choose' | 'search'>
