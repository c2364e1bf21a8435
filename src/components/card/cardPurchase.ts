import { computed } from 'vue'
import { addCardOrder, type CardChoice } from '@/api/cards'
import { createBusy } from '@/utils/async'
import { preOrderCheck } from '../order/preOrderCheck'
import { createPurchase } from '../order/purchase'
import { type CardFeature, recordsPage } from './feature'

/**
 * Buys a card: one order for each choice, then its payment. The page holds what pays, mostly `PayPopup`, under `payment`,
 * and `BindReferral`; `paidPage` names the page that follows.
 */
export function createCardPurchase(feature: CardFeature, paidPage: () => string) {
  const { key } = feature
  const { run, busy: works } = createBusy()
  const { payment, busy, isOrdered, buy } = createPurchase({
    name: key,
    send: (choice: CardChoice) => addCardOrder(key, choice),
    records: recordsPage(feature),
    trade: ({ order_id }) => ({ trade_type: key, trade_id: order_id, page: paidPage() }),
  })

  return {
    payment,
    busy: computed(() => works.value || busy.value),
    buy: (choice: CardChoice) => run(async () => {
      if (isOrdered(choice) || await preOrderCheck()) await buy(choice)
    }),
  }
}
