import { apiClient, path, type PageQuery, type RequestOptions } from '@/utils/request'
import type { WithdrawalAccount } from '@/routing/openWithdrawal'

/** What money can be sent to: a bank card, an Alipay account, or the code under which WeChat takes money. */
export type PayeeKind = 'bank' | 'alipay' | 'wechat_code'

/** How money gets to the member. The shop knows by itself where "wechatpay" and "hechuantong" lead. */
export type WithdrawalWay = PayeeKind | 'wechatpay' | 'hechuantong'

export interface CashOutConfig {
  /** 1: members may withdraw. */
  is_open?: number | string
  min_money?: number | string
  /** Below it the fee takes a large part, and the member is asked first. */
  small_money?: number | string
  /** The fee, in percent. */
  rate?: number | string
  desc?: string
  /** `account` is where "hechuantong" leads. */
  types?: { key: WithdrawalWay; account?: string }[]
}

/** One of the member's own accounts elsewhere, that money goes to. */
export interface Payee {
  id: number
  account_type: PayeeKind
  realname: string
  bank_name: string
  account_no: string
  /** The code that takes money, as a picture. */
  image: string
}

export type WithdrawalStatus = 'review' | 'transfer' | 'done' | 'refused' | 'cancelled'

export interface Withdrawal {
  id: number
  cash_out_no: string
  account_type: WithdrawalAccount
  money: string
  service_money: string
  type: WithdrawalWay
  status: WithdrawalStatus
  status_name: string
  create_time: string
  audit_time: string
  refuse_reason: string
  realname: string
  transfer_bank: string
  transfer_account: string
  /** Picture of the code that takes the money. */
  transfer_code: string
  /** The way, in the server's words. */
  transfer_type_name: string
  transfer_no: string
  transfer_time: string
  /** Picture that proves the transfer. */
  transfer_voucher: string
  transfer_remark: string
}

export interface WithdrawalForm {
  account_type: WithdrawalAccount
  money: string
  type: WithdrawalWay
  /** The payee's; 0 for the ways that need none. */
  account_id: number
}

export const getCashOutConfig = () => apiClient.get<CashOutConfig>(path`member/cash_out/config`)

export const getPayees = (options?: RequestOptions) => apiClient.getList<Payee>(path`member/cashout_account`, {}, options)

/** The one that the member is offered before they have chosen. */
export const getFirstCashoutAccount = (query: { account_type: PayeeKind }) => apiClient.get<Payee>(path`member/cashout_account/firstinfo`, query)

export const getPayee = (id: number | string) => apiClient.get<Payee>(path`member/cashout_account/${id}`, {}, { showErrorMessage: false })

export const addPayee = (payee: Payee) => apiClient.post<{ id: number }>(path`member/cashout_account`, payee)

export const editPayee = (payee: Payee) => apiClient.put<{ id: number }>(path`member/cashout_account/${payee.id}`, payee)

export const deletePayee = (id: number) => apiClient.delete(path`member/cashout_account/${id}`)

export const applyWithdrawal = (form: WithdrawalForm) => apiClient.make<{ id: number }>(path`member/cash_out`, form)

export const getWithdrawals = (query: PageQuery & { account_type: WithdrawalAccount }) => apiClient.getPage<Withdrawal>(path`member/cash_out`, query)

export const getWithdrawal = (id: number | string) => apiClient.get<Withdrawal>(path`member/cash_out/${id}`)

export const cancelCashOut = (id: number) => apiClient.put(path`member/cash_out/${id}/cancel`)
