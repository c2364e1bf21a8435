import { computed, watch } from 'vue'
import { useMemberStore } from '@/stores/member'
import { readJson } from '@/utils/json'
import type { Form, StoredField } from './form'

interface Kept {
  /** Empty for a guest's. */
  member_id: string
  formField: StoredField[]
}

/**
 * Keeps what is typed into a form on the phone, under a name that the page gives. A member finds only their own entries
 * and those of the guest that they were until just now.
 */
export function keepEntries(form: Form, name: () => string | undefined) {
  const member = useMemberStore()
  /** Nothing while the member is still being read. */
  const owner = computed(() => (member.info ? String(member.info.member_id) : member.token ? undefined : ''))
  /** Whose entries stand in the form. */
  let writer = ''
  /** There is something worth keeping: typed, found on the phone or approved by the form's check. */
  let worthKeeping = false

  function save() {
    const key = name()
    if (!worthKeeping || !key || owner.value === undefined || !form.fields.value.length) return
    const formField = form.rows().map(({ field_key, field_value }) => ({ field_key, field_value }))
    uni.setStorageSync(key, { member_id: owner.value, formField } satisfies Kept)
  }

  /** Fills the form with what the phone has; call it whenever a design has come. */
  function restore() {
    worthKeeping = false
    const key = name()
    if (!key || owner.value === undefined || !form.fields.value.length) return
    const kept = readJson<Partial<Kept>>(uni.getStorageSync(key), {})
    if (!kept.formField || (kept.member_id && kept.member_id !== owner.value)) return
    form.fill(kept.formField)
    keep()
  }

  function keep() {
    worthKeeping = true
    save()
  }

  form.onTyped(keep)

  watch(owner, now => {
    if (now === undefined) return
    const another = writer !== '' && writer !== now
    writer = now
    if (another) {
      worthKeeping = false
      form.reset()
    }
    if (worthKeeping) save()
    else restore()
  }, { immediate: true })

  // Another SKU of the same goods: what was filled in goes along.
  watch(name, () => (worthKeeping ? save() : restore()), { flush: 'post' })

  return {
    restore,
    keep,
    clear() {
      worthKeeping = false
      const key = name()
      if (key) uni.removeStorageSync(key)
    },
  }
}
