import { ref, watch } from 'vue'
import { type FormEntries, getDiyForm } from '@/app/api'
import { translate } from '@/locale'
import { createTicket } from '@/utils/async'
import { showToast } from '@/utils/toast'

export interface FormBlockProps {
  /** Empty or 0: there is no form, and nothing is asked. */
  form_id?: number | string
  /** What it is filled in for, such as a SKU; comes back in `getData` as it is. */
  relate_id?: number | string
  /** Under which name the phone keeps the entries until the order is made. */
  storage_name?: string
  /** "none": the fields stand in a card or sheet of the page; else the form is a card of its own. */
  form_border?: string
}

export function useFormBlock(props: FormBlockProps) {
  const state = ref<'none' | 'loading' | 'ready' | 'failed'>('none')
  const loads = createTicket()

  async function load() {
    const isLatest = loads.take()
    if (!Number(props.form_id)) return void (state.value = 'none')
    state.value = 'loading'
    const form = await getDiyForm(props.form_id!).then(({ data }) => data, () => undefined)
    if (!isLatest()) return
    state.value = !form ? 'failed' : Number(form.status) === 1 && !form.error?.length ? 'ready' : 'none'
  }
  watch(() => props.form_id, load, { immediate: true })

  /** Whether the member may go on; if not, they have been told why. Answers at once. */
  function verify(): boolean {
    if (state.value === 'none' || state.value === 'ready') return true
    showToast(translate(state.value === 'loading' ? 'diyForm.loading' : 'diyForm.failed'))
    if (state.value === 'failed') void load()
    return false
  }

  /** What to send with the order; an empty record where no form is asked for. */
  function getData(): Partial<FormEntries> {
    return state.value === 'none' ? {} : { form_id: props.form_id, relate_id: props.relate_id, formField: [] }
  }

  /** Forgets the entries on the phone, once the order is made. */
  function clearStorage() {
    if (props.storage_name) uni.removeStorageSync(props.storage_name)
  }

  /** Reads the form again if that failed; what was filled in stays. */
  function refresh() {
    if (state.value === 'failed') void load()
  }

  return { state, load, verify, getData, clearStorage, refresh }
}
