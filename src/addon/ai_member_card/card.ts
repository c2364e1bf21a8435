import type { CardFeature } from '@/components/card/feature'
import { useCardSummaryStore } from './stores/cardSummary'

const forget = () => useCardSummaryStore().forget()

export const aiMemberCard: CardFeature = {
  key: 'ai_member_card',
  agreement: 'ai_card',
  brings: 'days',
  records: 'record',
  texts: { open: 'openAICard', none: 'notAiMember' },
  opened: forget,
  gained: forget,
}
