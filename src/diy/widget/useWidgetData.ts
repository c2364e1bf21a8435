import { inject, type InjectionKey, nextTick, onBeforeMount, onUnmounted, ref, shallowRef, watch } from 'vue'
import { useDiyStore } from '@/diy/store'
import { registerRead } from '@/hooks/pageReads'
import { usePageShown } from '@/hooks/usePageShown'
import { isStale } from '@/routing/navigation'
import { useMemberStore } from '@/stores/member'
import { createTicket } from '@/utils/async'
import { takeIdentity } from '@/stores/identity'
import { FRESH_MS, serverNow } from '@/utils/clock'
import { isRefusal, type ApiResponse } from '@/utils/request'

export interface WidgetSource<Query, Data> {
  /** What is asked for; when it changes, the next show of the page asks again. */
  query: () => Query
  load: (query: Query) => Promise<ApiResponse<Data>>
  /** Shown to a designer instead of real data. */
  sample: () => Data
  /** The member's own numbers: a guest asks for none, another member never sees them, and every show reads them again. */
  ofMember?: boolean
  /** Changes while people look at other pages: every show reads it again. */
  live?: boolean
}

/** What the widgets of a design do when their page is shown again. */
export const refreshes: InjectionKey<Set<() => unknown>> = Symbol('refreshes')

/**
 * The data of one widget. Whenever its page is shown again, the design around it runs `refresh`, which loads only
 * what failed, what was loaded under another login, or what is asked for differently now.
 */
export function useWidgetData<Query, Data>({ query, load, sample, ofMember, live }: WidgetSource<Query, Data>) {
  const diy = useDiyStore()
  const ticket = createTicket()
  const data = shallowRef<Data>()
  const loading = ref(false)
  const failed = ref(false)
  const isUnanswered = ref(false)
  let identity = takeIdentity()
  let asked = ''
  let readAt = 0

  async function reload() {
    if (diy.mode === 'decorate') {
      data.value = sample()
      return
    }
    const latest = ticket.take()
    identity = takeIdentity()
    loading.value = failed.value = false
    if (ofMember && !identity.token) return
    loading.value = true
    const wanted = query()
    asked = JSON.stringify(wanted)
    readAt = serverNow()
    try {
      const reply = await load(wanted)
      if (latest()) data.value = reply.data
    } catch (failure) {
      if (!latest()) return
      failed.value = true
      isUnanswered.value = !isRefusal(failure)
    } finally {
      if (latest()) loading.value = false
    }
  }

  async function refresh() {
    const same = asked === JSON.stringify(query())
    // Nobody takes the goods of one list for those of another.
    if (!same) data.value = undefined
    const current = identity.holds() && same
    if (current && (loading.value || (!failed.value && !ofMember && !live && serverNow() - readAt < FRESH_MS))) return
    await reload()
  }

  if (ofMember) {
    // The numbers go with their member, and so does an answer that is still under way.
    const member = useMemberStore()
    const shown = usePageShown()
    watch(() => member.token, () => {
      ticket.take()
      data.value = undefined
      loading.value = false
      // A login that comes late finds its page open; any other page reads them when it shows.
      void nextTick(() => { if (shown.value && !isStale()) void refresh() })
    }, { flush: 'sync' })
  }

  registerRead(() => failed.value, reload, () => failed.value && !data.value && isUnanswered.value)

  const around = inject(refreshes, undefined)
  around?.add(refresh)
  onUnmounted(() => around?.delete(refresh))
  // Not once it is drawn: the answer is on its way while the rest of the page is built.
  onBeforeMount(reload)
  return { data, loading, failed, refresh, reload }
}
