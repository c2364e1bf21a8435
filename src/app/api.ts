import type { AddressInfo } from '@/stores/system'
import { apiClient } from '@/utils/request'

export interface RechargeConfig {
  /** 1: members may top up their balance. */
  is_use?: number | string
}

export const getRechargeConfig = () => apiClient.get<RechargeConfig>('recharge/config')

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

export const getAgreement = (key: AgreementKey) => apiClient.get<Agreement>(`agreement/${key}`)

export interface Area {
  id: number
  name: string
}

/** The areas below one: provinces, cities of a province, districts of a city. */
export const getAreaListByPid = (pid: number | string = 0) => apiClient.get<Area[]>(`area/list_by_pid/${pid}`)

/** An area's province, city and district; takes its code or its id. */
export const getAreaByCode = (code: number | string) =>
  apiClient.get<{ province?: Area; city?: Area; district?: Area }>(`area/code/${code}`)

/** The address of a point, written "latitude,longitude"; empty when the server knows none. */
export const getAddressByLatlng = (point: { latlng: string }) =>
  apiClient.get<AddressInfo>('area/address_by_latlng', point)

/** What a member filled into a form of the page builder; the key is the id of the field's widget. */
export interface DiyFormRecord {
  recordsFieldList: { field_key: string; field_value: string }[]
}

export const addDiyFormRecord = (data: object) => apiClient.post('diy/form/record', data)

export const editDiyFormRecord = (data: object) => apiClient.put('diy/form/record', data)

export const getDiyFormRecord = (params: { record_id: number | string }) =>
  apiClient.get<DiyFormRecord>('diy/form/record', params)
