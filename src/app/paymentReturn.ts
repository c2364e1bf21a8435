import { watch } from 'vue'
import { getOrderDetail } from '@/api/aiMemberCard'
import { device } from '@/platform/system'
import { useMemberStore } from '@/stores/member'
import { useSystemStore } from '@/stores/system'
import { getCurrentRoute, getTopPage } from '@/routing/currentPage'
import { takeIdentity } from '@/stores/identity'
import { readJson } from '@/utils/json'
import { goToPage } from '@/routing/navigation'
import {
  bridgeInFlight,
  bridgeRecordMatches,
  bridgeStorage,
  clearBridgeRecord,
  markBridgeHidden,
  parseMemberId,
  parseOrderId,
  readBridgeRecord,
  readBridgeRecordRaw,
} from '@/utils/weappBridge'

const WEB_PAGE = 'app/pages/pay/browser'
const ORDER_PAGE = 'addon/ai_member_card/pages/card/record_detail'

export type ResumeOutcome =
  | 'busy' | 'ignored' | 'not-ready' | 'identity-mismatch' | 'stale' | 'invalid-order' | 'navigation-failed' | 'resumed' | 'failed'

/** Back from paying on a web page: only the server knows how that went. The page it was paid on has served. */
export function showWebPayment() {
  const trade = readJson<{ trade_type: string; trade_id: string } | null>(uni.getStorageSync('paymenting'), null)
  // While the app starts there is no page yet: see `resumeWebPayment`.
  if (!trade || !getCurrentRoute()) return
  // Leaving the web page tells of the return as well.
  uni.removeStorageSync('paymenting')
  goToPage({
    url: '/app/pages/pay/result',
    param: trade,
    mode: getCurrentRoute() === WEB_PAGE ? 'redirectTo' : 'navigateTo',
    fail: () => uni.setStorageSync('paymenting', trade),
  })
}

/** With the first page, for an app that the phone had ended while the member was paying. */
export function resumeWebPayment() {
  if (getCurrentRoute() !== WEB_PAGE) showWebPayment()
}

/** Back from paying in the WeChat mini-program: shows the order that was paid there, to the member who left with it. */
export async function resumePaymentBridge(): Promise<ResumeOutcome> {
  if (bridgeInFlight.resume) return 'busy'
  const record = readBridgeRecord(bridgeStorage)
  if (record?.stage !== 'hidden') return 'ignored'
  const identity = takeIdentity({ member: true })
  const memberId = parseMemberId(identity.memberId)
  if (!memberId || !identity.token) return 'not-ready'

  const forget = () => clearBridgeRecord(bridgeStorage, record.nonce, record)
  if (record.memberId !== memberId) {
    forget()
    return 'identity-mismatch'
  }
  const holds = () => {
    const stored = readBridgeRecordRaw(bridgeStorage)
    return identity.holds()
      && bridgeRecordMatches(stored, record.orderId, memberId, record.nonce)
      && (stored as typeof record).stage === 'hidden'
  }
  /** Another member has no business with this order; the same one may still come back to it. */
  const stale = (): ResumeOutcome => {
    if (parseMemberId(useMemberStore().info?.member_id) !== memberId) forget()
    return 'stale'
  }

  bridgeInFlight.resume = true
  try {
    const { data: order } = await getOrderDetail(record.orderId)
    if (!holds()) return stale()
    if (parseOrderId(order?.id) !== record.orderId || String(order?.member_id ?? memberId) !== memberId) {
      forget()
      return 'invalid-order'
    }
    const shown = getCurrentRoute() === ORDER_PAGE && parseOrderId(getTopPage()?.options?.order_id) === record.orderId
    if (!shown && !await replacePage(`/${ORDER_PAGE}?order_id=${record.orderId}`)) return 'navigation-failed'
    if (!holds()) return stale()
    forget()
    return 'resumed'
  } catch {
    return 'failed'
  } finally {
    bridgeInFlight.resume = false
  }
}

const replacePage = (url: string) => new Promise<boolean>(resolve => {
  uni.redirectTo({ url, success: () => resolve(true), fail: () => resolve(false) })
})

const onAndroid = () => device() === 'android'

/** Only Android hands payments over. */
export function resumePayment() {
  if (onAndroid() && useSystemStore().initStatus === 'finish') void resumePaymentBridge()
}

export function markPaymentHidden() {
  if (onAndroid()) markBridgeHidden(bridgeStorage)
}

/** Follows the login, since the member may be read only after the app has come back. */
export function watchPaymentReturn() {
  if (!onAndroid()) return
  // The app was closed while WeChat was open.
  if (readBridgeRecord(bridgeStorage)?.stage === 'launched') markBridgeHidden(bridgeStorage)
  const member = useMemberStore()
  watch(
    () => [useSystemStore().initStatus, member.info?.member_id, member.token, member.getIdentityVersion()],
    () => { if (member.info?.member_id && member.token) resumePayment() },
    { immediate: true, flush: 'post' },
  )
}
