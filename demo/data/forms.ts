/**
 * Describes the forms of the demo as lists of widgets, from a full application with many kinds of
 * field to closed forms without any. Small helpers build the widgets: one for fields, one for the
 * submit button, one for the pet's name that two forms share. A form is then put together from
 * cards of fields, with other widgets before and after them. The last two exports tie forms to
 * goods and services by form id.
 */
type Settings = Record<string, unknown>

export interface FormField extends Settings {
  componentName: string
  /**
   * The three marks are numbers, 0 or 1, not booleans.
   */
  field: { name: string, required: number, unique: number, privacyProtection: number }
}

export interface FormDesign {
  id: number
  title: string
  status: number
  /**
   * May be empty even with status 0, as in form 6, so an empty list doesn't prove that a form is
   * open.
   */
  error: { title: string, type: string, desc: string }[]
  /** Fields that stand together share a card. */
  cards: FormField[][]
  /** Other widgets above and below them. */
  before?: Settings[]
  after?: Settings[]
}

/**
 * These names become keys of `field` below, so they must be spelled exactly like the keys there.
 */
type Marks = 'required' | 'unique' | 'privacyProtection'

/**
 * Sets the marks to 0 first, then spreads a 1 over those that are listed: ['required'] gives
 * required 1, unique 0, privacyProtection 0. Settings come last and sit beside `field`, not inside
 * it, so a setting called componentName or field would replace the one built here.
 */
const field = (componentName: string, name: string, marks: Marks[] = [], settings: Settings = {}): FormField => ({
  componentName,
  field: { name, required: 0, unique: 0, privacyProtection: 0, ...Object.fromEntries(marks.map(mark => [mark, 1])) },
  ...settings,
})

const submit = (text: string) => ({ componentName: 'FormSubmit', btnStyle: { text }, margin: { top: 16, bottom: 16, both: 12 } })
/**
 * Spreading copies the reference, so the forms that use this share one error array. Give a form
 * its own array rather than pushing into this one.
 */
const open = { status: 1, error: [] }

/**
 * Later settings win: form 3 passes its own placeholder and still keeps the limit of 8. A caller
 * that changes the limit has to change the placeholder too, since the 8 is written out in its
 * text.
 */
const petName = (settings: Settings = {}) => field('FormInput', '宠物名字', ['required'], { limit: 8, placeholder: '最多8个字', ...settings })

/** The first one asks for everything that a form can ask for. */
export const forms: FormDesign[] = [
  {
    id: 1, title: '领养申请', ...open,
    before: [{ componentName: 'Text', text: '给它一个家', subText: '请如实填写，志愿者会在三天内联系你', fontSize: 18, fontWeight: 'bold', margin: { top: 12, bottom: 10, both: 16 } }],
    cards: [
      [
        field('FormInput', '姓名', ['required'], { limit: 20 }),
        field('FormWechatName', '微信昵称'),
        field('FormMobile', '手机号', ['required', 'unique', 'privacyProtection']),
        field('FormEmail', '邮箱'),
        field('FormIdentity', '身份证号', ['required', 'privacyProtection']),
        field('FormIdentityPrivacy', '共同领养人', [], { placeholder: '没有可不填' }),
      ],
      [
        field('FormAddress', '居住地址', ['required', 'privacyProtection']),
        field('FormLocation', '小区位置'),
      ],
      [
        field('FormRadio', '住房情况', ['required'], { options: ['自有', '租住', '与家人同住'] }),
        field('FormCheckbox', '已备好的用品', ['required'], { options: ['猫砂盆', '航空箱', '猫粮', '封窗', '猫抓板'], min: 2, placeholder: '至少两样' }),
        field('FormNumber', '养宠年数', ['required'], { min: 0, max: 60, placeholder: '没养过填 0' }),
        field('FormTable', '家中宠物', [], { columns: ['名字', '品种', '年龄'], placeholder: '没有可不填', limit: 5 }),
      ],
      [
        field('FormDate', '接回日期', ['required']),
        field('FormTime', '到店时间'),
        field('FormDateScope', '出差日期'),
        field('FormTimeScope', '方便接听', ['required']),
      ],
      [
        field('FormImage', '居家照片', ['required'], { limit: 3, placeholder: '1 至 3 张' }),
        field('FormVideo', '环境视频'),
        field('FormFile', '证明材料', [], { limit: 2, placeholder: '如房东同意书' }),
        field('FormTextarea', '想说的话', [], { limit: 200 }),
      ],
      [field('FormPrivacy', '隐私协议')],
    ],
    after: [
      { componentName: 'FormPrivacyPop', field: { name: '领养信息保护' }, content: '<p>你填写的身份信息只用于核实领养资格，由门店保管，半年后删除。</p><p>同意后开始填写。</p>' },
      submit('提交申请'),
    ],
  },
  {
    id: 2, title: '到店护理预约', ...open,
    cards: [[
      petName(),
      field('FormRadio', '疫苗', ['required'], { options: ['已接种', '未接种'] }),
      field('FormDate', '预约日期', ['required']),
      field('FormTextarea', '护理须知', [], { limit: 100, placeholder: '皮肤、性格等要留意的' }),
    ]],
    after: [submit('提交')],
  },
  {
    id: 3, title: '刻字', ...open,
    cards: [[petName({ placeholder: '刻在正面，最多8个字' }), field('FormMobile', '联系电话', ['privacyProtection'], { placeholder: '刻在背面，可不填' })]],
  },
  {
    id: 4, title: '养宠资料', ...open,
    cards: [
      [
        field('FormInput', '真实姓名', ['required'], { limit: 20 }),
        field('FormIdentity', '身份证号', ['privacyProtection']),
        field('FormMobile', '紧急联系', ['required', 'privacyProtection'], { placeholder: '联系不上你时拨打' }),
        field('FormAddress', '常住地址', ['privacyProtection']),
      ],
      [field('FormCheckbox', '感兴趣的内容', [], { options: ['营养', '训练', '医疗', '美容', '出行'] })],
    ],
    after: [submit('保存')],
  },
  { id: 5, title: '春日合照征集', status: 0, error: [{ title: '活动已结束', type: '截止时间', desc: '5月31日 24:00' }, { title: '名额已满', type: '名额', desc: '200人' }], cards: [] },
  { id: 6, title: '停用的表单', status: 0, error: [], cards: [] },
]

/** Goods that are made for one pet, and services that need an appointment. */
export const goodsForms: Record<number, number> = { 20: 3, 21: 3 }
/**
 * An id from the list of forms above, like the values of goodsForms; renumbering a form means
 * changing these as well.
 */
export const serviceForm = 2
