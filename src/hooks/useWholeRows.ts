import { onPageScroll, onReachBottom } from '@dcloudio/uni-app'
import { computed, reactive, ref, watch, type WatchSource } from 'vue'
import type { ReadState } from './pageReads'
import { type ListState, usePagedList } from './usePagedList'
import type { PagedRowsStatus } from './usePagedRows'
import type { PageRecord } from './usePageRecord'

/** So many rows are drawn at once. */
const PAGE = 20

interface WholeRowsOptions {
  /** What chooses among the rows without asking the server: other rows are read from their first one on. */
  tab?: WatchSource | WatchSource[]
  /** In a sheet or another scroll area: the page's own scrolling draws no more. */
  inSheet?: boolean
}

/** The rows of a list that comes whole, with a record of the page: drawn page by page as the member scrolls, for `PagedList` or `LoadMore`. */
export function useWholeRows<Row>(
  record: Pick<PageRecord<object>, keyof ReadState | 'load'>,
  all: () => Row[] | null | undefined,
  { tab, inSheet = false }: WholeRowsOptions = {},
) {
  const pages = ref(1)
  /** Those of a list that are drawn by now. */
  const drawn = <Some>(some: Some[]) => some.slice(0, pages.value * PAGE)
  const rows = computed(() => drawn(all() ?? []))
  const foot = computed<ListState>(() => (rows.value.length < (all()?.length ?? 0) ? 'more' : 'finished'))

  function more() {
    if (record.failed) void record.load()
    else if (foot.value === 'more') pages.value++
  }

  const paging = inSheet ? undefined : usePagedList(onPageScroll, onReachBottom)
  paging?.pagedListInit({ state: foot, more, reload: record.load })
  watch(rows, () => void paging?.fillScreen())

  if (tab) {
    watch(tab, () => {
      pages.value = 1
      paging?.toStart()
    })
  }

  const state = computed(() => (record.guest ? 'guest' : record.loading ? 'loading' : record.failed ? 'failed' : rows.value.length ? 'rows' : 'empty'))
  return { rows, drawn, list: reactive({ state, foot, refusal: computed(() => record.refusal), more, inSheet }) as PagedRowsStatus }
}
