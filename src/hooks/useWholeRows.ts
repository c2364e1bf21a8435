import { onReachBottom } from '@dcloudio/uni-app'
import { computed, reactive, ref } from 'vue'
import type { PagedRowsStatus } from './usePagedRows'
import type { PageRecord } from './usePageRecord'

/** So many rows are drawn at once. */
const PAGE = 20

/** The rows of a list that comes whole, with a record of the page: drawn page by page as the member scrolls, for `PagedList`. */
export function useWholeRows<Row>(record: Pick<PageRecord<object>, 'loading' | 'failed' | 'load'>, all: () => Row[] | null | undefined) {
  const pages = ref(1)
  const rows = computed(() => (all() ?? []).slice(0, pages.value * PAGE))
  const isCut = computed(() => rows.value.length < (all()?.length ?? 0))

  function more() {
    if (record.failed) void record.load()
    else if (isCut.value) pages.value++
  }
  onReachBottom(more)

  const state = computed(() => (record.loading ? 'loading' : record.failed ? 'failed' : rows.value.length ? 'rows' : 'empty'))
  const foot = computed(() => (isCut.value ? 'more' : 'finished'))
  return { rows, list: reactive({ state, foot, more }) as PagedRowsStatus }
}
