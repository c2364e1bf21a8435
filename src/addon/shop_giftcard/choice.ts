import type { GiftcardInfo } from './api'
import { serverNow } from '@/utils/clock'
import type { Amount } from '@/utils/money'
import { shopMoment } from '@/utils/time'

/** What one card costs, in yuan: by its value, or as it is. Nothing for a value that isn't on sale. */
export const priceOf = ({ card_right_type, balance_json, card_price }: GiftcardInfo, balance: Amount): Amount | undefined =>
  card_right_type === 'balance' ? balance_json?.find(offer => Number(offer.balance) === Number(balance))?.price : card_price

/** Whether a card can be bought: "gone" for good, or "over" since its sale has ended. */
export function saleState({ status, validity_type, validity_time }: GiftcardInfo): 'on' | 'over' | 'gone' | undefined {
  if (Number(status) !== 1) return Number(status) === 0 ? 'gone' : undefined
  const end = validity_type === 'date' ? shopMoment(validity_time) : undefined
  return end !== undefined && serverNow() > end ? 'over' : 'on'
}
