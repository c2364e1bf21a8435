import { watch } from 'vue'
import { setTabBadge } from '@/hooks/useTabBadge'
import { useMemberStore } from '@/stores/member'
import { useSystemStore } from '@/stores/system'
import { FRESH_MS, serverNow } from '@/utils/clock'
import { useCartStore } from './stores/cart'

const isShop = (route?: string) => !!route?.startsWith('addon/shop/')

/** Keeps the app's idea of the cart fresh: read with every login and around every page of the shop, whose checkout empties it; its count stands on the bottom bar. */
export function watchCart() {
  const cart = useCartStore()
  const member = useMemberStore()
  const system = useSystemStore()
  /** The login whose cart has come. */
  let reader = ''
  let readAt = 0
  const read = (token: string) => cart.getList(() => {
    reader = token
    readAt = serverNow()
  })

  watch([() => member.token, () => system.currRoute], ([token, route], [, former]) => {
    if (token === reader && !isShop(route) && !isShop(former)) return
    // Without an answer, as after a start without network, the next page asks again.
    reader = ''
    void read(token)
  })
  watch(() => cart.totalNum, count => setTabBadge('/addon/shop/pages/goods/cart', count))

  /** For a network that has come back, and an app that was put away for a while. */
  return () => { if (member.token !== reader || serverNow() - readAt > FRESH_MS) void read(member.token) }
}
