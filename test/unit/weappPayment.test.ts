import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { launchWeappPayment, type WeappLaunch } from '@/kits/pay/weappPayment'
import type { ShareService } from '@/platform/miniProgram'
import { bridgeStorage, createBridgeRecord, type BridgeStage } from '@/utils/weappBridge'
import { phone } from './support/phone'

const KEY = 'ai_member_card_weapp_payment_bridge'
const stored = () => phone.storage.get(KEY) as { stage: BridgeStage; nonce: string } | undefined
const before = (stage: BridgeStage, minutes: number) =>
  phone.storage.set(KEY, createBridgeRecord(7, 1, Date.now() - minutes * 60_000, 'earlier', stage))

const opens = vi.fn<NonNullable<ShareService['launchMiniProgram']>>()
const wechat: ShareService = { id: 'weixin', nativeClient: true, launchMiniProgram: opens }
const offer = (...services: ShareService[]) => ({ shareService: { getServices: (found: (services: ShareService[]) => void) => found(services) } })

const launch = (changes: Partial<WeappLaunch> = {}) => launchWeappPayment({
  enabled: true, type: 0, orderId: 42, memberId: 1, weappOriginal: 'gh_1a2b', nonce: 'mine',
  storage: bridgeStorage, isCurrent: () => true, ...offer(wechat), ...changes,
})

beforeEach(() => {
  vi.useFakeTimers()
  opens.mockReset().mockImplementation((_target, opened) => opened())
})
afterEach(() => { vi.useRealTimers() })

it('opens the order in the mini-program and remembers it', async () => {
  expect(await launch()).toBe(true)
  expect(opens.mock.calls[0]![0]).toEqual({ id: 'gh_1a2b', type: 0, path: 'addon/ai_member_card/pages/card/weapp-payment?order_id=42' })
  expect(stored()).toMatchObject({ orderId: 42, memberId: '1', nonce: 'mine', stage: 'launched' })
})

it('leaves the record alone when the app went to the background first', async () => {
  opens.mockImplementation((_target, opened) => {
    phone.storage.set(KEY, { ...stored(), stage: 'hidden' })
    opened()
  })
  expect(await launch()).toBe(true)
  expect(stored()?.stage).toBe('hidden')
})

it.each([
  ['is switched off', { enabled: false }],
  ['has no order', { orderId: 0 }],
  ['has no member', { memberId: null }],
  ['has no mini-program', { weappOriginal: 'wx123' }],
  ['finds no share services', { shareService: undefined }],
  ['finds no WeChat', offer({ ...wechat, nativeClient: false }, { ...wechat, id: 'qq' })],
  ['is asked for too late', { isCurrent: () => false }],
])('refuses when it %s, and leaves no record', async (_, changes) => {
  expect(await launch(changes)).toBe(false)
  expect([opens.mock.calls.length, stored()]).toEqual([0, undefined])
})

it('gives up after 15 seconds; an answer after that changes nothing', async () => {
  let late = () => {}
  opens.mockImplementation((_target, opened) => { late = opened })
  const first = launch()
  expect(await launch({ nonce: 'second' })).toBe(false)
  await vi.advanceTimersByTimeAsync(15_000)
  expect([await first, stored()]).toEqual([false, undefined])
  late()
  expect(stored()).toBeUndefined()
  opens.mockImplementation((_target, opened) => opened())
  expect(await launch()).toBe(true)
})

it.each([['launched', 1, false], ['launching', 29, false], ['launched', 31, true], ['hidden', 1, true]] as const)(
  'after one that is %s since %i minutes: %s',
  async (stage, minutes, outcome) => {
    before(stage, minutes)
    expect(await launch()).toBe(outcome)
    expect(stored()?.nonce).toBe(outcome ? 'mine' : 'earlier')
  },
)
