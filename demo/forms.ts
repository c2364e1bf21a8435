/*
 * Turns form designs into rows of fields, checks what members send against them and keeps the
 * results as records. The keys made by fieldsOf tie it together: answers are matched and
 * duplicates are found by them, so moving a field in a design changes what stored rows refer to.
 */
import { forms, goodsForms, serviceForm, type FormDesign, type FormField } from './data/forms'
import type { Goods } from './data/goods'
import { fail, worldState, type Call } from './kit'

export interface FormRow {
  field_key: string
  field_type: string
  field_name: string
  field_value: string
  field_required: number
  field_unique: number
  privacy_protection: number
}

export interface FormSent { form_id?: string | number, relate_id?: string | number, formField?: Partial<FormRow>[] }

interface FormRecord { record_id: number, member_id: number, form_id: number, rows: FormRow[] }

/**
 * Goods without a form give a falsy result, which callers can use as a test.
 */
export const formOf = (goods: Goods) => goodsForms[goods.id] ?? ''
/**
 * One virtual item is enough for the whole order to need the service form.
 */
export const formOfOrder = (goods: Goods[]) => (goods.some(({ kind }) => kind === 'virtual') ? serviceForm : '')

export function findForm(id: unknown): FormDesign {
  const form = forms.find(design => design.id === Number(id))
  if (!form) throw fail('表单不存在')
  return form
}

/** The fields of a form with their keys, in the order in which they stand. */
export const fieldsOf = ({ id, cards, after = [] }: FormDesign) =>
  [...cards.flat(), ...after.filter((item): item is FormField => 'field' in item)].map((item, index) => ({ ...item, id: `field_${id}_${index + 1}` }))

/**
 * Name and flags come from the design, so a sender can't loosen the rules through their own row.
 */
const rowOf = (item: FormField & { id: string }, value = ''): FormRow => ({
  field_key: item.id,
  field_type: item.componentName,
  field_name: item.field.name,
  field_value: value,
  field_required: item.field.required,
  field_unique: item.field.unique,
  privacy_protection: item.field.privacyProtection,
})

const filled = (record_id: number, member_id: number, form_id: number, values: unknown[]): FormRecord => ({
  record_id, member_id, form_id,
  rows: fieldsOf(findForm(form_id)).map((item, index) => {
    const value = values[index] ?? ''
    // Empty values stay empty text, since JSON would turn them into a pair of quotes that no
    // longer counts as empty. Identity fields are also kept plain; the rest is stored as JSON.
    return rowOf(item, !value || item.componentName === 'FormIdentity' ? String(value) : JSON.stringify(value))
  }),
})

/**
 * Ids run on from 301, and keepRecord continues with 301 plus the length, here 304. That holds
 * only while no record is removed.
 */
export const formRecords = worldState(() => [
  filled(301, 1, 4, ['林小满', '33010619940618004X', '13812346207', { area: '浙江省杭州市余杭区', area_id: 330110, address: '榆荫路18号 蓝庭小区3幢502室' }, ['营养', '出行']]),
  filled(302, 1, 2, ['豆豆', '已接种', '2025-06-21', '左耳怕水，请轻一点']),
  filled(303, 2, 1, ['周一航', '', '13912348802']),
])

/** Takes in what a member sent, as strictly as the server would, and gives the number of its record. */
export function keepRecord(call: Call, member_id: number, { form_id, formField = [] }: FormSent, record_id = 0): number {
  const form = findForm(form_id)
  if (form.status !== 1) throw fail(form.error[0]?.title ?? '表单已停用')
  const records = formRecords(call)
  const rows = fieldsOf(form).map((item) => {
    // A field that wasn't sent becomes empty text, so the check for required fields catches it.
    const row = rowOf(item, String(formField.find(({ field_key }) => field_key === item.id)?.field_value ?? ''))
    if (row.field_required && !row.field_value) throw fail(`请填写${row.field_name}`)
    // The record being edited is left out; otherwise saving it unchanged would clash with its own
    // values.
    const taken = records.some(record => record.record_id !== record_id && record.rows.some(other => other.field_key === row.field_key && other.field_value === row.field_value))
    // Optional unique fields may be empty in many records.
    if (row.field_unique && row.field_value && taken) throw fail(`该${row.field_name}已提交过`)
    return row
  })
  // Reached only when each field has passed, so a refused form changes nothing. The default
  // record_id of 0 matches no record and leads to a new one.
  const known = records.find(record => record.record_id === record_id)
  if (known) known.rows = rows
  else records.push({ record_id: 301 + records.length, member_id, form_id: form.id, rows })
  return known?.record_id ?? records.at(-1)!.record_id
}

export function findRecord(call: Call, member_id: number, id: unknown) {
  // Another member's record is reported just like one that doesn't exist.
  const record = formRecords(call).find(row => row.record_id === Number(id) && row.member_id === member_id)
  if (!record) throw fail('没有找到这份表单')
  return record
}
