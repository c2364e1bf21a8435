import { apiClient, path, type RequestOptions } from '@/utils/request'
import type { WechatIdentity } from '@/utils/wechatIdentity'

export interface Login {
  token: string
}

export interface Account {
  username: string
  password: string
}

/** A phone number, proven by the code that was sent to it. */
export interface ProvenMobile {
  mobile: string
  mobile_code: string
  /** Names the message that the code was sent with. */
  mobile_key: string
}

export type SmsScene = 'login' | 'register' | 'find_pass' | 'bind_mobile'

export interface SmsRequest {
  mobile: string
  captcha_code: string
  captcha_key: string
  type: SmsScene
}

export interface Captcha {
  captcha_key: string
  /** Address of the picture. */
  img: string
}

const stored = (name: string, key: string) => {
  const value: unknown = uni.getStorageSync(key)
  return value ? { [name]: value } : {}
}

/** Who brought the member here: sent with every login that may create an account. */
const referrer = () => stored('pid', 'pid')
/** The logins of the phone's own services also tell by what way. */
const referral = () => ({ ...referrer(), ...stored('from', 'fenxiao_source') })

export const getCaptcha = () => apiClient.get<Captcha>(path`captcha`)

export const sendSmsCode = (request: SmsRequest) =>
  apiClient.post<{ key: string }>(path`send/mobile/${request.type}`, request, { write: false })

export const loginByUsername = (account: Account, options?: RequestOptions) =>
  apiClient.post<Login>(path`login/username`, account, { write: false, ...options })

/** Creates the account when nobody has this number. */
export const loginByMobile = (mobile: ProvenMobile) =>
  apiClient.post<Login>(path`login/mobile`, { ...mobile, ...referrer() }, { write: false })

export const registerByUsername = (account: Account) =>
  apiClient.post<Login>(path`register/username`, { ...account, ...referrer() })

export const registerByMobile = (data: ProvenMobile & WechatIdentity & { register_type?: string }) =>
  apiClient.post<Login>(path`register/mobile`, { ...data, ...referrer() })

export const resetPassword = (data: ProvenMobile & { password: string }) => apiClient.post(path`password/reset`, data)

export const loginByWechat = (data: object) =>
  apiClient.post<unknown>(path`wxapp/login`, { ...data, ...referral() }, { showErrorMessage: false, write: false })

export const loginByApple = (data: object) =>
  apiClient.post<Partial<Login> | null>(path`apple/login`, { ...data, ...referral() }, { showErrorMessage: false, write: false })

export const loginByUniverify = (data: { access_token: string; openid: string }) =>
  apiClient.post<Partial<Login> | null>(path`login/univerify`, { ...data, ...referral() }, { write: false })
