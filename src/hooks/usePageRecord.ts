import { onLoad, onShow } from '@dcloudio/uni-app'
import { computed, effectScope, nextTick, reactive, ref, shallowRef, watch, type WatchSource } from 'vue'
import { translate } from '@/locale'
import { isOffline } from '@/platform/network'
import { createTicket } from '@/utils/async'
import { getToken, type LoadQuery, markPage } from '@/routing/currentPage'
import { isStale, toastRedirect } from '@/routing/navigation'
import { isRefusal, refusals, refusalText, type ApiResponse, type RequestOptions } from '@/utils/request'
import { showToast } from '@/utils/toast'
import { settleOrder, settleSeen } from './doubt'
import { registerRead, type ReadState } from './pageReads'
import { reloadOnShow } from './reloadOnShow'
import { usePageShown } from './usePageShown'

export interface PageRecordOptions<Value = unknown> {
  /** Query values without which nothing is read. */
  id?: string | string[]
  /** Where the page leads without the record or the id, and what it says. Left out, the page draws its own empty state. */
  missing?: { url: string; title: string; noId?: string }
  /** The list that it stands in, where `missing` doesn't name it. */
  list?: string
  /** Guests may see it, too. */
  open?: boolean
  /** Not read again on later shows: the member works on what it has brought. Or as long as they do. */
  once?: boolean | (() => boolean)
  /** What it is chosen by: a change drops the record at once and reads the other one. */
  filter?: WatchSource | WatchSource[]
  /** What the member reads when it can't be read anew: what is shown stays. */
  outdated?: string
  /** Here the member sees whether something was done that had no answer. */
  settles?: boolean
  /** Gets each new value at once, before anything is drawn; also when the page was left while it was on its way. */
  taken?: (value?: Value) => void
}

export interface PageRecord<Value> extends ReadState {
  /** Absent until it has come, and where there is none. */
  readonly value?: Value
  /** This is the server's last word: nothing newer is on its way, or was lost. */
  readonly fresh: boolean
  /** Reads it again: after a failure, or after a change. Done when nothing newer is on its way. */
  load(): Promise<void>
  /** Reads it again for what is about to be sent over it. False where it can't be had: the member reads why nothing goes out. */
  renew(): Promise<boolean>
  /** Looks whether it has changed by itself: whatever goes wrong, nobody is told, and what is shown stays. */
  reread(): Promise<void>
  /** What a write has made of it: shows at once, and answers to earlier reads no longer count. */
  put(changed: Value): void
}

/** The server gives nothing by this name; its other refusals are about the login or the site. */
const isDenied = (failure: unknown) => [0, 400].includes((failure as ApiResponse).code)

/** A busy server refuses, too: only its words tell that there is no such record any more. */
const isGone = (failure: unknown) => isDenied(failure) && /不存在|已[^，。]{0,3}(删除|失效)|找不到|未找到|not (exist|found)|no longer/i.test(refusalText(failure))

/** Time for a page to read by itself what has become of a refused change. */
const OWN_READ_MS = 50

/** One part of several that are read together: refused, it is missing, and the rest shows. */
export const unlessRefused = <Value>(request: Promise<ApiResponse<Value>>): Promise<Value | null> =>
  request.then(({ data }) => data, (failure) => {
    if (isDenied(failure)) return null
    throw failure
  })

/**
 * The record that a page shows, read on every show; what is shown stays until the new one has come. With another login
 * or another choice it goes at once. `read` gives null for a record that the server doesn't know.
 */
export function usePageRecord<Value extends object>(
  read: (query: LoadQuery, options?: RequestOptions) => Promise<Value | null>,
  { id = [], missing, list = missing?.url, open = false, once = false, filter = [], outdated, settles = false, taken }: PageRecordOptions<Value> = {},
): PageRecord<Value> {
  const value = shallowRef<Value>()
  if (taken) effectScope(true).run(() => watch(value, () => taken(value.value), { flush: 'sync' }))
  /** One of several, which may be taken away. */
  const isNamed = !!missing || [id].flat().length > 0
  const state = ref<'waiting' | 'told' | 'failed'>('waiting')
  const refusal = ref('')
  const isUnanswered = ref(false)
  const shown = usePageShown()
  const reads = createTicket()
  let query: LoadQuery = {}
  let isOnTop = () => true
  /** Dropped, and not asked for anew yet. */
  let isDue = false
  let latest: Promise<void> | undefined

  onLoad((options) => {
    query = (options ?? {}) as LoadQuery
    isOnTop = markPage()
  })
  const isKept = () => (typeof once === 'function' ? once() : once)
  reloadOnShow(() => { if (!value.value || !isKept()) return load() })

  /** Waits for what is asked for meanwhile, too: it brings what is shown. */
  function withLater(read: Promise<void>) {
    const mine: Promise<void> = read.then(() => (mine === latest ? undefined : latest))
    latest = mine
    return mine
  }
  function load() { return withLater(readAnew()) }
  async function renew() {
    await load()
    if (state.value === 'failed' && isOnTop()) showToast(refusal.value || translate(isOffline() ? 'offline' : 'requestFail'))
    return state.value === 'told'
  }
  function reread() { return withLater(readAnew({ silentFailure: true })) }

  async function readAnew(quiet?: RequestOptions) {
    if (!open && !getToken()) return
    isDue = false
    const isLatest = reads.take()
    state.value = 'waiting'
    const hasId = [id].flat().every(name => query[name])
    let found: Value | null = null
    try {
      if (hasId) found = await read(query, quiet)
    } catch (failure) {
      // The request client has told the member.
      if (!isLatest()) return
      refusal.value = refusalText(failure)
      isUnanswered.value = !isRefusal(failure)
      state.value = 'failed'
      // It has gone, as if it had never been there: nothing more can be done with it.
      if (!quiet && isNamed && isGone(failure)) value.value = undefined
      if (!quiet && value.value && isOnTop()) showToast(outdated)
      return
    }
    if (!isLatest()) return
    if (quiet && !found) return void (state.value = 'failed')
    if (settles) settleSeen()
    if (found) settleOrder()
    value.value = found ?? undefined
    state.value = 'told'
    if (!found && missing && isOnTop()) toastRedirect({ url: missing.url, title: (!hasId && missing.noId) || missing.title })
  }

  /** Another phone may have changed it, or ended it, and what is offered here would be refused again and again. */
  async function lookAfterRefusal() {
    if (!value.value || !shown.value || state.value === 'waiting' || (!isNamed && isKept())) return
    const isLatest = reads.take()
    const found = await read(query, { silentFailure: true }).catch(failure => (isNamed && isGone(failure) ? null : undefined))
    if (!isLatest() || found === undefined) return
    if (!found) return load()
    if (!isKept()) put(found)
  }
  watch(refusals, () => setTimeout(lookAfterRefusal, OWN_READ_MS))

  registerRead(() => state.value === 'failed', load, () => !value.value && state.value === 'failed' && isUnanswered.value)

  function put(changed: Value) {
    reads.take()
    value.value = changed
    state.value = 'told'
  }

  watch([getToken, ...[filter].flat()], () => {
    reads.take()
    value.value = undefined
    state.value = 'waiting'
    isDue = true
    void nextTick(catchUp)
  }, { flush: 'sync' })

  /** A page below others reads when it shows again, also when that is the way back from the camera. */
  function catchUp() {
    if (isDue && shown.value && !isStale()) void load()
  }
  onShow(catchUp)

  return reactive({
    value,
    fresh: computed(() => state.value === 'told'),
    // On its way to another page it has nothing to say.
    loading: computed(() => !value.value && (state.value === 'waiting' || (state.value === 'told' && !!missing))),
    failed: computed(() => !value.value && state.value === 'failed'),
    refusal,
    list,
    guest: computed(() => !open && !getToken()),
    load,
    renew,
    reread,
    put,
  }) as PageRecord<Value>
}
