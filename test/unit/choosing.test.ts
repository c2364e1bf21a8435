/*
 * Drives the picture and video choosers against a scripted phone: a test puts the phone's next
 * answers into `phone.answers`, runs a chooser, then reads from `phone.asked` and `phone.toasts`
 * what the member was shown and what was called. Android's permission is played by `android`,
 * whose fields have to be set before the choice begins. The last two tests reach the choosers from
 * a page that loads on show, and through `uni.chooseImage` itself.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { reloadOnShow } from '@/hooks/reloadOnShow'
import { chooseImages, chooseVideo, installMediaPickerShim } from '@/utils/mediaPicker'
import { isPermissionDenied } from '@/utils/permission'
import { android, playAndroid } from './support/android'
import { openPage } from './support/framework'
import { phone } from './support/phone'

/**
 * Taken when the module loads, before a test swaps a chooser or installs the shim, so that
 * `beforeEach` can put the phone's own back.
 */
const own = { chooseImage: uni.chooseImage, chooseVideo: uni.chooseVideo, chooseMedia: false }

/**
 * Shared by the tests and never reset: the first starts ten seconds after this date, the second
 * twenty, so an offer made in one doesn't hold back that of the next.
 */
let now = Date.parse('2026-05-01')

beforeEach(() => {
  // The way to the settings is offered once in three seconds.
  vi.useFakeTimers({ now: (now += 10_000), toFake: ['Date', 'setTimeout', 'clearTimeout'] })
  playAndroid()
  Object.assign(uni, own)
  phone.answers.chooseImage = { tempFiles: [{ path: 'cat', size: 5 }] }
  phone.answers.showModal = { confirm: true }
})
afterEach(() => {
  // Has to come before the real timers return, as pending timers can only be run out on the fake
  // clock.
  vi.runAllTimers()
  vi.useRealTimers()
  vi.unstubAllEnvs()
  vi.unstubAllGlobals()
})

const CAMERA = { tapIndex: 0 }
const ALBUM = { tapIndex: 1 }
const modals = () => phone.asked('showModal').map(({ title }) => title)

describe('choosing pictures', () => {
  it('from the album is explained once', async () => {
    phone.answers.showActionSheet = ALBUM
    expect(await chooseImages({ count: 20 })).toEqual([{ path: 'cat', size: 5, type: 'image' }])
    await chooseImages()
    // Two choices, one title: the second goes ahead without the explanation.
    expect(modals()).toEqual(['照片/存储权限使用说明'])
    // The 20 asked for are cut to 9 before the phone's chooser sees them.
    expect(phone.asked('chooseImage')[0]).toMatchObject({ count: 9, sourceType: ['album'] })
  })

  // The columns after the name: whether Android allows the camera, the answer to the modals, how
  // many pictures come back, the modals in order, and whether the camera is marked as denied.
  // Declining the explanation gives no picture, but leaves no mark either.
  it.each([
    ['allowed', true, { confirm: true }, 1, ['相机权限使用说明'], false],
    ['refused', false, { confirm: true }, 0, ['相机权限使用说明', '相机权限未开启'], true],
    ['explained in vain', true, { confirm: false }, 0, ['相机权限使用说明'], false],
  ])('with the camera %s', async (_name, allows, modal, count, shows, marked) => {
    phone.answers.showActionSheet = CAMERA
    phone.answers.showModal = modal
    android.allows = allows
    expect(await chooseImages()).toHaveLength(count)
    expect(modals()).toEqual(shows)
    expect(isPermissionDenied('camera')).toBe(marked)
  })

  it('leaves a refusal to a page that wants to tell of it itself', async () => {
    const onDenied = vi.fn()
    android.allows = false
    expect(await chooseImages({ sourceType: ['camera'], onDenied })).toEqual([])
    expect(onDenied).toHaveBeenCalledOnce()
    expect(modals()).toEqual(['相机权限使用说明'])
    expect(isPermissionDenied('camera')).toBe(false)
  })

  // Only the message tells the two apart. Neither rejects, or the bare `await` would fail the
  // test.
  it('tells of a failure, not of a member who turned back', async () => {
    phone.answers.showActionSheet = ALBUM
    phone.answers.chooseImage = new Error('cancel')
    await chooseImages()
    expect(phone.toasts()).toEqual([])
    phone.answers.chooseImage = new Error('file broken')
    await chooseImages()
    expect(phone.toasts()).toEqual(['读取所选文件失败，请重新选择'])
  })

  // All three fail with code 11, so the outcome has to come from the message.
  it.each([
    ['Android\'s camera, left without a picture', 'android', 'resultCode is wrong', []],
    ['an Android without the permission', 'android', 'No Permission', ['相机权限未开启']],
    ['an iPhone without the permission', 'ios', 'No filming permission', ['相机权限未开启']],
  ])('understands %s', async (_name, platform, message, shows) => {
    phone.answers.getSystemInfoSync = { platform }
    // Already permitted, so no explanation comes first and any modal stems from the failure.
    android.setting = 'authorized'
    phone.answers.chooseImage = Object.assign(new Error(message), { code: 11 })
    await chooseImages({ sourceType: ['camera'] })
    expect([modals(), phone.toasts()]).toEqual([shows, []])
  })

  it('takes a video of 3 to 30 seconds', async () => {
    phone.answers.chooseVideo = { tempFilePath: 'run.mp4', size: 9, duration: 4 }
    android.setting = 'authorized'
    expect(await chooseVideo({ sourceType: ['camera'], maxDuration: 60 })).toMatchObject({ path: 'run.mp4', duration: 4 })
    await chooseVideo({ sourceType: ['camera'], maxDuration: 1 })
    // Both ends are clamped: 60 becomes 30, and 1 becomes 3.
    expect(phone.asked('chooseVideo').map(({ maxDuration }) => maxDuration)).toEqual([30, 3])
  })
})

it('what was chosen survives the page\'s show, later shows load again', async () => {
  const load = vi.fn()
  const page = openPage(() => reloadOnShow(load))
  page.fire('onShow')

  // The album covers the app and answers after the page is back.
  let answer = (_files: object) => {}
  Object.assign(uni, { chooseImage: ({ success }: { success: typeof answer }) => { answer = success } })
  phone.storage.set('media_album_purpose_explained_v1', true)
  const choice = chooseImages({ sourceType: ['album'] })
  // Lets the choice get as far as the phone's chooser before the page hides. `setImmediate` still
  // works because only the date and the timeouts are faked.
  await new Promise(setImmediate)
  page.fire('onHide')
  page.fire('onShow')
  answer({ tempFiles: [{ path: 'cat', size: 5 }] })
  expect(await choice).toHaveLength(1)
  expect(load).toHaveBeenCalledOnce()

  page.fire('onHide')
  page.fire('onShow')
  expect(load).toHaveBeenCalledTimes(2)

  // A phone that never tells how the album was closed.
  void chooseImages({ sourceType: ['album'] })
  await new Promise(setImmediate)
  page.fire('onHide')
  page.fire('onShow')
  // After these thirty seconds the unanswered choice no longer holds back loading. Had the show
  // just before loaded too, the total would be four.
  vi.advanceTimersByTime(30_000)
  page.fire('onHide')
  page.fire('onShow')
  expect(load).toHaveBeenCalledTimes(3)
})

it('a control that calls the phone\'s own chooser goes the same way', async () => {
  installMediaPickerShim()
  // A second installation has to change nothing.
  installMediaPickerShim()
  const choose = () => new Promise(resolve => uni.chooseImage({ success: resolve, fail: resolve }))
  phone.answers.showActionSheet = ALBUM
  expect(await choose()).toMatchObject({ tempFilePaths: ['cat'], tempFiles: [{ path: 'cat', size: 5 }] })
  phone.answers.showActionSheet = new Error('cancel')
  expect(await choose()).toEqual({ errMsg: 'chooseImage:fail cancel' })
  // Still one: a cancelled sheet never opens the phone's chooser.
  expect(phone.asked('chooseImage')).toHaveLength(1)
})
