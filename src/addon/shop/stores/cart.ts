import { defineStore } from 'pinia'
import { ref } from 'vue'
import { translate } from '@/locale'
import { useMemberStore } from '@/stores/member'
import { serverNow } from '@/utils/clock'
import { deepCopy } from '@/utils/copy'
import { type LoginIdentity, takeIdentity } from '@/stores/identity'
import { formatMoney } from '@/utils/money'
import { isRefusal, UNSENT } from '@/utils/request'
import { showToast } from '@/utils/toast'
import { type BuyLimits, cartApi, type CartItem, limitText } from '../cart'

/** A SKU in the cart, or about to go there. */
export interface CartEntry {
  /** The cart's row; absent until the server's list has named it. */
  id?: number
  goods_id: number
  sku_id: number
  stock?: number | string
  sale_price?: number | string
  num?: number
}

export interface CartGoods {
  totalNum: number
  totalMoney: string
  [sku: `sku_${string}`]: CartEntry
}

export type CartMap = Record<`goods_${string}`, CartGoods>

const isEntry = (value: unknown): value is CartEntry => typeof value === 'object' && value !== null
const entriesOf = (goods: CartGoods) => Object.values(goods).filter(isEntry)

function put(map: CartMap, entry: CartEntry) {
  const goods = (map[`goods_${entry.goods_id}`] ??= { totalNum: 0, totalMoney: '0.00' })
  goods[`sku_${entry.sku_id}`] = entry
}

const find = (map: CartMap, { goods_id, sku_id }: Pick<CartEntry, 'goods_id' | 'sku_id'>): CartEntry | undefined =>
  map[`goods_${goods_id}`]?.[`sku_${sku_id}`]

function takeOut(map: CartMap, { goods_id, sku_id }: CartEntry) {
  const goods = map[`goods_${goods_id}`]
  if (!goods) return
  delete goods[`sku_${sku_id}`]
  if (!entriesOf(goods).length) delete map[`goods_${goods_id}`]
}

function readCart(rows: CartItem[]): CartMap {
  const map: CartMap = {}
  for (const { id, goods_id, sku_id, num, goods, goodsSku } of rows) {
    if (Number(goods?.status) !== 1 || Number(goods.delete_time) || !goodsSku) continue
    put(map, { id, goods_id, sku_id, stock: goodsSku.stock, num: Number(num), sale_price: goodsSku.show_price })
  }
  return map
}

/** So long a number counts as the server's own: another phone may have changed it since. */
const KNOWN_MS = 5000

/**
 * The member's cart. A change shows at once and is taken back when the server refuses it; one quantity is written at a time.
 * All changes tell by their promise whether the server took them.
 */
export const useCartStore = defineStore('cart', () => {
  const cartList = ref<CartMap>({})
  const totalNum = ref(0)
  const totalMoney = ref<string | number>('0.00')
  /** A quantity is being written; others are dropped meanwhile. */
  const isRepeat = ref(false)
  /** The cart has changed without its page, or may have: the page reads its rows again. */
  const isAddCartRecommend = ref(false)
  const listRequestId = ref(0)
  let writing = Promise.resolve(true)
  /** The change that is being written, and the cart without it. */
  let draft: { change: (map: CartMap) => void; without: CartMap; login: LoginIdentity } | undefined
  let listing: Promise<void> | undefined
  /** Whose cart stands here, and since when. */
  let owner: LoginIdentity | undefined
  let readAt = 0

  /** Reads the cart from the server; a guest's is empty. */
  const getList = (onLoaded?: () => void) => (listing = readList(onLoaded))

  async function readList(onLoaded?: () => void) {
    const request = ++listRequestId.value
    const login = takeIdentity()
    if (!login.token) {
      for (const key of Object.keys(cartList.value)) delete cartList.value[key as keyof CartMap]
      totalNum.value = 0
      totalMoney.value = 0
      return
    }
    const reply = await cartApi.getCart().catch(() => undefined)
    if (request !== listRequestId.value || !login.holds() || !Array.isArray(reply?.data)) return
    const map = readCart(reply.data)
    if (draft?.login.holds()) {
      draft.without = deepCopy(map)
      draft.change(map)
    }
    cartList.value = map
    owner = login
    readAt = serverNow()
    calculateNum()
    onLoaded?.()
  }

  function calculateNum() {
    let [allNum, allMoney] = [0, 0]
    for (const goods of Object.values(cartList.value)) {
      let [num, money] = [0, 0]
      for (const entry of entriesOf(goods)) {
        num += entry.num ?? 0
        money += (entry.num ?? 0) * (Number(entry.sale_price) || 0)
      }
      goods.totalNum = num
      goods.totalMoney = formatMoney(money)
      allNum += num
      allMoney += money
    }
    totalNum.value = allNum
    totalMoney.value = formatMoney(allMoney)
  }

  const isWritable = (item?: CartEntry | null): item is CartEntry => !!item?.goods_id && !!item.sku_id && !!useMemberStore().token

  const entryOf = (sku: Pick<CartEntry, 'goods_id' | 'sku_id'>) => find(cartList.value, sku)

  /** A write without an answer may be done: what stands here counts for nothing until the cart has been read again. */
  function checkAfter(failure: unknown) {
    if (failure === UNSENT || isRefusal(failure)) return
    owner = undefined
    isAddCartRecommend.value = true
    void getList()
  }

  function write(change: (map: CartMap) => void, send: () => Promise<unknown>, onLoaded?: () => void): Promise<boolean> {
    if (isRepeat.value) return Promise.resolve(false)
    isRepeat.value = true
    writing = run()
    return writing

    async function run() {
      const login = takeIdentity()
      const mine = draft = { change, login, without: deepCopy(cartList.value) }
      change(cartList.value)
      calculateNum()
      try {
        await send()
        if (login.holds()) void getList(onLoaded)
        return true
      } catch (failure) {
        // What stands here now may be another member's cart.
        if (login.holds()) {
          cartList.value = mine.without
          calculateNum()
          checkAfter(failure)
        }
        return false
      } finally {
        draft = undefined
        isRepeat.value = false
      }
    }
  }

  /** Raises the item's quantity; a step of 0 writes the quantity that the item names. */
  function increase(item: CartEntry, step = 1, onLoaded?: () => void): Promise<boolean> {
    if (!isWritable(item)) return Promise.resolve(false)
    const { id, goods_id, sku_id, stock, sale_price } = item
    const num = (Number(item.num) || 0) + step
    if (num > parseInt(String(stock))) {
      showToast(translate('shop.common.cart.outOfStock'))
      return Promise.resolve(false)
    }
    return write(
      map => {
        const entry = find(map, item)
        if (entry) entry.num = num
        else put(map, { id, goods_id, sku_id, stock, num, sale_price })
      },
      () => (id ? cartApi.editCart({ id, goods_id, sku_id, num }) : cartApi.addCart({ goods_id, sku_id, num })),
      onLoaded,
    )
  }

  /** Lowers the item's quantity; at 0 it leaves the cart. */
  function reduce(item: CartEntry, step = 1, onLoaded?: () => void): Promise<boolean> {
    if (!isWritable(item)) return Promise.resolve(false)
    const { goods_id, sku_id } = item
    const id = item.id ?? entryOf(item)?.id
    if (!id) return Promise.resolve(false)
    const num = (Number(item.num) || 0) - step
    return write(
      map => {
        const entry = find(map, item)
        if (entry && num > 0) entry.num = num
        else if (entry) takeOut(map, item)
      },
      () => (num > 0 ? cartApi.editCart({ id, goods_id, sku_id, num }) : cartApi.deleteCart(id)),
      onLoaded,
    )
  }

  /** Removes rows by their ids, also while a quantity is being written. */
  async function remove(ids?: number | number[], onDone?: () => void): Promise<boolean> {
    if (!ids) return false
    const login = takeIdentity()
    try {
      await cartApi.deleteCart(ids)
    } catch (failure) {
      if (login.holds()) checkAfter(failure)
      return false
    }
    void getList()
    onDone?.()
    return true
  }

  /** Done when the quantity that is being written has been answered. */
  const whenIdle = () => writing

  /** Whether the member's cart is known here; reads it first when it isn't, or may have changed. */
  async function isKnown() {
    if (owner?.holds() && serverNow() - readAt < KNOWN_MS) return true
    void getList()
    // A newer reading takes over from one under way.
    for (let open: typeof listing; open !== listing;) await (open = listing)
    return !!owner?.holds()
  }

  /** Puts `count` more pieces of a SKU into the cart, after the writes under way, as far as the goods' limits allow. */
  async function add(sku: Omit<CartEntry, 'id' | 'num'>, count = 1, limits: BuyLimits = {}): Promise<boolean> {
    if (!isWritable(sku) || !(await isKnown())) return false
    while (isRepeat.value) await writing
    const { id, num = 0 } = entryOf(sku) ?? {}
    if (limits.is_limit && Number(limits.max_buy) && num + count > Number(limits.max_buy)) {
      showToast(limitText('max', limits, Infinity, num + count))
      return false
    }
    return increase({ ...sku, id, num }, count)
  }

  return {
    cartList, totalNum, totalMoney, isRepeat, isAddCartRecommend, listRequestId,
    getList, increase, reduce, delete: remove, calculateNum, entryOf, whenIdle, add,
  }
})
