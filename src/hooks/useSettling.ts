import { onScopeDispose, readonly, ref } from 'vue'

const SETTLE_MS = 800

/** True for a moment after the page came up: the tap that opened it must not land in its fields. */
export function useSettling() {
  const settling = ref(true)
  const timer = setTimeout(() => { settling.value = false }, SETTLE_MS)
  onScopeDispose(() => clearTimeout(timer))
  return readonly(settling)
}
