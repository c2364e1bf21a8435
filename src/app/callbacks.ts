import { useMemberStore } from '@/stores/member'
import { app } from '@/utils/appCallbacks'
import { withDeadline } from '@/utils/async'
import { getCurrentPage, getToken, markPage } from '@/routing/currentPage'
import { takeIdentity } from '@/stores/identity'
import { setLoginBack } from '@/routing/loginBack'
import { goToPage } from '@/routing/navigation'
import { openNotice } from './notice'
import { checkLaunchLoginBack } from './pageSteps'
import { getDefaultHomePath } from '@/routing/pageTable'
import { useSiteConfigStore } from '@/stores/siteConfig'
import { accentColor, showToast } from '@/utils/toast'
import { startSite } from './startUp'

/** A slow network keeps nobody on the page that they logged out on. */
const LEAVE_MS = 1000
/** Time for the page to ask for the login itself: it may know better what to come back to. */
const ASK_MS = 200

/** Registers what follows from what the request client and the member store tell. */
export function answerCallbacks() {
  Object.assign(app, {
    login: takeIdentity,
    message: showToast,
    loginRefused: () => useMemberStore().logout(),
    loginAsker() {
      const isOnTop = markPage()
      return () => void setTimeout(() => { if (!getToken() && isOnTop()) setLoginBack() }, ASK_MS)
    },
    siteClosed: () => openNotice('/app/pages/index/close', 'reLaunch'),
    siteMissing: () => openNotice('/app/pages/index/nosite', 'switchTab'),
    // Without a network the start of the app has failed as well.
    triedAgain: startSite,
    accentColor: () => useSiteConfigStore().getThemeColor()['--primary-color'] ?? '',
    loggedOut(goHome, serverTold) {
      if (goHome) {
        const leave = () => { if (!getToken()) goToPage({ url: getDefaultHomePath(), mode: 'switchTab' }) }
        void withDeadline(serverTold, LEAVE_MS, undefined).then(leave, leave)
      } else {
        // A page that only members can use has nothing left to show.
        const { path, params: query } = getCurrentPage()
        checkLaunchLoginBack({ path, query })
      }
    },
  } satisfies typeof app)
  // The framework's own blue is too light to read.
  uni.addInterceptor('showModal', { invoke: (dialog: UniApp.ShowModalOptions) => { dialog.confirmColor ??= accentColor() } })
}
