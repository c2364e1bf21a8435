import { onHide, onLaunch, onPageNotFound, onShow } from '@dcloudio/uni-app'
import { watch } from 'vue'
import { watchCart } from '@/addon/shop/cartWatch'
import { bindReferrer } from '@/hooks/bindReferrer'
import { readMissing } from '@/hooks/pageReads'
import { useLocation } from '@/hooks/useLocation'
import { localeLoader, translate } from '@/locale'
import { inBrowser } from '@/platform/build'
import { onNetworkBack } from '@/platform/network'
import { readSystemInfo } from '@/platform/system'
import { reopenWeb } from '@/platform/webPath'
import { useMemberStore } from '@/stores/member'
import { useSystemStore } from '@/stores/system'
import { getToken } from '@/routing/currentPage'
import { getDiyInfoEarly } from '@/diy/design'
import { appEnv } from '@/utils/env'
import { installMediaPickerShim } from '@/utils/mediaPicker'
import { handleLoginBack, isLoginOpen } from '@/routing/loginBack'
import { logRoute, toastRedirect } from '@/routing/navigation'
import { getDefaultHomePath, getHomePath } from '@/routing/pageTable'
import { forgetOldRefusals } from '@/utils/permission'
import { applyThemeColor } from '@/stores/theme'
import { followAppLinks } from './appLinks'
import { answerCallbacks } from './callbacks'
import { markPaymentHidden, resumePayment, resumeWebPayment, showWebPayment, watchPaymentReturn } from './paymentReturn'
import { captureReferrer } from './referral'
import { learnMember, startSite } from './startUp'

interface StartOptions { path?: string; query?: Record<string, string | undefined> }

/** What the app does when it starts, comes to the front and goes to the background. */
export function useAppRoot() {
  answerCallbacks()
  const system = useSystemStore()
  const { refresh, forget } = useLocation()
  watchPaymentReturn()
  const refreshCart = watchCart()
  if (!inBrowser()) followAppLinks()
  const catchUp = () => {
    readMissing()
    refreshCart()
  }
  // A new phone asks whether the app may use the network, and the first page has failed by then.
  watch(() => system.initStatus, catchUp)
  onNetworkBack(() => {
    startSite()
    learnMember()
    catchUp()
  })
  uni.$on('checkIsReturnAfterPayment', showWebPayment)
  watch(() => system.currRoute, resumeWebPayment, { once: true })
  watch(getToken, (_, before) => {
    void bindReferrer()
    if (before) void forget()
  })

  // The first page asks for a login and sets its share itself, as every page does when it shows.
  onLaunch(options => {
    const { path = '', query = {} }: StartOptions = options ?? {}
    const route = `/${path.replace(/^\//, '')}`
    applyThemeColor(route)
    localeLoader.syncPlatformLocale()
    void captureReferrer({ query })
    if (getToken()) logRoute({ route, params: JSON.stringify(query), pre_route: '' })
    system.systemInfo = readSystemInfo()
    startSite()
    if (route === getDefaultHomePath()) getDiyInfoEarly('DIY_INDEX')
    uni.setStorageSync('isOnLoad', true)
    system.getVersionInfoFn()
    if (!inBrowser()) installMediaPickerShim()
  })

  onShow(options => {
    const stored: string = uni.getStorageSync(appEnv.REQUEST_STORAGE_TOKEN_KEY)
    if (inBrowser() && stored !== getToken()) {
      // Another of the browser's tabs has logged in or out since: this one starts anew for who is there now.
      if (!stored || getToken() || !isLoginOpen()) return reopenWeb()
      // Who was asked to log in here has done so there.
      void useMemberStore().setToken(stored)
      return handleLoginBack()
    }
    const { query = {} }: StartOptions = options ?? {}
    if (query.mid || query.from || query.scene) void captureReferrer({ query })
    startSite()
    if (system.currRoute) refreshCart()
    void forgetOldRefusals().then(() => {
      if (system.initStatus === 'finish') void refresh()
    })
    if (uni.getStorageSync('paymenting')) uni.$emit('checkIsReturnAfterPayment')
    resumePayment()
  })

  // An old link in a browser: nothing else would ever show.
  onPageNotFound(() => toastRedirect({ title: translate('kit.noPage'), url: getHomePath(), mode: 'reLaunch' }))

  onHide(markPaymentHidden)
}
