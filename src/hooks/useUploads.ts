import { inject, type InjectionKey, onScopeDispose, provide, type Ref, shallowRef, watch } from 'vue'
import { takeIdentity } from '@/stores/identity'

interface Uploads {
  underway: Ref<unknown[]>
  failures: number
}

const AROUND: InjectionKey<Set<Uploads>> = Symbol('uploads')

/** For what files belong to: it can't be sent while some are on their way within the component that asks. */
export function awaitUploads() {
  const uploads = new Set<Uploads>()
  provide(AROUND, uploads)
  const isUploading = () => [...uploads].some(({ underway }) => underway.value.length > 0)
  const failures = () => [...uploads].reduce((sum, { failures }) => sum + failures, 0)

  /** Done when none is on its way any more; false when one of them failed, which the member has read. */
  async function uploaded(): Promise<boolean> {
    if (!isUploading()) return true
    const before = failures()
    await new Promise<void>((resolve) => {
      const stop = watch(isUploading, () => {
        stop()
        resolve()
      }, { flush: 'sync' })
    })
    return failures() === before
  }

  return { isUploading, uploaded }
}

/**
 * Files that the member chooses, sent one after another so that they arrive in their order; `send` gives nothing for one
 * that failed. What is chosen or sent when the login ends goes to nobody.
 */
export function useUploads<Picked, Sent>(send: (file: Picked) => Promise<Sent | undefined>, arrived: (sent: Sent) => void) {
  const underway = shallowRef<Picked[]>([])
  const mine: Uploads = { underway, failures: 0 }
  const around = inject(AROUND, undefined)
  around?.add(mine)
  onScopeDispose(() => around?.delete(mine))

  async function add(choose: () => Promise<Picked[]>) {
    const login = takeIdentity()
    const picked = await choose()
    if (!login.holds()) return
    // Two taps may have opened two choosers: what comes of the second one waits for the first.
    const isFirst = !underway.value.length
    underway.value = [...underway.value, ...picked]
    if (!isFirst) return
    while (underway.value.length) {
      const sent = await send(underway.value[0]!)
      if (sent === undefined) mine.failures++
      underway.value = login.holds() ? underway.value.slice(1) : []
      if (sent !== undefined && login.holds()) arrived(sent)
    }
  }

  return { underway, add }
}
