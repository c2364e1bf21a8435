import type { CardFeature } from '@/kits/card/feature'
import { fetchAiPointBalance } from './api'
import { createApplePayment } from './applePurchase'
import { useCardSummaryStore } from './stores/cardSummary'

const forget = () => useCardSummaryStore().forget()

export const aiMemberCard: CardFeature = {
  key: 'ai_member_card',
  agreement: 'ai_card',
  brings: 'days',
  records: 'record',
  texts: { open: 'openAICard', none: 'notAiMember' },
  points: fetchAiPointBalance,
  payment: createApplePayment,
  opened: forget,
  gained: forget,
}
