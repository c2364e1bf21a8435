import { computed, ref } from 'vue'
import { createWrite, type Outcome, type WriteOptions } from '@/hooks/createWrite'
import { createBusy } from '@/utils/async'
import { takeIdentity } from '@/stores/identity'
import type { PaymentPopup } from '../pay/payment'

export interface PurchaseOptions<Given, Reply> extends Omit<WriteOptions<Given, Reply>, 'repeats'> {
  /** What to pay, and the page that follows; nothing when it costs nothing. */
  trade(reply: Reply): { trade_type: string; trade_id: number | string; page: string } | undefined
}

/**
 * An order without a basket: a top-up, a member card. The page holds `PayPopup` under `payment`. Who closes it unpaid
 * stays on the page: the same choice again leads to the payment of the same order, another choice makes a new one.
 */
export function createPurchase<Given, Reply>({ trade, ...write }: PurchaseOptions<Given, Reply>) {
  const order = createWrite({ ...write, repeats: true })
  const payment = ref<PaymentPopup>()
  const { busy, run } = createBusy()
  let last: { choice: string; reply: Reply; isMine: () => boolean } | undefined

  /** The last order is for this choice and still to be paid. */
  const isOrdered = (given: Given) =>
    last?.choice === JSON.stringify(given) && last.isMine() && (payment.value?.payInfo?.status ?? 1) === 1

  async function place(given: Given): Promise<Outcome<Reply>> {
    const { holds: isMine } = takeIdentity()
    const isOpen = isOrdered(given)
    // The member sees now what was answered on another page.
    if (isOpen) order.settle(given)
    const outcome: Outcome<Reply> = isOpen ? { end: 'done', data: last!.reply, here: true } : await order.run(given)
    const due = outcome.end === 'done' && trade(outcome.data)
    if (!due) return outcome
    last = { choice: JSON.stringify(given), reply: outcome.data, isMine }
    if (outcome.here) await payment.value?.open(due.trade_type, due.trade_id, due.page)
    return outcome
  }

  return {
    payment,
    busy: computed(() => busy.value || order.busy.value),
    /** Whether buying this sends nothing, but opens the payment of its order again. */
    isOrdered,
    /** A page has something to do after a success only where nothing is to be paid. */
    buy: async (given: Given): Promise<Outcome<Reply>> => await run(() => place(given)) ?? { end: 'none' },
  }
}
