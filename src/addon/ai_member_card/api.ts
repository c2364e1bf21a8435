import { apiClient } from '@/utils/request'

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
