import { ref, toRaw } from 'vue'
import { apiClient, path } from '@/utils/request'
import { isRecord } from '@/utils/record'

/** Which links the scanner may open. */
export interface ScanConfig {
  internal: { path: string; passthrough?: string[] }[]
  external: { domain: string }[]
}

export function keepScanRules() {
  const scanConfig = ref<ScanConfig | null>(null)

  /** Loads which links the scanner may open, from the last run when the server doesn't answer. */
  async function getScanConfigFn() {
    try {
      const { data } = await apiClient.get<Partial<ScanConfig>>(path`sys/config/scan`, {}, { showErrorMessage: false })
      scanConfig.value = { internal: listOf(data?.internal), external: listOf(data?.external) }
      uni.setStorageSync('scan_config', toRaw(scanConfig.value))
    } catch {
      const stored: unknown = uni.getStorageSync('scan_config')
      if (!scanConfig.value && isRecord(stored)) {
        scanConfig.value = { internal: listOf(stored.internal), external: listOf(stored.external) }
      }
    }
  }

  return { scanConfig, getScanConfigFn }
}

const listOf = <T>(value: unknown): T[] => (Array.isArray(value) ? value : [])
