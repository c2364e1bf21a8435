import { getCardSummary } from '@/api/cards'
import { apiClient, path, type PageQuery, type RequestOptions } from '@/utils/request'

/** Nobody is told that it can't be read: the server then decides by itself what the member may use. */
export const fetchAiMemberSummary = () => getCardSummary('ai_member_card', { showErrorMessage: false, failureText: '' })

export interface AiPointBalance {
  total: number
  paid: number
  gift: number
}

export const fetchAiPointBalance = (options?: RequestOptions) => apiClient.get<AiPointBalance>(path`ai_member_card/point/balance`, {}, options)

export interface AiPointRow {
  id: number
  title: string
  /** Signed. */
  point: number
  kind: 'paid' | 'gift'
  create_time: string
}

export const getAiPoints = (query: PageQuery & { type: '' | 'inc' | 'dec' }) =>
  apiClient.getPage<AiPointRow>(path`ai_member_card/point`, query)

/** Names the order to Apple: the product to buy, and the account that its transaction will carry. */
export const prepareAppleOrder = (order_id: number | string) =>
  apiClient.post<{ product_id: string; account_token: string }>(path`ai_member_card/iap/prepare`, { order_id })

/** Hands in what Apple has signed; the same transaction again gets the same answer. */
export const sendAppleTransaction = (transaction: string, quiet: boolean) =>
  apiClient.post<{ order_id: number; iap_phase: string }>(path`ai_member_card/iap/transaction`, { transaction }, { silentFailure: quiet })
