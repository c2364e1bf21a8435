import { watch } from 'vue'
import { setTabBadge } from '@/hooks/useTabBadge'
import { useMemberStore } from '@/stores/member'
import { useSystemStore } from '@/stores/system'
import { useCartStore } from './stores/cart'

/** Keeps the app's idea of the cart fresh: read with every login and every page of the shop; its count stands on the bottom bar. */
export function watchCart() {
  const cart = useCartStore()
  const member = useMemberStore()
  const system = useSystemStore()
  let reader = ''

  watch([() => member.token, () => system.currRoute], ([token, route]) => {
    if (token === reader && !route.startsWith('addon/shop/')) return
    reader = token
    void cart.getList()
  })
  watch(() => cart.totalNum, count => setTabBadge('/addon/shop/pages/goods/cart', count))
}
