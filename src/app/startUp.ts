import { useMemberStore } from '@/stores/member'
import { useSiteConfigStore, type LoginConfig } from '@/stores/siteConfig'
import { useSystemStore } from '@/stores/system'
import { getCurrentRoute } from '@/routing/currentPage'
import { takeIdentity } from '@/stores/identity'
import { readJson } from '@/utils/json'
import { isMemberUnknown } from '@/utils/memberRecord'
import { resumePayment } from './paymentReturn'
import { applyThemeColor } from '@/stores/theme'

const lockedPages = ['index', 'login', 'register', 'resetpwd'].map(page => `app/pages/auth/${page}`)

/** Reads the site, unless that is done or under way, and then takes up the stored login. */
export const startSite = () => useSystemStore().getInitFn(afterInit)

/** Asks again who has logged in, where that answer was lost. At first the start of the app asks. */
export function learnMember() {
  if (useSystemStore().initStatus === 'finish' && isMemberUnknown()) void useMemberStore().getMemberInfo()
}

async function afterInit() {
  const route = getCurrentRoute()
  applyThemeColor(route)
  if (uni.getStorageSync('member_lock') && lockedPages.includes(route)) {
    const login = readJson<Partial<LoginConfig>>(uni.getStorageSync('login_config'), useSiteConfigStore().login)
    if (login.is_username || login.is_mobile || login.is_bind_mobile) return
  }
  const member = useMemberStore()
  if (member.token) {
    const identity = takeIdentity()
    await member.setToken(member.token)
    if (!identity.holds() || !member.info) return
    uni.removeStorageSync('isBindMobile')
  }
  resumePayment()
}
