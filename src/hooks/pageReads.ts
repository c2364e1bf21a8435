import { onScopeDispose } from 'vue'
import { usePageShown } from './usePageShown'

/** How it stands with something that a page reads. */
export interface ReadState {
  /** There is nothing to show yet. */
  readonly loading: boolean
  /** The first read failed. Later failures leave what is shown. */
  readonly failed: boolean
  /** The server's own words, where it has refused to answer. */
  readonly refusal: string
  /** Where others of its kind are. */
  readonly list?: string
}

const retries = new Set<() => void>()

/** "重新加载", wherever it stands on a page, reads again whatever that page has not got: this too, as long as it is missing. */
export function registerRead(isMissing: () => boolean, read: () => unknown) {
  const shown = usePageShown()
  const retry = () => { if (shown.value && isMissing()) void read() }
  retries.add(retry)
  onScopeDispose(() => { retries.delete(retry) })
}

export const readMissing = () => [...retries].forEach(retry => retry())
