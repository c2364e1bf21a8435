/*
 * Checks how the values of form fields are judged, stored, read back and shown, mostly through
 * tables with one case per row. Stored text is the hub: storedText makes it from what was typed,
 * readStored turns it back into a value for the control, and shownValue turns it into text,
 * pictures, videos, files or a table. A last argument of true asks shownValue to mask private
 * parts. Where the kind of a field isn't known, kindOf derives one from the stored text alone.
 */
import { describe, expect, it } from 'vitest'
import { forms } from '../../demo/data/forms'
import { type FieldItem, faultOf, fieldTypes, kindOf, readStored, type Shown, shownValue, storedText } from '@/diy/form/fields'

/**
 * Required by default, so that empty values are refused. A row that passes its own field replaces
 * name and required together, as the one for FormPrivacy does.
 */
const field = (componentName: string, settings: Partial<FieldItem> = {}): FieldItem =>
  ({ id: 'a', componentName, field: { name: '项目', required: 1 }, ...settings })

const address = { area: '浙江省杭州市余杭区', address: '榆荫路18号', area_id: 330110 }
/**
 * The second row has an empty cell but still counts as filled. The test adds a wholly blank row,
 * and only that one must vanish on storing.
 */
const table = { columns: ['名字', '年龄'], rows: [['豆豆', '3'], ['', '2']] }

// Typed into the control → kept as this text → read like this, and like this by others.
it.each<[string, unknown, string, Shown, Shown?]>([
  ['FormInput', ' 007 ', '"007"', { text: '007' }],
  ['FormInput', '[1]', '"[1]"', { text: '[1]' }],
  ['FormTextarea', '两行\n字', '"两行\\n字"', { text: '两行\n字' }],
  ['FormNumber', '0123', '0123', { text: '0123' }],
  ['FormNumber', 0, '0', { text: '0' }],
  ['FormNumber', '6222021234567890123', '6222021234567890123', { text: '6222021234567890123' }],
  ['FormIdentity', '33010619940618004X', '33010619940618004X', { text: '33010619940618004X' }, { text: '3301**********004X' }],
  ['FormMobile', '13812346207', '"13812346207"', { text: '13812346207' }, { text: '138****6207' }],
  ['FormRadio', '租住', '"租住"', { text: '租住' }],
  ['FormCheckbox', ['封窗', '猫粮'], '["封窗","猫粮"]', { text: '封窗、猫粮' }],
  ['FormDate', '2025-06-21', '"2025-06-21"', { text: '2025-06-21' }],
  ['FormTimeScope', { start: '09:00', end: '11:30' }, '{"start":"09:00","end":"11:30"}', { text: '09:00 至 11:30' }],
  ['FormImage', ['upload/a.jpg'], '["upload/a.jpg"]', { pictures: ['upload/a.jpg'] }],
  ['FormVideo', ['upload/a.mp4'], '["upload/a.mp4"]', { videos: ['upload/a.mp4'] }],
  ['FormFile', [{ url: 'upload/a.pdf', name: '同意书.pdf' }], '[{"url":"upload/a.pdf","name":"同意书.pdf"}]', { files: [{ url: 'upload/a.pdf', name: '同意书.pdf' }] }],
  ['FormAddress', address, JSON.stringify(address), { text: '浙江省杭州市余杭区榆荫路18号' }, { text: '浙江省杭州市余杭区****' }],
  ['FormTable', { ...table, rows: [...table.rows, ['', ' ']] }, JSON.stringify(table), { table }],
  ['FormPrivacy', '1', '"1"', { text: '已同意' }],
])('%s: %j is kept as %s', (name, typed, stored, shown, masked = shown) => {
  expect(faultOf(field(name), typed)).toBe('')
  // Numbers are kept as bare text. Read as JSON numbers, 6222021234567890123 would lose digits,
  // being beyond 2^53, and 0123 wouldn't parse at all.
  expect(storedText(name, typed)).toBe(stored)
  expect(shownValue(name, stored, false)).toEqual(shown)
  // Rows without a fifth entry expect the same with and without masking.
  expect(shownValue(name, stored, true)).toEqual(masked)
  // What is opened again and sent unchanged stays the same.
  expect(storedText(name, readStored(name, stored))).toBe(stored)
})

it.each([
  ['FormInput', {}, '  ', '请填写项目'],
  ['FormNumber', {}, '12a', '请输入数字'],
  ['FormNumber', { min: 0, max: 60 }, '61', '不能大于60'],
  ['FormNumber', { min: 1 }, '0', '不能小于1'],
  ['FormMobile', {}, '12800001111', '请输入正确的手机号'],
  ['FormEmail', {}, 'a@b', '请输入正确的邮箱'],
  ['FormIdentity', {}, '330106199406180041', '请输入正确的身份证号'],
  ['FormRadio', {}, '', '请选择项目'],
  ['FormCheckbox', { min: 2 }, ['封窗'], '请至少选择2项'],
  ['FormCheckbox', { max: 1 }, ['封窗', '猫粮'], '最多选择1项'],
  ['FormDateScope', {}, { start: '2025-06-02', end: '' }, '请选择开始和结束'],
  ['FormDateScope', {}, { start: '2025-06-02', end: '2025-06-01' }, '结束不能早于开始'],
  ['FormImage', {}, [], '请上传项目'],
  ['FormAddress', {}, { area: '', address: '榆荫路18号' }, '请选择所在地区'],
  ['FormAddress', {}, { area: '浙江省杭州市余杭区' }, '请填写详细地址'],
  ['FormTable', {}, { columns: ['名字'], rows: [['']] }, '请填写项目'],
  ['FormPrivacy', { field: { name: '隐私协议' } }, '', '请先阅读并同意隐私协议'],
])('%s %j: %j is refused with "%s"', (name, settings, typed, fault) => {
  // The refused identity number differs from the accepted one above only in its last place, the
  // check digit, so digits and length alone don't suffice. The limits themselves are allowed: with
  // a max of 60, 61 is the first whole number refused.
  expect(faultOf(field(name, settings), typed)).toBe(fault)
})

describe('stored texts', () => {
  it.each([
    ['FormInput', '13812346207', '13812346207'],
    ['FormInput', 'true', 'true'],
    ['FormInput', 'null', 'null'],
    ['FormInput', '0123', '0123'],
    ['FormInput', '没有引号', '没有引号'],
    ['FormInput', '""', undefined],
    ['FormInput', '["像一个列表"]', '["像一个列表"]'],
    ['FormNumber', '"12"', '"12"'],
    ['FormImage', 'upload/a.jpg', ['upload/a.jpg']],
    ['FormDateScope', '"昨天"', undefined],
    ['FormOfTomorrow', '1', undefined],
  ])('%s %s is read as %j', (name, stored, value) => {
    // Text that happens to be valid JSON, such as true or null, must stay text in an input. A bare
    // path becomes a list of one picture, while a value that doesn't fit its kind, or a kind
    // nobody knows, gives undefined.
    expect(readStored(name, stored)).toEqual(value)
  })

  it('an identity number of the private kind is never shown whole', () => {
    // Masked although false is passed, unlike FormIdentity, which is shown whole in that case.
    expect(shownValue('FormIdentityPrivacy', '"33010619940618004X"', false)).toEqual({ text: '3301**********004X' })
  })
})

it.each<[string, Shown]>([
  ['"13812346207"', { text: '13812346207' }],
  ['0123', { text: '0123' }],
  ['"33010619940618004X"', { text: '3301**********004X' }],
  ['["封窗","猫粮"]', { text: '封窗、猫粮' }],
  ['["upload/a.jpg"]', { pictures: ['upload/a.jpg'] }],
  ['["upload/a.mp4"]', { videos: ['upload/a.mp4'] }],
  ['[{"url":"upload/a.pdf","name":"同意书.pdf"}]', { files: [{ url: 'upload/a.pdf', name: '同意书.pdf' }] }],
  [JSON.stringify(address), { text: '浙江省杭州市余杭区榆荫路18号' }],
  [JSON.stringify(table), { table }],
])('%s can be read without knowing the kind of its field', (stored, shown) => {
  // No masking is asked for, yet the identity number comes out masked because of the kind derived
  // from it. The mobile number is taken for ordinary text and stays whole.
  expect(shownValue(kindOf(stored), stored, false)).toEqual(shown)
})

it('the demo asks for every kind of field', () => {
  const { cards, after = [] } = forms[0]!
  // Further kinds in the demo are fine. The test fails only when one of fieldTypes is missing
  // there.
  expect([...cards.flat(), ...after].map(({ componentName }) => componentName)).toEqual(expect.arrayContaining(Object.keys(fieldTypes)))
})
