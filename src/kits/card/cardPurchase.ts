import { computed } from 'vue'
import { addCardOrder, type CardChoice, type CardPlan } from '@/api/cards'
import { createBusy } from '@/utils/async'
import { preOrderCheck } from '../order/preOrderCheck'
import { createPurchase } from '../order/purchase'
import { type CardFeature, type CardPayment, recordsPage } from './feature'

type Tapped = CardChoice & Pick<CardPlan, 'price'>

/**
 * Buys a card: one order for each choice, then its payment, also for who has left the page in between. The page holds
 * `PayPopup` under `payment`, unless this device pays in a way of its own, and `BindReferral`; `paidPage` names the page
 * that follows.
 */
export function createCardPurchase(feature: CardFeature, paidPage: () => string, own?: CardPayment) {
  const { key } = feature
  const { run, busy: works } = createBusy()

  const { payment, busy, isOrdered, buy } = createPurchase({
    name: key,
    things: ({ card_id, spec_id }) => [`${card_id}:${spec_id}`],
    send: ({ card_id, spec_id, invite_member_id }: Tapped) => addCardOrder(key, { card_id, spec_id, invite_member_id }),
    records: recordsPage(feature),
    // A way of its own pays for nothing that was ordered on another visit.
    choice: own ? undefined : JSON.stringify,
    trade: ({ order_id }) => ({ trade_type: key, trade_id: order_id, page: paidPage() }),
  })
  if (own) payment.value = own

  return {
    payment,
    busy: computed(() => works.value || busy.value),
    buy: (tapped: Tapped) => run(async () => {
      if (isOrdered(tapped) || await preOrderCheck()) await buy(tapped)
    }),
  }
}
