import { shallowRef, watch, type Ref } from 'vue'
import { translate } from '@/locale'
import { createBusy } from '@/utils/async'
import { isRefusal, UNSENT } from '@/utils/request'
import { askConfirm, showToast } from '@/utils/toast'
import type PayPopup from '../pay/PayPopup.vue'

/** One thing that a member can do with an order. A feature's table of them says what its orders offer, and when. */
export interface OrderAction<Order> {
  key: string
  text: (order: Order) => string
  kind?: OfferedAction['kind']
  offered: (order: Order) => boolean
  /** Asked before it runs. An action that asks changes the order. */
  question?: () => string
  /** Rejects when it hasn't worked, once the member knows why. */
  run: (order: Order) => unknown
  /** Whether it has found out, after it ran, that the order isn't what the page shows. */
  isOutdated?: () => boolean
}

/** As a card or a bar draws it. */
export interface OfferedAction {
  key: string
  text: string
  kind?: 'main' | 'second' | 'quiet' | 'danger'
  busy?: boolean
}

/** Closes an order that nobody has paid yet. */
export const closeOrder = <Order>(unpaid: (order: Order) => boolean, close: (order: Order) => Promise<unknown>): OrderAction<Order> => ({
  key: 'close',
  text: () => translate('orderClose'),
  offered: unpaid,
  question: () => translate('orders.askClose'),
  run: close,
})

interface OrderPayment<Order> {
  popup: Ref<InstanceType<typeof PayPopup> | undefined>
  /** What is paid, and the page that the member sees afterwards. */
  trade: (order: Order) => { type: string; id: number | string; page: string }
  /** Asks the server first; gives why the order can't be paid now. */
  refusal?: (order: Order) => Promise<string | undefined>
}

export const payOrder = <Order>(unpaid: (order: Order) => boolean, { popup, trade, refusal }: OrderPayment<Order>): OrderAction<Order> => ({
  key: 'pay',
  kind: 'main',
  text: () => translate('topay'),
  offered: unpaid,
  run: async (order) => {
    const reason = await refusal?.(order)
    if (reason) {
      showToast(reason)
      throw new Error(reason)
    }
    const { type, id, page } = trade(order)
    await popup.value?.open(type, id, page)
    if (popup.value?.payInfo?.status !== 1) throw new Error('Nothing to pay')
  },
  isOutdated: () => popup.value?.payInfo?.status === -1,
})

/** How an action ended. "unknown": nobody answered, and it may be done all the same. */
export type ActionEnd = 'done' | 'refused' | 'unknown'

/**
 * Runs the actions of a page's orders, one at a time. `reread` reads the order again after an action that changes it,
 * however that ended, and after any that hasn't worked: the order isn't what the page shows.
 */
export function useOrderActions<Order extends object>(table: OrderAction<Order>[], reread: (order: Order, key: string, end: ActionEnd) => unknown) {
  const { run } = createBusy()
  const running = shallowRef<{ order: Order; key: string }>()
  let latest: Order | undefined

  /** While an order offers the same it gives the same record: its card isn't drawn anew when others come. */
  const known = new WeakMap<Order, OfferedAction[]>()

  function actionsOf(order: Order): OfferedAction[] {
    const actions = table.filter(action => action.offered(order)).map(({ key, text, kind }) => ({
      key,
      text: text(order),
      kind,
      busy: running.value?.order === order && running.value.key === key,
    }))
    const former = known.get(order)
    if (former && JSON.stringify(former) === JSON.stringify(actions)) return former
    known.set(order, actions)
    return actions
  }

  const runOrderAction = (order: Order, key: string) => run(async () => {
    const action = table.find(action => action.key === key && action.offered(order))
    if (!action) return
    if (action.question && !(await askConfirm({ content: action.question(), danger: action.kind === 'danger' }))) return
    running.value = { order, key }
    latest = order
    try {
      let end: ActionEnd = 'done'
      try {
        await action.run(order)
      } catch (failure) {
        if (failure === UNSENT) return
        end = isRefusal(failure) ? 'refused' : 'unknown'
      }
      if (action.question || end !== 'done') await reread(order, key, end)
    } finally {
      running.value = undefined
    }
  })

  for (const { key, isOutdated } of table) {
    if (isOutdated) watch(isOutdated, (is) => { if (is && latest && !running.value) void reread(latest, key, 'refused') })
  }

  return { actionsOf, runOrderAction }
}
