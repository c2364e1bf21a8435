import { getCurrentRoute } from '@/routing/currentPage'
import { goToPage, type NavigationMode } from '@/routing/navigation'

let isOpening = false

/** Opens the page that says why the site can't be used. Several answers at once open one: the browser knows the page only once it is drawn. */
export function openNotice(url: string, mode: NavigationMode) {
  if (isOpening || `/${getCurrentRoute()}` === url) return
  isOpening = true
  goToPage({ url, mode, fail: noticeOpened })
}

export function noticeOpened() {
  isOpening = false
}
