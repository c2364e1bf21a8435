import { ref } from 'vue'
import { cloneRecord } from '@/utils/copy'

export interface MapConfig {
  map_type: string
  key: string
  tianditu_map_web_key: string
  /** 1: the location features are on */
  is_open: number
  /** Minutes a located address stays valid, 0 for ever. */
  valid_time: number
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

/** The map, and where the member is on it. */
export function keepPlace() {
  const mapConfig = ref<MapConfig>({ map_type: 'tencent', key: '', tianditu_map_web_key: '', is_open: 1, valid_time: 0 })
  const defaultPositionAddress = ref('杭州市')
  const diyAddressInfo = ref<AddressInfo>({})

  /** Keeps the located address with a fresh time limit; called with nothing it only forgets the stored one. */
  function setAddressInfo(info: AddressInfo = {}) {
    const until = new Date()
    until.setSeconds(0)
    const stamped = { ...cloneRecord(info), valid_time: until.getTime() / 1000 + mapConfig.value.valid_time * 60 }
    diyAddressInfo.value = { ...diyAddressInfo.value, ...stamped }
    if (Object.keys(info).length) uni.setStorageSync('location_address', stamped)
    else uni.removeStorageSync('location_address')
  }

  return { mapConfig, defaultPositionAddress, diyAddressInfo, setAddressInfo }
}

export const readMapConfig = (config: Partial<Record<keyof MapConfig, unknown>>): MapConfig => ({
  map_type: String(config.map_type ?? 'tencent'),
  key: String(config.key ?? ''),
  tianditu_map_web_key: String(config.tianditu_map_web_key ?? ''),
  is_open: Number(config.is_open) || 0,
  valid_time: Number(config.valid_time) || 0,
})
