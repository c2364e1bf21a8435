import { computed } from 'vue'
import { translate } from '@/locale'
import { watchAppLinks } from '@/platform/appLinks'
import { markPage } from '@/routing/currentPage'
import { goToPage, isOnTop } from '@/routing/navigation'
import { useSystemStore } from '@/stores/system'
import { untilIdle } from '@/utils/async'
import { showToast } from '@/utils/toast'
import { findByRules, findPage, loadScanRules } from './pages/scan/scanRules'

/** Anybody can write such a link, so it shows what a scanned one may show, and no more. */
export function followAppLinks() {
  const system = useSystemStore()
  watchAppLinks(async (place) => {
    const rules = loadScanRules()
    // The app may only be starting.
    await untilIdle(computed(() => !system.currRoute))
    const isHere = markPage()
    const target = await findByRules(() => (isHere() ? findPage(place) : undefined), rules)
    if (!isHere()) return
    if (!target) return showToast(translate('kit.noPage'))
    const { path: url, params: param } = target
    if (!isOnTop({ url, param })) goToPage({ url, param })
  })
}
