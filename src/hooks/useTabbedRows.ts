import { computed, ref, shallowRef } from 'vue'
import { FRESH_MS, serverNow } from '@/utils/clock'
import type { PageQuery } from '@/utils/request'
import { usePagedRows, type PagedRowsOptions } from './usePagedRows'

type Load<Row> = Parameters<typeof usePagedRows<Row>>[0]

interface TabbedRowsOptions<Tab, Row> extends Omit<PagedRowsOptions<Row>, 'filter'> {
  /** The tab that the page opens with; the first one where none is found. */
  start?: (tabs: Tab[]) => Tab | undefined
}

/**
 * A paged list under tabs that the server names, too. There is nothing to ask for until they have come, so a failure
 * of theirs is the list's, and its next try asks for both.
 */
export function useTabbedRows<Tab extends { value: string | number }, Row>(
  loadTabs: () => Promise<Tab[]>,
  loadRows: (tab: Tab, page: PageQuery) => ReturnType<Load<Row>>,
  { start = () => undefined, ...options }: TabbedRowsOptions<Tab, Row>,
) {
  /** Absent until they have come. */
  const tabs = shallowRef<Tab[]>()
  const value = ref<Tab['value']>()
  const chosen = computed(() => tabs.value?.find(tab => tab.value === value.value))

  let readAt = 0
  /** The member has turned to it, and stays there as long as there is such a tab. */
  let isPicked = false
  const paged = usePagedRows<Row>(async (page) => {
    if (!readAt || (page.page === 1 && serverNow() - readAt > FRESH_MS)) {
      const found = await loadTabs()
      value.value = ((isPicked && found.find(tab => tab.value === value.value)) || start(found) || found[0])?.value
      tabs.value = found
      readAt = serverNow()
    }
    return chosen.value ? loadRows(chosen.value, page) : { rows: [] }
  }, options)

  return {
    ...paged,
    /** For `TabLine`, as its tabs and its model. */
    tabs,
    tab: computed({
      get: () => value.value,
      set(next) {
        value.value = next
        isPicked = true
        void paged.restart()
      },
    }),
    chosen,
    /** For tabs that hold for some time only: the next ones, and the first rows of the one that is to be shown now. */
    renew() {
      readAt = 0
      isPicked = false
      return paged.restart()
    },
  }
}
