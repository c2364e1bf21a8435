import { onLoad, onShow } from '@dcloudio/uni-app'
import { computed, ref } from 'vue'
import { translate } from '@/locale'
import { comeBack } from '@/platform/away'
import { failureText } from '@/platform/call'
import { scanCode } from '@/platform/scanner'
import { useSystemStore } from '@/stores/system'
import { createBusy, createTicket, untilIdle, withDeadline } from '@/utils/async'
import { markPage } from '@/routing/currentPage'
import { goToPage } from '@/routing/navigation'
import { ensurePermission, reportPermissionDenied } from '@/utils/permission'
import { showToast } from '@/utils/toast'
import { takeNextScan } from './nextScan'
import { loadScanRules, parseScanResult, RULES_MS } from './scanRules'

/** Time for the page to come up before the scanner covers it. */
const OPEN_MS = 500

/** Opens the scanner and follows the code that it reads. */
export function useScanPage() {
  /** The last text that was read. */
  const result = ref('')
  const unrecognized = ref(false)
  const cameraDenied = ref(false)
  const hasScanned = ref(false)
  const scanning = ref(false)
  const scans = createTicket()
  const { run: openOnce } = createBusy()
  let isOnTop = () => true
  let rules = Promise.resolve()

  onLoad(() => {
    isOnTop = markPage()
    rules = loadRules()
    void startScan()
  })

  onShow(() => {
    // Some phones don't tell that their scanner was closed.
    if (scanning.value) comeBack()
    scanning.value = false
    // The member may have been in the phone's settings.
    if (takeNextScan() || cameraDenied.value) void startScan()
  })

  const startScan = (immediate = false) => openOnce(async () => {
    if (scanning.value) return
    const allowed = await ensurePermission('camera', {
      content: translate('permission.camera.rationaleScan'),
      deniedContent: translate('scan.cameraDenied'),
    })
    cameraDenied.value = !allowed
    if (!allowed) return
    hasScanned.value = true
    await new Promise(resolve => setTimeout(resolve, immediate ? 0 : OPEN_MS))
    if (isOnTop()) void openScanner()
  })

  async function openScanner() {
    const isLatest = scans.take()
    const isHere = () => isLatest() && isOnTop()
    scanning.value = true
    try {
      const text = await scanCode()
      if (isHere()) void follow(text.trim(), isHere)
    } catch (failure) {
      if (isHere()) tellFailure(failureText(failure))
    } finally {
      if (isLatest()) scanning.value = false
    }
  }

  async function follow(text: string, isHere: () => boolean) {
    if (!text) return showToast(translate('scan.wechatMpCode'))
    result.value = text
    unrecognized.value = false
    let outcome = parseScanResult(text)
    if (outcome.type === 'unknown' && outcome.reason !== 'plain') {
      // Just after the start the app may not know yet which links are the shop's.
      await withDeadline(rules, RULES_MS, undefined)
      if (!isHere()) return
      outcome = parseScanResult(text)
    }
    unrecognized.value = outcome.type === 'unknown'
    if (outcome.type === 'external_webview') goToPage({ url: outcome.rawUrl })
    else if (outcome.type !== 'unknown') goToPage({ url: outcome.target.path, param: outcome.target.params })
  }

  function tellFailure(message: string) {
    if (message.includes('cancel')) return
    if (!/auth|deny|denied/.test(message)) return showToast(translate('scan.fail'))
    cameraDenied.value = true
    void reportPermissionDenied('camera', translate('scan.cameraDenied'))
  }

  return { result, unrecognized, cameraDenied, hasScanned, startScan }
}

/** Which site is the shop's own belongs to them. */
async function loadRules() {
  await loadScanRules()
  await untilIdle(computed(() => !useSystemStore().site))
}
