import { onPageScroll, onReachBottom } from '@dcloudio/uni-app'
import { computed, getCurrentInstance, nextTick, onMounted, reactive, ref, shallowRef, watch, type WatchSource } from 'vue'
import { createTicket } from '@/utils/async'
import { FRESH_MS, serverNow } from '@/utils/clock'
import { getToken } from '@/routing/currentPage'
import { leadOf } from '@/routing/navigation'
import { refusalText, type ApiResponse, type Paged, type PageQuery } from '@/utils/request'
import { settleSeen } from './doubt'
import { registerRead } from './pageReads'
import { reloadOnShow } from './reloadOnShow'
import { createPagedList, usePagedList, type ListPageRequest, type ListState } from './usePagedList'

/** A page of rows in the page's own words, where the reply has another shape. */
export interface RowsPage<Row> {
  rows: Row[]
  total?: number
  /** Whether more pages follow, where neither count nor total tells. */
  more?: boolean
}

export interface PagedRowsOptions<Row> {
  /** What the rows are chosen by: a change empties the list at once and loads it anew. */
  filter?: WatchSource | WatchSource[]
  /** The same for everybody, guests too. Other lists belong to a login: a guest's is empty without asking, a new login loads its own. */
  open?: boolean
  /** false waits for the first `reload`, for a page that needs something else first. */
  immediate?: boolean
  limit?: number
  /**
   * What a row is known by. One that is shown already is skipped when the server's list has moved on meanwhile. null leaves
   * out a row that can't be drawn; without an id, each row counts as another one.
   */
  id?: (row: Row) => unknown
  /** In a sheet or another scroll area: the page's own scrolling asks for nothing. */
  inSheet?: boolean
}

/** What `PagedList` shows around the rows. */
export interface PagedRowsStatus {
  state: 'loading' | 'failed' | 'empty' | 'guest' | 'rows'
  foot: ListState
  /** The server's own words, where it has refused to send them. */
  refusal: string
  more: () => void
  /** No page tells when its end is reached. */
  inSheet?: boolean
}

/** One page of a list that the server sends whole. */
export const pageOf = <Row>(list: Row[], { page, limit }: PageQuery): RowsPage<Row> =>
  ({ rows: list.slice((page - 1) * limit, page * limit), total: list.length })

/** The rows of a list page: loads them page by page as the member scrolls. */
export function usePagedRows<Row>(
  load: (page: PageQuery) => Promise<ApiResponse<Paged<Row>> | RowsPage<Row>>,
  { filter, open = false, immediate = true, limit = 10, id = () => undefined, inSheet = false }: PagedRowsOptions<Row> = {},
) {
  // What a row holds isn't followed: lists are long, and a row that changes is replaced.
  const rows = shallowRef<Row[]>([])
  /** Absent while nobody can tell: not every server counts its lists. */
  const total = ref<number>()
  /** The first page has come, or there is none to wait for. */
  const settled = ref(false)
  const refusal = ref('')

  const byId = (some: Row[]) => new Map(some.map(row => [id(row), row] as const).filter(([key]) => key !== undefined))

  const isNewTo = (former: Row[]) => {
    const known = new Set(former.map(id))
    return (row: Row) => {
      const key = id(row)
      return key === undefined || (!known.has(key) && !!known.add(key))
    }
  }

  /** A row that says the same as before stays the same one: a page draws only what has changed. */
  async function readRows(page: PageQuery): Promise<ReadPage<Row>> {
    const read = readPage(await load(page), id)
    const shown = byId(rows.value)
    const asShown = (row: Row) => {
      const former = shown.get(id(row))
      return former !== undefined && JSON.stringify(former) === JSON.stringify(row) ? former : row
    }
    return { ...read, rows: read.rows.map(asShown) }
  }

  /** What a reload has brought so far: the rows before it stand until everybody finds their place again. */
  let incoming: Row[] | undefined

  async function loadPage(request: ListPageRequest): Promise<void> {
    if (!open && !getToken()) {
      rows.value = []
      total.value = 0
      settled.value = true
      request.endSuccess(0)
      return
    }
    let page: ReadPage<Row>
    try {
      page = await readRows({ page: request.num, limit: request.size })
    } catch (failure) {
      // The request client has told the member.
      if (request.isWanted()) refusal.value = refusalText(failure)
      request.endErr()
      return
    }
    if (!request.isWanted()) return
    settleSeen(page.rows)
    const former = request.num === 1 ? [] : incoming ?? rows.value
    const isUncounted = page.more === undefined && page.total === undefined
    const isSentAgain = isUncounted && page.count >= request.size && isEndOf(former, page.rows)
    const added = isSentAgain ? [] : page.rows.filter(isNewTo(former))
    incoming = former.concat(added)
    // Not every server pages: one that brings nothing new has no more.
    const isOver = isUncounted && page.rows.length > 0 && !added.length
    if (page.more === undefined && page.total !== undefined) request.endBySize(page.count, page.total)
    else request.endSuccess(page.count, isOver ? false : page.more)
    if (incoming.length < rows.value.length && control.state.value === 'more') {
      control.more()
      return loaded
    }
    rows.value = incoming
    incoming = undefined
    total.value = page.total ?? (control.state.value === 'finished' ? rows.value.length : undefined)
    settled.value = true
    void paging?.fillScreen()
  }

  let loaded = Promise.resolve()
  const control = createPagedList((request) => { loaded = loadPage(request) }, limit)
  const paging = inSheet ? undefined : usePagedList(onPageScroll, onReachBottom)
  paging?.pagedListInit(control)

  let started = false
  /** When its first page was asked for last. */
  let askedAt = 0

  function restart() {
    if (rows.value.length) paging?.toStart()
    rows.value = []
    total.value = undefined
    settled.value = false
    return reload()
  }

  /** Reads the rows again from page 1 on, and is done when as many have come; until then they stay. The one that the member has just looked at doesn't wait for that. */
  function reload() {
    started = true
    askedAt = serverNow()
    refreshes.take()
    control.reload()
    const opened = rows.value.length > limit ? leadOf() : undefined
    const place = opened ? rows.value.findIndex(row => opened.includes(String(id(row)))) : -1
    if (place >= 0) void renew(pageAt(place))
    return loaded
  }

  if (getCurrentInstance()) registerRead(() => control.state.value === 'failed', control.more)
  // Behind what the page itself does when it shows.
  if (getCurrentInstance() && !inSheet) reloadOnShow(() => nextTick(() => { if (started && serverNow() - askedAt > FRESH_MS) void reload() }))

  const refreshes = createTicket()

  /**
   * For a return to the page: page 1 is read again, and what it says of the rows that are shown holds, by their `id`.
   * Paging and place stay. A list that holds no more than page 1 is replaced by it.
   */
  async function refresh() {
    if (!started) return
    const isLoading = control.state.value === 'loading'
    if (!isLoading && rows.value.length <= limit) return reload()
    if (!rows.value.length) return loaded
    await renew(1)
  }

  const pageAt = (place: number) => Math.floor(place / limit) + 1

  /** What this page says of the rows that are shown holds. Gives what it has brought. */
  async function renew(page: number, tries = 1): Promise<Map<unknown, Row> | undefined> {
    const isLatest = refreshes.take()
    let read: Map<unknown, Row>
    try {
      read = byId((await readRows({ page, limit })).rows)
    } catch {
      if (tries > 1 && isLatest()) return renew(page, tries - 1)
      // What is shown stays, and the request client has told the member.
      return
    }
    if (!isLatest()) return
    const renewed = (former: Row[]) => former.map(row => read.get(id(row)) ?? row)
    rows.value = renewed(rows.value)
    incoming &&= renewed(incoming)
    return read
  }

  /**
   * After something was done to a row: shows what has become of it, by the page that it stands on. The others are read again
   * behind that, and only where it has left its place.
   */
  async function reread(row: Row) {
    const isIt = (other: Row) => id(other) === id(row)
    const place = rows.value.findIndex(isIt)
    if (rows.value.length <= limit || place < 0) return reload()
    // A lost read would look as if nothing had been done, until all pages before this one have come.
    const read = await renew(pageAt(place), 2)
    if (read?.has(id(row))) return
    // Those behind it have moved up.
    if (read && rows.value.slice(place + 1).some(other => read.has(id(other)))) rows.value = rows.value.filter(other => !isIt(other))
    void reload()
  }

  if (filter) watch(filter, () => void restart())
  if (!open) watch(getToken, () => void (started && restart()))
  if (immediate) {
    // Once mounted, a page has read its load options and may have started the list itself.
    if (getCurrentInstance()) onMounted(() => void (started || reload()))
    else void reload()
  }

  const state = computed<PagedRowsStatus['state']>(() => {
    if (rows.value.length) return 'rows'
    if (!open && !getToken()) return 'guest'
    if (control.state.value === 'failed') return 'failed'
    return settled.value && control.state.value !== 'loading' ? 'empty' : 'loading'
  })

  return {
    rows,
    total,
    settled,
    state,
    /** For `PagedList`. */
    list: reactive({ state, foot: control.state, refusal, more: control.more, inSheet }) as PagedRowsStatus,
    reload,
    refresh,
    reread,
    restart,
    more: control.more,
  }
}

/** Rows without an id are the same when all that they hold is. */
const isEndOf = (rows: unknown[], page: unknown[]) =>
  !!page.length && JSON.stringify(rows.slice(-page.length)) === JSON.stringify(page)

interface ReadPage<Row> extends RowsPage<Row> {
  /** With those that are left out: paging counts as the server does. */
  count: number
}

function readPage<Row>(reply: ApiResponse<Paged<Row>> | RowsPage<Row>, id: (row: Row) => unknown): ReadPage<Row> {
  const { rows, total, more }: RowsPage<Row> = 'rows' in reply ? reply : { rows: reply.data.data, total: reply.data.total }
  const all = Array.isArray(rows) ? rows : []
  return { rows: all.filter(row => row != null && id(row) !== null), count: all.length, total, more }
}
