import { onLoad, onShow } from '@dcloudio/uni-app'
import { getCurrentPage, getToken, type LoadQuery } from '@/utils/currentPage'
import { setLoginBack } from '@/utils/loginBack'
import { goBack, type PageParam } from '@/utils/navigation'

/**
 * For a page that is nothing to a guest: `open` runs for members, guests are led to the login and back.
 * `param`: what the page opens with again, for a login that ended while it was in use.
 */
export function useMemberPage(open: (query: LoadQuery) => void, param = (): PageParam => getCurrentPage().params) {
  let asked = false

  onLoad((query = {}) => {
    if (getToken()) open(query as LoadQuery)
  })

  onShow(() => {
    if (getToken()) return
    // Back here without a login: there is nothing to see.
    if (asked) return goBack()
    asked = true
    setTimeout(() => setLoginBack({ url: getCurrentPage().path, param: param() }), 100)
  })
}
