import { onLoad, onShow, onUnload } from '@dcloudio/uni-app'
import { computed, provide, reactive, ref, shallowReactive } from 'vue'
import { type DiyForm, type FormEntries, getDiyForm } from '@/api/site'
import { createForm, formKey, isOffered, type StoredField } from '@/diy/form/form'
import { keepEntries } from '@/diy/form/keptEntries'
import { createSubmit, type SubmitOptions } from '@/hooks/createSubmit'
import type { ReadState } from '@/hooks/pageReads'
import { usePageRecord } from '@/hooks/usePageRecord'
import { takeIdentity } from '@/stores/identity'
import { createBusy } from '@/utils/async'
import { getToken, getTopPage, type LoadQuery, markPage } from '@/routing/currentPage'
import type { DiyPageData } from '@/diy/design'
import { setLoginBack } from '@/routing/loginBack'
import type { ApiResponse } from '@/utils/request'
import { pageStyle, readDesign } from '../useDiy'

interface DiyFormOptions<Reply> extends Pick<SubmitOptions<FormEntries, Reply>, 'isDone' | 'sent'> {
  needLogin?: boolean
  /** Under which name the phone keeps the entries until they are sent. */
  storageName: (query: LoadQuery) => string
  /** What the server has of it already. */
  stored?: (query: LoadQuery) => Promise<StoredField[]>
  /** Sends the checked entries. */
  send: (entries: FormEntries, query: LoadQuery) => Promise<ApiResponse<Reply>>
}

interface Asked {
  design: DiyForm
  stored: StoredField[]
}

/**
 * A page that is a form: the form of the query's `form_id`. The shop or another phone may change it meanwhile: it is read
 * again whenever the page shows, and before it is sent, and only what the member has changed stays.
 */
export function useDiyForm<Reply>({ needLogin = false, storageName, stored = async () => [], send, sent, isDone }: DiyFormOptions<Reply>) {
  const form = createForm()
  const query = ref<LoadQuery>({})
  const { busy: checking, run } = createBusy()
  const { busy: sending, submit: submitOnce } = createSubmit<FormEntries, Reply>({
    name: () => `form:${query.value.form_id}`,
    send: entries => send(entries, query.value),
    isDone,
    clear: ({ formField }) => entries.clear(formField),
    sent,
  })
  const busy = computed(() => checking.value || sending.value)
  provide(formKey, { form, askLogin: () => setLoginBack(), submit: () => submit(), busy: () => busy.value })

  const data = shallowReactive<DiyPageData>({ pageMode: 'diy', title: '', global: {}, value: [] })
  const requestData = reactive({ status: 0, error: [] as { title?: string; type?: string; desc?: string }[], share: '' })
  let page: ReturnType<typeof getTopPage>
  // What a member has filled in waits on the phone until they are back.
  const entries = keepEntries(form, () => storageName(query.value), () => { if (page === getTopPage()) setLoginBack() })
  let loaded: ((query: LoadQuery) => void) | undefined

  onLoad((options) => {
    query.value = { ...options }
    page = getTopPage()
  })
  const record = usePageRecord<Asked>(async () => {
    // One that the shop has taken away can't be filled in either.
    const design: DiyForm = (await getDiyForm(query.value.form_id ?? '')).data ?? { status: 0 }
    return { design, stored: isOffered(design) ? await stored(query.value) : [] }
  }, { open: !needLogin, once: () => busy.value, taken: draw })

  /** What the form was drawn from: the same once more changes nothing. */
  let drawn: string | undefined
  function draw(value?: Asked) {
    const before = drawn
    drawn = value && JSON.stringify(value)
    if (!value || drawn === before) return
    const { design, stored } = value
    data.title = design.title ?? ''
    Object.assign(requestData, { status: Number(design.status), error: design.error ?? [], share: design.share ?? '' })
    if (isOffered(design)) {
      Object.assign(data, readDesign(design))
      form.ask(data.value, { stored })
    }
    if (!before) entries.restore()
    loaded?.(query.value)
  }

  /** Checks the form first, so that a guest logs in once and for something that can be sent. */
  const submit = () => run(async () => {
    if (sending.value || !(await form.check())) return
    entries.approve()
    if (!getToken()) return setLoginBack()
    const [isHere, now, checked] = [markPage(), takeIdentity(), drawn]
    if (!(await record.renew()) || !now.holds() || !record.value || !isOffered(record.value.design)) return
    // Who has left the page by now has seen their tap taken.
    if (isHere() && drawn !== checked && !(await form.check())) return
    await submitOnce({ form_id: query.value.form_id!, formField: form.rows() }, isHere)
  })

  return {
    getLoading: () => record.loading,
    read: reactive({ loading: computed(() => record.loading), failed: computed(() => record.failed), refusal: computed(() => record.refusal), locked: checking }) as ReadState,
    data,
    requestData,
    submit,
    busy,
    pageStyle: () => pageStyle(data.global),
    clearStorage: () => entries.clear(),

    /** The callback runs whenever the form has come or changed, before it is shown. */
    onLoad: (callback: (query: LoadQuery) => void) => { loaded = callback },
    /** On every later show. */
    onShow: (callback: (query: LoadQuery) => void) => onShow(() => {
      if (record.value) callback(query.value)
    }),
    onUnload: (callback: () => void) => onUnload(callback),
  }
}
