import { onShow } from '@dcloudio/uni-app'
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
 * and those of the guest that they were until just now. `gone` runs when a login has ended and taken entries with it.
 */
export function keepEntries(form: Form, name: () => string | undefined, gone = () => {}) {
  const member = useMemberStore()
  /** Until the member has been read, the one whom the phone knows by this login, if any. */
  const owner = computed(() => {
    if (!member.token) return ''
    const id = member.info?.member_id || uni.getStorageSync('wap_member_id')
    return id ? String(id) : undefined
  })
  /** Whose entries stand in the form. */
  let writer = ''
  /** "kept": found on the phone or approved by the form's check; "typed": changed since. */
  let entries: 'none' | 'kept' | 'typed' = 'none'

  /** Where the entries are now; nothing while there is no form, or nobody knows whose it is. */
  const place = () => (owner.value !== undefined && form.fields.value.length ? name() : undefined)

  function save() {
    const key = place()
    if (entries === 'none' || !key) return
    const formField = form.rows().map(({ field_key, field_value }) => ({ field_key, field_value }))
    uni.setStorageSync(key, { member_id: owner.value!, formField } satisfies Kept)
  }

  function keep(as: 'kept' | 'typed') {
    entries = as
    save()
  }

  function readKept(): StoredField[] | undefined {
    const key = place()
    const { member_id, formField } = readJson<Partial<Kept>>(key && uni.getStorageSync(key), {})
    return member_id && member_id !== owner.value ? undefined : formField
  }

  /** Fills the form with what the phone has, and tells whether there was anything. */
  function find(): boolean {
    const kept = readKept()
    if (!kept) return false
    form.fill(kept)
    keep('kept')
    return true
  }

  form.onTyped(() => keep('typed'))

  watch(owner, (now) => {
    if (now === undefined) return
    const isAnother = writer !== '' && writer !== now
    const ended = isAnother && !now && entries !== 'none'
    writer = now
    if (isAnother) {
      entries = 'none'
      form.reset()
    }
    if (entries === 'none') find()
    else save()
    if (ended) gone()
  }, { immediate: true })

  // Another SKU of the same goods: what was just typed goes along, all else gives way to what that SKU has. A mere look
  // at a SKU changes nothing of what it has: it may lie in the cart like that.
  watch(name, () => { if (entries === 'typed' ? !readKept() : !find()) save() }, { flush: 'post' })

  // The checkout above may have changed the entries, or sent them with an order.
  onShow(() => { if (entries === 'kept' && place() && !find()) entries = 'none' })

  return {
    /** To be called whenever a design has come. */
    restore() {
      entries = 'none'
      find()
    },
    approve: () => keep('kept'),
    clear() {
      entries = 'none'
      const key = name()
      if (key) uni.removeStorageSync(key)
    },
  }
}
