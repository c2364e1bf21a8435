import { watch } from 'vue'
import { useSystemStore } from '@/stores/system'
import { resolveImageUrl } from '@/utils/address'

let forget = () => {}

/** Shows pictures over the whole screen, beginning with one of them. They go with the page. */
export function previewImages(images: string[], current = 0) {
  const urls = images.map(resolveImageUrl)
  if (!urls.length) return
  uni.previewImage({ urls, current, indicator: 'number', loop: true })
  forget()
  forget = watch(() => useSystemStore().currRoute, () => {
    forget()
    // The member may have closed them.
    uni.closePreviewImage({ fail: () => {} })
  })
}
