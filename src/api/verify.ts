import { apiClient, path, type PageQuery, type RequestOptions } from '@/utils/request'

/** What a store hands over or does for a code. */
export interface VerifiedThing {
  code: string
  type_name?: string
  member?: { nickname?: string; mobile?: string } | null
  goods?: { image?: string; name: string; sku_name?: string; num: number | string }[] | null
}

export interface VerifiableCode extends VerifiedThing {
  /** How often it can still be used. */
  left: number | string
  /** Empty: for ever. */
  expire_time?: string
  /** 1 usable, 2 used up, 3 expired. */
  status: number | string
}

export interface VerifyRecord extends VerifiedThing {
  id: number
  create_time: string
}

export const checkVerifier = () => apiClient.get<{ is_verifier?: boolean | number | string }>(path`check_verifier`)

/** Whether the member works in a store and may check codes off. */
export const isVerifier = async () => !!Number((await checkVerifier()).data?.is_verifier)

export const getVerifyByCode = (params: { code: string }, options?: RequestOptions) =>
  apiClient.get<VerifiableCode>(path`get_verify_by_code`, params, options)

/** Checks a code off once. */
export const checkOffCode = (code: string) => apiClient.post<{ id?: number }>(path`verify/${code}`)

/** What the member has checked off. */
export const getVerifyRecords = (query: PageQuery) => apiClient.getPage<VerifyRecord>(path`verify/record`, query)

export const getVerifyRecord = (id: number | string) => apiClient.get<VerifyRecord>(path`verify/record/${id}`)
