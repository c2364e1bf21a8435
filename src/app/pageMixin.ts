import { watch, type App, type ComponentPublicInstance } from 'vue'
import { leaveErrands } from '@/platform/away'
import { inBrowser } from '@/platform/build'
import { takeTextsAnew } from '@/locale/localeLoader'
import { useSystemStore } from '@/stores/system'
import { getCurrentRoute, getPageStack, getToken, getTopPage, type LoadQuery } from '@/routing/currentPage'
import { readJson } from '@/utils/json'
import { settleLoginBack } from '@/routing/loginBack'
import { decode, logRoute } from '@/routing/navigation'
import { applyDefaultShare, checkLaunchLoginBack } from './pageSteps'
import { applyThemeColor } from '@/stores/theme'
import { leaveQuestion } from '@/utils/toast'
import { learnMember } from './startUp'

/** The page shown last, for the whole app: the same page coming back from the background is no new visit. */
let lastShown = ''

function onPageShow() {
  const route = getCurrentRoute()
  if (!route) return
  leaveErrands()
  useSystemStore().currRoute = route
  takeTextsAnew(getTopPage()!)
  learnMember()
  leaveQuestion()
  const path = `/${route}`
  const remembered = settleLoginBack(path)
  const own = { ...getTopPage()?.options }
  const shown = JSON.stringify([route, own])
  if (shown === lastShown) return
  lastShown = shown

  applyThemeColor(path)
  checkLaunchLoginBack({ path, query: own })
  applyDefaultShare()
  if (getToken()) {
    const query = Object.keys(own).length ? own : remembered ?? own
    logRoute({ route: path, params: JSON.stringify(query), pre_route: getPageStack()[0].route ?? '' })
  }
}

/** Shows a newer version of the app, unless the member has closed the offer of this very one. */
function offerUpdate() {
  const system = useSystemStore()
  const version = system.versionInfo
  if (!version) return
  const closed = readJson<Record<string, boolean>>(uni.getStorageSync('update_version_close_lock'), {})
  if (Number(version.is_forced_upgrade) || !closed[version.version_code]) system.showUpdateVersion()
}

/** A browser hands a page its query decoded, and keeps it with the open page. A phone does neither. */
function readQuery(this: ComponentPublicInstance) {
  const query = this.$attrs.__pageQuery as LoadQuery | undefined
  if (!query) return
  for (const key in query) query[key] = decode(query[key])
  Object.assign(this, { options: query })
}

/** What every page does when it shows. Install it after the stores. */
export const pageMixin = {
  install(app: App) {
    if (!inBrowser()) app.mixin({ beforeCreate: readQuery })
    app.mixin({ onLoad: () => { useSystemStore().currRoute = getCurrentRoute() }, onShow: onPageShow, onReady: offerUpdate })
    watch(() => useSystemStore().versionInfo, offerUpdate)
  },
}
