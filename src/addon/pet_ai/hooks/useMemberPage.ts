import { onLoad, onShow } from '@dcloudio/uni-app'
import { getCurrentPage, getToken, type LoadQuery } from '@/utils/currentPage'
import { setLoginBack } from '@/utils/loginBack'
import { goBack } from '@/utils/navigation'

/** For a page that is nothing to a guest: `open` runs for members, guests are led to the login and back. */
export function useMemberPage(open: (query: LoadQuery) => void) {
  let asked = false

  onLoad((query = {}) => {
    if (getToken()) open(query as LoadQuery)
  })

  onShow(() => {
    if (getToken()) return
    // Back here without a login: there is nothing to see.
    if (asked) return goBack()
    asked = true
    const { path, params } = getCurrentPage()
    setTimeout(() => setLoginBack({ url: path, param: params }), 100)
  })
}
