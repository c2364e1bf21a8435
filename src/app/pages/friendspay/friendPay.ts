import { onHide, onLoad, onUnload } from '@dcloudio/uni-app'
import { ref, shallowRef } from 'vue'
import { reloadOnShow } from '@/hooks/reloadOnShow'
import { createTicket } from '@/utils/async'
import { toastRedirect } from '@/utils/navigation'
import { apiClient } from '@/utils/request'

export interface FriendPayInfo {
  trade_type: string
  trade_id: number | string
  money: number | string
  /** 2 paid, -1 closed, 1 awaiting payment; anything else will become one of these. */
  status: number
  body?: string
  member?: { headimg?: string; nickname?: string }
  config?: FriendPayConfig
  /** An empty list when there are no items to show. */
  trade_info?: { item_list?: FriendPayItem[]; item_total?: string } | []
}

export interface FriendPayConfig {
  pay_page_name?: string
  pay_leave_message?: string
  pay_button_name?: string
  pay_explain_switch?: number | boolean
  pay_explain_title?: string
  pay_explain_content?: string
  pay_info_switch?: number | boolean
}

export interface FriendPayItem {
  item_image?: string
  item_name: string
  item_sub_name?: string
  item_price: number | string
  item_num: number | string
}

const getFriendPayInfo = (tradeType: string, tradeId: string) =>
  apiClient.get<FriendPayInfo | [] | null>(`pay/friendspay/info/${tradeType}/${tradeId}`)

const SETTLED = [2, 1, -1]
const PAUSE_MS = 3000

/** The order that a page of friend pay was opened for, read whenever the page shows. Without one the page leads home. */
export function useFriendPay() {
  const info = shallowRef<FriendPayInfo | null>(null)
  const loading = ref(true)
  const turns = createTicket()
  let trade: [type: string, id: string] = ['', '']
  let timer: ReturnType<typeof setTimeout> | undefined

  async function read() {
    stop()
    const isLatest = turns.take()
    const reply = trade.every(Boolean) ? await getFriendPayInfo(...trade).catch(() => null) : null
    if (!isLatest()) return
    loading.value = false
    const found = reply?.data
    // A read that fails later on, maybe on the way back from paying, must not take the page away.
    if (!reply && info.value) return
    if (!found || !('status' in found)) return toastRedirect({ title: '未找到帮付订单信息', url: '/app/pages/index/index', mode: 'reLaunch' })
    info.value = { ...found, status: Number(found.status) }
    if (!SETTLED.includes(info.value.status)) timer = setTimeout(read, PAUSE_MS)
  }

  function stop() {
    turns.take()
    clearTimeout(timer)
  }

  onLoad((options) => { trade = [options?.type ?? '', options?.id ?? ''] })
  reloadOnShow(read)
  onHide(stop)
  onUnload(stop)

  return { info, loading }
}
