import { getCurrentInstance, onBeforeUnmount, onMounted, ref, type Ref } from 'vue'

/** Whether a part of this component, found by its selector, stands on the screen. */
export function useInSight(selector: string): Readonly<Ref<boolean>> {
  const seen = ref(false)
  const component = getCurrentInstance()?.proxy
  let observer: UniApp.IntersectionObserver | undefined
  onMounted(() => {
    observer = uni.createIntersectionObserver(component, {})
    observer.relativeToViewport().observe(selector, ({ intersectionRatio }) => { seen.value = intersectionRatio > 0 })
  })
  // Before: a phone looks for the element that was watched.
  onBeforeUnmount(() => observer?.disconnect())
  return seen
}
