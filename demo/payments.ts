import { worldState, type Call } from './kit'

export interface Trade {
  /** Who ordered it. */
  member_id: number
  money: string
  body: string
  /** 1 unpaid, 2 paid, -1 closed */
  status: 1 | 2 | -1
  /** The ways of paying it; without them all. */
  types?: string[]
  items?: { item_image: string, item_name: string, item_sub_name: string, item_price: string, item_num: number }[]
  /** Page that shows it, without a "/" at its start. */
  page?: string
}

export interface Payment { type: string, type_name: string, member_id: number, out_trade_no: string }

/** What can be paid, by trade type. A feature adds its own kind: how to find a trade, and what being paid changes. */
export const tradeKinds: Record<string, { find: (call: Call, id: number) => Trade | undefined, paid: (call: Call, id: number, payment: Payment) => void }> = {}

export const payTypes: Record<string, string> = { wechatpay: '微信支付', alipay: '支付宝', balancepay: '余额支付', friendspay: '找朋友帮忙付', webpay: '网页支付' }

/** Trades for which a way of paying was chosen; the provider or the balance settles them. */
export const started = worldState(() => ({} as Record<string, Payment>))

export const tradeNumber = (type: string, id: number) => `LYS-${type}-${id}`

export function settle(call: Call, type: string, id: number) {
  const payment = started(call)[tradeNumber(type, id)]
  if (payment && tradeKinds[type]?.find(call, id)?.status === 1) tradeKinds[type].paid(call, id, payment)
}
