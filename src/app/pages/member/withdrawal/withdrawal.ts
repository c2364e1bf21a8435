import { type CashOutConfig, cancelCashOut, type Withdrawal, type WithdrawalWay } from '@/api/cashOut'
import type { OrderAction } from '@/kits/order/actions'
import { translate } from '@/locale'
import { isMoney } from '@/utils/money'

/** What the texts of each way are called: `cashOutTo…` and `cashOutTo…Tips`. */
export const WAYS: Record<WithdrawalWay, string> = {
  wechatpay: 'cashOutToWechat',
  alipay: 'cashOutToAlipay',
  bank: 'cashOutToBank',
  wechat_code: 'cashOutToWechatCode',
  hechuantong: 'cashOutToHechuantong',
}

/** The least that the providers of these ways transfer. */
const CHANNEL_MIN = 0.1

/** Why an amount can't be withdrawn, as the key of a text. */
export function amountFault(money: string, way: WithdrawalWay, holding: number, { min_money }: CashOutConfig): string | undefined {
  if (!money) return 'applyMoneyPlaceholder'
  if (!isMoney(money)) return 'moneyformatError'
  const amount = Number(money)
  if (!amount) return 'applyMoneyPlaceholder'
  if (amount > holding) return 'applyMoneyExceed'
  if (amount < Number(min_money ?? 0)) return 'applyMoneyBelow'
  if (amount < CHANNEL_MIN && (way === 'wechatpay' || way === 'alipay')) return 'payChannelMinMoney'
  return undefined
}

/** Takes a withdrawal back while nobody has looked at it; `text` is the key of what the page calls that. */
export const cancelWithdrawal = (text: string): OrderAction<Withdrawal> => ({
  key: 'cancel',
  text: () => translate(text),
  offered: ({ status }) => status === 'review',
  question: () => translate('askCancel'),
  run: ({ id }) => cancelCashOut(id),
})
