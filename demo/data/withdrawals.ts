/** What member 1 has withdrawn before the demo starts, the oldest first. The ledgers hold the same. */
export const pastWithdrawals = [
  { account: 'commission', money: 40, type: 'bank', status: 'done', day: -34 },
  { account: 'money', money: 15, type: 'wechatpay', status: 'cancelled', day: -25 },
  { account: 'money', money: 50, type: 'bank', status: 'refused', day: -16, refuse_reason: '收款人姓名与银行卡户名不一致，请核对后重新提交' },
  { account: 'money', money: 60, type: 'alipay', status: 'done', day: -9 },
  { account: 'money', money: 20, type: 'hechuantong', status: 'transfer', day: -3 },
  { account: 'commission', money: 20, type: 'wechatpay', status: 'review', day: -2.2 },
  { account: 'money', money: 30, type: 'bank', status: 'review', day: -1.8 },
] as const
