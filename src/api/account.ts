import { apiClient, type Paged, type PageQuery } from '@/utils/request'

/** One movement on an account of the member. */
export interface Movement {
  id: number
  /** What it was, in the server's words. */
  from_type_name: string
  create_time: string
  /** Signed: "-5.00". */
  account_data: number | string
  /** "money" for the part of the balance that can be withdrawn. */
  account_type: string
}

export interface BalanceQuery extends PageQuery {
  /** "income", "disburse" or "cash_out"; empty for all. */
  trade_type?: string
  /** The first and the last day, such as "2025-03-08"; none for all. */
  create_time?: string[]
  /** One part alone. */
  account_type?: 'balance' | 'money'
}

export const getBalanceMovements = (query: BalanceQuery) => apiClient.get<Paged<Movement>>('member/account/balance_list', query)

export const getCommissionMovements = (query: PageQuery) => apiClient.get<Paged<Movement>>('member/account/commission', query)

export const getPointMovements = (query: PageQuery) => apiClient.get<Paged<Movement>>('member/account/point', query)
