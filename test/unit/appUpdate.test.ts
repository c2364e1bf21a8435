/*
 * Checks the update sheet's store on a simulated Android phone: which downloaded packages get
 * installed, and when the sheet may be closed. `offer` puts a version into the system store and
 * replaces `uni.downloadFile`, so a test decides itself when progress is reported and when the
 * file arrives. The file and its SHA-256 digest are computed here with Node and serve as the
 * reference for the app's own digest.
 */
import { createHash } from 'node:crypto'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { useAppUpdateStore } from '@/components/sheet/appUpdate'
import { useSystemStore } from '@/stores/system'
import type { VersionInfo } from '@/stores/system/version'
import { digestOfFile } from '@/utils/digest'
import { android, playAndroid } from './support/android'
import { phone } from './support/phone'

const FILE = '_doc/package'
/**
 * The pattern repeats every 251 bytes, a prime, so parts of a round size start at different
 * values. Reading a part twice or in the wrong order would change the digest.
 */
const bytes = Array.from({ length: 2_500_000 }, (_, index) => index % 251)
const digest = createHash('sha256').update(Uint8Array.from(bytes)).digest('hex')
const install = vi.fn((_path: string, _options: object, done: () => void) => done())

beforeEach(() => {
  playAndroid()
  install.mockClear()
  Object.assign(plus, { runtime: { install } })
  android.files[FILE] = bytes
  phone.answers.getFileInfo = { size: bytes.length }
})
afterEach(() => {
  vi.unstubAllEnvs()
  vi.unstubAllGlobals()
})

/** Offers a version; the download ends with this status once `arrive` is called. */
function offer(version: Partial<VersionInfo>, status = 200) {
  const system = useSystemStore()
  system.versionInfo = { version_code: 101, version_name: '1.1.0', package_path: 'upload/app.pkg', ...version }
  system.showUpdateVersion()
  // Both functions do nothing until `downloadFile` is called. A test must call `upgrade()` first,
  // and that has to reach the download without waiting, since `arrive` follows directly.
  const download = { arrive: () => {}, tell: (_progress: { progress: number }) => {} }
  Object.assign(uni, {
    downloadFile: ({ success }: { success: (result: object) => void }) => {
      download.arrive = () => success({ statusCode: status, tempFilePath: FILE })
      return { onProgressUpdate: (tell: typeof download.tell) => { download.tell = tell } }
    },
  })
  return { system, update: useAppUpdateStore(), download }
}

it('reads a long file part by part', async () => {
  expect(await digestOfFile(FILE)).toBe(digest)
})

describe('a package', () => {
  // The two numbers are the expected installs for `hot` and for `package`. Upper case in the
  // digest doesn't matter, and an `x` can't occur in a hex digest, so the second never matches.
  // Without a digest a hot update is refused, while a full package is still handed to the
  // installer.
  it.each([
    ['the one that the server means', digest.toUpperCase(), [1, 1]],
    ['another', digest.replace(/^./, 'x'), [0, 0]],
    ['one that only its signature vouches for', undefined, [0, 1]],
  ])('%s', async (_name, package_sha256, installs) => {
    for (const [place, upgrade_type] of ['hot', 'package'].entries()) {
      const installed = installs[place]!
      install.mockClear()
      const { system, update, download } = offer({ upgrade_type, package_sha256, is_forced_upgrade: 1 })
      const done = update.upgrade()
      download.arrive()
      await done
      expect(install).toHaveBeenCalledTimes(installed)
      if (installed) continue
      // A forced update that can't be installed must not lock the member out.
      expect(update.forced).toBe(false)
      update.close()
      expect(system.updateVersionPopup).toBe(false)
    }
  })
})

it('stays open while it downloads, and can be closed after a failed download', async () => {
  // A 404 arrives through `success` here, so the store has to look at the status code itself.
  const { system, update, download } = offer({ upgrade_type: 'package', package_sha256: digest }, 404)
  const done = update.upgrade()
  download.tell({ progress: 40 })
  expect(update.progress).toBe(40)
  update.close()
  expect(system.updateVersionPopup).toBe(true)
  download.arrive()
  await done
  expect(phone.toasts()).toEqual(['下载过程中不允许关闭', '下载状态404'])
  update.close()
  expect(system.updateVersionPopup).toBe(false)
  // Closing is remembered under the version code, here 101.
  expect(phone.storage.get('update_version_close_lock')).toEqual({ 101: true })
})

it('holds a forced update until the member has left the app once', () => {
  // The flag comes as text here and as a number above; both count. The description holds a
  // backslash and an `n`, which `notes` turns into a real line break.
  const { system, update } = offer({ is_forced_upgrade: '1', version_desc: '更快\\n更稳' })
  expect(update.notes).toBe('更快\n更稳')
  update.close()
  expect(system.updateVersionPopup).toBe(true)
  // Stands for the member having left the app; from then on `close` works even for a forced
  // version.
  update.release()
  update.close()
  expect(system.updateVersionPopup).toBe(false)
})
