import { shallowRef } from 'vue'
import { createBusy } from '@/utils/async'
import { askConfirm } from '@/utils/toast'

/** One thing that a member can do with an order. A feature's table of them says what its orders offer, and when. */
export interface OrderAction<Order> {
  key: string
  text: (order: Order) => string
  kind?: OfferedAction['kind']
  offered: (order: Order) => boolean
  /** Asked before it runs. An action that asks changes the order: the page reads it again afterwards. */
  question?: () => string
  run: (order: Order) => unknown
}

/** As a card or a bar draws it. */
export interface OfferedAction {
  key: string
  text: string
  kind?: 'main' | 'second' | 'quiet' | 'danger'
  busy?: boolean
}

/** Runs the actions of a page's orders, one at a time. `changed` is told which one has changed its order. */
export function useOrderActions<Order>(table: OrderAction<Order>[], changed: (key: string) => unknown) {
  const { run } = createBusy()
  const running = shallowRef<{ order: Order; key: string }>()

  const actionsOf = (order: Order): OfferedAction[] =>
    table.filter(action => action.offered(order)).map(({ key, text, kind }) => ({
      key,
      text: text(order),
      kind,
      busy: running.value?.order === order && running.value.key === key,
    }))

  const runOrderAction = (order: Order, key: string) => run(async () => {
    const action = table.find(action => action.key === key && action.offered(order))
    if (!action) return
    if (action.question && !(await askConfirm({ content: action.question(), danger: action.kind === 'danger' }))) return
    running.value = { order, key }
    try {
      await action.run(order)
      if (action.question) await changed(key)
    } catch {
      // The request client has told the member; the order stays as it is.
    } finally {
      running.value = undefined
    }
  })

  return { actionsOf, runOrderAction }
}
