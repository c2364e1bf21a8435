import { watch } from 'vue'
import { translate } from '@/locale'
import { inBrowser } from '@/platform/build'
import { useSystemStore } from '@/stores/system'
import { resolveImageUrl } from '@/utils/address'
import { showToast } from '@/utils/toast'

const loadViewer = () => import('@/platform/pictureViewer')
// No page waits for it, and nobody who taps a picture.
if (inBrowser()) setTimeout(() => loadViewer().catch(() => {}), 2000)

let forget = () => {}

/** Shows pictures over the whole screen, beginning with one of them. They go with the page. */
export async function previewImages(images: string[], current = 0) {
  const urls = images.map(resolveImageUrl)
  if (!urls.length) return
  const system = useSystemStore()
  const page = system.currRoute
  const viewer = await loadViewer().catch(() => showToast(translate('requestFail')))
  if (!viewer || system.currRoute !== page) return
  viewer.openPictures(urls, current)
  forget()
  forget = watch(() => system.currRoute, () => {
    forget()
    viewer.closePictures()
  })
}
