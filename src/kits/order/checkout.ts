import { computed, nextTick, reactive, ref, shallowRef, watch } from 'vue'
import { createWrite } from '@/hooks/createWrite'
import { translate } from '@/locale'
import { createBusy, createTicket } from '@/utils/async'
import { deepCopy } from '@/utils/copy'
import { getCurrentPage, getCurrentRoute, getToken, markPage } from '@/routing/currentPage'
import { takeIdentity } from '@/stores/identity'
import { useMemberStore } from '@/stores/member'
import { filledRecord } from '@/utils/json'
import { isMemberUnknown } from '@/utils/memberRecord'
import { goBack, goToPage, withQuery } from '@/routing/navigation'
import { getHomePath } from '@/routing/pageTable'
import { isRefusal, refusalText, type ApiResponse } from '@/utils/request'
import { takeSelectedAddress } from '@/routing/selectAddress'
import { showToast } from '@/utils/toast'
import type { PaymentPopup } from '../pay/payment'
import type { PlacedAddress } from './address'
import { openHandover } from './handover'
import { createOrderForms } from './orderForms'
import { createOrderParts } from './orderParts'
import { preOrderCheck } from './preOrderCheck'

/** What every order's request holds; each checkout adds its own. */
export interface OrderPayload {
  /** Names the price that was shown. */
  order_key?: string
  member_remark?: string
  /** There for checkouts with forms; filled for the creation only. */
  form_data?: object
}

export interface PricedOrder {
  order_key?: string
  /** The form of the whole order. */
  form_id?: number | string
}

export interface CreatedOrder {
  order_id: number | string
  order_no?: string
  trade_type: string
}

export interface ChosenAddress {
  address_id: number | string
  delivery: string
}

/** What one checkout has of its own. */
export interface CheckoutOptions<Payload extends OrderPayload, Priced extends PricedOrder> {
  /** Storage key of the record that says what is bought. It stays there: the page can be opened again from it, until it is ordered. */
  handover: string
  /** What the record is laid over. */
  defaults: Payload
  calculate(payload: Payload): Promise<ApiResponse<Priced | null>>
  create(payload: Payload): Promise<ApiResponse<CreatedOrder>>
  /** The ids of its goods: after an order without an answer only the same goods are asked about. */
  goods(priced: Priced): (number | string)[]
  /** What is left to pay. */
  money(priced: Priced): number | string | undefined
  /** The address that the order goes to, if there is one. */
  address?(priced: Priced): PlacedAddress | undefined
  /** Puts an address into the request, or none: the one that the member has chosen, and the one that a price was made with. */
  setAddress?(payload: Payload, address: Partial<ChosenAddress>): void
  /** Why the order can't be created as it is shown, in words. */
  fault?(priced: Priced): string | undefined
  /** Reads a new price before it is shown. It may change the request and price again: then this one isn't shown. */
  settle?(priced: Priced): void
  /** Prices whenever the page shows, not only at first. */
  everyShow?: boolean
  /** Whose login has ended at the order comes to the login and back, as on every page that needs one; else home. */
  loginBack?: boolean
  /** Page with the orders of this kind, where a member sees whether one was placed after all. */
  records: string
  /** Page of the created order. */
  page: string
  /** How that page wants the order named. */
  pageKey?: 'order_id' | 'order_no'
}

export type Checkout<Payload extends OrderPayload = OrderPayload, Priced extends PricedOrder = PricedOrder> =
  ReturnType<typeof createCheckout<Payload, Priced>>

/** What a shop says of an address that it doesn't send to. */
const ABOUT_ADDRESS = /地址|地区|区域|范围|配送|发货|送货|address|deliver|ship/i

/** Quantities change in quick steps: the price waits for the last one. */
const SOON_MS = 500

/**
 * due: a price is wanted, and the member may still be changing things
 * asking: the server for it
 * stale: it couldn't be had, and what is shown is out of date
 * fresh: what is shown is what would be ordered
 * ordered: sent, and after a success for good
 * lost: nobody has answered, and the order may exist
 */
type State = 'due' | 'asking' | 'stale' | 'fresh' | 'ordered' | 'lost'

/**
 * A checkout without its screen: prices the order, creates it once, and hands it to the payment. What is created is
 * what is shown: while a price is on its way, or is out of date, nothing can be submitted.
 */
export function createCheckout<Payload extends OrderPayload, Priced extends PricedOrder>(options: CheckoutOptions<Payload, Priced>) {
  const handover = openHandover<CreatedOrder>(options.handover)
  const payload = reactive({ ...deepCopy(options.defaults), ...handover.given }) as Payload
  const priced = shallowRef<Priced>()
  const money = computed(() => priced.value && options.money(priced.value))
  const state = ref<State>(handover.ordered ? 'ordered' : 'due')
  const is = (wanted: State) => state.value === wanted
  const created = shallowRef(handover.ordered)
  const choosingAddress = ref(false)
  const payment = ref<PaymentPopup>()
  const forms = createOrderForms()

  function pageOf(placed: CreatedOrder) {
    const key = options.pageKey ?? 'order_id'
    return withQuery(options.page, { [key]: placed[key] })
  }

  const order = createWrite({
    name: `order:${options.records}`,
    // Before its first price it is known by what was handed over: what was ordered has left the cart, and has no price any more.
    things: () => [JSON.stringify(handover.given), ...(priced.value ? options.goods(priced.value).map(String) : [])],
    send: options.create,
    records: options.records,
    // Who has found the order there shall not come back to a page that offers to order it.
    lookMode: 'redirectTo',
    orderPage: pageOf,
    repeats: true,
  })

  /** Why there is no price, in the server's words. */
  const refusal = ref('')
  const pricings = createTicket()
  let timer: ReturnType<typeof setTimeout> | undefined
  /** Sent along until a price has come with it. */
  let extras: object = {}
  /** Requests on their way, also those that nobody waits for any more. */
  let underway = 0

  /** Prices the order as it stands. */
  async function price(): Promise<void> {
    if (is('ordered')) return
    clearTimeout(timer)
    const isLatest = pricings.take()
    state.value = 'asking'
    const mayOrder = order.mayRepeat(payload)
    const goesOn = mayOrder === true || await mayOrder
    // The server may get to an earlier request last: its price must not end up under the name of this one.
    if (underway && payload.order_key) payload.order_key = ''
    underway++
    let failure: unknown
    const answer = goesOn
      ? await options.calculate({ ...deepCopy(payload), ...extras }).then(({ data }) => data, (reason) => { failure = reason })
      : undefined
    underway--
    if (!isLatest()) return
    refusal.value = refusalText(failure)
    if (answer) {
      extras = {}
      try {
        return take(answer, isLatest)
      } catch (fault) {
        failure = fault
      }
    }
    state.value = 'stale'
    const isUnreadable = failure instanceof Error
    if (isUnreadable) console.error('[checkout]', failure)
    if (isUnreadable && priced.value) showToast(translate('kit.loadFailed'))
    // Nobody would see the address for which every further price fails, too.
    if (isAddressNew && (isUnreadable || isRefusal(failure)) && login.holds()) {
      sendTo(priced.value)
      return priceAnew()
    }
  }

  /** Shows a price, unless there is something in it that the app can't read. */
  function take(answer: Priced, isLatest: () => boolean) {
    if (answer.order_key) payload.order_key = answer.order_key
    options.settle?.(answer)
    if (!isLatest()) return
    // Fails here, not while the page is drawn.
    options.money(answer)
    sendTo(answer)
    priced.value = answer
    state.value = 'fresh'
  }

  /** An address was chosen, and no price has come with it yet. */
  let isAddressNew = false

  /** The order goes where the page says, also when the member's usual address has changed meanwhile. */
  function sendTo(shown?: Priced) {
    isAddressNew = false
    if (options.address) options.setAddress?.(payload, { address_id: shown && options.address(shown)?.id })
  }

  /**
   * Prices once the member has stopped changing things; a price that is on its way knows nothing of them.
   * `extra` isn't part of the order: it goes along with this pricing only.
   */
  function priceSoon(extra: object = {}) {
    if (is('ordered')) return
    pricings.take()
    clearTimeout(timer)
    state.value = 'due'
    extras = { ...extras, ...extra }
    timer = setTimeout(price, SOON_MS)
  }

  /** The old price's name no longer fits after a change of address or delivery. */
  function priceAnew() {
    if (payload.order_key) payload.order_key = ''
    return price()
  }

  /** Answers that may still change the order by themselves. */
  const awaited = ref(0)
  const unsettled = computed(() => awaited.value > 0 || is('due') || is('asking'))

  /** Lets nothing be submitted before this is through. */
  function waitFor(work: Promise<void>) {
    awaited.value++
    return work.finally(() => { awaited.value-- })
  }

  const { needs, unanswered } = createOrderParts(waitFor)

  function chooseAddress(address: ChosenAddress) {
    choosingAddress.value = false
    isAddressNew = true
    options.setAddress?.(payload, address)
    return priceAnew()
  }

  const login = takeIdentity()
  watch(getToken, () => {
    pricings.take()
    priced.value = undefined
    if (!is('ordered')) state.value = 'due'
  })

  /** Message, address and price were the former login's. A guest is led to the login instead. */
  function reopen() {
    const { path: url, params: param } = getCurrentPage()
    if (getToken()) goToPage({ url, param, mode: 'redirectTo' })
  }

  /** For every show of the page: the first one, and when the member comes back, maybe with an address. */
  function show() {
    const address = takeSelectedAddress()
    if (!login.holds()) return reopen()
    if (created.value) {
      // The member is back from paying it somewhere else.
      if (payment.value?.payInfo) return
      isOnTop = markPage()
      return pay(created.value)
    }
    if (!filledRecord(handover.given)) return leaveEmpty()
    created.value = handover.orderedSince()
    // It came of an earlier page, and lay on top of this one until now.
    if (created.value) {
      state.value = 'ordered'
      isOnTop = markPage()
      return openOrder()
    }
    if (address) return chooseAddress(address)
    if (options.everyShow || !priced.value) return priceAnew()
  }

  /** A guest is on the way to the login, and of a newcomer it isn't known yet who they are: it may be theirs, and found after that. */
  async function leaveEmpty() {
    if (!getToken()) return
    const isHere = markPage()
    const isFound = isMemberUnknown() && await useMemberStore().getMemberInfo()
    if (isHere()) return isFound ? reopen() : goBack()
  }

  let isOnTop = markPage()
  let route = ''
  const { busy: submitting, run } = createBusy()

  /** Places the order, or leads on to the payment of the one that was placed. */
  const submit = () => run(async () => {
    if (created.value) return pay(created.value)
    if (unsettled.value) return
    // What comes only now is for the member to see first.
    const missing = [...unanswered]
    if (is('stale')) missing.push(price)
    if (missing.length) return void await Promise.all(missing.map(read => read()))
    isOnTop = markPage()
    route = getCurrentRoute()
    const seen = money.value
    // The attempt without an answer may have used up the name of the price.
    if (is('lost')) await priceAnew()
    // The member has to see another price first.
    if (is('fresh') && priced.value && money.value === seen) await place(priced.value)
  })

  async function place(shown: Priced) {
    const fault = options.fault?.(shown)
    if (fault) return showToast(fault)
    for (const form of forms.all()) if (!(await form.verify())) return
    const wanted = JSON.stringify(payload)
    if (!(await preOrderCheck())) return
    // Something may have changed meanwhile; the next tap then places what is shown by that time.
    if (!is('fresh') || priced.value !== shown) return
    if (JSON.stringify(payload) !== wanted) {
      state.value = 'stale'
      return
    }
    state.value = 'ordered'
    const outcome = await order.run({ ...deepCopy(payload), ...(payload.form_data && { form_data: forms.filled(shown.form_id) }) })
      .finally(() => { state.value = 'lost' })
    if (outcome.end === 'done' && login.holds()) {
      state.value = 'ordered'
      created.value = outcome.data
      handover.keepOrder(outcome.data, outcome.here)
      forms.clear()
      if (Number(options.money(shown)) === 0 || !outcome.here) await openOrder()
      else pay(outcome.data)
    } else if (outcome.end === 'refused') {
      if (outcome.code === 401 && options.loginBack) return
      if (outcome.code === 401) {
        showToast(translate('checkout.loginExpired'))
        goToPage({ url: getHomePath(), mode: 'reLaunch' })
      } else {
        // Stock, prices or the name of this one are no longer what they were.
        void priceAnew()
      }
    }
  }

  /** The order is there: whatever happens from here on ends at it, also for a member who has turned back meanwhile. */
  async function openOrder() {
    // Told by a page that goes, which counts as the one on top until it is gone.
    await nextTick()
    // The checkout that a hasty member has opened anew over the same goods gives way, too: it would lead here again.
    const givesWay = isOnTop() || (getCurrentRoute() === route && !!handover.orderedSince())
    goToPage({ url: pageOf(created.value!), mode: givesWay ? 'redirectTo' : 'navigateTo' })
  }

  function pay(placed: CreatedOrder) {
    if (!payment.value) return openOrder()
    payment.value.open(placed.trade_type, placed.order_id, pageOf(placed))
  }

  return {
    payload, priced, state, money, created, choosingAddress, payment,
    keepForm: forms.keepForm,
    /** No price ever came: there is nothing to show. */
    failed: computed(() => is('stale') && !priced.value),
    refusal,
    /** Another address may bring a price. */
    refusesAddress: computed(() => !!options.setAddress && ABOUT_ADDRESS.test(refusal.value)),
    /** From the tap to the payment, and while another page waits for an order of this kind. */
    busy: computed(() => (submitting.value || !!created.value || order.busy.value) && !payment.value?.payInfo),
    /** Nothing can be submitted now. */
    unsettled,
    address: computed(() => priced.value && options.address?.(priced.value)),
    price, priceSoon, priceAnew, waitFor, needs, chooseAddress, show, submit, openOrder,
  }
}
