import { onHide, onShow, onUnload } from '@dcloudio/uni-app'
import { inject, provide, readonly, ref, type InjectionKey, type Ref } from 'vue'

const SHOWN: InjectionKey<Readonly<Ref<boolean>>> = Symbol('page shown')

/** Whether the page is the one on top, with the app in front. */
export function usePageShown(): Readonly<Ref<boolean>> {
  // A component that comes up on a covered page is told at once that its page shows: who stands around it knows better.
  const known = inject(SHOWN, undefined)
  if (known) return known
  const shown = ref(true)
  onShow(() => { shown.value = true })
  onHide(() => { shown.value = false })
  // A page that goes isn't hidden before, and in the browser its components can outlive it.
  onUnload(() => { shown.value = false })
  provide(SHOWN, readonly(shown))
  return readonly(shown)
}
