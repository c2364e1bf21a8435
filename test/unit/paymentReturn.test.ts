/*
 * Checks what becomes of a stored payment record once the app is in front again. Before each test
 * member 1 is logged in, a hidden-stage record for order 42 lies in storage, and the shop answers
 * with that order. A test changes one of these, calls resumePaymentBridge, and compares the
 * outcome with the page on top and with whether the record is still stored. The last test takes
 * the way through the app's own hooks instead.
 */
import { nextTick } from 'vue'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { resumePaymentBridge } from '@/app/paymentReturn'
import { useAppRoot } from '@/app/root'
import { useMemberStore } from '@/stores/member'
import { createBridgeRecord, type BridgeStage } from '@/utils/weappBridge'
import { openPage } from './support/framework'
import { phone, shop } from './support/phone'

const KEY = 'ai_member_card_weapp_payment_bridge'
const PAGE = '/addon/ai_member_card/pages/card/record_detail?order_id=42'

/**
 * Vitest lifts vi.mock above the imports, so the object that its factory reads must be hoisted
 * with it. onHarmony reads the platform at the time of the call, which lets a test switch it by
 * assignment.
 */
const phoneBuild = vi.hoisted(() => ({ platform: 'app' }))
vi.mock('@/platform/build', () => ({ inBrowser: () => false, onHarmony: () => phoneBuild.platform === 'app-harmony' }))

const handOver = (memberId: unknown = 1, stage: BridgeStage = 'hidden') =>
  phone.storage.set(KEY, createBridgeRecord(42, memberId, Date.now(), 'nonce', stage))
const order = (data: object | null, rest = {}) => shop.trouble({ path: 'ai_member_card/order/42', data, ...rest })
const top = () => phone.pages.at(-1)?.$page.fullPath
const isKept = () => phone.storage.has(KEY)

beforeEach(() => {
  phoneBuild.platform = 'app'
  Object.assign(useMemberStore(), { token: 'member-1-x', info: { member_id: 1 } })
  handOver()
  order({ id: 42, member_id: 1, status: 1 })
})

describe('back from paying in WeChat', () => {
  it('the member sees the order, once, however many ask', async () => {
    // Both calls begin before either is awaited, so the second meets the first at work and gives
    // 'busy' without a second request. Afterwards the record is gone, which makes a third call
    // 'ignored'.
    expect(await Promise.all([resumePaymentBridge(), resumePaymentBridge()])).toEqual(['resumed', 'busy'])
    expect([top(), isKept(), shop.log('ai_member_card/order/42').length]).toEqual([PAGE, false, 1])
    expect(await resumePaymentBridge()).toBe('ignored')
  })

  it('the order stays where it is already open', async () => {
    uni.navigateTo({ url: PAGE })
    // Empties the log of the navigation just made, so that an empty log afterwards proves that
    // resuming opened nothing.
    phone.calls.length = 0
    expect(await resumePaymentBridge()).toBe('resumed')
    expect([phone.calls, isKept()]).toEqual([[], false])
  })

  // The last column tells whether the record survives. A wrong member or order drops it; a failed
  // read, a refused page, an unread member or an earlier stage keeps it for another try.
  it.each([
    ['another member is logged in', () => handOver(2), 'identity-mismatch', false],
    ['nobody was known when it began', () => handOver(null), 'identity-mismatch', false],
    ['the order is another member\'s', () => order({ id: 42, member_id: 2 }), 'invalid-order', false],
    ['there is no such order', () => order(null), 'invalid-order', false],
    ['the order can\'t be read', () => order(null, { code: 0 }), 'failed', true],
    ['the page can\'t be opened', () => { phone.answers.redirectTo = new Error('refused') }, 'navigation-failed', true],
    ['the member is not read yet', () => { useMemberStore().info = null }, 'not-ready', true],
    ['WeChat is still opening', () => handOver(1, 'launching'), 'ignored', true],
  ])('nothing opens when %s', async (_, arrange, outcome, kept) => {
    arrange()
    expect(await resumePaymentBridge()).toBe(outcome)
    expect([top(), isKept()]).toEqual(['/app/pages/index/index', kept])
  })

  it('a login that changes meanwhile ends it; only another member loses the record', async () => {
    const member = useMemberStore()
    // The late answer leaves time to change the login while the order is being read.
    order({ id: 42 }, { late: 10 })
    let resumed = resumePaymentBridge()
    member.token = 'member-1-y'
    expect([await resumed, isKept()]).toEqual(['stale', true])
    resumed = resumePaymentBridge()
    member.info = { member_id: 2 }
    expect([await resumed, isKept()]).toEqual(['stale', false])
    expect(top()).toBe('/app/pages/index/index')
  })
})

it('on Android the app goes from the background to the order; elsewhere nothing of it runs', async () => {
  const stageAfterHide = async () => {
    handOver(1, 'launched')
    const app = openPage(useAppRoot)
    app.fire('onLaunch', {})
    // Written again so that onHide meets the stage 'launched', whatever onLaunch did with the
    // first record.
    handOver(1, 'launched')
    app.fire('onHide')
    return (phone.storage.get(KEY) as { stage: string }).stage
  }
  phoneBuild.platform = 'app-harmony'
  expect(await stageAfterHide()).toBe('launched')
  phoneBuild.platform = 'app'
  expect(await stageAfterHide()).toBe('hidden')
  await nextTick()
  // The hooks hand out no promise for the navigation, so the test polls until the page is there.
  await vi.waitFor(() => expect(top()).toBe(PAGE))
})
