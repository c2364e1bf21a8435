import { computed, ref, watch } from 'vue'
import { createCheckout, type Checkout, type CreatedOrder } from '@/kits/order/checkout'
import { useSystemStore } from '@/stores/system'
import type { AddressInfo } from '@/stores/system/place'
import type { Amount } from '@/utils/money'
import { apiClient, isRefusal, path } from '@/utils/request'
import type { ManjianPromotion } from '../../cart'
import { createDelivery, hasReal, UNCHOSEN, type DeliveredOrder, type DeliveredPayload } from '../../checkout/delivery'
import { ORDER_DETAIL, ORDER_LIST } from '../../orderActions'
import { leaveGoneCart } from './goneCart'

/** Goods that the checkout offers on top of the order. */
export interface ImpulseBuy {
  sku_id: number | string
  num: number
  impulse_buy_goods_id: number | string
}

export interface OrderCreatePayload extends DeliveredPayload {
  discount: { coupon_id?: number | string }
  invoice: { header_name?: string }
  /** Which activity's price the goods were chosen at. */
  extend_data: { activity_type?: string } | null
  /** Rows of the cart, where it comes from there. */
  cart_ids?: number[]
  impulse_buy_goods?: ImpulseBuy[]
  /** Where the member is. */
  position?: AddressInfo
}

export interface PricedGoods {
  sku_id: number | string
  num: number | string
  price: Amount
  sku_name?: string
  sku_image?: string
  is_impulse_buy?: number
  is_newcomer?: number
  newcomer_price?: Amount
  not_support_delivery?: Amount | boolean
  manjian_info?: ManjianPromotion[]
  goods: { goods_name: string; unit?: string; delivery_type?: string[]; form_id?: number | string }
}

export interface OrderCalculateResult extends DeliveredOrder {
  goods_data?: Record<string, PricedGoods>
  basic: {
    has_goods_types?: string[]
    goods_money: Amount
    delivery_money: Amount
    coupon_money: Amount
    manjian_discount_money: Amount
    order_money: Amount
  }
  discount?: { coupon?: { title?: string } | null }
  gift_goods?: Record<string, { sku_image?: string; sku_name?: string; num: number; goods: { goods_name: string } }>
  config?: { local_delivery?: { is_local_delivery_store_select?: number | string | boolean } }
}

/** A coupon of the member, and whether it fits the order. */
export interface OrderCouponOption {
  id: number | string
  title: string
  price: Amount
  min_condition_money: Amount
  create_time: string
  expire_time: string
  is_normal: number | boolean
  error?: string
}

const defaults: OrderCreatePayload = {
  order_key: '',
  member_remark: '',
  discount: {},
  invoice: {},
  delivery: UNCHOSEN,
  extend_data: {},
  form_data: {},
}

const goodsOf = ({ goods_data }: OrderCalculateResult): PricedGoods[] => Object.values(goods_data ?? {})

/** The coupon that has lowered the price. */
export const couponOf = ({ discount }: OrderCalculateResult) => discount?.coupon

const isAddOn = ({ is_impulse_buy }: PricedGoods) => !!Number(is_impulse_buy)

/** The checkout of the shop: what was chosen in the cart or on a goods page, with coupons and goods on top. */
export function createShopCheckout() {
  const system = useSystemStore()
  let position: AddressInfo = {}
  /** The order has to be sent or collected, whatever is put on top. */
  let isSent = true
  /** What the coupons were read for. */
  let couponGoods = ''

  const checkout: Checkout<OrderCreatePayload, OrderCalculateResult> = createCheckout({
    handover: 'orderCreateData',
    defaults,
    calculate: async (order) => {
      position = system.diyAddressInfo
      try {
        return await apiClient.get<OrderCalculateResult>(path`shop/order_create/calculate`, { ...order, position }, { asked: true })
      } catch (failure) {
        if (order.cart_ids && isRefusal(failure)) void leaveGoneCart(order.cart_ids)
        throw failure
      }
    },
    create: (order) => {
      // A coupon may be the reason why it is refused.
      couponGoods = ''
      return apiClient.make<CreatedOrder>(path`shop/order_create/create`, { ...order, position })
    },
    goods: order => goodsOf(order).filter(row => !isAddOn(row)).map(({ sku_id }) => sku_id),
    money: ({ basic }) => basic.order_money,
    address: ({ delivery }) => delivery.take_address,
    setAddress: (_, chosen) => delivery.setAddress(chosen),
    fault: (): string | undefined => delivery.fault(),
    settle: (order) => {
      if (!goodsOf(order).some(isAddOn)) isSent = hasReal(order)
      delivery.settle(order)
    },
    everyShow: true,
    records: ORDER_LIST,
    page: ORDER_DETAIL,
  })
  const { payload, priced } = checkout

  const delivery = createDelivery<OrderCreatePayload, OrderCalculateResult>(checkout, {
    // A single goods offers only its own ways; several are marked where one of them doesn't fit.
    allowed: (order) => {
      const rows = goodsOf(order)
      return rows.length === 1 ? (rows[0]!.goods.delivery_type ?? []) : undefined
    },
    timeRules: ({ delivery }, type) => {
      const store = delivery.take_store
      if (!store || (type !== 'store' && !(type === 'local_delivery' && Number(store.time_is_open)))) return undefined
      const { time_interval, time_week, trade_time_json } = store
      return { time_interval, time_week, trade_time_json, ...(type === 'local_delivery' && { most_day: 7, advance_day: 0, type: 'subscribe' }) }
    },
    // Other goods are offered then; but where only these are sent, it is their way that the member chooses.
    switched: () => { if (isSent) delete payload.impulse_buy_goods },
  })

  const coupons = ref<OrderCouponOption[]>([])
  const usableCoupons = computed(() => coupons.value.filter(({ is_normal }) => Number(is_normal)))
  const couponRead = checkout.needs(
    // By the price that is shown: the next one may have no name yet.
    () => apiClient.getList<OrderCouponOption>(path`shop/order_create/coupon`, { order_key: priced.value?.order_key }),
    (found) => {
      coupons.value = found
      return settleCoupon()
    },
  )

  // Until one fits, every new price may bring one; after that, other goods may, or one that was used up elsewhere is missing.
  watch(priced, (order) => {
    if (!order?.order_key) return
    const goods = JSON.stringify(goodsOf(order).map(({ sku_id, num, price }) => [sku_id, num, price]))
    const isApplied = !payload.discount.coupon_id || couponOf(order)
    if (goods === couponGoods && usableCoupons.value.length && isApplied && !couponRead.lost.value) return
    couponGoods = goods
    void couponRead.load()
  })
  // The coupon in use may be the reason why there is no price: whether it still can be used, its list tells.
  watch(checkout.refusal, (refused) => { if (refused && payload.discount.coupon_id) void couponRead.load() })

  /** The coupon in use stays while it fits, and so does the member's wish for none (0); else the first that fits is used without being asked for. */
  function settleCoupon() {
    const { coupon_id } = payload.discount
    if (coupon_id === 0 || usableCoupons.value.some(({ id }) => id === coupon_id)) return
    const first = usableCoupons.value[0]?.id
    if (first !== coupon_id) return putCoupon(first)
  }

  function putCoupon(coupon_id?: OrderCouponOption['id']) {
    payload.discount = { ...payload.discount, coupon_id }
    return checkout.price()
  }

  const useCoupon = (coupon?: OrderCouponOption) => putCoupon(coupon?.id ?? 0)

  /** Puts goods on top of the order, or changes their number; nothing takes all of them out again. */
  function applyImpulseBuyChange(change?: ImpulseBuy) {
    if (change) {
      const others = (payload.impulse_buy_goods ?? []).filter(row => row.impulse_buy_goods_id !== change.impulse_buy_goods_id)
      payload.impulse_buy_goods = change.num ? [...others, change] : others
    } else {
      delete payload.impulse_buy_goods
    }
    checkout.priceSoon({ is_need_recalculate: 1 })
  }

  return {
    checkout, delivery, coupons, usableCoupons, couponRead, useCoupon, applyImpulseBuyChange,
    /** What was chosen before the checkout; what is put on top stands in its own block. */
    goods: computed(() => (priced.value ? goodsOf(priced.value).filter(row => !isAddOn(row)) : [])),
    gifts: computed(() => Object.entries(priced.value?.gift_goods ?? {}).map(([key, gift]) => ({ key, ...gift }))),
    /** Add-on goods don't go with the price of an activity. */
    offersMore: computed(() => system.siteAddons.includes('shop_impulse_buy')
      && ['', 'discount'].includes(payload.extend_data?.activity_type ?? '')),
  }
}
