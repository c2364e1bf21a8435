import type { CardKind } from './api'

const COVERS = 'addon/shop_giftcard/diy/index'

/** The picture of a card without one of its own. */
export const defaultCover = (kind?: CardKind) => `${COVERS}/${kind === 'balance' ? 'value_card' : 'redemption_card'}.jpg`

export const kindIcon = (kind?: CardKind) => (kind === 'balance' ? 'i-ri-wallet-3-line' : 'i-ri-gift-line')
