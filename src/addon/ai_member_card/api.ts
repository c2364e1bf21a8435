import { apiClient } from '@/utils/request'

export interface AiCardOrder {
  id: number
  member_id?: number | string | null
  status: number
  order_money: number | string
  iap_state?: string
  iap_phase?: string
}

/** One AI member card order; quiet for reads that the member didn't ask for. */
export const getOrderDetail = (id: number | string, quiet = false) =>
  apiClient.get<AiCardOrder | null>(
    `ai_member_card/order/${id}`,
    {},
    quiet ? { showErrorMessage: false, silentFailure: true, timeout: 10_000 } : {},
  )

/** What the member's AI cards unlock. */
export interface CardSummary {
  near_card?: object | null
  next_card?: object | null
  far_card?: object | null
  /** Codes of the functions. */
  ai_functions?: unknown
}

export const fetchAiMemberSummary = () => apiClient.get<CardSummary | null>('ai_member_card/card/my_summary')

export interface AiPointBalance {
  total: number
  paid: number
  gift: number
}

export const fetchAiPointBalance = () => apiClient.get<AiPointBalance>('ai_member_card/point/balance')
