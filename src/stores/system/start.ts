/*
 * Asks the server for the data that the app starts with and spreads the answer over the site
 * state, the map settings, the login and tab bar settings, the member levels and the phone's
 * storage. getInitFn, its watchdog and tryFailed form a loop that ends with valid data, a shut
 * site, an empty answer or the last failure. initStatus turns to 'finish' only after the other
 * steps of applyInit have gone through, and from then on getInitFn sends nothing. The map settings
 * aren't created here but handed in by the caller.
 */
import { ref, toRaw } from 'vue'
import { apiClient, path } from '@/utils/request'
import { isRecord } from '@/utils/record'
import { showToast } from '@/utils/toast'
import { useMemberStore, type MemberLevel } from '../member'
import { readTabbarList, useSiteConfigStore, type LoginConfig } from '../siteConfig'
import { readMapConfig, type keepPlace, type MapConfig } from './place'

export interface SiteInfo {
  /** 1: open */
  status?: number
  site_addons?: Record<string, { type?: string } | null>
  /** Base address of the site's web pages. */
  wap_url?: string
  front_end_logo?: string
  front_end_icon?: string
  /** Customer service. */
  phone?: string
}

export interface CopyrightInfo {
  copyright_desc?: string
  copyright_link?: string
  gov_record?: string
  gov_url?: string
  icp?: string
  icp_app?: string
  logo?: string
}

export interface AppConfig {
  wechat_app_id: string
  /** Account of the WeChat mini-program, "gh_…". */
  weapp_original: string
}

export interface InitData {
  tabbar_list?: unknown
  map_config: Partial<Record<keyof MapConfig, unknown>>
  theme_list?: Record<string, unknown>
  site_info: SiteInfo & Required<Pick<SiteInfo, 'site_addons'>>
  copyright?: CopyrightInfo | null
  member_level?: MemberLevel[] | null
  login_config: Partial<LoginConfig>
  member_exist?: unknown
  app_config?: AppConfig | null
}

const TRY_MS = 15_000
const RETRIES = 3
const RETRY_STEP_MS = 1500

/** The site, as the server's first answer tells it. */
export function keepSite({ mapConfig }: ReturnType<typeof keepPlace>) {
  const site = ref<SiteInfo | null>(null)
  /** Keys of the installed modules: whole apps, and all others. */
  const siteApps = ref<string[]>([])
  const siteAddons = ref<string[]>([])
  const appConfig = ref<AppConfig>({ wechat_app_id: '', weapp_original: '' })
  const copyright = ref<CopyrightInfo | null>(null)
  const initStatus = ref<'wait' | 'finish'>('wait')

  let initInFlight = false
  let retries = 0

  /** Asks the server for everything the app starts with; does nothing once that came, or while a request is open. */
  function getInitFn(onReady?: () => void) {
    if (initStatus.value === 'finish' || initInFlight) return
    initInFlight = true
    let timedOut = false
    // Waiting ends here, but the request goes on: a valid answer that comes after the timeout is
    // still applied if no other try has finished the start.
    const watchdog = setTimeout(() => {
      timedOut = true
      tryFailed(new Error('[getInitFn] init request timeout after 15s'), onReady)
    }, TRY_MS)

    apiClient.get<unknown>(path`init`, { url: '', openid: uni.getStorageSync('openid') }).then(
      ({ data }) => {
        clearTimeout(watchdog)
        if (initStatus.value === 'finish') return
        if (isInitData(data)) {
          // An error thrown in this handler wouldn't reach the failure handler beside it.
          // Uncaught, it would leave initInFlight true, and later getInitFn calls would return
          // without asking.
          try {
            applyInit(data)
          } catch (fault) {
            // After a timeout this try has been counted, and its retry may be waiting or open
            // already.
            if (!timedOut) tryFailed(fault, onReady)
            return
          }
          retries = 0
          initInFlight = false
          onReady?.()
        } else if (timedOut) {
          // Counted already; a later try may be open.
        } else if (data) {
          tryFailed(data, onReady)
        } else {
          initInFlight = false
          retries = 0
        }
      },
      (failure: unknown) => {
        clearTimeout(watchdog)
        if (timedOut) return
        // A shut site gets no retry and no message from here. The guard is released and initStatus
        // stays at 'wait', so getInitFn can be called again later.
        if (isSiteShut(failure)) {
          initInFlight = false
          retries = 0
        } else {
          tryFailed(failure, onReady)
        }
      },
    )
  }

  function tryFailed(failure: unknown, onReady?: () => void) {
    initInFlight = false
    console.error('[getInitFn] 初始化请求失败：', failure)
    if (initStatus.value === 'finish') return
    if (retries === RETRIES) {
      retries = 0
      showToast('初始化失败：请检查网络或域名配置')
      return
    }
    retries++
    // The pause grows with each failure: 1500 ms after the first, 3000 after the second, 4500
    // after the third.
    const delay = RETRY_STEP_MS * retries
    console.warn(`[getInitFn] 第 ${retries}/${RETRIES} 次重试，延迟 ${delay}ms`)
    setTimeout(() => getInitFn(onReady), delay)
  }

  function applyInit(data: InitData) {
    const siteConfig = useSiteConfigStore()
    siteConfig.tabbarList = readTabbarList(data.tabbar_list)
    // This is the ref that keepPlace made, so setAddressInfo counts its time limit with the new
    // valid_time from here on.
    mapConfig.value = readMapConfig(data.map_config)
    uni.setStorageSync('mapConfig', toRaw(mapConfig.value))
    uni.setStorageSync('theme_color_list', data.theme_list)
    setSite(data.site_info)
    copyright.value = data.copyright ?? null
    useMemberStore().levelList = data.member_level ?? []
    // Without is_univerify in the answer setLogin keeps the known value, so the start request
    // can't switch the one-tap login on or off.
    const { is_univerify: _, ...login } = data.login_config
    siteConfig.setLogin(login)
    uni.setStorageSync('login_config', toRaw(siteConfig.login))
    uni.setStorageSync('member_exist', data.member_exist)
    if (data.app_config) appConfig.value = data.app_config
    uni.removeStorageSync('isBindMobile')
    // Last: what fails before is tried again.
    initStatus.value = 'finish'
  }

  function setSite(info: SiteInfo) {
    site.value = info
    const addons = Object.entries(info.site_addons ?? {})
    // Each module lands in exactly one of the two lists. An entry that is null has no type and so
    // counts as an addon, as does one with a type other than 'app'.
    const keysOf = (app: boolean) => addons.filter(([, addon]) => (addon?.type === 'app') === app).map(([key]) => key)
    siteApps.value = keysOf(true)
    siteAddons.value = keysOf(false)
  }

  function getMemberMobileExistFn() {
    apiClient
      .get<{ member_mobile_exist?: unknown } | null>(path`member_mobile_exist`, { openid: uni.getStorageSync('openid') })
      .then(({ data }) => uni.setStorageSync('member_mobile_exist', data?.member_mobile_exist))
      .catch(() => {})
  }

  async function getSiteInfoFn() {
    try {
      const { data } = await apiClient.get<SiteInfo>(path`site`)
      // An empty answer leaves the known site and its module lists as they are.
      if (data) setSite(data)
    } catch {
      // The request client has told the member.
    }
  }

  return { site, siteApps, siteAddons, appConfig, copyright, initStatus, getInitFn, getSiteInfoFn, getMemberMobileExistFn }
}

/** The site is closed or unknown: its notice page says so and starts anew when that has changed. */
const isSiteShut = (failure: unknown) => isRecord(failure) && (failure.code === 402 || failure.code === 403)

/** Whether the answer holds what the app can't start without. */
function isInitData(data: unknown): data is InitData {
  if (!isRecord(data) || !isRecord(data.site_info)) return false
  // Only null and plain values are refused. An empty list is accepted and means that no modules
  // are installed.
  const addons = data.site_info.site_addons
  return isRecord(data.map_config) && isRecord(data.login_config) && typeof addons === 'object' && addons !== null
}
