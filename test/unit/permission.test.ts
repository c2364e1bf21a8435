/*
 * Checks how ensurePermission decides between asking Android, explaining first, pointing to the
 * settings and giving up. The answers come from a simulated Android and phone, and the outcome is
 * read from the result, the questions, the toasts and the stored marks. Two kinds of marks matter:
 * one says that the system was asked before, the other that the member refused. The later tests
 * cover the waiting for a dialog, Android levels, the marks themselves and the check for a
 * location service that is off.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import {
  clearPermissionDenied,
  ensurePermission,
  filterPermissionsBySdk,
  isLocationServiceOff,
  isPermissionDenied,
  markPermissionDenied,
  permissionCatalogue,
} from '@/utils/permission'
import { android, playAndroid } from './support/android'
import { phone } from './support/phone'

/**
 * Lives outside the hooks so that the clock moves on from test to test. Ten seconds are more than
 * the three of the limit, so an offer made in one test can't suppress that of the next.
 */
let now = Date.parse('2026-05-01')

beforeEach(() => {
  // The way to the settings is offered once in three seconds.
  vi.useFakeTimers({ now: (now += 10_000) })
  playAndroid()
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllEnvs()
  vi.unstubAllGlobals()
})

const modals = () => phone.asked('showModal').map(({ title }) => title)

/**
 * RATIONALE is the title of our reason, shown before the system dialog; SETTINGS is that of the
 * question which leads to the system settings.
 */
const RATIONALE = '位置权限申请'
const SETTINGS = '位置权限未开启'

describe('a permission is wanted', () => {
  interface Case {
    /** What stood before. */
    setting: 'authorized' | 'denied' | 'config error'
    /**
     * Sets the stored sign that the system dialog was shown before, while marked sets our own mark
     * of a refusal. The two lead to different ends when the member says "on now".
     */
    askedBefore?: boolean
    marked?: boolean
    /** The left (cancel) or right (confirm) button of our question. */
    answer?: 'cancel' | 'confirm'
    /**
     * The answer given in the system dialog, agreement unless the case says otherwise.
     */
    system?: boolean
    quiet?: boolean
    /** What follows. */
    ok: boolean
    /**
     * Whether the mark of a refusal is there afterwards, be it old or new.
     */
    stays: boolean
    shows?: string[]
    toast?: string
    dialog?: boolean
  }

  // Compare the two cases of "on now", the left button of the settings question. With askedBefore
  // the setting is still denied, so the result is false and the mark goes. With marked alone the
  // system was not asked yet, so its dialog follows and can still give leave.
  it.each<[string, Case]>([
    ['granted', { setting: 'authorized', marked: true, ok: true, stays: false }],
    ['never asked, agreed', { setting: 'denied', answer: 'confirm', ok: true, stays: false, shows: [RATIONALE], dialog: true }],
    ['never asked, our reason refused', { setting: 'denied', answer: 'cancel', ok: false, stays: true, shows: [RATIONALE], toast: '未开启位置权限，相关功能将无法使用' }],
    ['never asked, refused in the dialog', { setting: 'denied', answer: 'confirm', system: false, ok: false, stays: true, shows: [RATIONALE], dialog: true, toast: '已拒绝位置授权，可在系统设置中开启' }],
    ['never asked, without a tap', { setting: 'denied', quiet: true, ok: true, stays: false, dialog: true }],
    ['refused earlier, to the settings', { setting: 'denied', askedBefore: true, answer: 'confirm', ok: false, stays: true, shows: [SETTINGS] }],
    ['refused earlier, "on now"', { setting: 'denied', askedBefore: true, answer: 'cancel', ok: false, stays: false, shows: [SETTINGS] }],
    ['refused earlier, without a tap', { setting: 'denied', askedBefore: true, quiet: true, ok: false, stays: true }],
    ['our reason refused earlier, "on now"', { setting: 'denied', marked: true, answer: 'cancel', ok: true, stays: false, shows: [SETTINGS], dialog: true }],
    ['our reason refused earlier, to the settings', { setting: 'denied', marked: true, answer: 'confirm', ok: false, stays: true, shows: [SETTINGS] }],
    ['our reason refused earlier, without a tap', { setting: 'denied', marked: true, quiet: true, ok: false, stays: true }],
    ['not declared by the package', { setting: 'config error', ok: false, stays: false, toast: '位置功能暂不可用' }],
  ])('%s', async (_name, { setting, askedBefore, marked, answer, system = true, quiet, ...follows }) => {
    // The key ends in the field name of the system's authorize setting, locationAuthorized, not in
    // our name 'location'.
    if (askedBefore) phone.storage.set('permission_asked_locationAuthorized', true)
    if (marked) markPermissionDenied('location')
    phone.answers.showModal = { confirm: answer === 'confirm' }
    Object.assign(android, { setting, allows: system })

    const ok = await ensurePermission('location', { userInitiated: !quiet })

    const { shows = [], toast, dialog = false, stays } = follows
    // What a case leaves out is expected to be absent: without shows, toast or dialog there must
    // be no question, no toast and no request to Android.
    expect({ ok, stays: isPermissionDenied('location'), shows: modals(), toasts: phone.toasts(), dialog: android.asked.length > 0 })
      .toEqual({ ok: follows.ok, stays, shows, toasts: toast ? [toast] : [], dialog })
  })

  it('names the settings in a toast when the way there was offered a moment ago', async () => {
    phone.storage.set('permission_asked_cameraAuthorized', true)
    phone.answers.showModal = { confirm: true }
    await ensurePermission('camera')
    // The fake clock stands still between the two calls, so this one falls within the three
    // seconds and gets a toast in place of a second question.
    await ensurePermission('camera')
    expect(modals()).toHaveLength(1)
    expect(phone.toasts()).toEqual(['未开启相机权限，请在系统设置中开启'])
  })

  it('waits for a member who reads the dialog, but not for a phone that shows none', async () => {
    phone.answers.showModal = { confirm: true }
    // Leaves the system dialog without an answer. As the app isn't hidden either, the wait ends
    // within three seconds and the result is true.
    android.allows = undefined
    const silent = ensurePermission('location')
    await vi.advanceTimersByTimeAsync(3000)
    expect(await silent).toBe(true)

    let settled = false
    const reading = ensurePermission('location').finally(() => { settled = true })
    await vi.advanceTimersByTimeAsync(100)
    // Runs the registered hide callbacks, as when a dialog covers the app. From then on time no
    // longer ends the wait: twenty seconds later it is still open, and the member's answer settles
    // it.
    phone.asked('onAppHide').forEach(hide => (hide as unknown as () => void)())
    await vi.advanceTimersByTimeAsync(20_000)
    expect(settled).toBe(false)
    android.answerDialog(false)
    expect(await reading).toBe(false)
  })

  it('leave that was given for one time is asked for again', async () => {
    phone.answers.showModal = { confirm: true }
    expect(await ensurePermission('camera')).toBe(true)
    // The leave has lapsed. Although Android was asked before, the reason has to come again and
    // not the way to the settings, and the dialog is shown a second time.
    android.setting = 'denied'
    expect(await ensurePermission('camera')).toBe(true)
    expect([android.asked.length, modals()]).toEqual([2, ['相机权限申请', '相机权限申请']])
  })

  it('an approximate place is a place', async () => {
    phone.answers.showModal = { confirm: true }
    android.without = ['android.permission.ACCESS_FINE_LOCATION']
    const settings = uni.getAppAuthorizeSetting()
    // Keeps the reported setting at 'denied' although the approximate place was granted. The first
    // call must still give true, and the second must do so without asking Android again.
    Object.assign(uni, { getAppAuthorizeSetting: () => ({ ...settings, locationAuthorized: 'denied' }) })
    expect(await ensurePermission('location')).toBe(true)
    expect(await ensurePermission('location', { userInitiated: false })).toBe(true)
    expect(android.asked).toHaveLength(1)
  })

  it('newer Androids let every app write into the album', async () => {
    markPermissionDenied('album')
    // At this level the album needs no question, and the mark of an earlier refusal is cleared as
    // well.
    android.sdk = 29
    expect(await ensurePermission('album')).toBe(true)
    expect(isPermissionDenied('album')).toBe(false)
    expect(modals()).toEqual([])
  })
})

// The names change between 32 and 33: the one storage permission gives way to separate ones for
// pictures and videos. Level 0 is treated like the older ones.
it.each([
  [0, ['READ_EXTERNAL_STORAGE']],
  [32, ['READ_EXTERNAL_STORAGE']],
  [33, ['READ_MEDIA_IMAGES', 'READ_MEDIA_VIDEO']],
])('Android level %i is asked for files by names that it knows', (sdk, names) => {
  android.sdk = sdk
  expect(filterPermissionsBySdk(permissionCatalogue.mediaRead.androidPermissions))
    .toEqual(names.map(name => `android.permission.${name}`))
})

it('the first time of a refusal stays, and damaged marks count as none', () => {
  markPermissionDenied('camera')
  vi.advanceTimersByTime(5000)
  markPermissionDenied('camera')
  // The second mark came five seconds later, yet ts is still the start of the test. Marking again
  // doesn't move the time.
  expect(phone.storage.get('permission_state_camera')).toEqual({ denied: true, ts: now })
  // A bare string lacks the shape of a mark, so it doesn't count as a refusal, and clearing leaves
  // it as it is.
  phone.storage.set('permission_state_camera', 'denied')
  expect(isPermissionDenied('camera')).toBe(false)
  clearPermissionDenied('camera')
  expect(phone.storage.get('permission_state_camera')).toBe('denied')
})

// With the switch unknown the message decides, and a refused authorization doesn't count as a
// service that is off. In the last case the message says nothing and the switch, being false,
// decides.
it.each([
  ['getLocation:fail locationSwitchOff', undefined, true],
  ['getLocation:fail switch is off', undefined, true],
  ['getLocation:fail auth deny', undefined, false],
  ['getLocation:fail', false, true],
])('%s with the switch %s: service off is %s', (errMsg, locationEnabled, off) => {
  Object.assign(uni, { getSystemSetting: () => ({ locationEnabled }) })
  expect(isLocationServiceOff({ errMsg })).toBe(off)
})
