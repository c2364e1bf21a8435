/*
 * Gives tests a `plus` object and a few `uni` calls that behave like an Android phone. All of them
 * read and change the one `android` object, so a test sets permissions and files there and later
 * finds in `asked` what was requested. `playAndroid` puts that state back and installs the stubs;
 * `uni` has to exist by then, and changes to the state belong after the call.
 */
import { vi } from 'vitest'

/** Plays the native side of an Android phone: its permissions and its files. */
export const android = {
  sdk: 28,
  /** What the phone's settings say of every permission. */
  setting: 'denied' as 'authorized' | 'denied' | 'config error',
  /** What the member answers to the system's dialog; nothing: it stays open. */
  allows: true as boolean | undefined,
  /** Names that the member leaves out even so. */
  without: [] as string[],
  asked: [] as string[][],
  // Each permission request replaces this. With `allows` undefined a test calls it to answer the
  // open dialog later.
  answerDialog: (_allows: boolean) => {},
  /** Bytes of each local file. */
  files: {} as Record<string, number[]>,
}

const entry = (path: string) => ({
  file: (found: (file: unknown) => void) => found({ path, slice: (from: number, to: number) => ({ path, from, to }) }),
  copyTo: (_folder: unknown, name: string, done: () => void) => {
    android.files[`_doc/${name}`] = android.files[path]
    done()
  },
})

export function playAndroid() {
  Object.assign(android, { sdk: 28, setting: 'denied', allows: true, without: [], asked: [], files: {} })
  vi.stubEnv('UNI_PLATFORM', 'app')
  vi.stubGlobal('plus', {
    android: {
      runtimeMainActivity: () => ({}),
      getAttribute: () => android.sdk,
      // As in Android itself, 0 means granted and -1 denied.
      invoke: (_activity: object, _method: string, name: string) => (android.setting === 'authorized' && !android.without.includes(name) ? 0 : -1),
      requestPermissions(names: string[], answer: (result: object) => void) {
        android.asked.push(names)
        android.answerDialog = allows => {
          // Set before the answer goes out, so that a check made inside the callback already sees
          // the new state.
          android.setting = allows ? 'authorized' : 'denied'
          answer(allows ? { granted: names, deniedPresent: android.without } : { deniedAlways: names })
        }
        if (android.allows !== undefined) android.answerDialog(android.allows)
      },
    },
    io: {
      resolveLocalFileSystemURL: (path: string, found: (entry: unknown) => void, failed: () => void) =>
        path in android.files || path === '_doc/' ? found(entry(path)) : failed(),
      FileReader: class {
        onloadend = (_event: unknown) => {}
        readAsDataURL({ path, from, to }: { path: string; from?: number; to?: number }) {
          // Runs at once, so `onloadend` has to be set before reading. Without a range, `slice`
          // gives the whole file.
          this.onloadend({ target: { result: `data:;base64,${Buffer.from(android.files[path].slice(from, to)).toString('base64')}` } })
        }
      },
    },
  })
  Object.assign(uni, {
    getAppAuthorizeSetting: () => ({
      locationAuthorized: android.setting,
      cameraAuthorized: android.setting,
      microphoneAuthorized: android.setting,
    }),
    // The copy into a new `Uint8Array` matters: the `buffer` of a small Node `Buffer` can be a
    // larger shared pool.
    base64ToArrayBuffer: (text: string) => Uint8Array.from(Buffer.from(text, 'base64')).buffer,
  })
}
