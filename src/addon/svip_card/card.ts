import type { CardFeature } from '@/kits/card/feature'
import { serverNow } from '@/utils/clock'

export const svipCard: CardFeature = {
  key: 'svip_card',
  agreement: 'svip_card',
  brings: 'days',
  records: 'record',
  texts: { open: 'openSVIP', none: 'notSvipMember' },
  // The bars that compare prices ask again until the card counts.
  gained: () => uni.setStorageSync('svipGuideBarReturnTs', serverNow()),
}
