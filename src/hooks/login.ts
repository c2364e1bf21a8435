import { loginByApple, loginByWechat } from '@/api/login'
import { failureNumber } from '@/platform/call'
import { askApple, askWechatCode, signOutOfApple, type AppleAuthorization } from '@/platform/signIn'
import { device } from '@/platform/system'
import { useMemberStore } from '@/stores/member'
import { withDeadline } from '@/utils/async'
import { handleLoginBack, isLoginOpen } from '@/routing/loginBack'
import { goToPage } from '@/routing/navigation'
import { showToast } from '@/utils/toast'
import { keepWechatIdentity, type WechatIdentity } from '@/utils/wechatIdentity'

/**
 * The end of every login: reads the member and returns to the page that asked for it.
 * False when the server knows nothing of the new token; the member stays where they are.
 */
export async function enter(token: string): Promise<boolean> {
  const member = useMemberStore()
  const read = await member.setToken(token, handleLoginBack)
  const holds = member.token === token
  // The login stands even when the member's record didn't come.
  if (!read && holds) handleLoginBack()
  return holds
}

const messageOf = (failure: unknown) => {
  const { msg, message } = (failure ?? {}) as { msg?: string; message?: string }
  return msg || message || ''
}

const textFields = ['token', 'openid', 'unionid', 'nickname', 'avatar'] as const

/** A member, or somebody whom WeChat knows and the shop doesn't yet. */
const isWechatReply = (data: unknown): data is WechatIdentity & { token?: string } => {
  if (typeof data !== 'object' || data === null || Array.isArray(data)) return false
  const reply = data as Record<string, unknown>
  return textFields.every(field => reply[field] === undefined || typeof reply[field] === 'string') && !!(reply.token || reply.openid)
}

/** Who has no account yet gets one by proving a phone number. */
export async function loginWithWechat() {
  try {
    const { data } = await loginByWechat({ code: await askWechatCode() })
    if (!isWechatReply(data)) throw new Error('微信登录响应无效，请重试')
    if (data.token) return void await enter(data.token)
    keepWechatIdentity(data)
    if (isLoginOpen()) goToPage({ url: '/app/pages/auth/bind' })
  } catch (failure) {
    showToast(messageOf(failure) || '微信登录失败，请重试')
  }
}

const APPLE_CANCELLED = 1001
/** A sign-out that doesn't report back holds nobody up. */
const SIGN_OUT_MS = 600

/** Does nothing on other phones than Apple's. */
export async function loginWithApple() {
  if (device() !== 'ios') return
  await withDeadline(signOutOfApple().catch(() => {}), SIGN_OUT_MS, undefined)
  let authorization: AppleAuthorization
  try {
    authorization = await askApple()
  } catch (failure) {
    if (failureNumber(failure) !== APPLE_CANCELLED) showToast(messageOf(failure) || 'Apple 登录已取消')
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
    })
    if (!data?.token) return showToast('Apple 登录失败，请重试')
    await enter(data.token)
  } catch (failure) {
    showToast((failure as { msg?: string } | null)?.msg || 'Apple 登录失败')
  }
}

/** Apple gives the name as a text or in its parts, the family name first as it is said here. */
function nicknameOf(fullName: unknown): string {
  if (typeof fullName === 'string') return fullName
  const { nickName, familyName = '', givenName = '' } = (fullName ?? {}) as Record<string, string | undefined>
  return nickName || `${familyName}${givenName}`.trim()
}
