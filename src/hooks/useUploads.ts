import { inject, type InjectionKey, onScopeDispose, provide, type Ref, shallowRef } from 'vue'
import { takeIdentity } from '@/utils/identity'

const AROUND: InjectionKey<Set<Ref<unknown[]>>> = Symbol('uploads')

/** For what files belong to: tells whether some are on their way within the component that asks. Until then it can't be sent. */
export function awaitUploads(): () => boolean {
  const lists = new Set<Ref<unknown[]>>()
  provide(AROUND, lists)
  return () => [...lists].some(({ value }) => value.length > 0)
}

/**
 * Files that the member chooses, sent one after another so that they arrive in their order; `send` gives nothing for one
 * that failed. What is chosen or sent when the login ends goes to nobody.
 */
export function useUploads<Picked, Sent>(send: (file: Picked) => Promise<Sent | undefined>, arrived: (sent: Sent) => void) {
  const underway = shallowRef<Picked[]>([])
  const around = inject(AROUND, undefined)
  around?.add(underway)
  onScopeDispose(() => around?.delete(underway))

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
      underway.value = login.holds() ? underway.value.slice(1) : []
      if (sent !== undefined && login.holds()) arrived(sent)
    }
  }

  return { underway, add }
}
