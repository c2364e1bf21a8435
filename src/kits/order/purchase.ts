import { computed, ref } from 'vue'
import { getPayInfo } from '@/api/pay'
import { createWrite, type Outcome, type WriteOptions } from '@/hooks/createWrite'
import { translate } from '@/locale'
import type { Doubt } from '@/hooks/doubt'
import { markPage } from '@/routing/currentPage'
import { createBusy } from '@/utils/async'
import { takeIdentity } from '@/stores/identity'
import { isRefusal, SUCCESS, UNSENT, type ApiResponse } from '@/utils/reply'
import { openTrade, tradeThing } from '../pay/openTrade'
import type { PaymentPopup } from '../pay/payment'

export interface PurchaseOptions<Given, Reply> extends Omit<WriteOptions<Given, Reply>, 'repeats'> {
  /** What to pay, and the page that follows; nothing when it costs nothing. */
  trade(reply: Reply): { trade_type: string; trade_id: number | string; page: string } | undefined
  /**
   * All that was chosen; nothing secret. The phone keeps it for a day: who comes back to it pays the same order, and one
   * that was paid without the member reading so comes up as paid. Left out, an order is known to its page only.
   */
  choice?: (given: Given) => string
  /** What it brings, where `things` alone doesn't tell that: only an order for the same comes up in place of a new one. */
  brings?: (given: Given) => string[]
}

const LOOK_MS = 8000

/** An order of this phone, as it was answered. */
interface Ordered<Reply> { chosen: string; reply: Reply }

/**
 * An order without a basket: a top-up, a member card. The page holds `PayPopup` under `payment`. Who closes it unpaid
 * stays on the page: the same choice again leads to the payment of the same order, another choice makes a new one.
 */
export function createPurchase<Given, Reply>({ trade, choice, brings, ...write }: PurchaseOptions<Given, Reply>) {
  const { name, things = () => [''], send } = write
  const order = createWrite({ ...write, send: choice ? given => sendOnce(given, choice(given)) : send, repeats: true })
  const payment = ref<PaymentPopup>()
  const { busy, run } = createBusy()
  let last: { choice: string; reply: Reply; isMine: () => boolean } | undefined

  /** The last order is for this choice and still to be paid. */
  const isOrdered = (given: Given) =>
    last?.choice === JSON.stringify(given) && last.isMine() && (payment.value?.payInfo?.status ?? 1) === 1

  async function sendOnce(given: Given, chosen: string): Promise<ApiResponse<Reply>> {
    const matter = (brings ?? things)(given).map(thing => `${typeof name === 'string' ? name : name(given)}:${thing}`)
    const open = openTrade(...matter)
    const former = open.before() as Ordered<Reply> | undefined
    if (former && await comesFirst(former, chosen, open)) return { code: SUCCESS, msg: '', data: former.reply }
    const answer = await send(given)
    const due = trade(answer.data)
    if (due) openTrade(...matter, tradeThing(due.trade_type, due.trade_id)).raise({ chosen, reply: answer.data })
    return answer
  }

  /** Whether the payment of an earlier order opens in place of a new one. */
  async function comesFirst({ chosen: before, reply }: Ordered<Reply>, chosen: string, open: Doubt): Promise<boolean> {
    const login = takeIdentity()
    const isOnTop = markPage()
    const { trade_type, trade_id } = trade(reply)!
    const answer = await getPayInfo(trade_type, trade_id, {}, { timeout: LOOK_MS, failureText: translate('requestFail') })
      .then(info => ({ info }), failure => ({ failure }))
    // Until the server tells how it stands nothing is ordered; the member reads that it didn't.
    if (!login.holds() || !isOnTop()) throw UNSENT
    if ('failure' in answer) {
      // It may never tell: an order that was deleted can't be read any more.
      if (isRefusal(answer.failure) && await open.ask('write')) return false
      throw UNSENT
    }
    const { info } = answer
    return info?.status === 2 || (info?.status === 1 && before === chosen)
  }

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
