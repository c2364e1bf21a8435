const KEYS = ['openid', 'unionid', 'nickname', 'avatar'] as const

/** Who a guest is in WeChat. */
export type WechatIdentity = Partial<Record<(typeof KEYS)[number], string>>

/** Keeps who has logged in with WeChat without an account yet, for the registration that follows. */
export function keepWechatIdentity({ openid = '', unionid = '', nickname, avatar }: WechatIdentity) {
  forgetWechatIdentity()
  for (const [key, value] of Object.entries({ openid, unionid, ...(nickname && { nickname }), ...(avatar && { avatar }) })) {
    uni.setStorageSync(key, value)
  }
}

/** What is known of the guest; nothing that is empty. */
export function readWechatIdentity(): WechatIdentity {
  const known = KEYS.map(key => [key, uni.getStorageSync(key)]).filter(([, value]) => value)
  return Object.fromEntries(known)
}

/** With any login and any logout the next person begins: they must not take over the WeChat account of the last one. */
export const forgetWechatIdentity = () => KEYS.forEach(key => uni.removeStorageSync(key))
