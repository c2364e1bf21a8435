import { fetchAiPointBalance } from '@/addon/ai_member_card/api'
import type { CardFeature } from '@/kits/card/feature'

export const aiPointCard: CardFeature = {
  key: 'ai_point_card',
  agreement: 'ai_point_card',
  brings: 'point',
  records: 'order',
  texts: { open: 'openPointCard' },
  points: fetchAiPointBalance,
}
