import { translate } from '@/locale'
import type { DiyComponentData } from '@/diy/design'
import { isMobile, maskMobile } from '@/utils/mobile'
import { isOn } from '@/utils/record'

/** A field as the shop designed it. */
export interface FieldItem extends DiyComponentData {
  field?: {
    name?: string
    /** What stands there to begin with. */
    value?: unknown
    required?: boolean | number
    /** Nobody else may have sent the same; the server sees to that. */
    unique?: boolean | number
    privacyProtection?: boolean | number
  }
  /** The hint. */
  placeholder?: string
  /** Letters of a text, files of an upload, rows of a table. */
  limit?: number
  /** The least and the most: of a number, of a day ("2025-01-31"), of choices. */
  min?: number | string
  max?: number | string
  options?: string[]
  columns?: string[]
  /** What the member agrees to, in the shop's own words. */
  content?: string
}

export interface Span { start: string; end: string }
export interface StoredFile { url: string; name: string }
export interface Table { columns: string[]; rows: string[][] }
export interface Place {
  /** Province, city and district. */
  area: string
  area_id?: number
  address: string
  latitude?: string
  longitude?: string
}

/** What a filled field looks like when it is read. */
export interface Shown {
  text?: string
  pictures?: string[]
  videos?: string[]
  files?: StoredFile[]
  table?: Table
}

export type ControlName = 'text' | 'textarea' | 'choice' | 'moment' | 'upload' | 'area' | 'point' | 'table' | 'consent' | 'consentWindow'

/** How a control is set up; each reads what concerns it. */
export interface ControlSetup {
  type?: 'text' | 'digit' | 'idcard' | 'tel'
  limit?: number
  /** Several choices, or the beginning and the end of a time. */
  many?: boolean
  moment?: 'date' | 'time'
  file?: 'image' | 'video' | 'document'
}

export interface FieldType<Value = unknown> {
  edit: ControlName
  setup?: ControlSetup
  /** What the member is asked to do about an empty field. */
  ask: 'fill' | 'choose' | 'upload' | 'agree'
  /** Makes sure of what was typed or stored; nothing when the field is empty. */
  read(value: unknown): Value | undefined
  /** What is wrong with a filled field, in the member's language. */
  fault?(value: Value, item: FieldItem): string
  /** Stored as typed: a long number as JSON would lose digits. */
  plain?: true
  show(value: Value): Shown
  /** How others may see it. */
  mask?(value: Value): Shown
  /** Masked even where the shop didn't ask for it. */
  private?: true
  /** Belongs to a page of its own, not to a form within an order or a sheet. */
  pageOnly?: true
}

/** Lets each entry be written in terms of its own value. */
const kind = <Value>(type: FieldType<Value>): FieldType => type

const say = (key: string, params?: Record<string, string | number>) => translate(`diyForm.${key}`, params)

const text: FieldType<string> = {
  edit: 'text',
  ask: 'fill',
  // The shop may have set a number to begin with.
  read: value => (typeof value === 'string' || typeof value === 'number' ? String(value).trim() : '') || undefined,
  show: value => ({ text: value }),
}

const identity: FieldType<string> = {
  ...text,
  setup: { type: 'idcard' },
  fault: value => (isIdentity(value) ? '' : say('identityFault')),
  mask: value => ({ text: value.length > 8 ? `${value.slice(0, 4)}**********${value.slice(-4)}` : '****' }),
}

const span: FieldType<Span> = {
  edit: 'moment',
  ask: 'choose',
  read: value => {
    const { start, end } = recordOf<Span>(value)
    return start || end ? { start: start ?? '', end: end ?? '' } : undefined
  },
  fault: ({ start, end }) => (!start || !end ? say('spanOpen') : end < start ? say('spanTurned') : ''),
  show: ({ start, end }) => ({ text: `${start} ${say('to')} ${end}` }),
}

const files: FieldType<string[]> = {
  edit: 'upload',
  ask: 'upload',
  read: value => filled(listOf(value).filter(url => typeof url === 'string' && url) as string[]),
  show: pictures => ({ pictures }),
}

const place: FieldType<Place> = {
  edit: 'area',
  ask: 'choose',
  read: value => {
    const { area = '', address = '', ...more } = recordOf<Place>(value)
    return area || address.trim() ? { area, address: address.trim(), ...more } : undefined
  },
  fault: ({ area, address }) => (!area ? say('areaMissing') : address ? '' : say('streetMissing')),
  show: ({ area, address }) => ({ text: area + address }),
  mask: ({ area }) => ({ text: `${area}****` }),
}

const consent: FieldType<string> = {
  edit: 'consent',
  ask: 'agree',
  read: value => (value === '1' || value === true ? '1' : undefined),
  show: () => ({ text: say('agreed') }),
}

/** All that there is to know about the fields of a form. A new kind of field is one more entry. */
export const fieldTypes: Record<string, FieldType> = {
  FormInput: text,
  FormTextarea: { ...text, edit: 'textarea', setup: { limit: 500 } },
  FormWechatName: { ...text, setup: { limit: 30 } },
  FormNumber: kind({ ...text, setup: { type: 'digit', limit: 30 }, plain: true, fault: numberFault }),
  FormMobile: kind({
    ...text,
    setup: { type: 'tel' },
    fault: value => (isMobile(value) ? '' : translate('mobileError')),
    mask: value => ({ text: maskMobile(value) }),
  }),
  FormEmail: kind({ ...text, fault: value => (/^[^\s@]+@[^\s@]+\.[^\s@.]{2,}$/.test(value) ? '' : say('emailFault')) }),
  FormIdentity: { ...identity, plain: true },
  FormIdentityPrivacy: { ...identity, private: true },

  FormRadio: { ...text, edit: 'choice', ask: 'choose' },
  FormCheckbox: kind<string[]>({
    edit: 'choice',
    setup: { many: true },
    ask: 'choose',
    read: value => filled(listOf(value).map(String)),
    fault: ({ length }, { min, max }) => (length < Number(min ?? 1) ? say('tooFew', { n: min! }) : length > Number(max || Infinity) ? say('tooMany', { n: max! }) : ''),
    show: value => ({ text: value.join('、') }),
  }),

  FormDate: { ...text, edit: 'moment', setup: { moment: 'date' }, ask: 'choose' },
  FormTime: { ...text, edit: 'moment', setup: { moment: 'time' }, ask: 'choose' },
  FormDateScope: { ...span, setup: { moment: 'date', many: true } },
  FormTimeScope: { ...span, setup: { moment: 'time', many: true } },

  FormImage: { ...files, setup: { file: 'image', limit: 9 } },
  FormVideo: kind({ ...files, setup: { file: 'video', limit: 1 }, show: videos => ({ videos }) }),
  FormFile: kind<StoredFile[]>({
    edit: 'upload',
    ask: 'upload',
    setup: { file: 'document', limit: 5 },
    read: value => filled(listOf(value).map(file => recordOf<StoredFile>(file)).filter(({ url }) => url) as StoredFile[]),
    show: value => ({ files: value }),
  }),

  FormAddress: place,
  FormLocation: { ...place, edit: 'point', fault: undefined },

  FormTable: kind<Table>({
    edit: 'table',
    setup: { limit: 20 },
    ask: 'fill',
    read: value => {
      const { columns = [], rows } = recordOf<Table>(value)
      const written = listOf(rows).map(row => listOf(row).map(cell => String(cell ?? '').trim())).filter(row => row.some(Boolean))
      return written.length ? { columns, rows: written } : undefined
    },
    show: table => ({ table }),
  }),

  FormPrivacy: consent,
  FormPrivacyPop: { ...consent, edit: 'consentWindow', pageOnly: true },
}

export const nameOf = ({ field }: FieldItem) => field?.name ?? ''

/** What is wrong with a field, whatever was typed into it; the empty text when nothing is. */
export function faultOf(item: FieldItem, typed: unknown): string {
  const type = fieldTypes[item.componentName]!
  const value = type.read(typed)
  if (value !== undefined) return type.fault?.(value, item) ?? ''
  return isOn(item.field?.required) || type.ask === 'agree' ? say(type.ask, { name: nameOf(item) }) : ''
}

/** The text that the server and the phone keep. */
export function storedText(name: string, typed: unknown): string {
  const type = fieldTypes[name]
  const value = type?.read(typed)
  return value === undefined ? '' : type!.plain ? String(value) : JSON.stringify(value)
}

/** The value behind a stored text. What merely looks like a number stays text: as a number it would lose zeros and digits. */
export function readStored(name: string, stored: string): unknown {
  const type = fieldTypes[name]
  if (!type || !stored) return undefined
  const value = type.plain ? stored : parse(stored)
  // A text may look like a list or a record.
  return type.read(value) ?? (typeof value === 'object' ? type.read(stored) : undefined)
}

/** What is left of a value where the shop has changed the choices since. */
export function stillOffered({ options }: FieldItem, value: unknown): unknown {
  if (!options) return value
  return Array.isArray(value) ? value.filter(choice => options.includes(choice)) : options.find(choice => choice === value)
}

function parse(stored: string): unknown {
  try {
    const value: unknown = JSON.parse(stored)
    return typeof value === 'string' || typeof value === 'object' ? value ?? stored : stored
  } catch {
    return stored
  }
}

/** Kinds by the shape of what they store, the most particular first. */
const shapes = ['FormTable', 'FormDateScope', 'FormAddress', 'FormFile', 'FormImage', 'FormVideo', 'FormIdentityPrivacy', 'FormCheckbox']
const FILES: Record<string, RegExp> = { FormImage: /\.(jpe?g|png|gif|webp|svg)$/i, FormVideo: /\.(mp4|mov|webm)$/i }

/** What kind of field a stored text came from, where nobody tells. */
export const kindOf = (stored: string) => shapes.find((name) => {
  const value = readStored(name, stored)
  if (value === undefined) return false
  if (name in FILES) return stored.startsWith('[') && (value as string[]).every(url => FILES[name]!.test(url))
  return name !== 'FormIdentityPrivacy' || isIdentity(value as string)
}) ?? 'FormInput'

/** A stored field as it is read; nothing when it was left empty, or its kind is unknown. */
export function shownValue(name: string, stored: string, masked: boolean): Shown | undefined {
  const type = fieldTypes[name]
  const value = readStored(name, stored)
  if (value === undefined) return undefined
  return type!.mask && (masked || type!.private) ? type!.mask(value) : type!.show(value)
}

const recordOf = <T>(value: unknown) => (typeof value === 'object' && value !== null && !Array.isArray(value) ? value : {}) as Partial<T>
const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : typeof value === 'string' && value ? [value] : [])
const filled = <T>(list: T[]) => (list.length ? list : undefined)

function numberFault(value: string, { min, max }: FieldItem): string {
  if (!/^-?\d+(\.\d+)?$/.test(value)) return say('numberFault')
  if (min !== undefined && min !== '' && Number(value) < Number(min)) return say('numberLow', { n: min })
  return max !== undefined && max !== '' && Number(value) > Number(max) ? say('numberHigh', { n: max }) : ''
}

const WEIGHTS = [7, 9, 10, 5, 8, 4, 2, 1, 6, 3, 7, 9, 10, 5, 8, 4, 2]

/** The last sign of an identity number follows from the others, so a slip of the finger is found here. */
function isIdentity(value: string): boolean {
  if (!/^\d{17}[\dXx]$/.test(value)) return false
  const sum = WEIGHTS.reduce((total, weight, place) => total + weight * Number(value[place]), 0)
  return '10X98765432'[sum % 11] === value[17]!.toUpperCase()
}
