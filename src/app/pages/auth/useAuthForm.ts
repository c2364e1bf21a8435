import { reactive, readonly, ref } from 'vue'
import { translate } from '@/locale'
import { isRefusal, UNSENT } from '@/utils/request'
import { showToast } from '@/utils/toast'

/** The faults of a form, shown once their field was left or the form sent, and its one request at a time. */
export function useAuthForm(faults: () => Record<string, string>) {
  const shown = reactive(new Set<string>())
  const busy = ref(false)
  const isUnanswered = ref(false)

  const errorOf = (field: string) => {
    const fault = shown.has(field) && faults()[field]
    return fault ? translate(fault) : ''
  }

  /** For a field that was left; an empty one may still be filled in. */
  const check = (field: string, value: string) => {
    if (value) shown.add(field)
  }

  /** Stays busy after a success, because the page is being left; `send` gives false when it isn't. */
  async function submit(send: () => Promise<unknown>) {
    if (busy.value) return
    const all = faults()
    Object.keys(all).forEach(field => shown.add(field))
    const fault = Object.values(all).find(Boolean)
    if (fault) return showToast(translate(fault))
    busy.value = true
    isUnanswered.value = false
    try {
      busy.value = (await send()) !== false
    } catch (failure) {
      busy.value = false
      isUnanswered.value = failure !== UNSENT && !isRefusal(failure)
    }
  }

  /** Another way in than the form: two logins at once could end with either member. */
  async function enterBy(login: () => Promise<unknown>) {
    if (busy.value) return
    busy.value = true
    await login().finally(() => { busy.value = false })
  }

  return { busy: readonly(busy), isUnanswered: readonly(isUnanswered), errorOf, check, submit, enterBy }
}
