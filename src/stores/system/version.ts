import { ref } from 'vue'
import { hasPhoneServices } from '@/platform/phoneServices'
import { readSystemInfo } from '@/platform/system'
import { apiClient, path } from '@/utils/request'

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

export function keepVersion() {
  const versionInfo = ref<VersionInfo | null>(null)
  const updateVersionPopup = ref(false)

  /** Asks for a newer version of the app; the callback gets it, or null, and whether asking failed. A browser has the newest one by itself. */
  function getVersionInfoFn(onAnswer?: (version: VersionInfo | null, failed: boolean) => void) {
    const { appVersionCode, osName } = readSystemInfo()
    apiClient.get<VersionInfo>(path`app/newversion`, { version_code: appVersionCode, platform: osName }).then(
      ({ data }) => {
        versionInfo.value = hasPhoneServices() ? data ?? null : null
        onAnswer?.(versionInfo.value, false)
      },
      () => onAnswer?.(null, true),
    )
  }

  function showUpdateVersion() {
    updateVersionPopup.value = true
  }

  return { versionInfo, updateVersionPopup, getVersionInfoFn, showUpdateVersion }
}
