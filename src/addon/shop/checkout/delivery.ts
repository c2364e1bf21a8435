import { computed, ref, shallowRef, watch } from 'vue'
import type { PlacedAddress } from '@/kits/order/address'
import type { Checkout, ChosenAddress, OrderPayload, PricedOrder } from '@/kits/order/checkout'
import { translate } from '@/locale'
import { useMemberStore } from '@/stores/member'
import { isMobile } from '@/utils/mobile'
import { createStoreList, type PickupStore } from './stores'
import { AT_ONCE, freeTimes, text, type DeliveryTimeRules } from './times'

export interface DeliveryTab {
  key: string
  name: string
}

/** What the member has chosen: "express", "store" (collected there) or "local_delivery". */
export interface DeliveryChoice {
  delivery_type: string
  take_address_id?: number | string
  /** The store that hands out, or that delivers. */
  take_store_id?: number | string
  buyer_ask_delivery_time?: string
  taker_name?: string
  taker_mobile?: string
  local_delivery_type?: 'now' | 'subscribe'
}

/** Before the first price. */
export const UNCHOSEN: DeliveryChoice = { delivery_type: '', buyer_ask_delivery_time: '', taker_name: '', taker_mobile: '', local_delivery_type: 'now' }

export interface DeliveredPayload extends OrderPayload {
  delivery: DeliveryChoice
}

type ShownStore = Omit<PickupStore, 'store_id'> & Partial<Pick<PickupStore, 'store_id'>>

export interface DeliveredOrder extends PricedOrder {
  basic: { has_goods_types?: string[] }
  delivery: {
    delivery_type?: string
    delivery_type_list?: Record<string, DeliveryTab>
    take_address?: PlacedAddress
    /** May come without its id. */
    take_store?: ShownStore
    take_store_list?: PickupStore[]
    /** Why it can't be sent there. */
    error?: string
  }
}

export interface DeliveryOptions<Priced> {
  /** Delivery types that the goods allow; nothing for all that the shop has. */
  allowed?(priced: Priced): string[] | undefined
  /** When the goods can be collected or brought; nothing where no time is asked for. */
  timeRules(priced: Priced, type: string): DeliveryTimeRules | undefined
  /** Another delivery type was chosen; the new price is asked for next. */
  switched?(): void
}

export const hasReal = ({ basic }: DeliveredOrder) => !!basic.has_goods_types?.includes('real')

/** Name of the tab with which the checkout shall open. */
const WANTED_KEY = 'distributionType'

export type Delivery = Omit<ReturnType<typeof createDelivery>, 'settle' | 'setAddress'>

/** How an order gets to its buyer: by which way, from which store, to whom and when. */
export function createDelivery<Payload extends DeliveredPayload, Priced extends DeliveredOrder>(
  checkout: Checkout<Payload, Priced>,
  options: DeliveryOptions<Priced>,
) {
  const member = useMemberStore()
  const choice = checkout.payload.delivery
  const order = computed(() => checkout.priced.value?.delivery)

  const tabs = shallowRef<DeliveryTab[]>([])
  /** Goods that have to be sent or collected. */
  const isReal = computed(() => !!checkout.priced.value && hasReal(checkout.priced.value))

  /** Reads a new price before it is shown; may ask for another one instead. */
  function settle(priced: Priced) {
    // What isn't sent may come without any.
    if (!hasReal(priced)) priced.delivery ??= {}
    const { delivery_type = '', take_address, take_store } = priced.delivery
    // What is neither sent nor collected has no ways to choose from.
    const delivery_type_list = hasReal(priced) ? priced.delivery.delivery_type_list : {}
    if (delivery_type_list) {
      const allowed = options.allowed?.(priced)
      tabs.value = Object.values(delivery_type_list).filter(({ key }) => !allowed || allowed.includes(key))
    }
    const wanted = takeWantedType()
    if (wanted && wanted !== (choice.delivery_type || delivery_type)) return void switchType(wanted)
    const isOffered = (type: string) => tabs.value.some(({ key }) => key === type)
    // Nothing is chosen yet, or what has joined or left the order made it one that is sent, or no longer.
    const pricedFor = choice.delivery_type
    if (!isOffered(pricedFor)) {
      choice.delivery_type = (!isOffered(delivery_type) && tabs.value[0]?.key) || delivery_type || pricedFor
      if (![pricedFor, delivery_type].includes(choice.delivery_type)) return void checkout.price()
    }
    fillTaker(take_address)
    settleStore(take_store)
    settleTime(options.timeRules(priced, choice.delivery_type))
  }

  function takeWantedType() {
    const name = tabs.value.length && uni.getStorageSync(WANTED_KEY)
    if (!name) return undefined
    uni.removeStorageSync(WANTED_KEY)
    return tabs.value.find(tab => tab.name === name)?.key
  }

  /** Address and store of the ways that were looked at before: the way back leads to the same place. */
  const places = new Map<string, Pick<DeliveryChoice, 'take_address_id' | 'take_store_id'>>()

  function switchType(key: string) {
    const { delivery_type, take_address_id = 0, take_store_id = 0 } = choice
    if (key === delivery_type) return
    places.set(delivery_type, { take_address_id, take_store_id })
    Object.assign(choice, { delivery_type: key, take_address_id: 0, take_store_id: 0, ...places.get(key) })
    rules.value = undefined
    chooseTime('')
    options.switched?.()
    return checkout.priceAnew()
  }

  function setAddress({ address_id = 0, delivery }: Partial<ChosenAddress>) {
    choice.take_address_id = address_id
    if (delivery) choice.delivery_type = delivery
  }

  // At a store the member collects the goods, unless they name somebody else.
  const typed: Pick<DeliveryChoice, 'taker_name' | 'taker_mobile'> = {}
  const takerField = (field: keyof typeof typed) => computed({
    get: () => choice[field] ?? '',
    set: (value) => { choice[field] = typed[field] = value },
  })

  function fillTaker(address?: PlacedAddress) {
    const { nickname, mobile } = member.info ?? {}
    const taker = choice.delivery_type === 'store' ? { name: nickname, mobile } : address
    if (taker) Object.assign(choice, { taker_name: taker.name ?? '', taker_mobile: taker.mobile ?? '' }, taker !== address && typed)
  }
  watch(() => member.info, () => { if (choice.delivery_type === 'store') fillTaker() })

  const nearStores = createStoreList()

  /** An order to be collected has the store that is shown; when there is none yet, the nearest. */
  function settleStore(shown?: ShownStore) {
    if (choice.delivery_type !== 'store') return
    if (shown?.store_id) choice.take_store_id = shown.store_id
    else if (!choice.take_store_id) checkout.waitFor(takeNearest())
  }

  async function takeNearest() {
    const [nearest] = await nearStores().catch(() => [])
    if (!nearest || choice.delivery_type !== 'store' || choice.take_store_id) return
    choice.take_store_id = nearest.store_id
    await checkout.price()
  }

  function chooseStore({ store_id }: PickupStore) {
    choice.take_store_id = store_id
    return checkout.price()
  }

  const store = computed((): PickupStore | undefined => {
    const shown = order.value?.take_store
    return shown && { ...shown, store_id: shown.store_id ?? choice.take_store_id ?? '' }
  })

  /** What the member may choose from. The order's own store is always there. */
  async function stores(): Promise<PickupStore[]> {
    const list = order.value?.take_store_list?.length ? order.value.take_store_list : await nearStores()
    const own = store.value
    return own?.store_id && !list.some(({ store_id }) => store_id === own.store_id) ? [own, ...list] : list
  }

  const rules = shallowRef<DeliveryTimeRules>()
  /** As the order carries it; `AT_ONCE` for goods that a store brings right away. */
  const time = ref(choice.buyer_ask_delivery_time ?? '')

  function chooseTime(wanted: string) {
    const atOnce = wanted.includes(AT_ONCE)
    time.value = wanted
    choice.buyer_ask_delivery_time = atOnce ? '' : wanted
    if (choice.delivery_type === 'local_delivery') choice.local_delivery_type = wanted && !atOnce ? 'subscribe' : 'now'
  }

  /** Keeps the chosen time while it is free. A delivery takes the first free one; when to collect is up to the member. */
  function settleTime(given?: DeliveryTimeRules) {
    rules.value = given
    const free = given ? freeTimes(given) : []
    if (!free.includes(time.value)) chooseTime((choice.delivery_type === 'local_delivery' && free[0]) || '')
  }

  /** What is missing or wrong, in words; nothing when the order can be placed. */
  function fault(): string | undefined {
    const type = choice.delivery_type
    // The page may have stood open for long.
    if (rules.value && time.value && !freeTimes(rules.value).includes(time.value)) {
      settleTime(rules.value)
      return text('pastTime')
    }
    if (isReal.value) {
      if (!tabs.value.length) return text('none')
      if (type !== 'store' && !checkout.address.value) return translate('checkout.noAddress')
      if (type === 'store' && !(store.value && choice.take_store_id)) return text('noStore')
    }
    if (type === 'store') {
      if (!choice.taker_name?.trim()) return text('noName')
      if (!choice.taker_mobile) return translate('mobilePlaceholder')
      if (!isMobile(choice.taker_mobile)) return translate('mobileError')
      if (!choice.buyer_ask_delivery_time) return text('noTime')
    }
    if (type === 'local_delivery' && rules.value && !time.value) return text('closed')
  }

  return {
    choice, tabs, isReal, store, rules, time,
    /** Store and times may still be on their way. */
    unsettled: checkout.unsettled,
    takerName: takerField('taker_name'),
    takerMobile: takerField('taker_mobile'),
    settle, setAddress, switchType, stores, chooseStore, chooseTime, fault,
  }
}
