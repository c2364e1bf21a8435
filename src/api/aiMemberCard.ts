import { getCardOrder } from './cards'

/** One AI member card order; quiet for reads that the member didn't ask for. */
export const getOrderDetail = (id: number | string, quiet = false) =>
  getCardOrder('ai_member_card', id, quiet ? { showErrorMessage: false, silentFailure: true, timeout: 10_000 } : {})
