import { inBrowser } from './build'
import { hasPhoneServices } from './phoneServices'

interface Callbacks {
  success?: (result: unknown) => void
  fail?: (failure: unknown) => void
}

/** The carrier's service that vouches for the number of the SIM card. */
export interface UniverifyManager {
  preLogin(options: Callbacks): void
  /** Opens the carrier's view, where the member allows the login. */
  login(options: Callbacks & { univerifyStyle?: object }): void
  closeAuthView?(): void
  close?(): void
}

export function getUniverifyManager(): UniverifyManager | null {
  if (!hasPhoneServices()) return null
  if (inBrowser()) return browserManager
  try {
    return uni.getUniverifyManager() ?? null
  } catch {
    return null
  }
}

/** At the demo shop a question takes the place of the carrier's view. */
const browserManager: UniverifyManager = {
  preLogin: ({ success }) => success?.({}),
  login: ({ success, fail }) =>
    void uni.showModal({
      title: '本机号码一键登录',
      content: '浏览器里没有运营商，要当作号码已经验证吗？',
      success: ({ confirm }) =>
        confirm ? success?.({ authResult: { access_token: 'browser', openid: 'browser' } }) : fail?.({ code: 30003 }),
    }),
}
