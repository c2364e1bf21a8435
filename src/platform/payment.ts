import { inBrowser, onHarmony } from './build'
import { call } from './call'

/** What the server prepared: a record for WeChat, a text for Alipay. */
export type PreparedPayment = Record<string, unknown> | string

/** Opens WeChat or Alipay; settles when the member is back, and rejects when it failed or was given up. */
export async function payWith(provider: 'wxpay' | 'alipay', prepared: PreparedPayment): Promise<void> {
  if (inBrowser()) return playPayment(prepared)
  const fields = typeof prepared === 'string' ? {} : prepared
  // HarmonyOS reads WeChat's order as text, the others as the record that it is.
  const orderInfo = onHarmony() && typeof prepared !== 'string' ? JSON.stringify(prepared) : prepared
  await call<unknown>(settle => uni.requestPayment({ provider, orderInfo, ...fields, ...settle }))
}

/** At the demo shop whoever tries the app chooses how it went, and the provider's message to the shop is sent for them. */
async function playPayment(prepared: PreparedPayment) {
  const choice = await call<{ tapIndex: number }>(settle => uni.showActionSheet({ title: '模拟支付，不会扣款', itemList: ['付款成功', '付款失败'], ...settle }))
    .catch(() => { throw new Error('requestPayment:fail 已取消付款') })
  if (choice.tapIndex) throw new Error('requestPayment:fail 付款失败')
  const notify = typeof prepared === 'string' ? new URLSearchParams(prepared).get('notify_url') : prepared.notify_url
  if (notify) await fetch(String(notify), { method: 'POST' })
}
