/*
 * Logs a member in with the phone's own number through the carrier's one-tap view. An attempt goes
 * through the rationale, the site's agreements, the carrier's preparation, its view, and the
 * server, whose token is handed to `enter`. The time of the last preparation and the consent to
 * the rationale are kept for the whole app, so every page that uses this shares them. Failures
 * made here carry a mark, by which the end of the attempt decides whether to show a message.
 */
import { computed, toValue, type MaybeRefOrGetter } from 'vue'
import { beginLogin, loginByUniverify } from '@/api/login'
import { getUniverifyManager, type UniverifyManager } from '@/platform/univerify'
import { useSiteConfigStore } from '@/stores/siteConfig'
import { createBusy, withDeadline } from '@/utils/async'
import { askConfirm, showToast } from '@/utils/toast'
import { enter } from './useLogin'

export interface UniverifyOptions {
  /** The site asks for consent to its agreements, and the member has given it. */
  agreementShow?: boolean
  isAgree?: boolean
  /** Gets what to do once the member has agreed. */
  onNeedAgree?: (restart: () => Promise<void>) => void
  rationale?: { title?: string; content?: string }
  logoPath?: string
}

type ErrorName =
  | 'UNIVERIFY_CANCEL'
  | 'UNIVERIFY_OTHER_WAY'
  | 'UNIVERIFY_PRELOGIN_FAIL'
  | 'UNIVERIFY_UNOPENED'
  | 'UNIVERIFY_NETWORK'
  | 'UNIVERIFY_UNSUPPORTED'
  | 'UNIVERIFY_VERIFY_FAIL'

/**
 * `isUniverify` sets these apart from other failures, which `start` leaves without a toast.
 */
interface UniverifyError extends Error {
  code: ErrorName
  msg: string
  isUniverify: true
}

/**
 * Keys are compared as strings, so a numeric 30003 and "30003" both give UNIVERIFY_CANCEL. A code
 * that isn't listed counts as UNIVERIFY_NETWORK.
 */
const univerifyErrorCodes: Record<string, ErrorName> = {
  30003: 'UNIVERIFY_CANCEL',
  30002: 'UNIVERIFY_OTHER_WAY',
  30005: 'UNIVERIFY_PRELOGIN_FAIL',
  1000: 'UNIVERIFY_UNOPENED',
}
const FAILED = '一键登录失败，请改用短信登录'
const PRE_LOGIN_MS = 600_000
/** Without mobile data some phones get no answer at all. */
const CARRIER_WAIT = 10_000

/** A phone is asked once; a browser's answer waits for the server's first one. */
const supported = computed(() => getUniverifyManager() !== null)
/** When the carrier was last asked to get ready; 0 once that has served a login. */
let preLoginTime = 0
/**
 * Only a yes is remembered, until the app restarts; after a no the next attempt asks again.
 */
let rationaleAccepted = false

const makeUniverifyError = (code: ErrorName, msg: string): UniverifyError =>
  Object.assign(new Error(msg), { code, msg, isUniverify: true as const })

const record = (value: unknown) => (value ?? {}) as Record<string, unknown>

/**
 * Takes the pair from the top level or from a nested `authResult` with its other spelling. What is
 * absent becomes an empty string, never "undefined", so the caller can test for it.
 */
function extractAuth(result: unknown) {
  const { accessToken, openId, authResult } = record(result)
  const { access_token, openid } = record(authResult)
  return { accessToken: String(accessToken || access_token || ''), openId: String(openId || openid || '') }
}

/**
 * A throw must not get out: it would end the carrier's callback before the promise in `authorize`
 * is settled, and the login would hang.
 */
function closeUniverifyAuthView(manager: UniverifyManager) {
  try {
    if (manager.closeAuthView) manager.closeAuthView()
    else manager.close?.()
  } catch {
    // It has closed itself.
  }
}

function preLogin(): Promise<boolean> {
  const answer = new Promise<boolean>((resolve) => {
    const settle = (ready: boolean) => {
      preLoginTime = ready ? Date.now() : 0
      resolve(ready)
    }
    const manager = getUniverifyManager()
    if (!manager) return resolve(false)
    try {
      manager.preLogin({ success: () => settle(true), fail: () => settle(false) })
    } catch {
      settle(false)
    }
  })
  // An answer after the deadline no longer changes this result, but `settle` still notes its time,
  // so the next attempt may skip the preparation.
  return withDeadline(answer, CARRIER_WAIT, false)
}

/** The carrier's view, where the member allows the login. */
function authorize(logoPath?: string): Promise<{ accessToken: string; openId: string }> {
  const manager = getUniverifyManager()
  if (!manager) throw makeUniverifyError('UNIVERIFY_UNSUPPORTED', '当前环境不支持一键登录')
  // Cleared before the view opens, so a cancelled or failed login, too, has to prepare anew.
  preLoginTime = 0
  return new Promise((resolve, reject) => {
    manager.login({
      univerifyStyle: {
        fullScreen: false,
        backgroundColor: '#ffffff',
        loginBtnText: '本机号码一键登录',
        ...(logoPath && { logoPath }),
      },
      success(result) {
        closeUniverifyAuthView(manager)
        const auth = extractAuth(result)
        if (auth.accessToken && auth.openId) resolve(auth)
        else reject(makeUniverifyError('UNIVERIFY_VERIFY_FAIL', '一键登录授权数据无效，请改用短信登录'))
      },
      fail(failure) {
        closeUniverifyAuthView(manager)
        const { code, errCode } = record(failure)
        reject(makeUniverifyError(univerifyErrorCodes[String(code ?? errCode)] ?? 'UNIVERIFY_NETWORK', FAILED))
      },
    })
  })
}

async function acceptRationale({ title, content }: { title?: string; content?: string } = {}) {
  rationaleAccepted ||= !!await askConfirm({
    title: title || '一键登录授权',
    content: content || '一键登录将获取您的本机号码，由运营商认证后实现快捷登录，不会读取您的通话记录、短信等隐私信息。是否继续？',
    confirmText: '同意',
    cancelText: '拒绝',
  })
  return rationaleAccepted
}

async function start(options: UniverifyOptions = {}): Promise<void> {
  if (!(await acceptRationale(options.rationale))) return
  if (options.agreementShow && !options.isAgree && options.onNeedAgree) {
    // The restart runs from the top with consent given; the rationale has been accepted by then
    // and isn't asked twice.
    return options.onNeedAgree(() => start({ ...options, isAgree: true }))
  }
  const login = beginLogin()
  try {
    // Prepared 9 minutes ago, 540000 ms are below the limit and the view opens at once; from 10
    // minutes on the carrier is asked again.
    const isReady = (preLoginTime && Date.now() - preLoginTime < PRE_LOGIN_MS) || (await preLogin())
    if (!isReady) throw makeUniverifyError('UNIVERIFY_PRELOGIN_FAIL', '一键登录预登录失败，请改用短信登录')
    const { accessToken, openId } = await authorize(options.logoPath)
    const { data } = await loginByUniverify({ access_token: accessToken, openid: openId }, login)
    if (!data?.token) throw makeUniverifyError('UNIVERIFY_VERIFY_FAIL', FAILED)
    await enter(data.token)
  } catch (failure) {
    // The request client has told the member what the server refused.
    const { isUniverify, code, msg } = record(failure) as Partial<UniverifyError>
    // Silent when the member closed the view or chose another way, and when this attempt no longer
    // holds.
    if (login.holds() && isUniverify && code !== 'UNIVERIFY_CANCEL' && code !== 'UNIVERIFY_OTHER_WAY') showToast(msg)
  }
}

/** Login with the phone number of the SIM card, vouched for by the carrier. */
export function useUniverify() {
  return { supported, preLogin, start, extractAuth }
}

/** The one-tap login of a login page. */
export function useUniverifyLogin({ isAgree, onNeedAgree, visibleWhen = true }: {
  isAgree: MaybeRefOrGetter<boolean>
  onNeedAgree: (restart: () => Promise<void>) => void
  visibleWhen?: MaybeRefOrGetter<boolean>
}) {
  const siteConfig = useSiteConfigStore()
  const univerify = useUniverify()
  const { busy, run } = createBusy()

  return {
    busy,
    isUniverifyAvailable: computed(() => Number(siteConfig.login.is_univerify) === 1 && univerify.supported.value && toValue(visibleWhen)),
    // The consent is read at the tap, not when the page is set up.
    toUniverifyLogin: () =>
      run(() => univerify.start({ agreementShow: !!siteConfig.login.agreement_show, isAgree: toValue(isAgree), onNeedAgree })),
  }
}
