/*
 * Runs the platform helpers as the HarmonyOS app does and checks what they ask of the phone:
 * dialling, scanning, sharing, files and sound. Each test prepares the phone's answers first, an
 * Error standing for a call that fails, and then reads the calls that were made or the message
 * that the member saw.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { useScanPage } from '@/app/pages/scan/useScanPage'
import { openAudio } from '@/platform/audio'
import { fileSize } from '@/platform/files'
import { shareToWechat } from '@/platform/share'
import { callPhone } from '@/utils/callPhone'
import { chooseVideo } from '@/utils/mediaPicker'
import { openPage } from './support/framework'
import { phone } from './support/phone'

// The platform is set before each test and taken back after it, together with faked timers that a
// test may leave on.
beforeEach(() => { vi.stubEnv('UNI_PLATFORM', 'app-harmony') })
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllEnvs()
})

// Spaces, dashes and brackets go and a leading "+" stays. The extension after "转" follows a comma,
// so that "转8" becomes ",8" and isn't joined to the number.
it.each([
  ['0571-8888 1234', '057188881234'],
  ['+86 (571) 88881234', '+8657188881234'],
  ['400-820-1234转8', '4008201234,8'],
])('%s is dialled as %s', async (written, phoneNumber) => {
  await callPhone(written)
  expect(phone.asked('makePhoneCall')).toMatchObject([{ phoneNumber }])
  expect(phone.toasts()).toEqual([])
})

it('a call that fails leaves the number to the member', async () => {
  phone.answers.makePhoneCall = new Error('no SIM card')
  await callPhone('0571-8888')
  expect(phone.toasts()).toEqual(['拨打失败，请自行拨打 0571-8888'])
})

it('scans without a question about the camera', async () => {
  vi.useFakeTimers()
  // The phone reports the camera as denied, and the scan has to start even so, without a dialog in
  // front of it.
  Object.assign(uni, { getAppAuthorizeSetting: () => ({ cameraAuthorized: 'denied' }) })
  phone.answers.scanCode = new Error('cancel')
  openPage(useScanPage).fire('onLoad')
  // Opening the scanner may wait for a timer; 600 ms of faked time let it and its promises run.
  await vi.advanceTimersByTimeAsync(600)
  expect([phone.asked('showModal').length, phone.asked('scanCode').length]).toEqual([0, 1])
})

// A PNG of 90 KB goes as it was downloaded, one of 101 KB is compressed first, and a WebP is
// converted even at 20 KB, because of its format.
it.each([
  ['cat.png', 90, 'file://cache/cat.png'],
  ['cat.png', 101, 'file://cache/small.jpg'],
  ['cat.webp', 20, 'file://cache/small.jpg'],
])('%s of %i KB goes to WeChat as a picture that it takes', async (name, kilobytes, imageUrl) => {
  Object.assign(uni, { env: { USER_DATA_PATH: 'file://data' }, getFileSystemManager: () => ({ copyFile: ({ success }: { success: () => void }) => success() }) })
  Object.assign(phone.answers, {
    downloadFile: { tempFilePath: `file://cache/${name}`, statusCode: 200 },
    getFileInfo: { size: kilobytes * 1024 },
    compressImage: { tempFilePath: 'file://cache/small.jpg' },
  })
  await shareToWechat({ scene: 'WXSceneSession', type: 0, title: '猫爬架', href: 'https://shop.test', imageUrl: `https://shop.test/${name}` })
  expect(phone.asked('share')).toMatchObject([{ type: 0, imageUrl }])
})

it('a film from the album has as many bytes as the album tells in KB', async () => {
  phone.answers.chooseMedia = { tempFiles: [{ tempFilePath: 'file://media/Video/1/cat.mp4', size: 2048 }] }
  // Asking the phone for the size fails here, so fileSize can answer just from what the album told
  // when the film was chosen: 2048 KB times 1024 is 2 to the power of 21 bytes.
  phone.answers.getFileInfo = new Error('no such file')
  const film = await chooseVideo({ sourceType: ['album'] })
  expect([film?.size, await fileSize(film!.path)]).toEqual([2 ** 21, 2 ** 21])
})

it('a sound goes on where it was', () => {
  let tellPlay = () => {}
  const seek = vi.fn()
  const others = Object.fromEntries(['onPause', 'onStop', 'onEnded', 'onError', 'play'].map(name => [name, () => {}]))
  Object.assign(uni, { createInnerAudioContext: () => ({ ...others, seek, onPlay: (run: () => void) => { tellPlay = run } }) })
  openAudio({ src: 'rain.mp3', loop: true, from: 7 }, () => {}).play()
  // Play is reported twice, as after a pause. The jump to second 7 belongs to the first; a second
  // one would throw the listener back.
  tellPlay()
  tellPlay()
  expect(seek.mock.calls).toEqual([[7]])
})
