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
