import { onShow } from '@dcloudio/uni-app'
import { watch } from 'vue'
import { useMemberStore } from '@/stores/member'
import { recordOwner, typedRecord } from '@/utils/memberRecord'
import type { Form, StoredField } from './form'

/**
 * Keeps what is typed into a form on the phone, under a name that the page gives. `gone` runs when a login has ended and
 * taken entries with it.
 */
export function keepEntries(form: Form, name: () => string | undefined, gone = () => {}) {
  const member = useMemberStore()
  /** Whose entries stand in the form. */
  let writer = ''
  /** "kept": found on the phone or approved by the form's check; "typed": changed since. */
  let entries: 'none' | 'kept' | 'typed' = 'none'

  /** Where the entries are now; nothing while there is no form, or nobody knows whose it is. */
  function place() {
    const key = recordOwner() !== undefined && form.fields.value.length && name()
    return key ? typedRecord<{ formField: StoredField[] }>(key) : undefined
  }

  function save() {
    if (entries === 'none') return
    place()?.write({ formField: form.rows().map(({ field_key, field_value }) => ({ field_key, field_value })) })
  }

  function keep(as: 'kept' | 'typed') {
    entries = as
    save()
  }

  const readKept = () => place()?.read()?.formField

  /** Fills the form with what the phone has, and tells whether there was anything. */
  function find(): boolean {
    const kept = readKept()
    if (!kept) return false
    form.fill(kept)
    keep('kept')
    return true
  }

  form.onTyped(() => keep('typed'))

  watch([() => member.token, () => member.info?.member_id], () => {
    const now = recordOwner()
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
      if (key) typedRecord(key).remove()
    },
  }
}
