import { takeIdentity } from '@/stores/identity'
import type { RequestLogin } from '@/utils/appCallbacks'
import { createTicket } from '@/utils/async'
import { apiClient, path, type ApiPath, type ApiResponse, type RequestOptions } from '@/utils/request'
import { typedReferrer } from '@/utils/typedReferrer'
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

const asked = createTicket()

/**
 * Whoever asks for a login has given up the one before, and no answer counts once somebody has logged in or out. Take it
 * with the tap, where the phone's own service is asked first.
 */
export function beginLogin(): RequestLogin {
  const [isLast, before] = [asked.take(), takeIdentity()]
  return { token: '', holds: () => isLast() && before.holds() }
}

/** All that decides who is logged in goes out by this. */
const decide = <Reply>(path: ApiPath, data: object, options: RequestOptions = {}, login = beginLogin()) =>
  apiClient.post<Reply>(path, data, { ...options, login })

/** An answer without a token lets nobody in. */
async function askToken(path: ApiPath, data: object, write = true) {
  const reply = await decide<Partial<Login> | null>(path, data, { write })
  if (!reply.data?.token) throw apiClient.asLost(reply, write)
  return reply as ApiResponse<Login>
}

const stored = (name: string, key: string) => {
  const value: unknown = uni.getStorageSync(key)
  return value ? { [name]: value } : {}
}

/**
 * Whose link brought the member here: sent with every login that may create an account. A friend's code that was typed
 * counts more, and is bound as soon as they are in.
 */
const referrer = () => (typedReferrer.value ? {} : stored('pid', 'pid'))
/** The logins of the phone's own services also tell by what way. */
const referral = () => (typedReferrer.value ? {} : { ...referrer(), ...stored('from', 'fenxiao_source') })

export const getCaptcha = () => apiClient.get<Captcha>(path`captcha`)

export const sendSmsCode = (request: SmsRequest) =>
  apiClient.post<{ key: string }>(path`send/mobile/${request.type}`, request, { write: false })

export const loginByUsername = (account: Account) => askToken(path`login/username`, account, false)

/** Creates the account when nobody has this number. */
export const loginByMobile = (mobile: ProvenMobile) =>
  askToken(path`login/mobile`, { ...mobile, ...referrer() }, false)

export const registerByUsername = (account: Account) =>
  askToken(path`register/username`, { ...account, ...referrer() })

export const registerByMobile = (data: ProvenMobile & WechatIdentity & { register_type?: string }) =>
  askToken(path`register/mobile`, { ...data, ...referrer() })

/** Ends the login of whoever has asked for it. */
export const resetPassword = (data: ProvenMobile & { password: string }) => decide<unknown>(path`password/reset`, data)

export const loginByWechat = (data: object, login: RequestLogin) =>
  decide<unknown>(path`wxapp/login`, { ...data, ...referral() }, { showErrorMessage: false, write: false }, login)

export const loginByApple = (data: object, login: RequestLogin) =>
  decide<Partial<Login> | null>(path`apple/login`, { ...data, ...referral() }, { showErrorMessage: false, write: false }, login)

export const loginByUniverify = (data: { access_token: string; openid: string }, login: RequestLogin) =>
  decide<Partial<Login> | null>(path`login/univerify`, { ...data, ...referral() }, { write: false }, login)
