import { readJson } from '@/utils/json'
import { apiClient, path, type RequestOptions } from '@/utils/request'

export interface PayType {
  /** "wechatpay", "alipay", "friendspay" and "virtualpay" have a road of their own; for all others the server decides. */
  key: string
  name: string
  icon: string
}

/** What there is to pay. */
export interface PayInfo {
  trade_type: string
  trade_id: number | string
  /** Left out where the server doesn't tell it: that isn't nothing to pay. */
  money?: number | string
  body?: string
  pay_type_list: PayType[]
  /** 1 awaiting payment, 2 paid, -1 closed */
  status: number
  out_trade_no?: string
  /** How it is or was paid. */
  type?: string
  /** For paying in the WeChat mini-program: whether the server allows it, and whose order it is. */
  weapp_bridge?: boolean
  main_type?: string
  main_id?: number | string
  member_id?: number | string | null
}

/** Reads a trade; null when the server has none. */
export async function getPayInfo(
  tradeType: string,
  tradeId: number | string,
  params: { scene?: string; weapp_bridge?: 1 } = {},
  options?: RequestOptions,
): Promise<PayInfo | null> {
  const { data } = await apiClient.get(path`pay/info/${tradeType}/${tradeId}`, params, { asked: true, ...options })
  const info = readJson<Partial<PayInfo>>(data, {})
  if (!Object.keys(info).length) return null
  return {
    ...info,
    trade_type: info.trade_type || tradeType,
    trade_id: info.trade_id || tradeId,
    status: Number(info.status),
    pay_type_list: readJson<PayType[]>(info.pay_type_list, []),
  }
}

/** Has the server prepare a payment, or make it where it can. What comes back depends on the type. */
export const startPayment = (payment: { trade_type: string; trade_id: number | string; type: string; openid: string }) =>
  apiClient.post(path`pay`, payment, { showErrorMessage: true })
