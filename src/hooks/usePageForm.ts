import { onLoad, onUnload } from '@dcloudio/uni-app'
import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { translate } from '@/locale'
import { createBusy, withDeadline } from '@/utils/async'
import { deepCopy, filledFields, trimTexts } from '@/utils/copy'
import { type LoadQuery, markPage } from '@/routing/currentPage'
import { type LoginIdentity, takeIdentity } from '@/stores/identity'
import { recordsOf, typedRecord } from '@/utils/memberRecord'
import type { ApiResponse } from '@/utils/request'
import { withoutPicked } from '@/utils/picked'
import { showToast } from '@/utils/toast'
import { createSubmit } from './createSubmit'
import { doubtAbout, foundDone } from './doubt'
import { type PageRecord, type PageRecordOptions, usePageRecord } from './usePageRecord'
import { isUnderway } from './underway'
import { usePageShown } from './usePageShown'
import { awaitUploads } from './useUploads'

/** `value` is what `read` has brought, `entries` what is sent: as they stand in the fields, without blanks at the ends. */
export interface PageFormOptions<Entries extends object, Value extends object, Reply> extends Pick<PageRecordOptions, 'id' | 'missing'> {
  /** What must not be sent twice: "refund:12". What is typed waits for a login under this name, too. */
  name: string | ((query: LoadQuery) => string)
  /** All fields, with what stands in each when nothing else is known. */
  entries: Entries
  /** What the form can't be filled in without; null when the server doesn't know it. Where another phone has done it already, what leads on: here it would be refused again and again. */
  read: (query: LoadQuery) => Promise<Value | null | (() => void)>
  /** What stands in the fields when the form opens. */
  fill?: (value: Value, query: LoadQuery) => Partial<Entries>
  /** Fields that only make sense together, as a region and its street: where the member has changed one, all stay as they stand here. */
  together?: (keyof Entries)[]
  /** Why the entries can't be sent; the empty text when the member knows already, or has changed their mind. */
  check?: (entries: Entries, value: Value) => string | undefined | Promise<string | undefined>
  send: (entries: Entries, value: Value, query: LoadQuery) => Promise<ApiResponse<Reply>>
  /** As `createWrite` takes it: after a lost answer it asks the server whether it was done. */
  isDone?: (entries: Entries, value: Value, query: LoadQuery) => Promise<Reply | false | undefined>
  /** The page that shows whether it was done, where `isDone` can't tell. */
  records?: string | (() => string)
  /** What tells it from others of its name after a lost answer, as `createWrite` takes it. */
  things?: (entries: Entries) => string[]
  /** Leads on from the page. */
  sent: (reply: Reply, query: LoadQuery) => void
  /** What was typed stays on the phone when the page is left, until it is sent or taken back. */
  draft?: boolean
}

export interface PageForm<Entries, Value> extends Omit<PageRecord<Value>, 'fresh' | 'put' | 'renew' | 'reread'> {
  entries: Entries
  /** For the button: from the tap until the page is left, or the form is free again. */
  readonly busy: boolean
  submit(): Promise<void>
  /** The member has changed something. */
  readonly changed: boolean
  /** Takes back all that was typed. */
  restore(): void
  /** Adds what the page itself has found out about the record: nobody has touched the fields by that. */
  complete(add: (entries: Entries) => void): void
}

/** Whether the member has left a form that keeps what is typed, without sending it. */
export const hasDraft = () => recordsOf().some(key => key.startsWith('draft:'))

/** What the server has got last, by the form's name, and its reply: wherever it still stands in a form, it has served. */
const served = shallowRef<{ name: string; entries: object; reply: unknown }>()

const LOOK_MS = 8000

/**
 * A page that is a form with fixed fields. What it needs is read and fills the fields before the form shows. Another phone
 * may change it meanwhile: it is read again whenever the form shows, and before it is sent, and only the fields that the
 * member has changed stay. A login that ends takes the form away, and what was typed stands there again after it. Who
 * leaves the page gives it up.
 */
export function usePageForm<Entries extends object, Value extends object, Reply>(options: PageFormOptions<Entries, Value, Reply>): PageForm<Entries, Value> {
  const { name, read, fill, together = [], check, send, isDone, records, things, sent, draft = false, id, missing } = options
  const entries = reactive(deepCopy(options.entries)) as Entries
  const { settled, isComplete } = awaitUploads()
  const { busy, run } = createBusy()
  const query = shallowRef<LoadQuery>({})
  const what = () => (typeof name === 'string' ? name : name(query.value))
  const kept = () => typedRecord<Partial<Entries>>(`${draft ? 'draft' : 'form'}:${what()}`)
  /** What was sent, as long as it isn't known what became of it. */
  const sentLast = () => typedRecord<Entries>(`sent:${what()}`)
  const toSend = (from: Entries) => trimTexts(withoutPicked(from))
  const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)
  /** Under which login the form was filled first: after another one the page is replaced by one that takes the entries over. */
  let login: LoginIdentity | undefined
  /** The entries as nobody has touched them. */
  const untouched = shallowRef<Entries>()
  /** The fields that the member has changed, with those that go along. */
  const typed = computed((): Partial<Entries> => {
    const before = untouched.value
    if (!before) return {}
    const fields = (Object.keys(entries) as (keyof Entries)[]).filter(field => !isSame(entries[field], before[field]))
    if (together.some(field => fields.includes(field))) fields.push(...together)
    return Object.fromEntries(fields.map(field => [field, entries[field]])) as Partial<Entries>
  })
  const changed = computed(() => Object.keys(typed.value).length > 0)

  const { busy: sending, submit: submitOnce } = createSubmit<{ entries: Entries; value: Value }, Reply>({
    name: what,
    records,
    things: things && (({ entries }) => things(entries)),
    send({ entries, value }) {
      sentLast().write(entries)
      return send(entries, value, query.value)
    },
    isDone: isDone && (({ entries, value }) => isDone(entries, value, query.value)),
    clear({ entries }, { data, here }) {
      isLeaving.value = here
      hasServed(entries, data)
    },
    sent: reply => sent(reply, query.value),
  })
  /** It has led on, and keeps what was sent until it is gone. */
  const isLeaving = ref(false)
  const isBusy = computed(() => busy.value || sending.value || isLeaving.value)
  const doubtOf = (given: Entries) => doubtAbout({ name: what(), things: things?.(given) })

  function hasServed(given: Entries, reply: Reply) {
    sentLast().remove()
    if (isSame(toSend({ ...given, ...kept().read() }), given)) kept().remove()
    served.value = { name: what(), entries: given, reply }
  }

  const restore = () => void Object.assign(entries, deepCopy(untouched.value))

  function beginAnew() {
    restore()
    void record.load()
  }

  /** Leads on, too; a draft's page is there for the next one, with what the server has now. */
  function follow(reply: Reply) {
    doubtOf(toSend(entries)).settle()
    isLeaving.value = !draft && shown.value
    if (isLeaving.value) sent(reply, query.value)
    else beginAnew()
  }
  watch(served, (last) => {
    if (!isLeaving.value && record.value && last?.name === what() && isSame(toSend(entries), last.entries)) follow(last.reply as Reply)
  }, { flush: 'sync' })

  // Where the server can't be asked for the very thing, its time in the list tells enough.
  watch(foundDone, (found) => {
    const last = !isDone && found?.name === what() && sentLast().read()
    if (!last || !record.value || isUnderway(what()) || !isSame(toSend(entries), last)) return
    sentLast().remove()
    kept().remove()
    beginAnew()
  }, { flush: 'sync' })

  /** A list may have shown the member that it was done, and taken the doubt with it: what was sent isn't sent again. */
  async function lookForSent(): Promise<boolean> {
    const { value } = record
    const last = sentLast().read()
    if (!value || !last || !isDone || isUnderway(what()) || !isSame(toSend(entries), last)) return false
    const now = takeIdentity()
    const found = await withDeadline(isDone(last, value, query.value), LOOK_MS, undefined).catch(() => undefined)
    if (found === undefined || found === false || !now.holds()) return false
    showToast(translate('write.found'))
    hasServed(last, found)
    return true
  }
  let looking: Promise<boolean> | undefined
  const isFoundDone = () => looking ??= lookForSent().finally(() => { looking = undefined })

  /** It was done already, by another phone or without an answer. */
  let isOver = false

  async function readOpen(given: LoadQuery): Promise<Value | null> {
    const isHere = markPage()
    const found = await read(given)
    isOver = typeof found === 'function'
    if (typeof found !== 'function') return found
    doubtOf(toSend(entries)).settle()
    sentLast().remove()
    kept().remove()
    if (isHere()) {
      isLeaving.value = true
      found()
    }
    // The page goes; one that lies below another is read again when it shows.
    return record.value ?? new Promise(() => {})
  }

  onLoad((given) => { query.value = (given ?? {}) as LoadQuery })
  const record: PageRecord<Value> = usePageRecord(readOpen, { id, missing, once: () => isBusy.value || !!sentLast().read(), taken: begin })

  function begin(value?: Value) {
    const mine = untouched.value ? typed.value : value && kept().read()
    const given: Entries = { ...deepCopy(options.entries), ...(value && filledFields(fill?.(value, query.value) ?? {})) }
    untouched.value = value && given
    if (value) login ??= takeIdentity()
    // Pages look up more by what stands in a field: one that stays the same doesn't change in between either.
    const next = { ...deepCopy(given), ...(value && mine) }
    for (const field of Object.keys(next) as (keyof Entries)[]) if (!isSame(entries[field], next[field])) entries[field] = next[field]
  }

  watch(entries, () => {
    if (!record.value) return
    if (changed.value) kept().write(deepCopy(typed.value))
    else kept().remove()
  })

  // Until it is known who has logged in, nothing is found that they had kept.
  watch(() => takeIdentity().memberId, () => { if (record.value && !changed.value) Object.assign(entries, kept().read()) })

  const shown = usePageShown()
  watch(() => shown.value && !!record.value, (isOpen) => { if (isOpen) void isFoundDone() })

  onUnload(() => {
    if (draft || !login?.holds()) return
    kept().remove()
    sentLast().remove()
  })

  const submit = () => run(async () => {
    if (!record.value || isLeaving.value) return
    const [isHere, now] = [markPage(), takeIdentity()]
    await settled()
    if (!isHere()) return
    if ((looking || !doubtOf(toSend(entries)).stands()) && (await isFoundDone())) return
    for (let isRead = false; record.value; isRead = true) {
      const given = toSend(entries)
      const fault = await check?.(given, record.value)
      if (!isHere()) return
      if (fault !== undefined) return showToast(fault)
      if (!(await isComplete())) return
      // The member goes without what is missing. What has arrived while they were asked goes along.
      Object.assign(entries, withoutPicked(entries))
      if (!isRead && !(await record.renew())) return
      if (isOver || !now.holds() || !record.value) return
      const last = toSend(entries)
      // Who has left the page by now has seen their tap taken.
      if (isHere() && !isSame(last, given)) continue
      await submitOnce({ entries: last, value: record.value }, isHere)
      if (!doubtOf(last).stands()) sentLast().remove()
      return
    }
  })

  function complete(add: (entries: Entries) => void) {
    const given = deepCopy(untouched.value)
    if (given) add(given)
    add(entries)
    untouched.value = given
  }

  return reactive({
    value: computed(() => record.value),
    loading: computed(() => record.loading),
    failed: computed(() => record.failed),
    refusal: computed(() => record.refusal),
    list: missing?.url,
    load: record.load,
    entries,
    busy: isBusy,
    locked: busy,
    submit,
    changed,
    restore,
    complete,
  }) as PageForm<Entries, Value>
}
