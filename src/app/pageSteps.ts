import { useShare } from '@/hooks/useShare'
import { getCurrentRoute, getToken, type LoadQuery } from '@/routing/currentPage'
import { setLoginBack } from '@/routing/loginBack'
import { needsLogin } from '@/routing/pageTable'

/** Sends a guest from a page that needs a login to the login, a moment after the page has come up. */
export function checkLaunchLoginBack({ path, query = {} }: { path: string; query?: LoadQuery }) {
  if (!needsLogin(path) || getToken()) return
  setTimeout(() => {
    if (`/${getCurrentRoute()}` === path && !getToken()) setLoginBack({ url: path, param: query })
  }, 100)
}

/** Pages that tell what to share themselves, once they have loaded it. */
const ownShare = new Set([
  'addon/cms/pages/detail',
  'addon/seckill/pages/goods/detail',
  'addon/shop/pages/goods/detail',
  'addon/shop/pages/point/detail',
  'addon/shop_fenxiao/pages/promote_code',
  'addon/shop_fenxiao/pages/goods',
  'addon/shop_fenxiao/pages/zone',
  'addon/shop_giftcard/pages/detail',
  'addon/shop_giftcard/pages/give',
  'addon/sow_community/pages/image/detail',
  'addon/sow_community/pages/video/detail',
  'app/pages/index/index',
  'app/pages/index/diy',
  'app/pages/index/diy_form',
  'app/pages/friendspay/share',
  'app/pages/friendspay/money',
])

export function applyDefaultShare() {
  const route = getCurrentRoute()
  if (route && !ownShare.has(route)) useShare().setShare()
}
