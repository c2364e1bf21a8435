/*
 * Sets up the checkout for goods that are exchanged for points. `createCheckout` gets the calls
 * that price and create the order, `createDelivery` the times for collecting and for local
 * delivery. Each needs the other: the callbacks of the checkout name `delivery` before it exists,
 * which works only as long as none of them runs until both are made. The rules of local delivery
 * are read ahead of a price and shared through `local`.
 */
import { computed } from 'vue'
import { createCheckout, type Checkout, type CreatedOrder } from '@/kits/order/checkout'
import type { Amount } from '@/utils/money'
import { apiClient, path } from '@/utils/request'
import { createDelivery, UNCHOSEN, type DeliveredOrder, type DeliveredPayload } from '../../checkout/delivery'
import type { DeliveryTimeRules } from '../../checkout/times'
import { POINT_ORDERS } from '../../exchange'
import type { InvoiceHead } from '../../invoice'
import { ORDER_DETAIL } from '../../orderActions'

/** What is exchanged comes along from the goods page. */
export interface ExchangePayload extends DeliveredPayload {
  discount: object
  invoice: Partial<InvoiceHead>
  sku_data?: { sku_id: Amount }[]
}

export interface PricedExchange extends DeliveredOrder {
  basic: {
    has_goods_types?: string[]
    point_sum: Amount
    /** Amount beside the points, for the goods and for all. */
    goods_money?: Amount
    order_money: Amount
    delivery_money?: Amount
    discount_money?: Amount
  }
  goods_data: Record<string, {
    /** Paths of the pictures, joined by ",". */
    sku_image?: string
    sku_name?: string
    goods: { goods_name: string }
    not_support_delivery?: Amount | boolean
    exchange_info?: { point?: Amount }
    price?: Amount
    num: Amount
  }>
}

/** When the shop brings goods to people nearby. */
interface LocalDelivery extends Pick<DeliveryTimeRules, 'time_interval' | 'time_week' | 'most_day' | 'advance_day'> {
  time_is_open?: Amount | boolean
  /** 0: every day, else those of `time_week`. */
  time_type?: Amount
  delivery_time?: DeliveryTimeRules['trade_time_json']
}

/** The checkout of the point mall: its points and prices come from the server, which alone knows whether the points suffice. */
export function createExchangeCheckout() {
  /** Read anew on every show. */
  let local: LocalDelivery | undefined

  const checkout: Checkout<ExchangePayload, PricedExchange> = createCheckout({
    handover: 'orderCreateData',
    defaults: { order_key: '', member_remark: '', discount: {}, invoice: {}, delivery: UNCHOSEN },
    calculate: async (order) => {
      // Awaited before the price, so that `localTimes` has its rules once a priced order is there.
      // An answer without data becomes `{}`, which counts as read too; after a failure `local`
      // stays unset and the next price asks again.
      local ??= (await apiClient.get<LocalDelivery>(path`shop/order_create/local`, {}, { asked: true })).data ?? {}
      return apiClient.get<PricedExchange>(path`shop/exchange_order/calculate`, order, { asked: true })
    },
    create: order => apiClient.make<CreatedOrder>(path`shop/exchange_order/create`, order),
    // Taken from the payload, as the priced rows declare no `sku_id`.
    goods: () => (checkout.payload.sku_data ?? []).map(({ sku_id }) => sku_id),
    money: ({ basic }) => basic.order_money,
    address: ({ delivery }) => delivery.take_address,
    setAddress: (_, chosen) => delivery.setAddress(chosen),
    fault: (): string | undefined => delivery.fault(),
    settle: order => delivery.settle(order),
    everyShow: true,
    records: POINT_ORDERS,
    page: ORDER_DETAIL,
  })

  const delivery = createDelivery<ExchangePayload, PricedExchange>(checkout, {
    timeRules: (order, type) => {
      // A store carries its time rules itself, so it is passed on as it is.
      if (type === 'store') return order.delivery.take_store
      return type === 'local_delivery' ? localTimes(local) : undefined
    },
  })

  function show() {
    // Has to come before the checkout's own `show`, or its new price would still go by the old
    // rules. That is why the returned checkout has its `show` replaced.
    local = undefined
    return checkout.show()
  }

  return {
    checkout: { ...checkout, show },
    delivery,
    goods: computed(() => Object.entries(checkout.priced.value?.goods_data ?? {}).map(([key, row]) => ({ key, ...row, image: row.sku_image?.split(',')[0] }))),
  }
}

function localTimes({ time_is_open, time_type, time_week, delivery_time, ...rules }: LocalDelivery = {}): DeliveryTimeRules | undefined {
  // A missing `time_is_open` gives NaN and so counts as closed, just like 0; this also covers
  // rules that haven't been read.
  if (!Number(time_is_open)) return undefined
  // Days that are still stored beside a `time_type` of 0 are dropped here.
  return { ...rules, time_week: Number(time_type) ? time_week : '', trade_time_json: delivery_time, type: 'subscribe' }
}
