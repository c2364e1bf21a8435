import { apiClient, path } from '@/utils/request'

/** An amount that the shop offers. */
export interface RechargeItem {
  item_id: number
  item_name: string
  money: number | string
}

export interface RechargeOrder {
  order_id: number
  order_no: string
  order_money: string
  create_time: string
  /** 0 awaits payment. */
  order_status_info?: { status: number | string; name: string } | null
  item?: { item_name: string } | null
}

/** One of the offered amounts, or one of the member's own. */
export type RechargeChoice = { item_id: number } | { money: string }

export const getRechargeItems = () => apiClient.getList<RechargeItem>(path`recharge/item`)

/** Makes the order; the balance rises once it is paid. */
export const addRechargeOrder = (choice: RechargeChoice) =>
  apiClient.make<{ order_id: number; trade_type: string }>(path`recharge/recharge`, choice)

export const getRechargeStatusList = () => apiClient.getList<{ status: number | string; name: string }>(path`recharge/recharge/status`)

export const getRechargeOrderList = (query: { page: number; page_size: number; order_status: string; create_time: string[] }) =>
  apiClient.getPage<RechargeOrder>(path`recharge/recharge`, query)

export const getRechargeOrderDetail = (id: number | string) => apiClient.get<RechargeOrder>(path`recharge/recharge/${id}`)
