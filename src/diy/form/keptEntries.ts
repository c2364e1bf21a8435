import { onShow } from '@dcloudio/uni-app'
import { watch } from 'vue'
import { takeIdentity } from '@/stores/identity'
import { useMemberStore } from '@/stores/member'
import { typedRecord } from '@/utils/memberRecord'
import type { Form, StoredField } from './form'

/**
 * Keeps what the member changes in a form on the phone, under a name that the page gives. `gone` runs when a login has ended and
 * taken entries with it.
 */
export function keepEntries(form: Form, name: () => string | undefined, gone = () => {}) {
  const member = useMemberStore()
  /** Under which login the entries in the form were typed; a guest's go along into the next one. */
  let login = takeIdentity()
  /** "kept": found on the phone or approved by the form's check; "typed": changed since. */
  let entries: 'none' | 'kept' | 'typed' = 'none'

  /** Where the entries are now; nothing while there is no form. */
  function place() {
    const key = form.fields.value.length && name()
    return key ? typedRecord<{ formField: StoredField[] }>(key) : undefined
  }

  const toStore = (rows: StoredField[]) => ({ formField: rows.map(({ field_key, field_value }) => ({ field_key, field_value })) })

  function save() {
    if (entries !== 'none') place()?.write(toStore(form.changed()))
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
    form.restore(kept)
    keep('kept')
    return true
  }

  form.onTyped(() => keep('typed'))

  watch([() => member.token, () => member.info?.member_id], () => {
    const isAnother = !!login.token && !login.holds()
    const ended = isAnother && !member.token && entries !== 'none'
    login = takeIdentity()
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
    /** They have served. What was written since, on another page, stays. */
    clear(served: StoredField[] = form.rows()) {
      entries = 'none'
      const isServed = (row: StoredField) => served.some(({ field_key, field_value }) => field_key === row.field_key && field_value === row.field_value)
      if (readKept()?.every(isServed)) place()?.remove()
    },
  }
}
