import { onHide, onShow } from '@dcloudio/uni-app'
import { getCurrentScope, nextTick, onScopeDispose, ref, type Ref } from 'vue'
import { createTicket } from '@/utils/async'

/** "more": further pages may follow. */
export type ListState = 'more' | 'loading' | 'finished' | 'failed'

/** One page that the list asks for. It ends once, by one of the three ends; an overtaken one ends without effect. */
export interface ListPageRequest {
  num: number
  size: number
  /** Whether the list still waits for this page; what an overtaken request brought is thrown away. */
  isWanted(): boolean
  endSuccess(count: number, hasMore?: boolean): void
  endBySize(count: number, total: number): void
  endErr(): void
}

export interface PagedListControl {
  readonly state: Ref<ListState>
  /** Starts again at page 1. */
  reload(): void
  /** Asks for the next page, or again for the one that failed. */
  more(): void
}

/** The paging itself: which page comes next, and when there is none. */
export function createPagedList(up: (request: ListPageRequest) => void, size = 10): PagedListControl {
  const ticket = createTicket()
  const state = ref<ListState>('more')
  let pages = 0
  let items = 0

  function ask(num: number) {
    const isLatest = ticket.take()
    const isWanted = () => isLatest() && state.value === 'loading'
    const end = (count: number, hasMore: (sum: number) => boolean) => {
      if (!isWanted()) return
      pages = num
      items = (num === 1 ? 0 : items) + count
      state.value = count > 0 && hasMore(items) ? 'more' : 'finished'
    }
    state.value = 'loading'
    up({
      num,
      size,
      isWanted,
      endSuccess: (count, hasMore = count >= size) => end(count, () => hasMore),
      endBySize: (count, total) => end(count, sum => sum < total),
      endErr: () => {
        if (isWanted()) state.value = 'failed'
      },
    })
  }

  return {
    state,
    reload() {
      pages = 0
      ask(1)
    },
    more() {
      if (state.value === 'more' || state.value === 'failed') ask(pages + 1)
    },
  }
}

type PageHook = (handler: () => void) => void

/** Ties a list to its page: reaching the bottom asks for the next page. */
export function usePagedList(_onPageScroll: unknown, onReachBottom: PageHook) {
  let list: PagedListControl | undefined
  let onTop = true

  /** Asks for more when nothing is left to scroll to. */
  function askAtEnd() {
    if (!onTop || list?.state.value !== 'more') return
    uni.createSelectorQuery().selectViewport().fields({ size: true, scrollOffset: true }, (view) => {
      const { height = 0, scrollTop = 0, scrollHeight = Infinity } = (view ?? {}) as UniApp.NodeInfo
      if (onTop && scrollHeight - scrollTop <= height + 50) list?.more()
    }).exec()
  }

  /** Rows that don't fill the screen can't be scrolled to their end, and for a moment after one end the next isn't told. */
  async function fillScreen() {
    clearTimeout(later)
    later = setTimeout(askAtEnd, 500)
    await nextTick()
    askAtEnd()
  }
  let later: ReturnType<typeof setTimeout> | undefined

  /** Other rows are read from their first one on. A browser would keep the foot of the list in its place. */
  function toStart() {
    if (onTop) void uni.pageScrollTo({ scrollTop: 0, duration: 0 })
  }

  onReachBottom(() => {
    if (list?.state.value === 'more') list.more()
  })
  onShow(() => {
    onTop = true
    void fillScreen()
  })
  onHide(() => { onTop = false })
  // The page keeps the hooks of a component that it no longer shows.
  if (getCurrentScope()) {
    onScopeDispose(() => {
      clearTimeout(later)
      list = undefined
    })
  }

  return {
    pagedListInit(control: PagedListControl) {
      list = control
    },
    downCallback: () => list?.reload(),
    getPagedList: () => list,
    fillScreen,
    toStart,
  }
}
