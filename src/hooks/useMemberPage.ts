import { onLoad, onShow } from '@dcloudio/uni-app'
import { nextTick, watch } from 'vue'
import { getCurrentPage, getToken, type LoadQuery, markPage } from '@/routing/currentPage'
import { takeIdentity } from '@/stores/identity'
import { setLoginBack } from '@/routing/loginBack'
import { goBack, type PageParam } from '@/routing/navigation'
import { usePageShown } from './usePageShown'

/** Time for the page to come up, and to take down what a lost login leaves unsaved. */
const ASK_MS = 100

/**
 * For a page that is nothing to a guest and has no login mark in the route table: leads guests to the login and back,
 * also when a login ends while the page is in use. Beside `usePageRecord` the call alone is enough. A page that keeps
 * something of its own reads it in `open`, which runs again for another member; `param` is what it opens with after the login.
 */
export function useMemberPage(open: (query: LoadQuery) => void = () => {}, param = (): PageParam => getCurrentPage().params) {
  const shown = usePageShown()
  const memberId = () => takeIdentity().memberId
  let query: LoadQuery = {}
  /** Whose page this is: the login, and the member once the server has told who that is. */
  let login = takeIdentity()
  let owner = ''
  let asked = false

  watch(memberId, (id) => { if (login.holds()) owner = id }, { immediate: true })

  onLoad((options = {}) => {
    query = options as LoadQuery
    if (getToken()) open(query)
  })

  onShow(() => {
    if (!getToken()) return askLogin()
    asked = false
    const id = memberId()
    // Who isn't known yet may be anybody.
    const isOwner = login.holds() || (id && id === owner)
    login = takeIdentity()
    owner = id
    // Somebody else has logged in on a page above: what stands here isn't theirs.
    if (!isOwner) void nextTick(() => open(query))
  })

  watch(getToken, (token) => { if (!token && shown.value) askLogin() })

  function askLogin() {
    // Back here without a login: there is nothing to see.
    if (asked) return goBack()
    asked = true
    const isOnTop = markPage()
    setTimeout(() => { if (!getToken() && isOnTop()) setLoginBack({ url: getCurrentPage().path, param: param() }) }, ASK_MS)
  }
}
