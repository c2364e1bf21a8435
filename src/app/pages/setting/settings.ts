import type { ReferralMember } from '@/api/referral'
import type { CopyrightInfo } from '@/stores/system/start'

export const languages = [
  { value: 'zh-Hans', text: '简体中文' },
  { value: 'en', text: 'English' },
]

/** The friend who brought the member, as the row shows them; empty while nobody is bound. Not everybody has a number. */
export function referrerText({ is_bind, referrer_mobile, referrer_referral_code: code = '' }: ReferralMember): string {
  if (!is_bind) return ''
  return referrer_mobile ? referrer_mobile + (code && `(${code})`) : code
}

/** The number under which the app is registered, else that of the site. */
export const filingNumber = (site: CopyrightInfo | null) => site?.icp_app || site?.icp || ''
