import { onLoad, onShow } from '@dcloudio/uni-app'
import { nextTick, watch } from 'vue'
import { getCurrentPage, getToken, type LoadQuery } from '@/utils/currentPage'
import { takeIdentity } from '@/utils/identity'
import { setLoginBack } from '@/utils/loginBack'
import { goBack, type PageParam } from '@/utils/navigation'

/**
 * For a page that is nothing to a guest: `open` runs for members, guests are led to the login and back.
 * `param`: what the page opens with again, for a login that ended while it was in use.
 */
export function useMemberPage(open: (query: LoadQuery) => void, param = (): PageParam => getCurrentPage().params) {
  const memberId = () => takeIdentity().memberId
  let query: LoadQuery = {}
  let owner = ''
  let asked = false

  // The member record may come later than the page.
  watch(memberId, (id) => { owner ||= id }, { immediate: true })

  onLoad((options = {}) => {
    query = options as LoadQuery
    if (getToken()) open(query)
  })

  onShow(() => {
    if (getToken()) {
      const id = memberId() || owner
      // Somebody else has logged in on a page above: what stands here isn't theirs.
      if (id !== owner) nextTick(() => open(query))
      owner = id
      return
    }
    // Back here without a login: there is nothing to see.
    if (asked) return goBack()
    asked = true
    setTimeout(() => setLoginBack({ url: getCurrentPage().path, param: param() }), 100)
  })
}
