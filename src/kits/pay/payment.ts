import { computed, ref, shallowRef, watch } from 'vue'
import { translate } from '@/locale'
import { untilReturn } from '@/platform/away'
import { failureNumber, failureText, isGivenUp, NOT_INSTALLED } from '@/platform/call'
import { payWith, type PreparedPayment } from '@/platform/payment'
import { hasPhoneServices } from '@/platform/phoneServices'
import { createTicket } from '@/utils/async'
import { getToken, markPage } from '@/routing/currentPage'
import { takeIdentity, type LoginIdentity } from '@/stores/identity'
import { goToPage, isOnTop, type NavigationTarget, type PageParam } from '@/routing/navigation'
import { formatMoney } from '@/utils/money'
import { askConfirm, showToast } from '@/utils/toast'
import { isUnderway, markUnderway } from '@/hooks/underway'
import { parseOrderId } from '@/utils/weappBridge'
import { getPayInfo, startPayment, type PayInfo } from '@/api/pay'
import { receiveWebAddress } from './webAddress'
import { canUseWeappBridge, payInfoAllowsBridge, payInWeapp } from './weappPayment'

export interface PaymentOptions {
  /** Pay types that aren't offered, by their keys. */
  ignorePay?: readonly string[]
  /** Page that follows a payment in place of its result. */
  reformat?: string
  /** What the page says is to be paid: another sum is asked about first. */
  sum?: number | string
}

/** `PayPopup`, as the page around it holds it. */
export interface PaymentPopup {
  /** The trade that it shows, or showed last; empty while that is read. */
  payInfo: Pick<PayInfo, 'status'> | null
  /** Done when the popup shows, or when there is nothing to show. */
  open(tradeType: string, tradeId: number | string, returnUrl?: string): Promise<void>
}

/** One pay request for each member: what a closed popup is still paying, the next one must not pay again. */
const REQUEST = 'pay'

/** Ways that lead through other apps of the phone. */
const THROUGH_APPS = ['wechatpay', 'alipay', 'virtualpay']

/**
 * The rules of the payment popup. It tells "confirm" when the trade is paid and then leads on by itself, and "close"
 * when it ended without that: the member closed it, or there was nothing to show.
 */
export function createPayment(options: PaymentOptions, tell: (event: 'close' | 'confirm') => void) {
  const shown = ref(false)
  const payInfo = shallowRef<PayInfo | null>(null)
  const selected = ref('')
  /** The trade can be paid, but only in the phone's app. */
  const inAppOnly = ref(false)
  const working = ref(false)
  const busy = computed(() => working.value || isUnderway(REQUEST))

  /** Every open and every close takes a turn: what belongs to an earlier one leaves the popup alone. */
  const turns = createTicket()
  const takeTurn = (returnUrl = '', scene = '') => ({ isLatest: turns.take(), isOnTop: markPage(), returnUrl, scene, login: takeIdentity() })
  let turn = takeTurn()
  let reading = false
  /** The page is giving way to the one that follows. */
  let leadsOn = false

  function newTurn(returnUrl?: string, scene?: string) {
    turn = takeTurn(returnUrl, scene)
    reading = working.value = launching.value = shown.value = false
    weappLogin.value = null
    uni.removeStorageSync('paymenting')
    return turn
  }

  /** Done when the popup shows, or when there is nothing to show: for the busy mark of the button that was tapped. */
  async function open(tradeType: string, tradeId: number | string, returnUrl = '', scene = ''): Promise<void> {
    if (reading) return
    const mine = newTurn(returnUrl, scene)
    reading = true
    payInfo.value = null
    selected.value = ''
    keepReturnPage(returnUrl)

    const { login } = mine
    const asksWeapp = !scene && canPayInWeapp(tradeType, login)
    const info = await getPayInfo(tradeType, tradeId, { ...(scene && { scene }), ...(asksWeapp && { weapp_bridge: 1 }) })
      .catch(() => undefined)
    if (!mine.isLatest() || !login.holds()) return
    reading = false

    // A failed read has been told by the request.
    if (info === undefined) return tell('close')
    if (info === null) return refuse('pay.notObtainedInfo')
    if (info.status === 2) {
      if (Number(info.money)) showToast(translate('pay.paidBefore'))
      return findPaid(info, mine)
    }
    if (info.status === -1) {
      payInfo.value = info
      return refuse('pay.payClosed')
    }
    if (info.money === undefined) return refuse('pay.notObtainedInfo')
    if (asksWeapp && info.weapp_bridge === true) {
      if (!payInfoAllowsBridge(info, tradeType, parseOrderId(tradeId), login.memberId)) return refuse('pay.weappBridgeUnavailable')
      weappLogin.value = login
    } else if (asksWeapp && !info.pay_type_list.length) {
      return refuse('pay.weappBridgeUnavailable')
    }
    if (Number(info.money) === 0) return finish(info, mine)

    const offered = info.pay_type_list.filter(({ key }) => !options.ignorePay?.includes(key))
    const pay_type_list = hasPhoneServices() ? offered : offered.filter(({ key }) => !THROUGH_APPS.includes(key))
    inAppOnly.value = !pay_type_list.length && !!offered.length
    payInfo.value = { ...info, pay_type_list }
    selected.value = pay_type_list[0]?.key ?? ''
    shown.value = true
    await agreeOnSum(info, mine)
  }

  async function agreeOnSum({ money }: PayInfo, mine: typeof turn) {
    const [sum, seen] = [formatMoney(money), formatMoney(options.sum)]
    if (!seen || sum === seen) return
    working.value = true
    const agreed = await askConfirm({ content: translate('pay.otherSum', { sum, seen }), confirmText: translate('pay.goOn'), cancelText: translate('pay.notNow') })
    if (!mine.isLatest()) return
    working.value = false
    if (!agreed) close()
  }

  function refuse(reason: string) {
    showToast(translate(reason))
    tell('close')
  }

  function close() {
    newTurn()
    tell('close')
  }

  const isOpen = () => reading || shown.value
  // The trade was the former login's. It isn't told: a page that leads on to the order would do so for the next member.
  watch(getToken, () => { if (isOpen()) newTurn() })

  async function confirm() {
    const info = payInfo.value
    const type = selected.value.trim()
    if (!info || !shown.value || busy.value) return
    if (info.status === 2) return finish(info, turn)
    if (weappOnly.value || type === 'virtualpay') return startWeappBridge()
    if (!type) return showToast(translate('pay.notHavePayType'))
    const mine = turn
    const { trade_type, trade_id } = info
    working.value = true
    if (type === 'friendspay') return leaveFor({ url: '/app/pages/friendspay/share', param: { id: trade_id, type: trade_type } }, mine)

    const free = () => { if (mine.isLatest()) working.value = false }
    const end = markUnderway(REQUEST)
    const reply = await startPayment({ trade_type, trade_id, type, openid: uni.getStorageSync('openid') || '' })
      .catch(() => null)
      .finally(end)
    // The answer got lost on its way, or somebody was faster.
    if (!reply) return await hasEnded(info, mine) ? undefined : free()

    if (type === 'wechatpay' || type === 'alipay') {
      // Not over a popup that was closed meanwhile or shows another trade.
      if (!mine.isLatest()) return
      const payment = payWith(type === 'alipay' ? 'alipay' : 'wxpay', reply.data as PreparedPayment)
      try {
        await untilReturn(payment)
      } catch (failure) {
        if (await hasEnded(info, mine)) return
        // Who only had a look at the app may still go back and pay.
        payment.then(() => finish(info, mine), () => {})
        if (mine.isLatest()) (type === 'alipay' ? tellAlipayFailure : tellWechatFailure)(failure)
        return free()
      }
    } else {
      const page = reply.data as { url?: string; param?: PageParam } | null
      if (page?.url) {
        if (!mine.isLatest()) return
        receiveWebAddress(page.param?.alipay)
        return leaveFor({ url: page.url, param: page.param }, mine)
      }
    }
    finish(info, mine)
  }

  /** After a failure: it may be paid all the same, or closed on another phone. Then nothing is left to pay here. */
  async function hasEnded(info: PayInfo, mine: typeof turn) {
    const now = await getPayInfo(info.trade_type, info.trade_id, {}, { silentFailure: true, timeout: 5000 }).catch(() => null)
    if (now?.status === 2) {
      // The words about a missing answer are out of date.
      if (!mine.scene) uni.hideToast()
      findPaid(info, mine)
    } else if (now?.status === -1 && mine.isLatest()) {
      payInfo.value = { ...info, status: -1 }
      showToast(translate('pay.payClosed'))
      close()
    }
    return now?.status === 2 || now?.status === -1
  }

  /** It is paid, maybe by somebody else. To a friend who came to pay that is no success: their page tells how the trade stands. */
  function findPaid(info: PayInfo, mine: typeof turn) {
    if (!mine.scene) finish(info, mine)
    else if (mine.isLatest()) close()
  }

  /** The trade is paid, whatever the popup shows by now: its own result follows, and leads back to its own page. */
  function finish(info: PayInfo, mine: typeof turn) {
    // Should the page not change, another tap leads on instead of paying again.
    info.status = 2
    if (!mine.login.holds()) return
    const { trade_type, trade_id } = info
    keepReturnPage(mine.returnUrl)
    tell('confirm')
    leaveFor(options.reformat ? { url: options.reformat } : { url: '/app/pages/pay/result', param: { trade_type, trade_id } }, mine)
  }

  /** Takes the page's place, or lies on top of what the member does meanwhile. */
  function leaveFor(target: NavigationTarget, mine: typeof turn) {
    const isShown = mine.isLatest() && mine.isOnTop()
    // Opened again, the popup has learned of it first.
    if (!isShown && isOnTop(target)) return
    // The button stays busy until the page is gone: a second tap would pay again.
    const free = () => {
      leadsOn = false
      if (mine.isLatest()) working.value = false
    }
    leadsOn = isShown
    goToPage({ ...target, mode: isShown ? 'redirectTo' : 'navigateTo', fail: free })
    if (isShown || !mine.isLatest()) return
    shown.value = false
    free()
  }

  // Paying in the WeChat mini-program.
  const launching = ref(false)
  /** Who may pay the trade there. */
  const weappLogin = shallowRef<LoginIdentity | null>(null)
  const canPayInWeapp = (tradeType: string, login: LoginIdentity) =>
    !options.ignorePay?.includes('virtualpay') && canUseWeappBridge(tradeType, login)
  const isWeappReady = () =>
    shown.value && !!weappLogin.value?.holds() && canPayInWeapp(payInfo.value?.trade_type ?? '', weappLogin.value)
  const weappReady = computed(isWeappReady)
  const weappOnly = computed(() => weappReady.value && !payInfo.value?.pay_type_list.length)

  async function startWeappBridge() {
    if (busy.value) return
    const mine = turn
    const isCurrent = () => mine.isLatest() && isWeappReady()
    const tellUnavailable = () => showToast(translate('pay.weappBridgeUnavailable'))
    if (!isCurrent()) return tellUnavailable()
    working.value = launching.value = true
    const launched = await payInWeapp(payInfo.value!, weappLogin.value!, isCurrent).catch(() => false)
    if (!launched && isCurrent()) tellUnavailable()
    if (mine.isLatest()) working.value = launching.value = false
  }

  /** The page is gone: only what is paid still leads on. Who left it unpaid has closed the popup, even before it showed. */
  function leave() {
    const isUnpaid = isOpen() && !leadsOn && turn.login.holds()
    turns.take()
    if (isUnpaid) tell('close')
  }

  return { shown, payInfo, selected, inAppOnly, busy, launching, weappReady, weappOnly, open, close, confirm, startWeappBridge, leave }
}

const keepReturnPage = (url: string) => uni.setStorageSync('payReturn', encodeURIComponent(url))

/** WeChat's own reasons are codes, or English. */
function tellWechatFailure(failure: unknown) {
  if (!isGivenUp(failure)) showToast(translate(failureNumber(failure) === NOT_INSTALLED ? 'pay.noWechat' : 'pay.wechatFailed'))
}

function tellAlipayFailure(failure: unknown) {
  const title = failureText(failure).replace('requestPayment:fail ', '') || '支付宝调起失败'
  uni.showToast({ title, icon: 'none', duration: 4000 })
}
