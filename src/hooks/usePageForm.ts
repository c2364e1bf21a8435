import { onLoad, onUnload } from '@dcloudio/uni-app'
import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { createBusy } from '@/utils/async'
import { deepCopy, filledFields, trimTexts } from '@/utils/copy'
import { type LoadQuery, markPage } from '@/routing/currentPage'
import { type LoginIdentity, takeIdentity } from '@/stores/identity'
import { recordsOf, typedRecord } from '@/utils/memberRecord'
import type { ApiResponse } from '@/utils/request'
import { withoutPicked } from '@/utils/picked'
import { showToast } from '@/utils/toast'
import { createSubmit } from './createSubmit'
import { type PageRecord, type PageRecordOptions, usePageRecord } from './usePageRecord'
import { awaitUploads } from './useUploads'

/** `value` is what `read` has brought, `entries` what is sent: as they stand in the fields, without blanks at the ends. */
export interface PageFormOptions<Entries extends object, Value extends object, Reply> extends Pick<PageRecordOptions, 'id' | 'missing'> {
  /** What must not be sent twice: "refund:12". What is typed waits for a login under this name, too. */
  name: string | ((query: LoadQuery) => string)
  /** All fields, with what stands in each when nothing else is known. */
  entries: Entries
  /** What the form can't be filled in without; null when the server doesn't know it. */
  read: (query: LoadQuery) => Promise<Value | null>
  /** What stands in the fields when the form opens. */
  fill?: (value: Value, query: LoadQuery) => Partial<Entries>
  /** Why the entries can't be sent; the empty text when the member knows already, or has changed their mind. */
  check?: (entries: Entries, value: Value) => string | undefined | Promise<string | undefined>
  send: (entries: Entries, value: Value, query: LoadQuery) => Promise<ApiResponse<Reply>>
  /** As `createWrite` takes it: after a lost answer it asks the server whether it was done. */
  isDone?: (entries: Entries, value: Value, query: LoadQuery) => Promise<Reply | false | undefined>
  /** The page that shows whether it was done, where `isDone` can't tell. */
  records?: string
  /** What tells it from others of its name after a lost answer, as `createWrite` takes it. */
  things?: (entries: Entries) => string[]
  /** Leads on from the page. */
  sent: (reply: Reply, query: LoadQuery) => void
  /** What was typed stays on the phone when the page is left, until it is sent or taken back. */
  draft?: boolean
}

export interface PageForm<Entries, Value> extends Omit<PageRecord<Value>, 'fresh' | 'put' | 'reread'> {
  entries: Entries
  /** For the button: from the tap until the page is left, or the form is free again. */
  readonly busy: boolean
  submit(): Promise<void>
  /** Something else stands in the fields than when nobody had touched them. */
  readonly changed: boolean
  /** Takes back all that was typed. */
  restore(): void
}

/** Whether the member has left a form that keeps what is typed, without sending it. */
export const hasDraft = () => recordsOf().some(key => key.startsWith('draft:'))

/**
 * A page that is a form with fixed fields. What it needs is read once and fills the fields before the form shows; after
 * that nothing but the member changes them. A login that ends takes the form away, and the entries stand there again
 * after it. Who leaves the page gives them up.
 */
export function usePageForm<Entries extends object, Value extends object, Reply>(options: PageFormOptions<Entries, Value, Reply>): PageForm<Entries, Value> {
  const { name, read, fill, check, send, isDone, records, things, sent, draft = false, id, missing } = options
  const entries = reactive(deepCopy(options.entries)) as Entries
  const { settled, isComplete } = awaitUploads()
  const { busy, run } = createBusy()
  const query = shallowRef<LoadQuery>({})
  const what = () => (typeof name === 'string' ? name : name(query.value))
  const kept = () => typedRecord<Entries>(`${draft ? 'draft' : 'form'}:${what()}`)
  /** Under which login the form was filled first: after another one the page is replaced by one that takes the entries over. */
  let login: LoginIdentity | undefined
  /** The entries as nobody has touched them. */
  const untouched = ref('')
  const changed = computed(() => !!record.value && JSON.stringify(entries) !== untouched.value)

  const { busy: sending, submit: submitOnce } = createSubmit<{ entries: Entries; value: Value }, Reply>({
    name: what,
    records,
    things: things && (({ entries }) => things(entries)),
    send: ({ entries, value }) => send(entries, value, query.value),
    isDone: isDone && (({ entries, value }) => isDone(entries, value, query.value)),
    clear({ entries }) {
      if (JSON.stringify(trimTexts(withoutPicked(kept().read()))) === JSON.stringify(entries)) kept().remove()
    },
    sent: reply => sent(reply, query.value),
  })

  onLoad((given) => { query.value = (given ?? {}) as LoadQuery })
  const record = usePageRecord(read, { id, missing, once: true })

  watch(() => record.value, (value) => {
    Object.assign(entries, deepCopy(options.entries), value && filledFields(fill?.(value, query.value) ?? {}))
    if (!value) return
    login ??= takeIdentity()
    untouched.value = JSON.stringify(entries)
    Object.assign(entries, kept().read())
  }, { flush: 'sync' })

  watch(entries, () => {
    if (!record.value) return
    if (changed.value) kept().write(deepCopy(entries))
    else kept().remove()
  })

  // Until it is known who has logged in, nothing is found that they had kept.
  watch(() => takeIdentity().memberId, () => { if (record.value && !changed.value) Object.assign(entries, kept().read()) })

  onUnload(() => { if (!draft && login?.holds()) kept().remove() })

  const submit = () => run(async () => {
    const { value } = record
    if (!value) return
    const isHere = markPage()
    await settled()
    if (!isHere()) return
    const given = { entries: trimTexts(withoutPicked(entries)), value }
    const fault = await check?.(given.entries, value)
    if (!isHere()) return
    if (fault !== undefined) return showToast(fault)
    if (!(await isComplete())) return
    await submitOnce(given)
  })

  return reactive({
    value: computed(() => record.value),
    loading: computed(() => record.loading),
    failed: computed(() => record.failed),
    refusal: computed(() => record.refusal),
    list: missing?.url,
    load: record.load,
    entries,
    busy: computed(() => busy.value || sending.value),
    submit,
    changed,
    restore: () => void Object.assign(entries, JSON.parse(untouched.value)),
  }) as PageForm<Entries, Value>
}
