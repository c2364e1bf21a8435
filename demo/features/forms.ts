/*
 * Turns shop forms into page designs and keeps what members send in. Reading and writing records
 * goes through the shared form helpers with the caller's member id. One form, named by the
 * member's own form_id, is special: its latest record is remembered on the member.
 */
import type { FormDesign } from '../data/forms'
import { fieldsOf, findForm, findRecord, keepRecord, type FormSent } from '../forms'
import { body, member, ok, query, type Api } from '../kit'

/** The form as a page design: its fields in white cards, between what the shop put around them. */
function designOf(form: FormDesign) {
  const fields = fieldsOf(form)
  // The second index runs on across all cards, so fieldsOf must return the fields in card order.
  // The first field of a card gets a gap of 10 and rounded top corners, but the first card has no
  // gap when form.before exists.
  const cards = form.cards.flatMap((card, place) => card.map((_, index) => ({
    componentStartBgColor: '#FFFFFF',
    margin: { top: index || !place && form.before ? 0 : 10, bottom: 0, both: 12 },
    topRounded: index ? 0 : 12,
    bottomRounded: index === card.length - 1 ? 12 : 0,
  }))).map((box, index) => ({ ...box, ...fields[index] }))
  // An item picks up the field with the same componentName, and its own values win.
  const around = (items: Record<string, unknown>[] = []) => items.map(item => ({ id: `${item.componentName}_${form.id}`, ...fields.find(({ componentName }) => componentName === item.componentName), ...item }))
  return {
    global: { title: form.title, pageStartBgColor: '#F6F6F6', bottomTabBar: { isShow: false } },
    value: [...around(form.before), ...cards, ...around(form.after)],
  }
}

export default function formsFeature(api: Api) {
  api.get('diy/form', (call) => {
    const form = findForm(query(call).form_id)
    return ok({ form_id: form.id, status: form.status, error: form.error, title: form.title, share: '', value: JSON.stringify(designOf(form)) })
  })

  api.get('diy/form/record', (call) => {
    const { form_id, rows } = findRecord(call, member(call).member_id, query(call).record_id)
    return ok({ form_id, recordsFieldList: rows })
  })

  api.get('diy/form/member_record', (call) => {
    const { member_id, form_record_id } = member(call)
    return ok(form_record_id ? { formField: findRecord(call, member_id, form_record_id).rows } : {})
  })

  api.post('diy/form/record', async (call) => {
    const current = member(call)
    const sent = await body<FormSent>(call)
    const record_id = keepRecord(call, current.member_id, sent)
    // member_record finds the filled-in member form through this id.
    if (Number(sent.form_id) === current.form_id) current.form_record_id = record_id
    return ok({ record_id }, '提交成功')
  })

  api.put('diy/form/record', async (call) => {
    const { member_id } = member(call)
    const { record_id, ...sent } = await body<FormSent & { record_id?: unknown }>(call)
    // Passing the id of the record found makes keepRecord work on that record; the lookup also
    // uses the member's id.
    keepRecord(call, member_id, sent, findRecord(call, member_id, record_id).record_id)
    return ok(null, '保存成功')
  })
}
