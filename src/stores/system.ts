/*
 * Holds the app-wide Pinia state of the shop and the phone, and fills the shop's part of it from
 * one start request. getInitFn sends that request, isInitData checks the shape of the answer, and
 * applyInit spreads it over this store, the site config store, the member store and the phone's
 * storage. Failures go through tryFailed, which calls getInitFn again after a growing pause until
 * the retries are used up. These functions share initInFlight, retries and initStatus, which
 * decide whether a call sends anything. Version, scan rules and site data have requests of their
 * own.
 */
import { defineStore } from 'pinia'
import { ref, toRaw } from 'vue'
import { readSystemInfo, type SystemInfo } from '@/platform/system'
import { cloneRecord } from '@/utils/copy'
import { apiClient, path } from '@/utils/request'
import { showToast } from '@/utils/toast'
import { useMemberStore, type MemberLevel } from './member'
import { readTabbarList, useSiteConfigStore, type LoginConfig } from './siteConfig'

export interface SiteInfo {
  /** 1: open */
  status?: number
  site_addons?: Record<string, { type?: string }>
  /** Base address of the site's web pages. */
  wap_url?: string
  front_end_logo?: string
  front_end_icon?: string
  /** Customer service. */
  phone?: string
}

export interface MapConfig {
  map_type: string
  key: string
  tianditu_map_web_key: string
  /** 1: the location features are on */
  is_open: number
  /** Minutes a located address stays valid, 0 for ever. */
  valid_time: number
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

export interface VersionInfo {
  version_code: number | string
  version_name?: string
  version_desc?: string
  is_forced_upgrade?: number | string
  upgrade_type?: string
  package_path?: string
  /** Digest of the package: the app installs only what it fits. */
  package_sha256?: string
}

/** Which links the scanner may open. */
export interface ScanConfig {
  internal: { path: string; passthrough?: string[] }[]
  external: { domain: string }[]
}

/** Where the member is, or the point they picked on the map. */
export interface AddressInfo {
  latitude?: string
  longitude?: string
  full_address?: string
  province_id?: number | string
  province?: string
  city_id?: number | string
  city?: string
  district_id?: number | string
  district?: string
  community?: string
  formatted_addresses?: unknown
  /** Unix seconds. */
  valid_time?: number
}

export interface StoredShareOptions {
  wechatOptions: { link?: string; title?: string; desc?: string; imgUrl?: string }
  weappOptions: { path?: string; query?: string; title?: string; imageUrl?: string }
  /** Of a page that was named for sharing. */
  shortLink?: { page: string; query: string }
}

/**
 * Only the parts that isInitData checks are required; the others may be missing. site_addons is
 * optional in SiteInfo but required here, since the start answer isn't accepted without it.
 */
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

/**
 * RETRIES counts the tries after the first, so a run ends at its fourth failure. The text of the
 * timeout error names 15s by itself and doesn't follow TRY_MS.
 */
const TRY_MS = 15_000
const RETRIES = 3
const RETRY_STEP_MS = 1500

export const useSystemStore = defineStore('system', () => {
  const site = ref<SiteInfo | null>(null)
  /** Keys of the installed modules: whole apps, and all others. */
  const siteApps = ref<string[]>([])
  const siteAddons = ref<string[]>([])
  const currRoute = ref('')
  const mapConfig = ref<MapConfig>({ map_type: 'tencent', key: '', tianditu_map_web_key: '', is_open: 1, valid_time: 0 })
  const initStatus = ref<'wait' | 'finish'>('wait')
  const menuButtonInfo = ref({ height: 0, top: 0, right: 0, width: 0 })
  const shareCallback = ref<(() => void) | null>(null)
  const defaultPositionAddress = ref('杭州市')
  const diyAddressInfo = ref<AddressInfo>({})
  const currTabbar = ref<{ path: string; query: Record<string, unknown> }>({ path: '', query: {} })
  const systemInfo = ref<SystemInfo | null>(null)
  const topTabbarInfo = ref({ height: 0, fullHeight: '' })
  const appConfig = ref<AppConfig>({ wechat_app_id: '', weapp_original: '' })
  const shareOptions = ref<StoredShareOptions>({ wechatOptions: {}, weappOptions: {} })
  const versionInfo = ref<VersionInfo | null>(null)
  const updateVersionPopup = ref(false)
  const copyright = ref<CopyrightInfo | null>(null)
  const scanConfig = ref<ScanConfig | null>(null)

  // Neither is returned from the store, so only the functions in here can change them. retries
  // counts the failures of the current run and goes back to 0 when that run ends.
  let initInFlight = false
  let retries = 0

  /** Asks the server for everything the app starts with; does nothing once that came, or while a request is open. */
  function getInitFn(onReady?: () => void) {
    // A call that is turned away here drops its onReady. During the pause before a retry
    // initInFlight is false, so a call from elsewhere may send its request at once; the retry then
    // finds that one open, or the start finished, and returns.
    if (initStatus.value === 'finish' || initInFlight) return
    initInFlight = true
    let timedOut = false
    // The timeout only gives up waiting and doesn't cancel the request, whose answer may still
    // come while a later try is open. timedOut belongs to this one try and tells its handlers that
    // the failure has been counted.
    const watchdog = setTimeout(() => {
      timedOut = true
      tryFailed(new Error('[getInitFn] init request timeout after 15s'), onReady)
    }, TRY_MS)

    apiClient.get<unknown>(path`init`, { url: '', openid: uni.getStorageSync('openid') }).then(
      ({ data }) => {
        clearTimeout(watchdog)
        // Two tries can both be answered, the first one late. The valid answer that comes first is
        // applied and calls its onReady; the other stops here.
        if (initStatus.value === 'finish') return
        if (isInitData(data)) {
          applyInit(data)
          retries = 0
          initInFlight = false
          onReady?.()
        } else if (timedOut) {
          // Counted already; a later try may be open.
        } else if (data) {
          // An answer with content but of the wrong shape, such as one without map_config, counts
          // as a failed try.
          tryFailed(data, onReady)
        } else {
          // An empty answer isn't retried and doesn't call onReady. initStatus stays at 'wait', so
          // a later call may ask again with all its retries.
          initInFlight = false
          retries = 0
        }
      },
      (failure: unknown) => {
        clearTimeout(watchdog)
        // The watchdog has counted this try already; counting it again would use up a second retry
        // and could set a second timer.
        if (timedOut) return
        if (isSiteShut(failure)) {
          initInFlight = false
          retries = 0
        } else {
          tryFailed(failure, onReady)
        }
      },
    )
    getMenuButtonInfoFn()
  }

  function tryFailed(failure: unknown, onReady?: () => void) {
    // Has to be released before the timer below fires, or the new getInitFn call would return at
    // its first line.
    initInFlight = false
    console.error('[getInitFn] 初始化请求失败：', failure)
    // A later try can time out after the late answer of an earlier one has finished the start; it
    // then needs neither a retry nor a message.
    if (initStatus.value === 'finish') return
    // The first three failures raise retries to 1, 2 and 3 and each schedules a new try. The
    // fourth finds 3, tells the member and resets the counter.
    if (retries === RETRIES) {
      retries = 0
      showToast('初始化失败：请检查网络或域名配置')
      return
    }
    retries++
    const delay = RETRY_STEP_MS * retries
    console.warn(`[getInitFn] 第 ${retries}/${RETRIES} 次重试，延迟 ${delay}ms`)
    setTimeout(() => getInitFn(onReady), delay)
  }

  function applyInit(data: InitData) {
    const siteConfig = useSiteConfigStore()
    siteConfig.tabbarList = readTabbarList(data.tabbar_list)
    mapConfig.value = readMapConfig(data.map_config)
    uni.setStorageSync('mapConfig', toRaw(mapConfig.value))
    // applyThemeColor reads the modules' colours from this key.
    uni.setStorageSync('theme_color_list', data.theme_list)
    setSite(data.site_info)
    copyright.value = data.copyright ?? null
    useMemberStore().levelList = data.member_level ?? null
    // is_univerify is left out, so setLogin falls back to the value that the store already has,
    // which is 0 until getLoginConfig or another setLogin call brings a different one.
    const { is_univerify: _, ...login } = data.login_config
    siteConfig.setLogin(login)
    uni.setStorageSync('login_config', toRaw(siteConfig.login))
    uni.setStorageSync('member_exist', data.member_exist)
    if (data.app_config) appConfig.value = data.app_config
    initStatus.value = 'finish'
    uni.removeStorageSync('isBindMobile')
  }

  // Replaces the site as a whole, for the start answer as well as for getSiteInfoFn. Info without
  // site_addons empties both key lists.
  function setSite(info: SiteInfo) {
    site.value = info
    const addons = Object.entries(info.site_addons ?? {})
    // With { shop: { type: 'app' }, coupon: { type: 'addon' } } siteApps becomes ['shop'] and
    // siteAddons ['coupon']. A module without a type counts as an addon.
    const keysOf = (app: boolean) => addons.filter(([, addon]) => (addon.type === 'app') === app).map(([key]) => key)
    siteApps.value = keysOf(true)
    siteAddons.value = keysOf(false)
  }

  /** Asks for a newer version of the app; the callback gets it, or null, and whether asking failed. */
  function getVersionInfoFn(onAnswer?: (version: VersionInfo | null, failed: boolean) => void) {
    const { appVersionCode, osName } = systemInfo.value ?? readSystemInfo()
    // The failure handler is the second argument of then, so it runs when the request fails but
    // not when onAnswer throws. On failure versionInfo keeps what an earlier answer left there,
    // though the callback gets null.
    apiClient.get<VersionInfo | null>(path`app/newversion`, { version_code: appVersionCode, platform: osName }).then(
      ({ data }) => {
        versionInfo.value = data ?? null
        onAnswer?.(versionInfo.value, false)
      },
      () => onAnswer?.(null, true),
    )
  }

  function getMemberMobileExistFn() {
    apiClient
      .get<{ member_mobile_exist?: unknown } | null>(path`member_mobile_exist`, { openid: uni.getStorageSync('openid') })
      .then(({ data }) => uni.setStorageSync('member_mobile_exist', data?.member_mobile_exist))
      .catch(() => {})
  }

  /** Loads which links the scanner may open, from the last run when the server doesn't answer. */
  async function getScanConfigFn() {
    try {
      const { data } = await apiClient.get<Partial<ScanConfig> | null>(path`sys/config/scan`, {}, { showErrorMessage: false })
      // A missing list becomes an empty one, and the result also replaces the rules stored by the
      // last run.
      scanConfig.value = { internal: listOf(data?.internal), external: listOf(data?.external) }
      uni.setStorageSync('scan_config', toRaw(scanConfig.value))
    } catch {
      const stored: unknown = uni.getStorageSync('scan_config')
      // Rules that this run has already loaded are newer than the stored ones and stay in force.
      if (!scanConfig.value && isRecord(stored)) {
        scanConfig.value = { internal: listOf(stored.internal), external: listOf(stored.external) }
      }
    }
  }

  /** Only mini-programs have a menu button; the app keeps the zeros. */
  function getMenuButtonInfoFn() {}

  async function getSiteInfoFn() {
    try {
      const { data } = await apiClient.get<SiteInfo | null>(path`site`)
      if (data) setSite(data)
    } catch {
      // The request client has told the member.
    }
  }

  /** Keeps the located address with a fresh time limit; called with nothing it only forgets the stored one. */
  function setAddressInfo(info: AddressInfo = {}) {
    const until = new Date()
    until.setSeconds(0)
    // The limit counts from the start of the current minute: with a valid_time of 10, an address
    // located at 12:00:40 is stamped 12:10, not 12:10:40.
    const stamped = { ...cloneRecord(info), valid_time: until.getTime() / 1000 + mapConfig.value.valid_time * 60 }
    // Merges, so fields that info doesn't name keep their earlier values in memory, while storage
    // below gets only the new ones. Without info just valid_time changes here.
    diyAddressInfo.value = { ...diyAddressInfo.value, ...stamped }
    if (Object.keys(info).length) uni.setStorageSync('location_address', stamped)
    else uni.removeStorageSync('location_address')
  }

  function setTopTabbar(info: { height?: number } = {}) {
    // Without a height the known one stays, while an explicit 0 is taken. fullHeight is derived
    // from it, so 44 gives '44px', and both are written after info so that they can't drift apart.
    const height = info.height ?? topTabbarInfo.value.height
    topTabbarInfo.value = { ...topTabbarInfo.value, ...info, height: height || 0, fullHeight: `${height || 0}px` }
  }

  function showUpdateVersion() {
    updateVersionPopup.value = true
  }

  return {
    site,
    siteApps,
    siteAddons,
    currRoute,
    mapConfig,
    initStatus,
    menuButtonInfo,
    shareCallback,
    defaultPositionAddress,
    diyAddressInfo,
    currTabbar,
    systemInfo,
    topTabbarInfo,
    appConfig,
    shareOptions,
    versionInfo,
    updateVersionPopup,
    copyright,
    scanConfig,
    getInitFn,
    getVersionInfoFn,
    getMemberMobileExistFn,
    getScanConfigFn,
    getMenuButtonInfoFn,
    getSiteInfoFn,
    setAddressInfo,
    setTopTabbar,
    showUpdateVersion,
  }
})

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

const listOf = <T>(value: unknown): T[] => (Array.isArray(value) ? value : [])

/**
 * Brings loosely typed settings to fixed types: is_open '1' becomes 1, and a valid_time that isn't
 * a number becomes 0. A missing is_open gives 0, unlike the 1 that holds before the server has
 * answered.
 */
const readMapConfig = (config: InitData['map_config']): MapConfig => ({
  map_type: String(config.map_type ?? 'tencent'),
  key: String(config.key ?? ''),
  tianditu_map_web_key: String(config.tianditu_map_web_key ?? ''),
  is_open: Number(config.is_open) || 0,
  valid_time: Number(config.valid_time) || 0,
})

/** The site is closed or unknown: its notice page says so and starts anew when that has changed. */
const isSiteShut = (failure: unknown) => isRecord(failure) && (failure.code === 402 || failure.code === 403)

/** Whether the answer holds what the app can't start without. */
function isInitData(data: unknown): data is InitData {
  if (!isRecord(data) || !isRecord(data.site_info)) return false
  // A list passes here too, unlike for the other parts: setSite reads the modules with
  // Object.entries, which gives none for an empty list.
  const addons = data.site_info.site_addons
  return isRecord(data.map_config) && isRecord(data.login_config) && typeof addons === 'object' && addons !== null
}
