import { usePageRecord } from '@/hooks/usePageRecord'
import { rereadWhile } from '@/hooks/rereadWhile'
import { apiClient, path, type RequestOptions } from '@/utils/request'

export interface FriendPayInfo {
  trade_type: string
  trade_id: number | string
  money: number | string
  /** 2 paid, -1 closed, 1 awaiting payment; anything else will become one of these. */
  status: number
  body?: string
  member?: { headimg?: string; nickname?: string }
  config?: FriendPayConfig
  trade_info?: { item_list?: FriendPayItem[]; item_total?: string }
}

interface FriendPayConfig {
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

const getFriendPayInfo = (tradeType: string, tradeId: string, options?: RequestOptions) =>
  apiClient.get<FriendPayInfo>(path`pay/friendspay/info/${tradeType}/${tradeId}`, {}, options)

const HOME = '/app/pages/index/index'

/** Paid or closed: there is nothing left to pay. */
export const isOver = (info?: FriendPayInfo) => info?.status === 2 || info?.status === -1

/** The order that a page of friend pay was opened for. Without one the page leads home. */
export function useFriendPay() {
  const order = usePageRecord<FriendPayInfo>(async ({ type = '', id = '' }, options) => {
    const { data: found } = await getFriendPayInfo(type, id, options)
    return found && 'status' in found ? { ...found, status: Number(found.status) } : null
  }, { id: ['type', 'id'], missing: { url: HOME, title: '未找到帮付订单信息' }, open: true })

  rereadWhile(() => !!order.value && order.value.status !== 1 && !isOver(order.value), order.reread)
  return order
}
