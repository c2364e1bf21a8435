import { computed, ref, shallowRef } from 'vue'
import { getPayInfo, type PayInfo } from '@/api/pay'
import { settleOrder } from '@/hooks/doubt'
import { openTrade, tradeThing } from '@/kits/pay/openTrade'
import { createTicket } from '@/utils/async'

const REREADS = 5
const PAUSE_MS = 1000

export type PayState = 'fetchFailed' | 'pending' | 'closed' | 'paid' | 'failed'

/** Where the member goes on from there; for an order its own page. */
export const returnPage = () => decodeURIComponent(uni.getStorageSync('payReturn'))

/** Only the server says how a payment went, and it may learn of it a little later than the member. */
export function createPayResult() {
  const payInfo = shallowRef<PayInfo | null>(null)
  const loading = ref(false)
  const fetchFailed = ref(false)
  const turns = createTicket()
  let timer: ReturnType<typeof setTimeout> | undefined
  let trade: [type: string, id: string] = ['', '']

  const state = computed((): PayState | undefined => {
    if (fetchFailed.value) return 'fetchFailed'
    const info = payInfo.value
    if (!info) return undefined
    if (info.status === 2) return 'paid'
    // Who reads "failed" pays again: that is for what the server has closed.
    if (info.status !== -1) return 'pending'
    return info.type === 'virtualpay' ? 'closed' : 'failed'
  })

  function open(type = '', id = '') {
    trade = [type, id]
    payInfo.value = null
    return read()
  }

  /** Reads until the payment is settled, six times at most. */
  async function read() {
    stop()
    const isLatest = turns.take()
    fetchFailed.value = false
    loading.value = true
    for (let rereads = 0; ; rereads++) {
      const info = await getPayInfo(...trade).catch(() => null)
      if (!isLatest()) return
      if (info) payInfo.value = info
      if (info?.status === 2) openTrade(tradeThing(...trade)).settle()
      if (info) settleOrder(returnPage())
      fetchFailed.value = !payInfo.value
      if (info?.status !== 1 || rereads === REREADS) break
      await new Promise((resolve) => { timer = setTimeout(resolve, PAUSE_MS) })
    }
    loading.value = false
  }

  const refresh = () => { if (!loading.value) return read() }

  function stop() {
    turns.take()
    clearTimeout(timer)
  }

  return { payInfo, loading, state, open, refresh, stop }
}
