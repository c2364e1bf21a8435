import type { AddressInfo } from '@/stores/system/place'
import { apiClient, path } from '@/utils/request'

export interface RechargeConfig {
  /** 1: members may top up their balance. */
  is_use?: number | string
  min_money?: number | string
  /** What the member should know. */
  desc?: string
}

export const getRechargeConfig = () => apiClient.get<RechargeConfig>(path`recharge/config`)

export type AgreementKey =
  | 'privacy'
  | 'service'
  | 'point_rule'
  | 'svip_card'
  | 'ai_card'
  | 'ai_point_card'
  | 'fenxiao_poster'
  | 'area_service'
  | 'custom_jili_renwu'

export interface Agreement {
  title?: string
  agreement_key_name?: string
  /** HTML. */
  content?: string
}

export const getAgreement = (key: AgreementKey) => apiClient.get<Agreement>(path`agreement/${key}`, {}, { beforeConsent: true })

export interface Area {
  id: number
  name: string
}

/** The areas below one: provinces, cities of a province, districts of a city. */
export const getAreaListByPid = (pid: number | string = 0) => apiClient.getList<Area>(path`area/list_by_pid/${pid}`)

/** An area's province, city and district; takes its code or its id. */
export const getAreaByCode = (code: number | string) =>
  apiClient.get<{ province?: Area; city?: Area; district?: Area }>(path`area/code/${code}`)

/** The address of a point, written "latitude,longitude"; empty when the server knows none. */
export const getAddressByLatlng = (point: { latlng: string }) =>
  apiClient.get<AddressInfo>(path`area/address_by_latlng`, point)

/** One field of a form with what the member filled in, wherever forms are sent or read. */
export interface FormFieldRow {
  /** The id of the field's widget. */
  field_key: string
  /** The widget's name, such as "FormInput". */
  field_type: string
  field_name: string
  /** Plain text for numbers, JSON text for all else; empty when nothing was filled in. */
  field_value: string
  field_required: boolean | number
  field_unique: boolean | number
  privacy_protection: boolean | number
}

/** What goes to the server; `relate_id` names what the form was filled in for, such as a SKU. */
export interface FormEntries {
  form_id: number | string
  relate_id?: number | string
  formField: FormFieldRow[]
}

/** A form as the shop designed it. */
export interface DiyForm {
  /** 1: it can be filled in. */
  status: number | string
  /** Why it can't, if anything speaks against it. */
  error?: { title?: string; type?: string; desc?: string }[]
  title?: string
  /** JSON of the share settings, or empty. */
  share?: string
  /** JSON of { global, value }, as in page designs. */
  value?: string
}

/** A field of a filled form, which may come without its name and kind. */
export type StoredFieldRow = Pick<FormFieldRow, 'field_key' | 'field_value'> & Partial<FormFieldRow>

export interface DiyFormRecord { recordsFieldList?: StoredFieldRow[] }

export const getDiyForm = (form_id: number | string) => apiClient.get<DiyForm>(path`diy/form`, { form_id })

export const addDiyFormRecord = (data: Partial<FormEntries>) => apiClient.post<{ record_id: number | string }>(path`diy/form/record`, data)

export const editDiyFormRecord = (data: Partial<FormEntries> & { record_id: number | string }) => apiClient.put(path`diy/form/record`, data)

export const getDiyFormRecord = (params: { record_id: number | string }) =>
  apiClient.get<DiyFormRecord>(path`diy/form/record`, params)

/** What the member told about themselves in the shop's own form; null or an empty record when nothing. */
export const getMemberFormRecord = () => apiClient.get<{ formField?: FormFieldRow[] }>(path`diy/form/member_record`)

/** A code that the staff of a store check, with the pictures that they scan. */
export interface VerifyCode {
  code: string
  qrcode?: string
  barcode?: string
}

/** The codes of something bought; `type` says what `data` names. */
export const getVerifyCode = (type: string, data: Record<string, number | string>, more?: { need_barcode: 1 }) =>
  apiClient.getList<VerifyCode>(path`verify`, { type, ...more, data })
