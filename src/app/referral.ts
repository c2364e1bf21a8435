import { bindReferrer } from '@/hooks/bindReferrer'
import { useSystemStore } from '@/stores/system'
import { readScene } from '@/utils/scene'

/** Keeps who sent somebody here, and by what, until a login tells the server. */
function keepReferrer({ mid, from }: { mid?: string; from?: string }) {
  try {
    // The reason why somebody else's link was opened says nothing about this one.
    if (mid && mid !== String(uni.getStorageSync('pid') ?? '')) uni.removeStorageSync('fenxiao_source')
    if (mid) uni.setStorageSync('pid', mid)
    if (from) uni.setStorageSync('fenxiao_source', from)
  } catch {
    // A full phone must not keep anybody from the page.
  }
}

/** Remembers who sent the member here, and tells the server once the member is logged in: once for each referrer. */
export function captureReferrer({ query = {} }: { query?: Record<string, string | undefined> } = {}) {
  const scene = readScene(query.scene)
  keepReferrer({ mid: scene.mid || query.mid, from: scene.from || query.from })
  return bindReferrer()
}

/** Whether members of this site bring friends. */
export const takesReferralCode = () => useSystemStore().siteAddons.includes('shop_fenxiao')
