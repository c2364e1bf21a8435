import { onUnload } from '@dcloudio/uni-app'
import { watch } from 'vue'
import { takeIdentity } from '@/stores/identity'
import { useMemberStore } from '@/stores/member'
import { deepCopy } from '@/utils/copy'
import { typedRecord } from '@/utils/memberRecord'
import { usePageShown } from './usePageShown'

/** After a restart the page was left long ago, files are gone, and what was being sent may have arrived. */
const thisRun = Date.now()

/**
 * What stands in fields that are no `usePageForm` when the login ends is there again after it, for nobody else; who leaves
 * the page gives it up. Passwords and codes are kept nowhere: leave them out. `about` names what it is written for, once
 * that is known; `ended` runs when an ended login has taken something along, on pages that don't ask for the login themselves.
 */
export function keepTyped<Typed extends object>(about: () => string | undefined, typed: Typed, ended = () => {}) {
  const member = useMemberStore()
  const login = takeIdentity()
  const shown = usePageShown()
  const untouched = deepCopy(typed)
  const isTouched = () => JSON.stringify(typed) !== JSON.stringify(untouched)
  const place = () => {
    const key = about()
    return key ? typedRecord<{ run: number; typed: Typed }>(`typed:${key}`) : undefined
  }

  watch([() => member.token, () => member.info?.member_id, about], ([token], [before]) => {
    const isTaken = !!before && !token && isTouched()
    const kept = place()?.read()
    Object.assign(typed, deepCopy(untouched), kept?.run === thisRun && kept.typed)
    if (isTaken && shown.value) ended()
  }, { immediate: true })

  watch(typed, () => {
    if (isTouched()) place()?.write({ run: thisRun, typed: deepCopy(typed) })
    else place()?.remove()
  })

  // After another login the page has been opened anew, and goes on with it.
  onUnload(() => { if (login.holds()) place()?.remove() })
}
