import { inject, type InjectionKey, onScopeDispose, provide, shallowReactive, watch } from 'vue'
import { translate } from '@/locale'
import { takeIdentity } from '@/stores/identity'
import { isPicked, localPath } from '@/utils/picked'
import { askConfirm } from '@/utils/toast'
import type { FileKind, Transfer } from '@/utils/upload'
import { registerRead } from './pageReads'

interface Uploads {
  kind: FileKind
  /** What will arrive by itself, and what won't. */
  underway(): number
  missing(): number
}

const AROUND: InjectionKey<Set<Uploads>> = Symbol('uploads')

/** For what files belong to: those that are chosen within the component that asks. */
export function awaitUploads() {
  const uploads = shallowReactive(new Set<Uploads>())
  provide(AROUND, uploads)
  const isUploading = () => [...uploads].some(({ underway }) => underway() > 0)

  /** Done when none is on its way any more. */
  const settled = () => new Promise<void>((resolve) => {
    if (!isUploading()) return resolve()
    const stop = watch(isUploading, () => {
      stop()
      resolve()
    }, { flush: 'sync' })
  })

  /** Whether it can be sent as it stands: where a file hasn't arrived, only the member can say that it goes without. */
  async function isComplete(): Promise<boolean> {
    const lacking = [...uploads].filter(({ missing }) => missing())
    if (!lacking.length) return true
    const text = lacking.every(({ kind }) => kind === 'image') ? 'upload.missingPictures' : 'upload.missingFiles'
    return !!await askConfirm({
      content: translate(text, { n: lacking.reduce((sum, { missing }) => sum + missing(), 0) }),
      confirmText: translate('upload.without'),
      cancelText: translate('kit.back'),
    })
  }

  return { settled, isComplete }
}

/** One that hasn't moved for so long lets the others go ahead, and the member may send it again. */
const PATIENCE_MS = 10_000

/**
 * Sends what the member has chosen, one file after another. `chosen` gives the paths as they stand, with the chosen files
 * marked by `markPicked`: whoever puts one there has it sent, whoever takes it away stops that. `send` tells
 * as `arrivalOf` does what became of one; `arrived` puts the server's path in the file's place.
 */
export function useUploads(
  kind: FileKind,
  chosen: () => string[],
  send: (path: string, started: (transfer: Transfer) => void) => Promise<string | undefined | false>,
  arrived: (picked: string, path: string) => void,
) {
  /** How to stop each that is on its way. */
  const running = new Map<string, () => void>()
  /** Failed, or hanging: they wait for the member. */
  const stuck = shallowReactive(new Set<string>())
  /** Those of them that no other try brings there. */
  const refused = shallowReactive(new Set<string>())
  const mayArrive = () => [...stuck].filter(file => !refused.has(file))
  const picked = () => chosen().filter(isPicked)
  const waiting = () => picked().filter(file => !stuck.has(file))

  const mine: Uploads = { kind, underway: () => waiting().length, missing: () => picked().length - waiting().length }
  const around = inject(AROUND, undefined)
  around?.add(mine)

  /** Of who has chosen them. */
  let login = takeIdentity()

  function goOn() {
    const files = waiting()
    if (files[0] && !files.some(file => running.has(file)) && login.token && login.holds()) void attempt(files[0])
  }

  async function attempt(file: string) {
    let transfer: Transfer | undefined
    let timer: ReturnType<typeof setTimeout> | undefined
    const isMine = () => running.get(file) === stop
    function stop() {
      running.delete(file)
      clearTimeout(timer)
      transfer?.stop()
    }
    function wait() {
      clearTimeout(timer)
      timer = setTimeout(() => {
        stuck.add(file)
        goOn()
      }, PATIENCE_MS)
    }

    running.set(file, stop)
    wait()
    const path = await send(localPath(file), (started) => {
      transfer = started
      if (!isMine()) return transfer.stop()
      transfer.follow(() => {
        if (!isMine()) return
        stuck.delete(file)
        wait()
      })
    })
    transfer = undefined
    if (!isMine()) return
    clearTimeout(timer)
    // It counts as running until it is gone from what is chosen.
    if (path) return arrived(file, path)
    running.delete(file)
    stuck.add(file)
    if (path === false) refused.add(file)
    goOn()
  }

  watch(() => chosen().join(), () => {
    login = takeIdentity()
    const files = picked()
    for (const [file, stop] of running) if (!files.includes(file)) stop()
    for (const file of stuck) if (!files.includes(file)) stuck.delete(file)
    goOn()
  }, { immediate: true })

  onScopeDispose(() => {
    around?.delete(mine)
    running.forEach(stop => stop())
  })

  /** Sends again whatever has failed or hangs: mostly the network was to blame for all of them. */
  function retry() {
    for (const file of mayArrive()) {
      running.get(file)?.()
      stuck.delete(file)
    }
    goOn()
  }
  // As soon as there is a network again.
  registerRead(() => mayArrive().length > 0, retry)

  return { isStuck: (file: string) => stuck.has(file), isRefused: (file: string) => refused.has(file), retry }
}
