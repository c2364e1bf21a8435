import { onHide, onUnload } from '@dcloudio/uni-app'
import { computed, ref, watch } from 'vue'
import { translate } from '@/locale'
import { useMemberStore } from '@/stores/member'
import { createBusy, createJustNow, createTicket } from '@/utils/async'
import { memberRecord } from '@/utils/memberRecord'
import { goToPage } from '@/routing/navigation'
import type { ApiResponse } from '@/utils/request'
import { askConfirm, showToast } from '@/utils/toast'
import { cartApi, type CartItem, type CartPrices, type ManjianPromotion } from '../../cart'
import { useCartStore } from '../../stores/cart'

export interface CartRow extends CartItem {
  goodsSku: NonNullable<CartItem['goodsSku']>
  checked: boolean
  /** The quantity that the server knows; `num` is the one shown. */
  saved: number
}

const NOTHING: CartPrices = { goods_money: 0, order_money: 0, promotion_money: 0 }

const isRow = (item: CartItem): item is CartItem & Pick<CartRow, 'goodsSku'> => !!item.goodsSku
const isForSale = ({ goods, goodsSku }: CartItem) =>
  !!Number(goods.status) && !Number(goods.delete_time) && goodsSku?.stock !== 0 && goodsSku?.stock !== '0'

/** More than the stock can't be bought: such a row shows the stock. */
const atMostStock = ({ goodsSku }: Pick<CartRow, 'goodsSku'>, num: number) => Math.min(num, Number(goodsSku.stock) || num)

/** The rows of the cart page: loading, choosing, quantities, prices, removing and settling. */
export function useCartRows() {
  const cart = useCartStore()
  const member = useMemberStore()
  const loads = createTicket()
  const pricings = createTicket()
  const { busy: settling, run: runSettle } = createBusy()

  const loading = ref(true)
  const failed = ref(false)
  const rows = ref<CartRow[]>([])
  const invalidRows = ref<CartRow[]>([])
  /** What the chosen rows cost; nothing until it is known. */
  const prices = ref<CartPrices>()
  const priceLost = ref(false)

  const chosen = computed(() => rows.value.filter(row => row.checked))
  const allChosen = computed(() => rows.value.length > 0 && chosen.value.length === rows.value.length)

  /** Counts what was written or removed: a list that was asked for before that is out of date. */
  let writes = 0

  async function load() {
    const isLatest = loads.take()
    const writesBefore = writes
    // Goods that come into the cart from now on may be missing in the answer: they ask for another one.
    cart.isAddCartRecommend = false
    failed.value = false
    let items: CartItem[] = []
    try {
      if (member.token) items = (await cartApi.getCartGoods()).data
    } catch (failure) {
      if (!isLatest()) return
      failed.value = (failure as Partial<ApiResponse> | null)?.code !== 401
    }
    if (!isLatest()) return
    if (writes !== writesBefore) return load()
    loading.value = false
    if (failed.value) return
    const found = items.filter(isRow).map(toRow)
    rows.value = found.filter(isForSale)
    invalidRows.value = found.filter(row => !isForSale(row))
    await price()
  }

  function toRow(item: CartItem & Pick<CartRow, 'goodsSku'>): CartRow {
    const saved = Number(item.num)
    const shown = rows.value.find(({ id }) => id === item.id)
    // A quantity that waits to be written stays what the member has made it.
    const waits = shown && shown.num !== atMostStock(shown, shown.saved)
    return { ...item, num: atMostStock(item, waits ? shown.num : saved), saved, checked: shown?.checked ?? true }
  }

  async function price() {
    const isLatest = pricings.take()
    priceLost.value = false
    const skus = chosen.value.map(({ num, sku_id }) => ({ num, sku_id }))
    const reply = skus.length ? await cartApi.calculateCart(skus).catch(() => undefined) : { data: NOTHING }
    if (!isLatest()) return
    prices.value = reply?.data ?? undefined
    priceLost.value = !prices.value
  }

  /** A row's promotions for the popup: of those that the chosen rows reach, only the level reached. */
  function promotionsOf({ goods_id, sku_id, manjian_info = [] }: CartRow): ManjianPromotion[] {
    const reached = prices.value?.match_list?.find(match => match.goods_id === goods_id && match.sku_id === sku_id)?.manjian ?? []
    return manjian_info.map((promotion) => {
      const level = reached.find(({ manjian_id }) => manjian_id === promotion.manjian_id)?.level
      return level === undefined || !promotion.rule_json?.[level] ? promotion : { ...promotion, rule_json: [promotion.rule_json[level]] }
    })
  }

  function toggle(row: CartRow) {
    row.checked = !row.checked
    void price()
  }

  function toggleAll() {
    const checked = !allChosen.value
    rows.value.forEach((row) => { row.checked = checked })
    void price()
  }

  let timer: ReturnType<typeof setTimeout> | undefined
  let writing: Promise<void> | undefined

  function setNum(row: CartRow, num: number) {
    row.num = num
    clearTimeout(timer)
    timer = setTimeout(() => {
      void price()
      void writeNums()
    }, 500)
  }

  /** Leaving the page must not lose a quantity. */
  const leave = () => void (timer && writeNums())

  /** Writes every quantity that the server doesn't know yet, one after another; changes made meanwhile are taken along. */
  function writeNums(): Promise<void> {
    clearTimeout(timer)
    timer = undefined
    return writing ??= writeEach().finally(() => { writing = undefined })
  }

  async function writeEach() {
    const refused = new Map<number, number>()
    const next = () => rows.value.find(({ id, num, saved }) => num !== saved && refused.get(id) !== num && !leaving.value.includes(id))
    for (let row = next(); row; row = next()) {
      while (cart.isRepeat) await cart.whenIdle()
      const { id, goods_id, sku_id, num, goodsSku: { stock, sale_price } } = row
      const taken = await cart.increase({ id, goods_id, sku_id, stock, sale_price, num }, 0)
      writes++
      const now = rows.value.find(shown => shown.id === id)
      if (taken) {
        if (now) now.saved = num
        continue
      }
      refused.set(id, num)
      if (now?.num !== num) continue
      now.num = atMostStock(now, now.saved)
      void price()
    }
  }

  /** Rows that are being removed: a quantity written now would bring them back. */
  const leaving = ref<number[]>([])
  const deleting = computed(() => leaving.value.length > 0)
  let removal: Promise<unknown> | undefined

  /** Removes rows once those before them are gone. */
  function remove(ids: number[]): Promise<boolean> {
    if (!ids.length || ids.some(id => leaving.value.includes(id))) return Promise.resolve(false)
    leaving.value.push(...ids)
    const removed = removeNext(ids, removal)
    removal = removed
    return removed
  }

  async function removeNext(ids: number[], before?: Promise<unknown>) {
    await before
    await writing
    const removed = await cart.delete(ids)
    if (removed) {
      writes++
      rows.value = rows.value.filter(({ id }) => !ids.includes(id))
      invalidRows.value = invalidRows.value.filter(({ id }) => !ids.includes(id))
    }
    leaving.value = leaving.value.filter(id => !ids.includes(id))
    void writeNums()
    return removed
  }

  async function removeRow(row: CartRow) {
    if (await remove([row.id])) await price()
  }

  /** Several go after a question only: what is marked here was marked to be bought. */
  async function removeRows(gone: CartRow[]) {
    const ids = gone.map(({ id }) => id)
    const isSure = ids.length < 2 || await askConfirm({ content: translate('shop.common.cart.deleteQuestion', { n: ids.length }), confirmText: translate('delete'), danger: true })
    if (isSure && await remove(ids)) await load()
  }

  const removeChosen = () => (chosen.value.length ? removeRows(chosen.value) : showToast(translate('shop.common.nothingChosen')))
  const removeInvalid = () => removeRows(invalidRows.value)

  const order = () => chosen.value.map(({ id, num }) => `${id}x${num}`).join()

  /** A quantity was cut to what may be bought. */
  const cut = createJustNow()

  /** Hands the chosen rows to the checkout, once the server knows their quantities. */
  const settle = () => runSettle(async () => {
    // What the member doesn't get, or doesn't get rid of, has to be seen before going on.
    if (cut.happened()) return
    const unwanted = [...leaving.value]
    await removal
    if (rows.value.some(({ id }) => unwanted.includes(id))) return
    if (!chosen.value.length) return showToast(translate('shop.common.nothingChosen'))
    const wanted = order()
    await writeNums()
    // A refused quantity was put back: the member has to see that before going on.
    if (order() !== wanted || chosen.value.some(({ num, saved }) => num !== saved)) return
    memberRecord('orderCreateData').write({ cart_ids: chosen.value.map(({ id }) => id) })
    goToPage({ url: '/addon/shop/pages/order/payment' })
  })

  onHide(leave)
  onUnload(leave)
  watch(() => cart.isAddCartRecommend, added => added && load())
  watch(() => member.token, () => {
    loading.value = true
    rows.value = []
    invalidRows.value = []
    void load()
  })

  return {
    loading, failed, rows, invalidRows, prices, priceLost, chosen, allChosen, leaving, deleting, settling,
    load, price, promotionsOf, toggle, toggleAll, setNum, noteCut: cut.note, removeRow, removeChosen, removeInvalid, settle,
  }
}
