import { fail, worldState, type Call } from './kit'

/** Every SMS carries this code; the fields that take four digits want its first four. */
const SMS_CODE = '123456'

export interface SmsForm { mobile?: string, mobile_code?: string, mobile_key?: string }

/** SMS key → the number it was sent to. */
const sent = worldState(() => ({} as Record<string, string>))

export const MOBILE = /^1[3-9]\d{9}$/

export function sendSms(call: Call, mobile: string): string {
  const key = `sms-${Object.keys(sent(call)).length + 1}-${mobile}`
  sent(call)[key] = mobile
  return key
}

/** Gives the number that the code was sent to. The code has served then, unless it is only `looked` at. */
export function checkSms(call: Call, { mobile = '', mobile_code = '', mobile_key = '' }: SmsForm, looked = false): string {
  if (!MOBILE.test(mobile)) throw fail('请输入正确的手机号')
  if (sent(call)[mobile_key] !== mobile) throw fail('请先获取短信验证码')
  if (mobile_code.length < 4 || !SMS_CODE.startsWith(mobile_code)) throw fail('短信验证码不正确')
  if (!looked) delete sent(call)[mobile_key]
  return mobile
}
