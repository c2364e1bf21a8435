import { onLoad as onPageLoad, onShow, onUnload } from '@dcloudio/uni-app'
import { getAddressByLatlng } from '@/api/site'
import { failureNumber, failureText } from '@/platform/call'
import { readPosition, type Position } from '@/platform/location'
import { takeIdentity } from '@/stores/identity'
import { useSystemStore } from '@/stores/system'
import type { AddressInfo } from '@/stores/system/place'
import { createTicket } from '@/utils/async'
import { readJson } from '@/utils/json'
import { markPage } from '@/routing/currentPage'
import { goToPage, type PageParam } from '@/routing/navigation'
import {
  checkLocationPermission,
  ensurePermission,
  getPermissionStatus,
  isLocationServiceOff,
  reportPermissionDenied,
  showLocationServiceModal,
  type EnsureOptions,
} from '@/utils/permission'
import { showToast } from '@/utils/toast'

const ADDRESS_KEY = 'location_address'
/** Stored while the member picks a point by hand: until then nothing is located by itself. */
const PICKING_KEY = 'manually_select_location_from_map'
const PICKED_EVENT = 'tianmap:select'
const LOCATE_WAIT = 15_000

export type LocateResult = { ok: false } | ({ ok: true } & Position)
export type LocateOptions = Pick<EnsureOptions, 'title' | 'content' | 'deniedContent'>

/** At most one automatic locate at a time in the whole app. */
let locateInFlight: object | undefined
/** Whatever point was asked for last is the one that counts. */
const points = createTicket()

let stopListening = () => {}
let isFirstUse = true

const isPicking = () => Boolean(uni.getStorageSync(PICKING_KEY))
const endPicking = () => uni.removeStorageSync(PICKING_KEY)

/** Fills `diyAddressInfo` of the system store, the located address of the member. Call it in a page's set-up. */
export function useLocation(enabled = true) {
  const system = useSystemStore()
  const isActive = () => enabled && Number(system.mapConfig.is_open) === 1

  // An app that was ended over the open map left its mark behind.
  if (isFirstUse) endPicking()
  isFirstUse = false

  let stopOwn = () => {}
  onShow(() => stopOwn())
  onUnload(() => stopOwn())

  /** Keeps the address that the server finds for a point, written "latitude,longitude". */
  async function resolvePoint(latlng: string, isLatest = points.take()) {
    const answer = await getAddressByLatlng({ latlng }).catch(() => undefined)
    if (!isLatest()) return
    system.setAddressInfo(answer && readAddress(latlng, answer.data))
    if (answer) setTimeout(endPicking, 500)
    else endPicking()
  }

  async function locate() {
    if (locateInFlight || isPicking()) return
    const mine = (locateInFlight = {})
    const free = () => {
      if (locateInFlight === mine) locateInFlight = undefined
    }
    // Some phones never answer, others late: that answer still counts.
    const limit = setTimeout(free, LOCATE_WAIT)
    const isLatest = points.take()
    try {
      if (!(await checkLocationPermission())) return
      const { latitude, longitude } = await readPosition()
      if (isLatest() && !isPicking()) void resolvePoint(`${latitude},${longitude}`, isLatest)
    } catch (failure) {
      system.defaultPositionAddress = '定位失败'
      console.warn('locate failed:', failureNumber(failure), failureText(failure))
    } finally {
      clearTimeout(limit)
      free()
    }
  }

  /** Locates once, when no address is stored. */
  async function init() {
    if (isActive() && !uni.getStorageSync(ADDRESS_KEY)) await locate()
  }

  /** Applies the stored address while it is valid, which makes it last longer, and locates anew afterwards. */
  async function refresh() {
    if (!isActive() || locateInFlight || isPicking()) return
    const stored = readJson<AddressInfo>(uni.getStorageSync(ADDRESS_KEY), {})
    const isExpired = system.mapConfig.valid_time > 0 && Date.now() / 1000 > Number(stored.valid_time)
    if (Number(stored.latitude) && Number(stored.longitude) && !isExpired) return system.setAddressInfo(stored)
    uni.removeStorageSync(ADDRESS_KEY)
    await locate()
  }

  /** For the end of a login: the point that the member picked goes with them. */
  function forget() {
    points.take()
    endPicking()
    system.diyAddressInfo = {}
    uni.removeStorageSync(ADDRESS_KEY)
    return refresh()
  }

  let stopTelling = () => {}
  onUnload(() => stopTelling())

  /** Tells that the phone looks for itself, which may take half a minute. */
  async function search() {
    uni.showLoading({ title: '正在定位...' })
    stopTelling = () => {
      stopTelling = () => {}
      uni.hideLoading()
    }
    try {
      return await readPosition()
    } finally {
      stopTelling()
    }
  }

  /** The device's position for something that the member started; asks for leave and explains a refusal. Whoever has left meanwhile is told nothing. */
  async function ensure(options: LocateOptions = {}): Promise<LocateResult> {
    const isHere = markPage()
    if (!(await ensurePermission('location', options)) || !isHere()) return { ok: false }
    try {
      const { latitude, longitude } = await search()
      return isHere() ? { ok: true, latitude, longitude } : { ok: false }
    } catch (failure) {
      if (!isHere()) return { ok: false }
      if (isLocationServiceOff(failure)) await showLocationServiceModal()
      else if ((await getPermissionStatus('location')) !== 'granted') {
        const shown = await reportPermissionDenied('location', options.deniedContent)
        if (!shown) showToast('未开启位置权限，请在系统设置中开启后重试')
      } else showToast('没有找到当前位置，请稍后再试')
      return { ok: false }
    }
  }

  /** Opens the map; `onPicked` gets "latitude,longitude" unless the member comes back without a pick, or their login has ended. */
  function pickPoint(start: PageParam, onPicked: (latlng: string) => void) {
    stopListening()
    const login = takeIdentity()
    const picked = (latlng: string) => {
      stopListening()
      if (login.holds()) onPicked(latlng)
    }
    uni.$on(PICKED_EVENT, picked)
    stopListening = stopOwn = () => uni.$off(PICKED_EVENT, picked)
    goToPage({ url: '/app/pages/map/index', param: start })
  }

  /** Lets the member say where they are. */
  async function reposition(options: LocateOptions = {}) {
    if (!isActive()) return
    const position = await ensure(options)
    if (!position.ok) return
    uni.setStorageSync(PICKING_KEY, true)
    pickPoint({ lat: position.latitude, lng: position.longitude }, latlng => void resolvePoint(latlng))
  }

  /** For a page that an outside map opens with the picked point in its query. */
  function onLoad(callback?: (query: Record<string, string | undefined>) => void) {
    onPageLoad((query = {}) => {
      if (query.latng && isActive()) void resolvePoint(query.latng)
      endPicking()
      callback?.(query)
    })
  }

  return { init, onLoad, refresh, forget, ensure, reposition, pickPoint }
}

/** Nothing when the server knows no address there. */
function readAddress(latlng: string, found: AddressInfo | null | undefined): AddressInfo | undefined {
  if (!found || !Object.keys(found).length) return undefined
  const [latitude, longitude] = latlng.split(',')
  const { province_id, province, city_id, city, district_id, district, community, formatted_addresses } = found
  return {
    latitude,
    longitude,
    full_address: [province, city, district, community].filter(Boolean).join(''),
    province_id,
    province,
    city_id,
    city,
    district_id,
    district,
    community,
    formatted_addresses,
  }
}
