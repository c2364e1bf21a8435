/*
 * Keeps a single record of an order that is handed over for payment, and decides whether that
 * record still counts. Creating one only checks and builds it, so saving is left to the caller;
 * `markBridgeHidden` saves by itself. Reading goes through the validator and clears what doesn't
 * pass. The nonce ties clearing and matching to one hand-over, so that a late step of an earlier
 * one leaves the newer record alone. The storage is passed in, with `bridgeStorage` as the one on
 * the device.
 */
import { appEnv } from './env'
import { readJson } from './json'

/** An order that the Android app sent to the WeChat mini-program to be paid there. */
export interface WeappPayBridgeRecord {
  orderId: number
  /**
   * Null when no member was given, otherwise digits in the form that `parseMemberId` returns.
   */
  memberId: string | null
  /** Tells one hand-over from the next. */
  nonce: string
  createdAt: number
  stage: BridgeStage
}

export type BridgeStage = 'entry' | 'launching' | 'launched' | 'hidden'

export interface BridgeStorage {
  read(): unknown
  save(record: WeappPayBridgeRecord): void
  remove(): void
}

const KEY = 'ai_member_card_weapp_payment_bridge'
const VALID_MS = 30 * 60 * 1000
const STAGES: unknown[] = ['entry', 'launching', 'launched', 'hidden'] satisfies BridgeStage[]

export const bridgeStorage: BridgeStorage = {
  read: () => uni.getStorageSync(KEY),
  save: record => uni.setStorageSync(KEY, record),
  remove: () => uni.removeStorageSync(KEY),
}

/** One launch of the mini-program and one resume at a time. */
export const bridgeInFlight = { launch: false, resume: false }

/** Whether this build hands payments over, and to which version of the mini-program. */
export function readBridgeSwitch(env: Pick<typeof appEnv, 'WEAPP_PAY_BRIDGE_ENABLED' | 'WEAPP_PAY_BRIDGE_TYPE'> = appEnv) {
  // The position in the list is the number itself. An unset type counts as "0"; an unknown one
  // such as "3" gives -1, which switches the hand-over off and leaves 0 as type.
  const type = ['0', '1', '2'].indexOf(env.WEAPP_PAY_BRIDGE_TYPE || '0')
  return { enabled: env.WEAPP_PAY_BRIDGE_ENABLED === 'true' && type >= 0, type: Math.max(type, 0) as 0 | 1 | 2 }
}

/**
 * Takes plain positive decimals only: "42" and 42 give 42, while "042", "0", "4.2" and " 42" give
 * null. Numbers beyond the safe range are refused, since rounding could turn them into another
 * order's id.
 */
export function parseOrderId(value: unknown): number | null {
  const text = typeof value === 'number' ? String(value) : value
  if (typeof text !== 'string' || !/^[1-9]\d*$/.test(text)) return null
  return Number.isSafeInteger(Number(text)) ? Number(text) : null
}

export const parseMemberId = (value: unknown): string | null => parseOrderId(value)?.toString() ?? null

const newNonce = () => `${Date.now()}-${Math.random().toString(36).slice(2, 10)}`

export function createBridgeRecord(
  orderId: unknown,
  memberId: unknown,
  now = Date.now(),
  nonce = newNonce(),
  stage: BridgeStage = 'entry',
): WeappPayBridgeRecord | null {
  const order = parseOrderId(orderId)
  const member = parseMemberId(memberId)
  // Tells a missing member from a wrong one: undefined, null and "" lead to a record with
  // `memberId` null, while "abc" refuses the whole record.
  const memberGiven = memberId !== undefined && memberId !== null && memberId !== ''
  if (!order || (memberGiven && !member) || !nonce || !Number.isFinite(now)) return null
  return { orderId: order, memberId: member, nonce, createdAt: now, stage }
}

/**
 * Text is parsed as JSON, other values pass unchanged. A read that throws looks like an empty
 * storage here, which is why `holdsSomething` reads again.
 */
export function readBridgeRecordRaw(storage: BridgeStorage): unknown {
  try {
    const stored = storage.read()
    return typeof stored === 'string' ? readJson(stored, null) : stored
  } catch {
    return null
  }
}

/**
 * Nothing stored is trusted by its type: ids must already be in the form the parsers return. A
 * record is valid up to and including 1800000 ms after its creation. One from the future, as after
 * the clock was set back, is refused.
 */
export function isValidBridgeRecord(value: unknown, now = Date.now()): value is WeappPayBridgeRecord {
  if (typeof value !== 'object' || value === null) return false
  const { orderId, memberId, nonce, createdAt, stage } = value as Partial<Record<keyof WeappPayBridgeRecord, unknown>>
  return (
    typeof orderId === 'number' &&
    parseOrderId(orderId) === orderId &&
    (memberId === null || (typeof memberId === 'string' && parseMemberId(memberId) === memberId)) &&
    typeof nonce === 'string' &&
    nonce.length >= 1 &&
    nonce.length <= 100 &&
    typeof createdAt === 'number' &&
    createdAt <= now &&
    now - createdAt <= VALID_MS &&
    STAGES.includes(stage)
  )
}

/** The stored record while it is valid; anything else that is stored is thrown away. */
export function readBridgeRecord(storage: BridgeStorage, now = Date.now()): WeappPayBridgeRecord | null {
  const record = readBridgeRecordRaw(storage)
  if (isValidBridgeRecord(record, now)) return record
  if (holdsSomething(storage)) storage.remove()
  return null
}

function holdsSomething(storage: BridgeStorage) {
  try {
    return ![undefined, null, ''].includes(storage.read() as null)
  } catch {
    // What can't even be read counts as something, so that the caller removes it.
    return true
  }
}

/** Removes the stored record; with a nonce (and a record) only when it is still that one. */
export function clearBridgeRecord(
  storage: BridgeStorage,
  nonce?: string,
  record?: Pick<WeappPayBridgeRecord, 'orderId' | 'memberId'>,
) {
  // An empty nonce counts as none and removes whatever is stored.
  if (nonce) {
    const stored = readBridgeRecordRaw(storage) as Partial<WeappPayBridgeRecord> | null | undefined
    // Without this, the end of an earlier hand-over would delete the record of the one that
    // followed.
    if (stored?.nonce !== nonce) return
    if (record && (stored.orderId !== record.orderId || stored.memberId !== record.memberId)) return
  }
  storage.remove()
}

/** The app went to the background while WeChat was opening or open. */
export function markBridgeHidden(storage: BridgeStorage, now = Date.now()): WeappPayBridgeRecord | null {
  const record = readBridgeRecord(storage, now)
  // A record at "entry" or already "hidden" is left as it is and gives null. `createdAt` is
  // carried over below, so hiding doesn't prolong the validity.
  if (record?.stage !== 'launching' && record?.stage !== 'launched') return null
  const hidden: WeappPayBridgeRecord = { ...record, stage: 'hidden' }
  storage.save(hidden)
  return hidden
}

/**
 * The ids are parsed before comparing, so 42 and "42" match the same record, and a missing member
 * matches a stored null. Validity is checked first, so an expired record doesn't match even with
 * the right nonce.
 */
export const bridgeRecordMatches = (
  record: unknown,
  orderId: unknown,
  memberId: unknown,
  nonce: string,
  now = Date.now(),
): boolean =>
  isValidBridgeRecord(record, now) &&
  record.orderId === parseOrderId(orderId) &&
  record.memberId === parseMemberId(memberId) &&
  record.nonce === nonce
