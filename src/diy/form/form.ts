import { computed, inject, type InjectionKey, reactive, ref, shallowRef } from 'vue'
import type { DiyForm, FormFieldRow } from '@/api/site'
import { awaitUploads } from '@/hooks/useUploads'
import { markPage } from '@/routing/currentPage'
import { withoutPicked } from '@/utils/picked'
import { isOn } from '@/utils/record'
import { type FieldItem, faultOf, fieldTypes, nameOf, readStored, stillOffered, storedText } from './fields'

/** A form that isn't offered can't be filled in by anybody now. */
export const isOffered = ({ status, error }: DiyForm) => Number(status) === 1 && !error?.length

export type StoredField = Pick<FormFieldRow, 'field_key' | 'field_value'>

let forms = 0

/** One form on a page: what is asked, what was typed, and what is wrong with it. */
export function createForm() {
  const id = `form-${++forms}`
  const fields = shallowRef<FieldItem[]>([])
  /** What was typed, by the fields' ids. */
  const values = reactive<Record<string, unknown>>({})
  /** The first wrong field of the last check, until somebody works on it. */
  const wrong = ref<{ key: string; text: string }>()
  const { settled, isComplete } = awaitUploads()
  /** Rises when somebody else begins: what its controls remember goes too. */
  const beginning = ref(0)
  /** What stands in each field as long as nobody has touched it. */
  let untouched: Record<string, string> = {}
  const listeners: (() => void)[] = []

  /**
   * Takes over the fields among a design's widgets, with what the server has in them; an embedded form leaves out what only
   * fits a page of its own. What the member has changed meanwhile stays.
   */
  function ask(items: FieldItem[], { embedded = false, stored }: { embedded?: boolean, stored?: StoredField[] } = {}) {
    const mine = changed().map(({ field_key }) => [field_key, values[field_key]] as const)
    fields.value = items.filter(({ componentName, componentIsShow }) => {
      const type = fieldTypes[componentName]
      return type && componentIsShow !== false && !(embedded && type.pageOnly)
    })
    begin(stored)
    for (const [key, value] of mine) {
      const item = fields.value.find(({ id }) => id === key)
      if (item) values[key] = stillOffered(item, value)
    }
  }

  function reset() {
    beginning.value++
    begin()
  }

  function begin(stored: StoredField[] = []) {
    wrong.value = undefined
    // A choice that staff have taken away since is nobody's answer.
    for (const item of fields.value) values[item.id] = stillOffered(item, item.field?.value)
    fill(stored)
    untouched = Object.fromEntries(rows().map(({ field_key, field_value }) => [field_key, field_value]))
  }

  /** Puts stored texts in, each where its field still is; an empty one empties its field. */
  function fill(stored: StoredField[]) {
    for (const { field_key, field_value } of stored) {
      const item = fields.value.find(({ id: key }) => key === field_key)
      // What says the same stays as it was typed.
      if (!item || field_value === storedText(item.componentName, values[field_key])) continue
      const value = stillOffered(item, readStored(item.componentName, field_value))
      if (value !== undefined || !field_value) values[field_key] = value
    }
  }

  /** Puts in what `changed` gave before; all else is as at the beginning. */
  function restore(mine: StoredField[]) {
    const texts = { ...untouched, ...Object.fromEntries(mine.map(({ field_key, field_value }) => [field_key, field_value])) }
    fill(Object.entries(texts).map(([field_key, field_value]) => ({ field_key, field_value })))
  }

  function type(item: FieldItem, value: unknown) {
    values[item.id] = value
    if (wrong.value?.key === item.id) wrong.value = undefined
    listeners.forEach(tell => tell())
  }

  /** Whether all is well, once no file is on its way any more; if not, the first wrong field says what is missing and comes into view. */
  async function check(): Promise<boolean> {
    wrong.value = undefined
    const isHere = markPage()
    await settled()
    if (!isHere()) return false
    for (const item of fields.value) {
      const text = faultOf(item, withoutPicked(values[item.id]))
      if (text) {
        wrong.value = { key: item.id, text }
        return false
      }
    }
    if (!(await isComplete())) return false
    // What it goes without is gone from it.
    for (const { id } of fields.value) values[id] = withoutPicked(values[id])
    return true
  }

  const rows = (): FormFieldRow[] => fields.value.map(item => ({
    field_key: item.id,
    field_type: item.componentName,
    field_name: nameOf(item),
    field_value: storedText(item.componentName, values[item.id]),
    field_required: isOn(item.field?.required),
    field_unique: isOn(item.field?.unique),
    privacy_protection: isOn(item.field?.privacyProtection),
  }))
  const changed = () => rows().filter(({ field_key, field_value }) => field_value !== untouched[field_key])

  return {
    id,
    fields,
    values,
    beginning,
    wrong: computed(() => wrong.value),
    ask,
    reset,
    restore,
    type,
    check,
    rows,
    changed,
    onTyped: (tell: () => void) => { listeners.push(tell) },
  }
}

export type Form = ReturnType<typeof createForm>

export interface FormAround {
  form: Form
  /** Leads a guest to the login and back to this form. */
  askLogin: () => void
  /** The form's own page sends it; elsewhere it goes along with an order. */
  submit?: () => void
  /** It is being sent. */
  busy?: () => boolean
}

/** How a widget finds the form it stands in. */
export const formKey = Symbol('form') as InjectionKey<FormAround>
export const useForm = () => inject(formKey, undefined)
