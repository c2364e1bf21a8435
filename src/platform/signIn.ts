import { untilReturn, whileAway } from './away'
import { inBrowser } from './build'
import { call } from './call'

/** A code by which the server learns who the member is in WeChat. */
export async function askWechatCode(): Promise<string> {
  if (inBrowser()) return 'browser'
  const { code } = await whileAway(() =>
    untilReturn(call<UniApp.LoginRes>(settle => uni.login({ provider: 'weixin', onlyAuthorize: true, ...settle }))),
  )
  return code
}

export interface AppleAuthorization {
  identityToken?: string
  authorizationCode?: string
  fullName?: unknown
  email?: string
}

/** Ends an earlier sign-in with Apple, where the phone offers that; settles at once where it doesn't. */
export const signOutOfApple = () =>
  new Promise<void>((resolve, reject) => {
    const done = () => resolve()
    plus.oauth.getServices((services) => {
      const apple = services.find(({ id }) => id === 'apple')
      if (apple?.logout) apple.logout(done, done)
      else done()
    }, reject)
  })

export async function askApple(): Promise<AppleAuthorization> {
  const { appleInfo, authResult } = await whileAway(() =>
    call<UniApp.LoginRes>(settle => uni.login({ provider: 'apple', scopes: 'email' as UniApp.LoginScopes, ...settle })),
  )
  return appleInfo ?? (authResult as unknown as AppleAuthorization | undefined) ?? {}
}
