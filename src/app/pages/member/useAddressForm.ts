import { onLoad } from '@dcloudio/uni-app'
import { computed, reactive, ref } from 'vue'
import { getAddressByLatlng } from '@/api/site'
import { addMemberAddress, editMemberAddress, getAddress, getAddressList, type MemberAddress } from '@/api/member'
import { createWrite } from '@/hooks/createWrite'
import type { AreaSelection } from '@/hooks/useAreaSelect'
import { useLocation } from '@/hooks/useLocation'
import { translate } from '@/locale'
import { useSystemStore } from '@/stores/system'
import { createBusy, createTicket } from '@/utils/async'
import { getToken, type LoadQuery, markPage } from '@/utils/currentPage'
import { readJson } from '@/utils/json'
import { returnTo } from '@/utils/navigation'
import { answerAddressRequest, ORDER_SOURCE, readAddressRequest } from '@/utils/selectAddress'
import { showToast } from '@/utils/toast'
import { addressFaults, addressToSave, applyArea, applyPlace, missesPoint, newAddress, readStoredAddress } from './addressForm'

/** The form as an outside map page keeps it while it is open. */
const COPY_KEY = 'addressInfo'
/** Time to read that the address was saved. */
const LEAVE_MS = 1000

const pointTexts = {
  content: '为了在地图上快速定位收货地址，需要获取你的位置信息。位置信息仅用于填写收货地址。',
  deniedContent: '未开启位置权限，无法使用地图选点为收货地址定位。请到系统设置中开启「位置」权限后再继续。',
}

/** The address as the list has it. One that was changed can be sent again without harm. */
async function findSaved({ id, name, mobile, address: street }: MemberAddress) {
  if (id) return false
  const { data } = await getAddressList({ silentFailure: true })
  const found = data?.find(address => address.name === name && address.mobile === mobile && address.full_address.endsWith(street))
  return found ? { id: found.id } : false
}

/** The address that is added or edited: where it comes from, its point and region, and where it goes. */
export function useAddressForm() {
  const system = useSystemStore()
  const { refresh, ensure, pickPoint } = useLocation()

  const form = reactive(newAddress())
  const state = ref<'loading' | 'failed' | 'ready'>('loading')
  /** The region comes from the map only: for local delivery, or when a point was asked for. */
  const byMap = ref(false)
  let query: LoadQuery = {}
  let copy: Partial<MemberAddress> | null = null

  onLoad((options) => {
    query = options ?? {}
    void refresh()
    // A map page outside of the app comes back with `name` and `latng`.
    if (query.name) {
      copy = readJson<Partial<MemberAddress> | null>(uni.getStorageSync(COPY_KEY), null)
      uni.removeStorageSync(COPY_KEY)
    }
    const request = query.source === ORDER_SOURCE || query.name ? readAddressRequest() : null
    byMap.value = query.isSelectMap === '1' || (!!request && request.delivery !== 'express')
    void load()
  })

  async function load() {
    if (!getToken()) return
    if (query.id) {
      state.value = 'loading'
      const stored = await getAddress(query.id).then(({ data }) => data, () => null)
      if (!stored) return void (state.value = 'failed')
      Object.assign(form, readStoredAddress(stored))
    }
    Object.assign(form, copy)
    if (query.name && query.latng) takePoint(query.latng)
    state.value = 'ready'
  }

  const points = createTicket()
  /** The region of the last point, while it is on its way. */
  let placing = Promise.resolve()

  function takeArea(selection: AreaSelection, byMember: boolean) {
    if (byMember) points.take()
    applyArea(form, selection, byMember)
  }

  /** Puts the address at a point, written "latitude,longitude". Without a region from the server the point stays alone. */
  function takePoint(latlng: string) {
    placing = place(latlng)
  }

  async function place(latlng: string) {
    const isLatest = points.take()
    const [lat = '', lng = ''] = latlng.split(',')
    Object.assign(form, { lat, lng })
    try {
      const { data, msg } = await getAddressByLatlng({ latlng })
      if (!isLatest()) return
      if (data && Object.keys(data).length) applyPlace(form, data)
      else showToast(msg)
    } catch (failure) {
      console.warn('[address_edit] 地址解析失败，已降级为仅保留经纬度', failure)
    }
  }

  const { run: locate } = createBusy()
  const pickOnMap = () => locate(async () => {
    const position = await ensure(pointTexts)
    if (!position.ok) return
    pickPoint({ lat: position.latitude, lng: position.longitude }, (latlng) => {
      takePoint(latlng)
      const [latitude, longitude] = latlng.split(',')
      system.setAddressInfo({ latitude, longitude })
    })
  })

  const tried = ref(false)
  /** What is wrong in each field, once the member has tried to save. */
  const errors = computed(() => {
    const faults = Object.entries(addressFaults(form)).map(([field, fault]) => [field, tried.value && fault ? translate(fault) : ''])
    return Object.fromEntries(faults) as ReturnType<typeof addressFaults>
  })

  const { busy, run } = createWrite<MemberAddress, { id?: number } | null>({
    name: () => `address:${form.id}`,
    send: address => (address.id ? editMemberAddress : addMemberAddress)(address),
    isDone: findSaved,
    records: '/app/pages/member/address',
    repeats: true,
  })
  const saved = ref(false)

  async function save() {
    if (saved.value) return
    const isOnTop = markPage()
    // A new point must not go out with the region of the old one.
    await placing
    tried.value = true
    const fault = Object.values(errors.value).find(Boolean)
    if (fault) return showToast(fault)
    if (missesPoint(form, query.isSelectMap ?? '')) return showToast(translate('pointMissing'))
    const outcome = await run(addressToSave(form))
    if (outcome.end !== 'done') return
    form.id = outcome.data?.id || form.id
    if (query.source === ORDER_SOURCE) answerAddressRequest(form.id)
    saved.value = true
    leaveSoon(isOnTop)
  }

  function leaveSoon(isOnTop: () => boolean) {
    setTimeout(() => {
      saved.value = false
      if (!isOnTop()) return
      if (query.source !== ORDER_SOURCE) return returnTo({ url: '/app/pages/member/address', param: { source: query.source } })
      const request = readAddressRequest()
      if (request) returnTo({ url: request.back })
    }, LEAVE_MS)
  }

  return { form, state, byMap, errors, busy, saved, load, takeArea, pickOnMap, save }
}
