import { onLoad, onShow, onUnload } from '@dcloudio/uni-app'
import { computed, provide, reactive, ref, shallowReactive } from 'vue'
import { type DiyForm, type FormEntries, getDiyForm } from '@/api/site'
import { createForm, formKey, isOffered } from '@/diy/form/form'
import { keepEntries } from '@/diy/form/keptEntries'
import { createSubmit, type SubmitOptions } from '@/hooks/createSubmit'
import { registerRead, type ReadState } from '@/hooks/pageReads'
import { createBusy } from '@/utils/async'
import { getToken, getTopPage, type LoadQuery } from '@/routing/currentPage'
import type { DiyPageData } from '@/diy/design'
import { setLoginBack } from '@/routing/loginBack'
import { refusalText, type ApiResponse } from '@/utils/request'
import { pageStyle, readDesign } from '../useDiy'

interface DiyFormOptions<Reply> extends Pick<SubmitOptions<FormEntries, Reply>, 'isDone' | 'sent'> {
  needLogin?: boolean
  /** Under which name the phone keeps the entries until they are sent. */
  storageName: (query: LoadQuery) => string
  /** Sends the checked entries. */
  send: (entries: FormEntries, query: LoadQuery) => Promise<ApiResponse<Reply>>
}

/** A page that is a form: the form of the query's `form_id`, loaded once, so that what is filled in stays. */
export function useDiyForm<Reply>({ needLogin = false, storageName, send, sent, isDone }: DiyFormOptions<Reply>) {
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
  const state = ref<'loading' | 'ready' | 'failed'>('loading')
  const refusal = ref('')
  let page: ReturnType<typeof getTopPage>
  // What a member has filled in waits on the phone until they are back.
  const entries = keepEntries(form, () => storageName(query.value), () => { if (page === getTopPage()) setLoginBack() })
  let loaded: ((query: LoadQuery) => unknown) | undefined

  async function load() {
    if (needLogin && !getToken()) return
    state.value = 'loading'
    const token = getToken()
    try {
      // One that the shop has taken away can't be filled in either.
      const design: DiyForm = (await getDiyForm(query.value.form_id ?? '')).data ?? { status: 0 }
      data.title = design.title ?? ''
      Object.assign(requestData, { status: Number(design.status), error: design.error ?? [], share: design.share ?? '' })
      if (isOffered(design)) {
        Object.assign(data, readDesign(design))
        form.ask(data.value)
      }
      await loaded?.(query.value)
      entries.restore()
      state.value = 'ready'
    } catch (failure) {
      // Guests may fill it in, too: an ended login is no reason to fail.
      if (token && !getToken()) return load()
      refusal.value = refusalText(failure)
      state.value = 'failed'
    }
  }
  registerRead(() => state.value === 'failed', load)

  /** Checks the form first, so that a guest logs in once and for something that can be sent. */
  const submit = () => run(async () => {
    if (sending.value || !(await form.check())) return
    entries.approve()
    if (!getToken()) return setLoginBack()
    await submitOnce({ form_id: query.value.form_id!, formField: form.rows() })
  })

  return {
    getLoading: () => state.value === 'loading',
    read: reactive({ loading: computed(() => state.value === 'loading'), failed: computed(() => state.value === 'failed'), refusal, locked: checking }) as ReadState,
    data,
    requestData,
    submit,
    busy,
    pageStyle: () => pageStyle(data.global),
    /** Puts stored values into the form. */
    fill: form.fill,
    clearStorage: () => entries.clear(),

    /** The callback runs once the form is there, and before it is shown; if it fails, the page has failed to load. */
    onLoad: (callback?: (query: LoadQuery) => unknown) => {
      loaded = callback
      onLoad((options) => {
        query.value = { ...options }
        page = getTopPage()
        void load()
      })
    },
    /** On every later show. */
    onShow: (callback?: (query: LoadQuery) => void) => onShow(() => {
      if (state.value === 'ready') callback?.(query.value)
    }),
    onUnload: (callback: () => void) => onUnload(callback),
  }
}
