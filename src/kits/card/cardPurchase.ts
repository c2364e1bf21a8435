import { computed } from 'vue'
import { addCardOrder, type CardChoice, type CardPlan, getCardOrder } from '@/api/cards'
import { createBusy } from '@/utils/async'
import { memberRecord } from '@/utils/memberRecord'
import { preOrderCheck } from '../order/preOrderCheck'
import { createPurchase } from '../order/purchase'
import { isPayable } from './cardOrder'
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
  const ordered = memberRecord<{ tapped: string; order_id: number }>(`${key}Ordered`)

  async function order({ price, ...choice }: Tapped) {
    const tapped = JSON.stringify({ ...choice, price })
    const last = ordered.read()
    // A way of its own pays for nothing that was ordered on another visit.
    if (!own && last?.tapped === tapped) {
      const found = await getCardOrder(key, last.order_id, { silentFailure: true }).catch(() => undefined)
      if (found?.data && isPayable(found.data)) return { ...found, data: { order_id: last.order_id } }
    }
    const reply = await addCardOrder(key, choice)
    ordered.write({ tapped, order_id: reply.data.order_id })
    return reply
  }

  const { payment, busy, isOrdered, buy } = createPurchase({
    name: key,
    things: ({ card_id, spec_id }) => [`${card_id}:${spec_id}`],
    send: order,
    records: recordsPage(feature),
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
