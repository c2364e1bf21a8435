import { onLoad } from '@dcloudio/uni-app'
import { computed, ref, watch } from 'vue'
import { getAddressByLatlng } from '@/api/site'
import { addMemberAddress, editMemberAddress, getAddress, getAddressList, type MemberAddress } from '@/api/member'
import { holdsAll, lookFor } from '@/hooks/lookFor'
import type { AreaSelection } from '@/hooks/useAreaSelect'
import { useLocation } from '@/hooks/useLocation'
import { addressText } from '@/kits/order/address'
import { usePageForm } from '@/hooks/usePageForm'
import { addressLines } from '@/kits/order/address'
import { translate } from '@/locale'
import { useSystemStore } from '@/stores/system'
import { createBusy, createTicket } from '@/utils/async'
import { type LoadQuery, markPage } from '@/routing/currentPage'
import { readJson } from '@/utils/json'
import { returnTo } from '@/routing/navigation'
import { answerAddressRequest, ORDER_SOURCE, readAddressRequest } from '@/routing/selectAddress'
import { showToast } from '@/utils/toast'
import { addressFaults, addressToSave, applyArea, areaIdOf, applyPlace, missesPoint, newAddress } from './addressForm'

const LIST = '/app/pages/member/address'
/** The form as an outside map page keeps it while it is open. */
const COPY_KEY = 'addressInfo'
/** Time to read that the address was saved. */
const LEAVE_MS = 1000

const pointTexts = {
  content: '为了在地图上快速定位收货地址，需要获取你的位置信息。位置信息仅用于填写收货地址。',
  deniedContent: '未开启位置权限，无法使用地图选点为收货地址定位。请到系统设置中开启「位置」权限后再继续。',
}

/** The list tells the region in words only: which one it is stands in the whole address. */
async function findSaved({ name, mobile, address, province_id, city_id, district_id, lat, lng, is_default }: MemberAddress) {
  const quiet = { silentFailure: true }
  const { data: list } = await getAddressList(quiet)
  for (const { id, ...listed } of list ?? []) {
    if (!holdsAll(listed, { name, mobile }) || !addressText(listed).endsWith(address)) continue
    const { data: stored } = await getAddress(id, quiet)
    if (stored && holdsAll(stored, { address, province_id, city_id, district_id, lat: Number(lat), lng: Number(lng), is_default })) return { id }
  }
  return false
}

/** The address that is added or edited: where it comes from, its point and region, and where it goes. */
export function useAddressForm() {
  const system = useSystemStore()
  const { refresh, ensure, pickPoint } = useLocation()

  /** The region comes from the map only: for local delivery, or when a point was asked for. */
  const byMap = ref(false)
  const findNew = lookFor(findSaved)
  let query: LoadQuery = {}
  /** What a map page outside of the app brings back: the form, and the point. */
  let copy: Partial<MemberAddress> | null = null
  let picked = ''

  onLoad((options) => {
    query = options ?? {}
    void refresh()
    if (query.name) {
      copy = readJson<Partial<MemberAddress> | null>(uni.getStorageSync(COPY_KEY), null)
      uni.removeStorageSync(COPY_KEY)
      // Without the form it wasn't the map that led here: a link must not move the member's address.
      picked = (copy && query.latng) || ''
    }
    const request = query.source === ORDER_SOURCE || query.name ? readAddressRequest() : null
    byMap.value = query.isSelectMap === '1' || (!!request && request.delivery !== 'express')
  })

  const form = usePageForm<MemberAddress, Partial<MemberAddress>, { id?: number } | null>({
    name: ({ id = 0 }) => `address:${id}`,
    entries: newAddress(),
    read: async ({ id }) => (id ? (await getAddress(id)).data : {}),
    missing: { url: LIST, title: translate('addressMissing') },
    // The server names the regions of some only: until they are looked up, the whole address tells.
    fill: stored => ({ area: (areaIdOf(stored) === areaIdOf(entries) && entries.area) || addressLines(stored).region, ...stored }),
    together: ['province_id', 'city_id', 'district_id', 'lat', 'lng', 'address', 'address_name', 'full_address', 'area'],
    check(address) {
      const fault = Object.values(addressFaults(address)).find(Boolean) || (missesPoint(address, query.isSelectMap ?? '') && 'pointMissing')
      return fault ? translate(fault) : undefined
    },
    send: address => (address.id ? editMemberAddress : addMemberAddress)(addressToSave(address)),
    // Changes can be sent again without harm.
    isDone: async address => !address.id && findNew(addressToSave(address)),
    records: LIST,
    sent: async reply => leaveSoon(Number(reply?.id) || entries.id || await findId()),
  })
  const entries: MemberAddress = form.entries
  /** Of a new address whose number the answer doesn't tell: the checkout that waits for it needs it. */
  const findId = async () => (await findSaved(addressToSave(entries)).catch(() => false as const) || { id: 0 }).id
  watch(() => form.value, (value) => {
    if (!value) return
    Object.assign(entries, copy)
    if (picked) takePoint(picked)
    copy = null
    picked = ''
  })

  const points = createTicket()
  /** The region of the last point, while it is on its way. */
  let placing = Promise.resolve()

  function takeArea(selection: AreaSelection, byMember: boolean) {
    // The names of the region that stands here: where the member has chosen it, it isn't the stored one.
    if (!byMember) return form.complete((address) => { if (areaIdOf(address) === areaIdOf(entries)) applyArea(address, selection, false) })
    points.take()
    applyArea(entries, selection, true)
  }

  /** Puts the address at a point, written "latitude,longitude". Without a region from the server the point stays alone. */
  function takePoint(latlng: string) {
    placing = place(latlng)
  }

  async function place(latlng: string) {
    const isLatest = points.take()
    const [lat = '', lng = ''] = latlng.split(',')
    Object.assign(entries, { lat, lng })
    try {
      const { data, msg } = await getAddressByLatlng({ latlng })
      if (!isLatest()) return
      if (data && Object.keys(data).length) applyPlace(entries, data)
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
    const faults = Object.entries(addressFaults(entries)).map(([field, fault]) => [field, tried.value && fault ? translate(fault) : ''])
    return Object.fromEntries(faults) as ReturnType<typeof addressFaults>
  })

  let isOnTop = () => true

  async function save() {
    isOnTop = markPage()
    // A new point must not go out with the region of the old one.
    await placing
    tried.value = true
    await form.submit()
  }

  /** Back to the checkout that waits for this address, else to the list. */
  function leaveSoon(id: number) {
    if (query.source === ORDER_SOURCE) answerAddressRequest(id)
    setTimeout(() => {
      if (isOnTop()) returnTo({ url: (query.source === ORDER_SOURCE && readAddressRequest()?.back) || LIST, param: { source: query.source } })
    }, LEAVE_MS)
  }

  return { form, byMap, errors, takeArea, pickOnMap, save }
}
