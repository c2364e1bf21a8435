import { onHide, onShow } from '@dcloudio/uni-app'
import { readonly, ref } from 'vue'

/** Whether the page is the one on top, with the app in front. */
export function usePageShown() {
  const shown = ref(true)
  onShow(() => { shown.value = true })
  onHide(() => { shown.value = false })
  return readonly(shown)
}
