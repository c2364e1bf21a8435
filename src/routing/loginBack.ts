import { useSiteConfigStore } from '@/stores/siteConfig'
import { useSystemStore } from '@/stores/system'
import { getCurrentPage, getCurrentRoute, getPageStack, getToken, getTopPage } from './currentPage'
import { tabMemory } from '@/platform/tab'
import { readJson } from '@/utils/json'
import { goBack, goToPage, isLoginRoute, type PageParam } from './navigation'
import { getDefaultHomePath, needsLogin } from './pageTable'
import { showToast } from '@/utils/toast'
import { typedReferrer } from '@/utils/typedReferrer'

/** The page to reopen after the login. */
export interface LoginBackTarget { url: string; param?: PageParam }

const KEY = 'loginBack'
/** Long enough for the login page's code to arrive; after that another ask opens it again. */
const OPENING_MS = 3000

/** The page that is just being left for the login. */
let leaving: { page?: object; since: number; isLeft?: boolean } | null = null
/** Pages that have led to the login before: shown again to a guest, they have nothing to offer. */
const askedFrom = new WeakSet<object>()

/** The page on top, as it was opened. */
function thisPage(): LoginBackTarget {
  const { path, params } = getCurrentPage()
  return { url: path, param: params }
}

/** Remembers where to return to and opens the login. However many ask at once, it opens once. */
export function setLoginBack(target = thisPage()) {
  if (isLeaving() || isLoggingIn()) return
  const page = getTopPage()
  leaving = { page, since: Date.now() }
  if (page && askedFrom.has(page) && needsLogin(`/${page.route}`)) return goBack()
  if (page) askedFrom.add(page)
  writeTarget(target)
  setTimeout(openLogin)
}

/** Who has gone back from the login pages isn't led on by a late answer. */
export const isLoginOpen = () => getPageStack().some(page => isLoginRoute(page.route ?? ''))

/** Where a guest is logging in already. The page that binds a number is a member's, too, whose login may end there. */
const isLoggingIn = () => isLoginRoute(getCurrentRoute()) && getCurrentRoute() !== 'app/pages/auth/bind'

const isLeaving = () => leaving !== null && leaving.page === getTopPage() && Date.now() - leaving.since < OPENING_MS

function openLogin() {
  const fail = () => { leaving = null }
  const success = () => { if (leaving) leaving.isLeft = true }
  const { is_username: byName, is_mobile: byMobile } = useSiteConfigStore().login
  const ready = useSystemStore().initStatus === 'finish'
  if (Number(byName) && !Number(byMobile)) {
    goToPage({ url: '/app/pages/auth/login', param: { type: 'username' }, success, fail })
  } else if (!ready || Number(byName) || Number(byMobile)) {
    goToPage({ url: '/app/pages/auth/index', success, fail })
  } else {
    fail()
    showToast('商家未开启登录注册')
  }
}

/** After every successful login: back to the page that asked for it, else home. */
export function handleLoginBack() {
  uni.removeStorageSync('autoLoginLock')
  if (!isLoginOpen()) return
  const home = () => goToPage({ url: getDefaultHomePath(), mode: 'auto' })
  const target = readTarget()
  if (target) goToPage({ ...target, mode: 'auto', fail: home })
  else home()
}

/** In browsers each tab remembers its own besides: elsewhere the same guest may look around, and give no login up. */
function writeTarget(target: LoginBackTarget | null) {
  tabMemory.write(KEY, target ? JSON.stringify(target) : '')
  if (target) uni.setStorageSync(KEY, target)
  else uni.removeStorageSync(KEY)
}

function readTarget(): LoginBackTarget | null {
  const target = readJson<LoginBackTarget | null>(tabMemory.read(KEY) || uni.getStorageSync(KEY), null)
  return target?.url ? target : null
}

/**
 * Keeps the remembered page only as long as it is waited for. Gives the query it was remembered with when the page
 * shown is that one, reached after the login (a tab page is opened without a query).
 */
export function settleLoginBack(path: string): PageParam | undefined {
  // A page that has been left and shows again is back for good, however soon.
  if (isLeaving() && !leaving?.isLeft) return undefined
  leaving = null
  const target = readTarget()
  if (getToken()) {
    if (target?.url.split('?')[0] !== path) return undefined
    writeTarget(null)
    return target.param
  }
  // A guest outside the login pages has given the login up.
  if (!isLoginOpen()) {
    typedReferrer.value = ''
    if (target) writeTarget(null)
  }
  return undefined
}
