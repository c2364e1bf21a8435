import { beginLogin, loginByApple, loginByWechat } from '@/api/login'
import { translate } from '@/locale'
import { failureNumber, failureReason, NOT_INSTALLED } from '@/platform/call'
import { askApple, askWechatCode, signOutOfApple, type AppleAuthorization } from '@/platform/signIn'
import { device } from '@/platform/system'
import { useMemberStore } from '@/stores/member'
import { withDeadline } from '@/utils/async'
import { handleLoginBack, isLoginOpen, setLoginBack } from '@/routing/loginBack'
import { goToPage } from '@/routing/navigation'
import { apiClient, path, type ApiResponse } from '@/utils/request'
import { showToast } from '@/utils/toast'
import { keepWechatIdentity, type WechatIdentity } from '@/utils/wechatIdentity'

export { handleLoginBack, setLoginBack }
export type { LoginBackTarget } from '@/routing/loginBack'

/** A member, or somebody whom WeChat knows and the shop doesn't yet. */
export type WechatReply = WechatIdentity & { token?: string }

export interface WechatLogin {
  code: string
  nickname?: string
  headimg?: string
  mobile?: string
  mobile_code?: string
  successCallback?: (reply: WechatReply) => void
}

/** So long a login waits to learn who it is. */
const LEARN_MS = 3000

/**
 * The end of every login: reads the member and returns to the page that asked for it.
 * False when the server knows nothing of the new token; the member stays where they are.
 */
export async function enter(token: string): Promise<boolean> {
  const member = useMemberStore()
  const holds = () => member.token === token
  const learn = async () => (await member.setToken(token)) || (holds() && member.getMemberInfo())
  await withDeadline(learn(), LEARN_MS, false)
  // The login stands even when the member's record didn't come.
  if (holds()) handleLoginBack()
  return holds()
}

const messageOf = (failure: unknown) => {
  const { msg, message } = (failure ?? {}) as { msg?: string; message?: string }
  return msg || message || ''
}

const textFields = ['token', 'openid', 'unionid', 'nickname', 'avatar'] as const

const isWechatReply = (data: unknown): data is WechatReply => {
  if (typeof data !== 'object' || data === null || Array.isArray(data)) return false
  const reply = data as Record<string, unknown>
  return textFields.every(field => reply[field] === undefined || typeof reply[field] === 'string') && !!(reply.token || reply.openid)
}

export async function weappLogin(data: object, login = beginLogin()): Promise<ApiResponse<WechatReply>> {
  const response = await loginByWechat(data, login)
  if (!isWechatReply(response.data)) throw Object.assign(new Error('微信登录响应无效，请重试'), { response })
  return response as ApiResponse<WechatReply>
}

async function authLogin({ successCallback, ...person }: WechatLogin, login = beginLogin()) {
  try {
    const { data } = await weappLogin(person, login)
    const entered = data.token ? enter(data.token) : register(data)
    successCallback?.(data)
    await entered
  } catch (failure) {
    if (login.holds()) showToast(messageOf(failure) || '微信登录失败，请重试')
  }
}

/** Whom WeChat knows gets an account by proving a phone number. */
function register(identity: WechatIdentity) {
  keepWechatIdentity(identity)
  if (isLoginOpen()) goToPage({ url: '/app/pages/auth/bind' })
}

async function getAuthCode() {
  const login = beginLogin()
  let code: string
  try {
    code = await askWechatCode()
  } catch (failure) {
    const reason = failureNumber(failure) === NOT_INSTALLED ? translate('auth.noWechat') : messageOf(failure) || failureReason(failure)
    if (login.holds()) showToast(reason || '微信登录失败，请重试')
    return
  }
  await authLogin({ code }, login)
}

/** Only mini-programs learn an openid of their own. */
const updateOpenid = (_openid?: string, ..._more: unknown[]) => {}

async function updateWechatOpenidForH5(openid: string) {
  if (!openid) return
  try {
    await apiClient.put(path`wechat/update_openid_h5`, { wx_openid: openid }, { showErrorMessage: false, write: false })
    const known = useMemberStore().info?.wx_openid
    if (known) uni.setStorageSync('openid', known)
  } catch {
    // The next visit tells it again.
  }
}

const APPLE_CANCELLED = 1001
/** A sign-out that doesn't report back holds nobody up. */
const SIGN_OUT_MS = 600

async function appleAuthLogin({ successCallback }: { successCallback?: (reply: { token?: string }) => void } = {}) {
  if (device() !== 'ios') return
  const login = beginLogin()
  await withDeadline(signOutOfApple().catch(() => {}), SIGN_OUT_MS, undefined)
  let authorization: AppleAuthorization
  try {
    authorization = await askApple()
  } catch (failure) {
    if (failureNumber(failure) !== APPLE_CANCELLED && login.holds()) showToast(messageOf(failure) || 'Apple 登录已取消')
    return
  }
  const { identityToken = '', authorizationCode = '', fullName, email = '' } = authorization
  if (!identityToken && !authorizationCode) return showToast('Apple 登录授权数据无效，请重试')
  try {
    const { data } = await loginByApple({
      identity_token: identityToken,
      authorization_code: authorizationCode,
      nickname: nicknameOf(fullName),
      email,
      avatar: '',
    }, login)
    if (!data?.token) return showToast('Apple 登录失败，请重试')
    const entered = enter(data.token)
    successCallback?.(data)
    await entered
  } catch (failure) {
    if (login.holds()) showToast((failure as { msg?: string } | null)?.msg || 'Apple 登录失败')
  }
}

/** Apple gives the name as a text or in its parts, the family name first as it is said here. */
function nicknameOf(fullName: unknown): string {
  if (typeof fullName === 'string') return fullName
  const { nickName, familyName = '', givenName = '' } = (fullName ?? {}) as Record<string, string | undefined>
  return nickName || `${familyName}${givenName}`.trim()
}

export const useLogin = () => ({
  setLoginBack,
  handleLoginBack,
  authLogin,
  updateOpenid,
  getAuthCode,
  updateWechatOpenidForH5,
  appleAuthLogin,
})
