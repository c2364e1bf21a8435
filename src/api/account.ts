import { apiClient, path, type PageQuery, type RequestOptions } from '@/utils/request'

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

export const getBalanceMovements = (query: BalanceQuery) => apiClient.getPage<Movement>(path`member/account/balance_list`, query)

export const getCommissionMovements = (query: PageQuery) => apiClient.getPage<Movement>(path`member/account/commission`, query)

export const getPointMovements = (query: PageQuery) => apiClient.getPage<Movement>(path`member/account/point`, query)

export interface PointCount {
  /** What the member has, what they got in all, and what they have spent. */
  point?: number | string
  point_get?: number | string
  use?: number | string
}

export const getPointCount = () => apiClient.get<PointCount>(path`member/account/pointcount`)

/** Something that brings points. */
export interface PointTask {
  icon?: string
  title?: string
  desc?: string
  /** The way there, for tasks that have a page. */
  button?: { text?: string; wap_redirect?: string } | null
}

export const getPointTasks = () => apiClient.getList<PointTask>(path`task/point`)

export interface SignIn {
  is_signed: boolean | number
  /** What today's sign-in brings. */
  point: number | string
}

export const getSignIn = (options?: RequestOptions) => apiClient.get<SignIn>(path`member/sign_in`, {}, options)

/** Tells how many points it has brought, if any. */
export const signIn = () => apiClient.post<{ point?: number | string } | null>(path`member/sign_in`)
