/*
 * Turns an activity's records into orders ready to draw, and gives the ways to open, close or pay
 * them. The server's record travels along in `record`, because closing and the check for a refusal
 * need it, while links are built from the drawn order alone.
 */
import type { Ref } from 'vue'
import { closeOrder, payOrder, type OrderAction } from '@/kits/order/actions'
import type PayPopup from '@/kits/pay/PayPopup.vue'
import { goToPage, withQuery } from '@/routing/navigation'
import { orderPages, type ActivityOrders, type OrderView } from '../orders'

/** An order as it is drawn, with the server's record for what its activity adds. */
export interface ShownOrder<Order> extends OrderView { record: Order }

export const showOrder = <Order extends object>(orders: ActivityOrders<Order>, record: Order): ShownOrder<Order> => ({ ...orders.view(record), record })

/**
 * `id` must hold what `pageKey` names: group buying and bargains put `order_no` into both, not the
 * record's own `id`.
 */
const orderPage = <Order extends object>(orders: ActivityOrders<Order>, { id }: OrderView) => ({ url: `${orderPages(orders)}/detail`, param: { [orders.pageKey]: id } })

export const openOrder = <Order extends object>(orders: ActivityOrders<Order>, order: OrderView) => goToPage(order.opens ?? orderPage(orders, order))

/** What can be done with an order that nobody has paid yet. */
export const unpaidActions = <Order extends object>(
  orders: ActivityOrders<Order>,
  popup: Ref<InstanceType<typeof PayPopup> | undefined>,
): OrderAction<ShownOrder<Order>>[] => [
  closeOrder(({ unpaid }) => unpaid, ({ record }) => orders.close(record)),
  payOrder(({ unpaid }) => unpaid, {
    popup,
    trade: (order) => {
      const { url, param } = orderPage(orders, order)
      return { ...order.trade, page: withQuery(url, param) }
    },
    // An activity without a `refusal` yields undefined here.
    refusal: async ({ record }) => orders.refusal?.(record),
  }),
]
