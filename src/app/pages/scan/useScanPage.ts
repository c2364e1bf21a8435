/*
 * Runs one scan from permission to page: loading or showing the page calls startScan, which hands
 * over to openScanner, then follow, which opens what the shared scan rules make of the text.
 * Permission and scanner failures end in cameraDenied, which makes the next show try again. A
 * ticket for each scan and the page mark from onLoad drop results that arrive after a newer scan
 * or once the page is covered.
 */
import { onLoad, onShow } from '@dcloudio/uni-app'
import { computed, ref } from 'vue'
import { translate } from '@/locale'
import { comeBack } from '@/platform/away'
import { failureText } from '@/platform/call'
import { hasPhoneServices } from '@/platform/phoneServices'
import { scanCode, scansWithoutLeave } from '@/platform/scanner'
import { createBusy, createTicket, untilIdle } from '@/utils/async'
import { markPage } from '@/routing/currentPage'
import { goToPage, isWebAddress } from '@/routing/navigation'
import { ensurePermission, reportPermissionDenied } from '@/utils/permission'
import { showToast } from '@/utils/toast'
import { takeNextScan } from './nextScan'
import { findByRules, loadScanRules, parseScanResult } from './scanRules'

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
  const noScanner = computed(() => !hasPhoneServices())
  const scans = createTicket()
  const { run: openOnce } = createBusy()
  let isOnTop = () => true
  let rules = Promise.resolve()

  onLoad(() => {
    isOnTop = markPage()
    // Not awaited, so the scanner needn't wait for the server; read passes the promise on for
    // links that need it.
    rules = loadScanRules()
    void untilIdle(noScanner).then(() => startScan())
  })

  onShow(() => {
    // Some phones don't tell that their scanner was closed.
    if (scanning.value) comeBack()
    // Must come before the restart below, because startScan gives up while this is true.
    scanning.value = false
    // The member may have been in the phone's settings.
    if (takeNextScan() || cameraDenied.value) void startScan()
  })

  const startScan = (immediate = false) => openOnce(async () => {
    if (scanning.value) return
    const allowed = scansWithoutLeave() || await ensurePermission('camera', {
      content: translate('permission.camera.rationaleScan'),
      deniedContent: translate('scan.cameraDenied'),
    })
    cameraDenied.value = !allowed
    if (!allowed) return
    hasScanned.value = true
    await new Promise(resolve => setTimeout(resolve, immediate ? 0 : OPEN_MS))
    // Not awaited: openOnce covers only the way to the scanner, and from there scanning keeps a
    // second one out.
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
      // Asks isLatest, not isHere: a covered page must still be reset, but an older scan must not
      // clear the flag of a newer one.
      if (isLatest()) scanning.value = false
    }
  }

  async function follow(text: string, isHere: () => boolean) {
    if (!text) return showToast(translate('scan.wechatMpCode'))
    result.value = text
    unrecognized.value = false
    const outcome = await read(text, isHere)
    // The wait for rules can last seconds, and the member may have moved on.
    if (!isHere()) return
    unrecognized.value = !outcome
    if (outcome?.type === 'external_webview') goToPage({ url: outcome.rawUrl })
    else if (outcome) goToPage({ url: outcome.target.path, param: outcome.target.params })
  }

  /** Just after the start the app may not know yet which links are the shop's. */
  function read(text: string, isHere: () => boolean) {
    const look = () => {
      const outcome = isHere() ? parseScanResult(text) : undefined
      // Undefined makes findByRules look again once the newest rules are in.
      return outcome?.type === 'unknown' ? undefined : outcome
    }
    return isWebAddress(text) ? findByRules(look, rules) : look()
  }

  function tellFailure(message: string) {
    // Comes first, so that closing the scanner stays silent even if the message also matches the
    // test below.
    if (message.includes('cancel')) return
    if (!/auth|deny|denied/.test(message)) return showToast(translate('scan.fail'))
    cameraDenied.value = true
    void reportPermissionDenied('camera', translate('scan.cameraDenied'))
  }

  return { result, unrecognized, cameraDenied, hasScanned, noScanner, startScan }
}
