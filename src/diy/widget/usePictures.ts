import { onShow } from '@dcloudio/uni-app'
import { computed, shallowReactive } from 'vue'

/** The pictures of a widget without those that didn't come (`comes`), so that they leave no hole. Each show of the page tries them again. */
export function usePictures<Picture extends { imgUrl?: string }>(list: () => Picture[] | undefined = () => []) {
  const lost = shallowReactive(new Set<string | undefined>())
  onShow(() => lost.clear())
  const comes = (imgUrl?: string) => !!imgUrl && !lost.has(imgUrl)
  const pictures = computed(() => (list() ?? []).filter(({ imgUrl }) => comes(imgUrl)))
  return { pictures, comes, lose: (imgUrl?: string) => void lost.add(imgUrl) }
}
