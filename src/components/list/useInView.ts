import { onMounted, ref, watch } from 'vue'

/** For `scroll-into-view`: names a piece of a strip only once it stands there, since it may come with the strip or after it. */
export function useInView(id: () => string) {
  const inView = ref('')
  onMounted(() => watch(id, (name) => { inView.value = name }, { immediate: true, flush: 'post' }))
  return inView
}
