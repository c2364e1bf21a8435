/*
 * Ties closing and paying a gift card order to one shared test of its status, and gives the
 * order's page and tone.
 */
import type { Ref } from 'vue'
import { closeOrder, payOrder, type OrderAction } from '@/kits/order/actions'
import type PayPopup from '@/kits/pay/PayPopup.vue'
import { withQuery } from '@/routing/navigation'
import { GIFTCARDS, giftcardApi, type GiftcardOrder } from './api'

export const orderPage = ({ order_id }: GiftcardOrder) => ({ url: `${GIFTCARDS}/order_detail`, param: { order_id } })

/**
 * Converted first, so "1" counts like 1.
 */
const isUnpaid = ({ status }: GiftcardOrder) => Number(status) === 1

/**
 * Status 1 gives "due" and -1 "past"; any other, such as 2, matches no key and gives undefined.
 */
export const orderTone = ({ status }: GiftcardOrder) => ({ 1: 'due' as const, '-1': 'past' as const }[String(status)])

/** What can be done with an order that nobody has paid yet. */
export const unpaidActions = (popup: Ref<InstanceType<typeof PayPopup> | undefined>): OrderAction<GiftcardOrder>[] => [
  closeOrder(isUnpaid, ({ order_id }) => giftcardApi.closeGiftcardOrder(order_id)),
  payOrder(isUnpaid, {
    popup,
    trade: (order) => {
      const { url, param } = orderPage(order)
      // The type comes from the order itself, not from a constant here.
      return { type: order.order_type, id: order.order_id, page: withQuery(url, param) }
    },
  }),
]
