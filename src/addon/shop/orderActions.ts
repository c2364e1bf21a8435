/*
 * Defines what a member can do with a shop order: pay, close, finish, delete, review and invoice.
 * Each action pairs a test on the order's status with the call or page it leads to, so that a list
 * and a detail page can offer the same ones. `useOrderConfig` adds the shop's own settings, which
 * callers combine with these tests, for instance as the `allowed` of `reviewOrder`.
 */
import { closeOrder, payOrder, type OrderAction } from '@/kits/order/actions'
import { usePageRecord } from '@/hooks/usePageRecord'
import type PayPopup from '@/kits/pay/PayPopup.vue'
import { translate } from '@/locale'
import { goToPage } from '@/routing/navigation'
import { hasPage } from '@/routing/pageTable'
import type { Ref } from 'vue'
import { shopOrderApi, shopOrderConfigApi, type EvaluateConfig, type InvoiceConfig, type ShopOrder, type ShopOrderStatus } from './order'

type Action = OrderAction<ShopOrder>

export const ORDER_LIST = '/addon/shop/pages/order/list'
export const ORDER_DETAIL = '/addon/shop/pages/order/detail'
const REVIEW = '/addon/shop/pages/evaluate/order_evaluate'
export const REVIEW_VIEW = '/addon/shop/pages/evaluate/order_evaluate_view'
const INVOICE = '/addon/shop/pages/invoice/invoice'
const INVOICE_DETAIL = '/addon/shop/pages/invoice/detail'

/**
 * Compares as text, so a status that arrives as the number 3 still matches '3'.
 */
const isIn = (status: ShopOrderStatus) => (order: ShopOrder) => String(order.status) === status
const isOne = (value: unknown) => Number(value) === 1

export const closeShopOrder = closeOrder(isIn('1'), ({ order_id }) => shopOrderApi.closeShopOrder(order_id))

export const payShopOrder = (popup: Ref<InstanceType<typeof PayPopup> | undefined>) => payOrder(isIn('1'), {
  popup,
  // The trade carries the order's detail page with its id, for example `?order_id=42` for order
  // 42.
  trade: ({ order_type, order_id }) => ({ type: order_type, id: order_id, page: `${ORDER_DETAIL}?order_id=${order_id}` }),
})

export const finishOrder: Action = {
  key: 'finish',
  kind: 'second',
  // A function rather than a fixed text, so the words are looked up when they are needed.
  text: () => translate('orderFinish'),
  offered: isIn('3'),
  question: () => translate('orders.askFinish'),
  run: order => shopOrderApi.finishShopOrder(order.order_id),
}

export const deleteOrder: Action = {
  key: 'delete',
  kind: 'danger',
  text: () => translate('orderDelete'),
  offered: isIn('-1'),
  question: () => translate('orders.askDelete'),
  run: order => shopOrderApi.deleteShopOrder(order.order_id),
}

/** Writes the reviews of an order, or shows them once they are written. */
export const reviewOrder = (allowed: (order: ShopOrder) => boolean): Action => {
  const page = (order: ShopOrder) => (Number(order.is_evaluate) ? REVIEW_VIEW : REVIEW)
  return {
    key: 'evaluate',
    text: order => translate(isOne(order.is_evaluate) ? 'selectedEvaluate' : 'evaluate'),
    // Checks the same page that `run` opens: a build may have the page for writing reviews without
    // the one for viewing them, or the reverse.
    offered: order => isIn('5')(order) && allowed(order) && hasPage(page(order)),
    run: order => goToPage({ url: page(order), param: { order_id: order.order_id } }),
  }
}

/**
 * The ids travel as one JSON text, so 12 and 15 become "[12,15]" and the receiving page has to
 * parse them.
 */
export const askInvoice = (orderIds: number[]) => goToPage({ url: INVOICE, param: { order_ids: JSON.stringify(orderIds) } })
export const invoiceOf = ({ invoice_id }: Pick<ShopOrder, 'invoice_id'>) => ({ url: INVOICE_DETAIL, param: { invoice_id } })
export const showInvoice = (order: ShopOrder) => goToPage(invoiceOf(order))

/** What the shop allows with its orders, read once; nothing is allowed until it has answered. */
export function useOrderConfig() {
  // A reply without data becomes an empty record, whose missing flags read as not allowed.
  const evaluate = usePageRecord<EvaluateConfig>(async () => (await shopOrderConfigApi.getEvaluateConfig()).data ?? {}, { open: true, once: true })
  const invoice = usePageRecord<InvoiceConfig>(async () => (await shopOrderConfigApi.getInvoiceConfig()).data ?? {}, { open: true, once: true })

  const invoicesOpen = () => isOne(invoice.value?.is_invoice) && hasPage(INVOICE)
  return {
    reviewsOpen: () => isOne(evaluate.value?.is_evaluate),
    reviewsShown: () => Boolean(Number(evaluate.value?.evaluate_is_show)),
    invoicesOpen,
    canInvoice: (order: ShopOrder) => invoicesOpen() && isOne(order.is_can_invoice),
    // Doesn't depend on the shop's setting, so an invoice already asked for stays reachable after
    // invoices are switched off. A missing id becomes NaN and 0 isn't above 0, so both mean none.
    hasInvoice: (order: ShopOrder) => Number(order.invoice_id) > 0 && hasPage(INVOICE_DETAIL),
  }
}
