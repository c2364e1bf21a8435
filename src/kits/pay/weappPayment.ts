/*
 * Decides whether an order can be paid in the WeChat mini-program and opens it there. The two
 * predicates are plain checks for the payment popup: one before the trade is read, one on the
 * server's answer. payInWeapp then reads the order again, compares it with that answer and hands
 * over to launchWeappPayment. A stored record, matched by order, member and nonce, and the shared
 * bridgeInFlight flag keep launches from overlapping.
 */
import { getOrderDetail } from '@/api/aiMemberCard'
import { shareServices, type ShareServices } from '@/platform/miniProgram'
import { useSystemStore } from '@/stores/system'
import type { LoginIdentity } from '@/stores/identity'
import { isMoney } from '@/utils/money'
import {
  bridgeInFlight,
  bridgeRecordMatches,
  bridgeStorage,
  clearBridgeRecord,
  createBridgeRecord,
  parseMemberId,
  parseOrderId,
  readBridgeRecord,
  readBridgeRecordRaw,
  readBridgeSwitch,
  type BridgeStorage,
  type WeappPayBridgeRecord,
} from '@/utils/weappBridge'
import type { PayInfo } from '@/api/pay'

/** AI member cards can be paid in the WeChat mini-program, where a build switches that on. */
const TRADE_TYPE = 'ai_member_card'
const PAGE = 'addon/ai_member_card/pages/card/weapp-payment'
const LAUNCH_MS = 15_000

/**
 * Needs at least one letter or digit after the prefix: "gh_1a2b" passes; "gh_" and the empty text
 * that stands in for a missing setting don't.
 */
const isWeappId = (id: string) => /^gh_[a-z\d]+$/i.test(id)

export const canUseWeappBridge = (tradeType: string, login: LoginIdentity): boolean =>
  readBridgeSwitch().enabled
  && tradeType === TRADE_TYPE
  && !!parseMemberId(login.memberId)
  && !!login.token
  && isWeappId(useSystemStore().appConfig.weapp_original ?? '')
  && !!shareServices()?.getServices

/** Whether the server's answer lets this member pay this very order there. */
export const payInfoAllowsBridge = (info: PayInfo, tradeType: string, tradeId: number | null, memberId: string): boolean =>
  info.weapp_bridge === true
  && info.trade_type === tradeType
  && tradeId !== null
  && parseOrderId(info.trade_id) === tradeId
  && isMoney(String(info.money))
  && Number(info.money) > 0
  && info.main_type === 'member'
  && String(info.main_id) === memberId
  && String(info.member_id ?? memberId) === memberId

/** Reads the order once more and opens the mini-program with it; false when it can't be paid there now. */
export async function payInWeapp(info: PayInfo, login: LoginIdentity, isCurrent: () => boolean): Promise<boolean> {
  const record = createBridgeRecord(info.trade_id, login.memberId)
  if (!record) return false
  const { orderId, memberId, nonce } = record
  // A failed read rejects out of this function; the popup's caller turns that into false.
  const { data: order } = await getOrderDetail(orderId)
  // The popup may have closed during the read, so isCurrent is asked again. Sums are compared as
  // numbers: "12.50" equals 12.5. An order without member_id counts as this member's.
  const payable = isCurrent()
    && order
    && parseOrderId(order.id) === orderId
    && Number(order.status) === 0
    && Number(order.order_money) === Number(info.money)
    && !order.iap_state
    && !order.iap_phase
    && String(order.member_id ?? memberId) === memberId
  if (!payable) return false
  return launchWeappPayment({
    ...readBridgeSwitch(),
    orderId,
    memberId,
    weappOriginal: useSystemStore().appConfig.weapp_original ?? '',
    nonce,
    storage: bridgeStorage,
    shareService: shareServices(),
    isCurrent,
  })
}

export interface WeappLaunch {
  enabled: boolean
  type: 0 | 1 | 2
  orderId: unknown
  memberId: unknown
  weappOriginal: string
  /**
   * Must stay the same for the whole launch, since the stored record is recognised by it.
   */
  nonce: string
  storage: BridgeStorage
  shareService?: ShareServices
  isCurrent(): boolean
}

/** Opens the mini-program and leaves a record, by which the app finds back to the order. */
export async function launchWeappPayment(launch: WeappLaunch): Promise<boolean> {
  const { enabled, type, weappOriginal, nonce, storage, shareService, isCurrent } = launch
  const record = parseMemberId(launch.memberId)
    && createBridgeRecord(launch.orderId, launch.memberId, Date.now(), nonce, 'launching')
  // No await lies between this check and setting the flag below, so two calls can't both get
  // through.
  if (!enabled || !record || !isWeappId(weappOriginal) || !shareService?.getServices || bridgeInFlight.launch) return false
  const earlier = readBridgeRecord(storage)
  if (earlier?.stage === 'launching' || earlier?.stage === 'launched') return false
  try {
    storage.save(record)
  } catch {
    return false
  }

  const stored = () => {
    const found = readBridgeRecordRaw(storage)
    return bridgeRecordMatches(found, record.orderId, record.memberId, nonce) ? (found as WeappPayBridgeRecord) : null
  }
  bridgeInFlight.launch = true
  let timer: ReturnType<typeof setTimeout> | undefined
  const opened = await new Promise<boolean>((resolve) => {
    const fail = () => resolve(false)
    // If neither callback came, the await would never end and the in-flight flag would block later
    // launches. The promise settles once, so the first outcome counts.
    timer = setTimeout(fail, LAUNCH_MS)
    try {
      shareService.getServices((services) => {
        const wechat = services.find(({ id, nativeClient, launchMiniProgram }) => id === 'weixin' && nativeClient && launchMiniProgram)
        // The services may arrive after the timeout or after the popup has closed, so record and
        // turn are checked just before opening.
        if (!wechat || stored()?.stage !== 'launching' || !isCurrent()) return fail()
        const path = `${PAGE}?order_id=${record.orderId}`
        wechat.launchMiniProgram!({ id: weappOriginal, type, path }, () => resolve(isCurrent()), fail)
      }, fail)
    } catch {
      fail()
    }
  })
  clearTimeout(timer)
  bridgeInFlight.launch = false

  const left = stored()
  // A record at 'hidden' keeps its stage instead of being set back to 'launched'; one that no
  // longer matches isn't written again.
  if (!opened) clearBridgeRecord(storage, nonce, record)
  else if (left && left.stage !== 'hidden') storage.save({ ...left, stage: 'launched' })
  return opened
}
