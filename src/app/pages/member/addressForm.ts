import type { MemberAddress } from '@/api/member'
import type { AreaSelection } from '@/hooks/useAreaSelect'
import type { AddressInfo } from '@/stores/system/place'
import { mobileFault } from '@/utils/mobile'
import { hasPoint } from '@/routing/selectAddress'

export const newAddress = (): MemberAddress => ({
  id: 0,
  name: '',
  mobile: '',
  province_id: 0,
  city_id: 0,
  district_id: 0,
  lat: '',
  lng: '',
  address: '',
  address_name: '',
  full_address: '',
  is_default: 0,
  area: '',
})

/** The smallest region that the address names. */
export const areaIdOf = ({ district_id, city_id }: Partial<MemberAddress>) => district_id || city_id || 0

/** The region as the form shows it: as chosen, else as the map named it. */
export const regionOf = ({ area, address_name }: MemberAddress) => area || address_name

/** For each field the key of the message about what is wrong with it, in the order of the form. */
export const addressFaults = (form: MemberAddress) => ({
  name: form.name.trim() ? '' : 'namePlaceholder',
  mobile: mobileFault(form.mobile.trim()),
  area: regionOf(form) ? '' : 'selectAreaPlaceholder',
  address: form.address.trim() ? '' : 'addressPlaceholder',
})

const joined = (...names: (string | undefined)[]) => names.filter(Boolean).join('')

/** Takes over a choice of the area picker. A point on the map stays only while it lies in the chosen area. */
export function applyArea(form: MemberAddress, { province, city, district }: AreaSelection, byMember: boolean) {
  const ids = { province_id: province?.id ?? 0, city_id: city?.id ?? 0, district_id: district?.id ?? 0 }
  const moved = ids.province_id !== form.province_id || ids.city_id !== form.city_id || ids.district_id !== form.district_id
  if (byMember && moved) Object.assign(form, { lat: '', lng: '', address_name: '' })
  Object.assign(form, ids, { area: joined(province?.name, city?.name, district?.name) })
}

/** Takes over the region that the server found for the point on the map. */
export function applyPlace(form: MemberAddress, place: AddressInfo) {
  const region = joined(place.province, place.city, place.district)
  Object.assign(form, {
    full_address: region,
    address_name: region.replace(/-/g, ''),
    area: region || place.full_address || '',
    province_id: Number(place.province_id) || 0,
    city_id: Number(place.city_id) || 0,
    district_id: Number(place.district_id) || 0,
  })
}

/** The address as it is sent. */
export function addressToSave(form: MemberAddress): MemberAddress {
  const address = form.address.trim().replace(/\s+/g, gap => (gap.includes('\n') ? ' ' : gap))
  return { ...form, name: form.name.trim(), mobile: form.mobile.trim(), address, full_address: regionOf(form) + address }
}

/** The page was asked for an address with a point on the map, and there is none. */
export const missesPoint = (form: MemberAddress, isSelectMap: string) => isSelectMap === '1' && !hasPoint(form)
