import { ref } from 'vue'
import type { SystemInfo } from '@/platform/system'

/** The phone's screen, and the page that it shows. */
export function keepScreen() {
  const systemInfo = ref<SystemInfo | null>(null)
  const currRoute = ref('')
  const currTabbar = ref<{ path: string; query: Record<string, unknown> }>({ path: '', query: {} })
  const topTabbarInfo = ref({ height: 0, fullHeight: '' })
  const menuButtonInfo = ref({ height: 0, top: 0, right: 0, width: 0 })

  function setTopTabbar(info: { height?: number } = {}) {
    const height = info.height ?? topTabbarInfo.value.height
    topTabbarInfo.value = { ...topTabbarInfo.value, ...info, height: height || 0, fullHeight: `${height || 0}px` }
  }

  /** Only mini-programs have a menu button; the app keeps the zeros. */
  function getMenuButtonInfoFn() {}

  return { systemInfo, currRoute, currTabbar, topTabbarInfo, menuButtonInfo, setTopTabbar, getMenuButtonInfoFn }
}
