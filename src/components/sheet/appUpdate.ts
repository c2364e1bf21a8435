import { defineStore } from 'pinia'
import { computed, ref, watch } from 'vue'
import { translate } from '@/locale'
import { downloadPackage, installPackage, openOutside, restartApp } from '@/platform/appUpdate'
import { failureText } from '@/platform/call'
import { resolveFileUrl } from '@/utils/address'
import { digestOfFile } from '@/utils/digest'
import { readJson } from '@/utils/json'
import { goToPage } from '@/routing/navigation'
import { showToast } from '@/utils/toast'
import { useSystemStore } from '@/stores/system'
import type { VersionInfo } from '@/stores/system/version'

/** Versions whose offer the member has closed. */
const CLOSED_KEY = 'update_version_close_lock'

/** The newer version on offer and its installation; these go on while the member changes pages. */
export const useAppUpdateStore = defineStore('appUpdate', () => {
  const system = useSystemStore()
  /** Nothing else can be done before this update. */
  const forced = ref(false)
  /** A package is on its way; its popup stays. */
  const downloading = ref(false)
  const progress = ref(0)
  /** An update that replaces parts of the running app is under way; the popup may be closed meanwhile. */
  const patching = ref(false)

  /** The server writes line breaks as a backslash and an n. */
  const notes = computed(() => (system.versionInfo?.version_desc ?? '').replace(/\\n/g, '\n'))

  watch(() => system.versionInfo, (version) => {
    if (version) forced.value = !!Number(version.is_forced_upgrade)
  }, { immediate: true })

  const hide = () => { system.updateVersionPopup = false }
  const release = () => { forced.value = false }

  /** The member puts the update off. */
  function close() {
    const version = system.versionInfo
    if (!system.updateVersionPopup || !version || forced.value) return
    if (downloading.value) return showToast(translate('update.stay'))
    uni.setStorageSync(CLOSED_KEY, { ...readJson<Record<string, boolean>>(uni.getStorageSync(CLOSED_KEY), {}), [version.version_code]: true })
    hide()
  }

  async function upgrade() {
    const version = system.versionInfo
    if (!version || downloading.value || patching.value) return
    const url = resolveFileUrl(version.package_path)
    if (version.upgrade_type === 'hot') return patch(version, url)
    if (version.upgrade_type !== 'app' && version.upgrade_type !== 'market') return replace(version, url)
    release()
    hide()
    if (!openOutside(url)) goToPage({ url })
  }

  /**
   * Parts of the app are installed only if the server vouches for them; a whole one has a signature, which the phone checks.
   * What isn't genuine lets the member go on, even if the update is forced.
   */
  async function isGenuine(path: string, { package_sha256, upgrade_type }: VersionInfo) {
    const genuine = package_sha256
      ? (await digestOfFile(path).catch(() => '')) === package_sha256.toLowerCase()
      : upgrade_type !== 'hot'
    if (!genuine) release()
    return genuine
  }

  async function patch(version: VersionInfo, url: string) {
    patching.value = true
    try {
      const { status, path } = await downloadPackage(url)
      if (status !== 200 || !(await isGenuine(path, version))) return
      await installPackage(path)
      uni.showModal({
        title: translate('update.readyTitle'),
        content: translate('update.ready'),
        showCancel: false,
        success: ({ confirm }) => { if (confirm) restartApp() },
      })
    } catch (failure) {
      // The button can be tapped again.
      console.warn('update failed:', failureText(failure))
    } finally {
      patching.value = false
    }
  }

  /** Downloads the whole app and hands it to the phone's installer. */
  async function replace(version: VersionInfo, url: string) {
    downloading.value = true
    try {
      const { status, path } = await downloadPackage(url, (percent) => { progress.value = percent })
      if (status !== 200) return showToast(translate('update.status') + status)
      if (!(await isGenuine(path, version))) return showToast(translate('update.broken'))
      showToast(translate('update.status') + status)
      release()
      hide()
      installPackage(path).catch(failure => uni.showToast({ title: failureText(failure), icon: 'none', duration: 2500 }))
    } catch (failure) {
      showToast(failureText(failure))
    } finally {
      downloading.value = false
      progress.value = 0
    }
  }

  return { forced, downloading, progress, patching, notes, release, close, upgrade }
})
