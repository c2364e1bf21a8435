import { apiClient, path, type RequestOptions } from '@/utils/request'

export type MemberField = 'headimg' | 'nickname' | 'sex' | 'birthday'

/** Changes one thing that the member tells about themselves. */
export const modifyMemberField = (change: { field: MemberField; value: string | number }) =>
  apiClient.put(path`member/field`, change)

/** An address of the address book, as lists show it. */
export interface ListedAddress {
  id: number
  name: string
  mobile: string
  full_address: string
  /** Street and house, where the server tells them apart. */
  address?: string
  /** The point on the map; both empty (or 0) when the address has none. */
  lat?: string | number
  lng?: string | number
  is_default?: number
}

/** The whole of an address, as it is edited and saved. */
export interface MemberAddress {
  /** 0 for a new one. */
  id: number
  name: string
  mobile: string
  province_id: number
  city_id: number
  district_id: number
  lat: string
  lng: string
  /** Street and house. */
  address: string
  /** The region as the map names it. */
  address_name: string
  /** Region and street, for lists. */
  full_address: string
  is_default: number
  /** The region as the form shows it. */
  area: string
}

export const getAddressList = (options?: RequestOptions) => apiClient.getList<ListedAddress>(path`member/address`, {}, options)

export const getAddress = (id: number | string, options?: RequestOptions) =>
  apiClient.get<Partial<MemberAddress>>(path`member/address/${id}`, {}, options)

export const addMemberAddress = (address: MemberAddress) =>
  apiClient.post<{ id?: number } | null>(path`member/address`, address, { showSuccessMessage: true })

export const editMemberAddress = (address: MemberAddress) =>
  apiClient.put<{ id?: number } | null>(path`member/address/${address.id}`, address, { showSuccessMessage: true })

export const deleteMemberAddress = (id: number) => apiClient.delete(path`member/address/${id}`)

/** What the server says about the end of the member's account. */
export interface CancelCheckResult {
  /** It is offered at all, and the member meets every condition. */
  is_open?: boolean | number
  is_allow?: boolean | number
  desc?: string
  notice?: unknown
  items?: CancelCheckItem[]
  ai_point_policy?: { is_show?: number; refund_contact?: unknown; rule_url?: unknown }
  /** What becomes of each kind of the member's data. */
  asset_rules?: { type: string; title: string; handle: string }[]
}

export interface CancelCheckItem {
  /** "balance", "point", "order"; "ai_point" tells how many there are, bought and given. */
  key: string
  is_check?: boolean | number
  passed?: boolean | number | string
  value?: number | string
  paid?: number | string
  gift?: number | string
}

export const getCancelCheck = (options?: RequestOptions) => apiClient.get<CancelCheckResult>(path`member/cancel/check`, {}, options)

/** Ends the account for good. The login may be over before the answer comes, which counts all the same. */
export const cancelAccount = (authToken: string) => apiClient.delete(path`member/cancel`, {}, { authToken, showErrorMessage: true })
