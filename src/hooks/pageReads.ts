import { type InjectionKey, onScopeDispose, type Ref, shallowReactive } from 'vue'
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
  /** It isn't read, for a guest has none. */
  readonly guest?: boolean
  /** A form on its way: what stands in its fields is what goes out. */
  readonly locked?: boolean
}

const reads = shallowReactive(new Set<{ isMissing: () => boolean; isLost: () => boolean; read: () => unknown }>())

/**
 * "重新加载", wherever it stands on a page, reads again whatever that page has not got: this too, as long as it is missing.
 * `isLost`: nobody has answered, and nothing stands in its place. Then the page offers it at its end, if nowhere else.
 */
export function registerRead(isMissing: () => boolean, read: () => unknown, isLost = () => false) {
  const shown = usePageShown()
  const own = { isMissing: () => shown.value && isMissing(), isLost: () => shown.value && isLost(), read }
  reads.add(own)
  onScopeDispose(() => { reads.delete(own) })
}

export const readMissing = () => [...reads].forEach(({ isMissing, read }) => { if (isMissing()) void read() })

/** Whether the page on top lacks a part that nobody sees is missing. */
export const lacksParts = () => [...reads].some(({ isLost }) => isLost())

/** How many "重新加载" stand on a page. */
export const reloadOffers: InjectionKey<Ref<number>> = Symbol('reload offers')
