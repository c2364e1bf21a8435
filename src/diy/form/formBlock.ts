import { provide, ref, watch } from 'vue'
import { type FormEntries, getDiyForm } from '@/api/site'
import { readDesign } from '@/diy/useDiy'
import { registerRead } from '@/hooks/pageReads'
import { translate } from '@/locale'
import { createTicket, singleFlight } from '@/utils/async'
import { getCurrentPage } from '@/routing/currentPage'
import { setLoginBack } from '@/routing/loginBack'
import { showToast } from '@/utils/toast'
import { createForm, formKey, isOffered } from './form'
import { keepEntries } from './keptEntries'

export interface FormBlockProps {
  /** Empty or 0: there is no form, and nothing is asked. */
  form_id?: number | string
  /** The SKU that it is filled in for, if any; comes back in `getData` as it is. */
  relate_id?: number | string
  /** Under which name the phone keeps the entries until the order is made. */
  storage_name?: string
  /** "none": the fields stand in a card or sheet of the page; else the form is a card of its own. */
  form_border?: string
}

/** A form within something else. `prepare` brings what the fields are drawn with. */
export function useFormBlock(props: FormBlockProps, prepare: () => Promise<unknown> = async () => {}) {
  const state = ref<'none' | 'loading' | 'ready' | 'failed'>('none')
  const form = createForm()
  // Two forms may come under one name: the shop has changed it, or goods of two activities have SKUs of one number.
  const entries = keepEntries(form, () => props.storage_name && `${props.storage_name}:${props.form_id}`)
  const loads = createTicket()

  /** The page opens again at the SKU that the form is for. */
  function askLogin() {
    const { path, params } = getCurrentPage()
    setLoginBack({ url: path, param: { ...params, sku_id: props.relate_id } })
  }
  provide(formKey, { form, askLogin })

  async function load() {
    const isLatest = loads.take()
    const id = props.form_id
    // The entries of another form don't go along.
    form.ask([])
    if (!id || String(id) === '0') return void (state.value = 'none')
    state.value = 'loading'
    try {
      // A checkout may show one form for several goods.
      const [{ data: design }] = await Promise.all([singleFlight(`diy/form/${id}`, () => getDiyForm(id)), prepare()])
      if (!isLatest()) return
      const isThere = !!design && isOffered(design)
      form.ask(isThere ? readDesign(design).value : [], { embedded: true })
      entries.restore()
      state.value = isThere ? 'ready' : 'none'
    } catch {
      if (isLatest()) state.value = 'failed'
    }
  }
  watch(() => props.form_id, load, { immediate: true })

  registerRead(() => state.value === 'failed', load)

  /** Whether the member may go on; if not, they have been told why. */
  async function verify(): Promise<boolean> {
    if (state.value === 'none') return true
    if (state.value !== 'ready') {
      showToast(translate(state.value === 'loading' ? 'diyForm.loading' : 'diyForm.failed'))
      refresh()
      return false
    }
    if (!(await form.check())) return false
    entries.approve()
    return true
  }

  /** What to send with the order; an empty record where no form is asked for. */
  function getData(): Partial<FormEntries> {
    return state.value === 'none' ? {} : { form_id: props.form_id, relate_id: props.relate_id, formField: form.rows() }
  }

  /** Reads the form again if that failed; what was filled in stays. */
  function refresh() {
    if (state.value === 'failed') void load()
  }

  return { state, form, verify, getData, clearStorage: () => entries.clear(), refresh }
}
