import { expect, it } from 'vitest'
import type { WithdrawalWay } from '@/api/cashOut'
import { amountFault } from '@/app/pages/member/withdrawal/withdrawal'

it.each<[string, WithdrawalWay, string, string | undefined]>([
  ['100', 'bank', '1', undefined],
  ['100.00', 'bank', '100.00', undefined],
  ['', 'bank', '1', 'applyMoneyPlaceholder'],
  ['0.00', 'bank', '0', 'applyMoneyPlaceholder'],
  ['1e2', 'bank', '1', 'moneyformatError'],
  ['5.005', 'bank', '10', 'moneyformatError'],
  ['100.01', 'bank', '200', 'applyMoneyExceed'],
  ['0.99', 'wechatpay', '1', 'applyMoneyBelow'],
  ['0.09', 'wechatpay', '', 'payChannelMinMoney'],
  ['0.09', 'alipay', '0', 'payChannelMinMoney'],
  ['0.10', 'alipay', '0', undefined],
  ['0.09', 'bank', '0', undefined],
])('%j by %s, from %j on: %s', (money, way, min_money, fault) => {
  expect(amountFault(money, way, 100, { min_money })).toBe(fault)
})
