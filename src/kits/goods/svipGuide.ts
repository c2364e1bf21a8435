import { computed, onScopeDispose, shallowRef, watch } from 'vue'
import { usePageShown } from '@/hooks/usePageShown'
import { createTicket } from '@/utils/async'
import { serverNow } from '@/utils/clock'
import { getToken } from '@/routing/currentPage'
import { apiClient, path } from '@/utils/request'

/** What is compared: pieces of the cart or of an order, or the goods that a page is about. */
export type ComparedGoods =
  | { mode: 'batch'; sku_list: { num: number; sku_id: number }[] }
  | { mode: 'single'; goods_id?: number; sku_id: number; num: 1 }

interface PriceCompare {
  /** "svip": the member has a card. */
  current_type?: string
  show_guide?: boolean
  /** What the goods would cost with a card. */
  min_svip_price?: number | string
}

/** When an SVIP card was paid for last. It may count a moment later. */
const BOUGHT_KEY = 'svipGuideBarReturnTs'
const BOUGHT_MS = 60_000
const PAUSES = [1500, 1000, 1000]

/** Choices change in quick steps. */
const SOON_MS = 300

/**
 * What goods would cost with an SVIP card; nothing where it makes no difference, and for members who have one. Asks
 * whenever `goods` gives a new record, and after `svipGuideBar:refresh`. `joined`: since the last answer the member has got
 * a card, so the prices around are out of date.
 */
export function useSvipGuide(goods: () => ComparedGoods | undefined, joined: () => void) {
  const shown = usePageShown()
  const turns = createTicket()
  const compared = shallowRef<PriceCompare>()
  let pauses: number[] = []
  let timer: ReturnType<typeof setTimeout> | undefined

  function askIn(ms: number) {
    const isLatest = turns.take()
    clearTimeout(timer)
    timer = setTimeout(() => ask(isLatest), ms)
  }

  async function ask(isLatest: () => boolean) {
    const wanted = goods()
    if (!wanted) return
    const before = compared.value?.current_type
    const answer = await apiClient.post<PriceCompare | null>(path`svip_card/goods/price_compare`, wanted, { silentFailure: true, write: false })
      .then(({ data }) => data ?? {}, (): PriceCompare => ({ current_type: before }))
    if (!isLatest()) return
    compared.value = answer
    if (answer.current_type !== 'svip') {
      if (pauses.length) askIn(pauses.shift()!)
      return
    }
    pauses = []
    if (before && before !== 'svip') joined()
  }

  function refresh() {
    if (!shown.value) return
    if (serverNow() - Number(uni.getStorageSync(BOUGHT_KEY)) < BOUGHT_MS) {
      uni.removeStorageSync(BOUGHT_KEY)
      pauses = [...PAUSES]
    }
    askIn(SOON_MS)
  }

  watch(getToken, () => { compared.value = undefined }, { flush: 'sync' })
  watch([goods, getToken], refresh, { immediate: true })
  uni.$on('svipGuideBar:refresh', refresh)
  onScopeDispose(() => {
    uni.$off('svipGuideBar:refresh', refresh)
    turns.take()
    clearTimeout(timer)
  })

  return computed(() => (goods() && compared.value?.show_guide === true && compared.value.min_svip_price) || undefined)
}
