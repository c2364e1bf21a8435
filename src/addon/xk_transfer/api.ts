import { apiClient, path, type ApiPath } from '@/utils/request'

type Switch = number | string

/** What the shop allows, what it calls the assets, and what it takes for a transfer. */
export interface TransferConfig {
  is_sms?: Switch
  is_password?: Switch
  balance_text?: string
  point_text?: string
  commission_text?: string
  coupon_text?: string
  is_transfer_balance?: Switch
  is_transfer_point?: Switch
  is_transfer_coupon?: Switch
  is_transfer_commission?: Switch
  is_point_balance?: Switch
  is_balance_point?: Switch
  is_commission_balance?: Switch
  /** Percent. */
  transfer_balance_fee?: number | string
  transfer_commission_fee?: number | string
  transfer_point_fee?: number | string
  /** 1: percent. */
  transfer_point_fee_unit?: Switch
  /** Where it isn't percent: 1 points, 2 and 3 yuan. */
  transfer_point_fee_type?: Switch
  /** Yuan for one point, and for one yuan of commission. */
  point_balance_rate?: number | string
  commission_balance_rate?: number | string
}

/** The form of every transfer and exchange. The server wants all of it each time, empty fields included. */
export interface TransferForm {
  /** The number that is bound to the member. */
  mobile: string
  mobile_code: string
  mobile_key: string
  /** Who gets it: mobile number, member number or account name. */
  to_account: string
  number: string
  password: string
  my_coupon_id?: number
}

export interface Recipient { headimg?: string; nickname?: string }

/** A payment that the transfer waits for. */
export interface TransferTrade { trade_type: string; trade_id: number | string }

/** Nothing when the shop has set nothing. */
export const getTransferConfig = async () => (await apiClient.get<TransferConfig>(path`xk_transfer/config`)).data

// The server takes password and SMS code in the address only: such an address is never logged or kept.

export const checkTransferMember = (form: TransferForm) => apiClient.get<Recipient>(path`xk_transfer/checkmember`, form)

export const sendTransfer = (way: ApiPath, form: TransferForm) =>
  apiClient.get<Partial<TransferTrade>>(path`xk_transfer/${way}`, form, { write: true })
