/*
 * Checks the cart store together with the shop of the test support: totals, changes shown ahead of
 * the answer, and the times at which the list is read again. Most tests log in, read the cart and
 * clear the log, so that the log holds just what the test itself caused. Member 1 starts with one
 * dogFood in row 2 and two litter in row 1. Calls to cartApi change the server behind the store's
 * back, as another phone or a sale would.
 */
import { createPinia, setActivePinia } from 'pinia'
import { describe, expect, it, vi } from 'vitest'
import { cartApi } from '@/addon/shop/cart'
import { watchCart } from '@/addon/shop/cartWatch'
import { useCartStore } from '@/addon/shop/stores/cart'
import { useMemberStore } from '@/stores/member'
import { useSystemStore } from '@/stores/system'
import { phone, shop } from './support/phone'

const dogFood = { goods_id: 1, sku_id: 102 }
const litter = { goods_id: 3, sku_id: 302 }
const ball = { goods_id: 8, sku_id: 801, stock: 90, sale_price: '19.90' }

/** With stores of its own: an answer that came after the end of the test before may have made some for a guest. */
function logIn(member = 1) {
  // The token is in storage before any store exists, so the new stores can start as that member.
  phone.storage.set('wapToken', `member-${member}-test`)
  setActivePinia(createPinia())
}

async function openCart(member = 1) {
  logIn(member)
  const cart = useCartStore()
  await cart.getList()
  shop.clearLog()
  return cart
}

/**
 * Leaves out the reads and keeps method and quantity, which tells a new row (POST) from a new
 * total for an old one (PUT).
 */
const writes = () => shop.log('shop/cart').filter(({ method }) => method !== 'GET').map(({ method, body }) => [method, (body as { num: number }).num])

describe('the cart', () => {
  it('holds what can be bought, with its totals', async () => {
    const cart = await openCart()
    // Two litter make 159.80, which leaves 128.00 of the 287.80 for the one dogFood.
    expect([cart.totalNum, cart.totalMoney, cart.cartList.goods_3]).toMatchObject([3, '287.80', { totalNum: 2, totalMoney: '159.80' }])
    useMemberStore().setToken('member-2-test')
    await cart.getList()
    expect(Object.keys(cart.cartList)).toEqual(['goods_6'])
    // The server has nothing to tell of an empty one.
    shop.trouble({ path: 'shop/cart', data: null })
    await cart.getList()
    expect([cart.totalNum, cart.cartList]).toEqual([0, {}])
  })

  it('shows a change at once and takes it back when the server refuses', async () => {
    const cart = await openCart()
    // Kept as text, so that changes to the list can't change the copy as well.
    const before = JSON.stringify(cart.cartList)
    shop.trouble({ path: 'shop/cart', method: 'PUT', code: 0, msg: '商品已下架', times: 1 })
    const written = cart.increase(cart.entryOf(dogFood)!)
    // Checked before the answer is awaited: the fourth piece shows at once.
    expect(cart.totalNum).toBe(4)
    expect(await written).toBe(false)
    expect([JSON.stringify(cart.cartList), cart.totalMoney, phone.toasts()]).toEqual([before, '287.80', ['商品已下架']])
  })

  it('is read again after a write without an answer, which may have been done', async () => {
    const cart = await openCart()
    // The server does the write, yet answers with an error. The store can't know which of the two
    // happened.
    const lost = { path: 'shop/cart', done: true, code: 502, times: 1 }
    shop.trouble({ ...lost, method: 'DELETE' }, { ...lost, method: 'POST' })
    expect(await cart.delete(2)).toBe(false)
    // Three pieces less the one in row 2. The flag shows that the cart has changed and pages
    // should read it again.
    await vi.waitFor(() => expect([cart.totalNum, cart.isAddCartRecommend]).toEqual([2, true]))
    shop.clearLog()
    // The first add counts as failed although the piece arrived. The second finds it there and
    // writes a total of 2; another POST would not know of it.
    expect([await cart.add(ball), await cart.add(ball), writes()]).toEqual([false, true, [['POST', 1], ['PUT', 2]]])
  })

  it('writes one quantity at a time, whole, and none above the stock', async () => {
    const cart = await openCart()
    // A copy keeps the old quantity of 1, so both calls start from the same number.
    const entry = { ...cart.entryOf(dogFood)! }
    expect(await Promise.all([cart.increase(entry), cart.increase(entry)])).toEqual([true, false])
    // Adds nothing, but the quantity is above the stock already, which is enough to refuse it. The
    // call dropped above left no toast.
    expect(await cart.increase({ ...entry, num: 9999 }, 0)).toBe(false)
    expect(phone.toasts()).toEqual(['商品库存不足'])
    expect(writes()).toEqual([['PUT', 2]])
  })

  it('drops a goods with its last piece', async () => {
    const cart = await openCart()
    const written = cart.reduce(cart.entryOf(dogFood)!)
    expect(cart.cartList).not.toHaveProperty('goods_1')
    expect(await written).toBe(true)
    // The last piece goes by a DELETE for its row, not by a PUT with a quantity of 0.
    expect(shop.log('shop/cart')[0]).toMatchObject({ method: 'DELETE', query: { ids: '2' } })
  })

  it('adds to what is there already, also to a cart that was never read, and one after another', async () => {
    logIn()
    const cart = useCartStore()
    // The adds start together on a cart that nobody has read. Each must count what the server
    // holds and what the one before wrote: litter 2 + 1, ball 1 + 2, and the one dogFood make 7.
    expect(await Promise.all([cart.add({ ...litter, stock: 50 }), cart.add(ball), cart.add(ball, 2)])).toEqual([true, true, true])
    expect(writes()).toHaveLength(3)
    await cart.getList()
    expect([cart.entryOf(litter)?.num, cart.entryOf(ball)?.num, cart.totalNum]).toEqual([3, 3, 7])
  })

  it('adds to what another phone has put there meanwhile', async () => {
    const cart = await openCart()
    await cartApi.editCart({ id: 1, ...litter, num: 5 })
    // Only Date is faked, so real timers go on firing. A minute later the known list is too old to
    // add to, and the 5 on the server have to be found first.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 60_000 })
    expect(await cart.add({ ...litter, stock: 50 })).toBe(true)
    vi.useRealTimers()
    expect(writes().at(-1)).toEqual(['PUT', 6])
  })

  it('loses no piece when lists come while others are being added', async () => {
    const cart = await openCart()
    // Reads answer faster than writes, so a list from before a write can come in while the next
    // add is waiting.
    shop.trouble({ path: 'shop/cart', method: 'GET', late: 10 }, { path: 'shop/cart', method: 'POST', late: 30 }, { path: 'shop/cart', method: 'PUT', late: 30 })
    await Promise.all([cart.add(ball), cart.add(ball), cart.add(ball)])
    expect([cart.entryOf(ball)?.num, writes().map(([, num]) => num)]).toEqual([3, [1, 2, 3]])
  })

  it('adds no more than the goods allows, with what is there already', async () => {
    const cart = await openCart()
    // The 5 asked for would fit by themselves. With the one in the cart they make 6, and that is
    // refused before anything is written.
    expect(await cart.add({ ...dogFood, stock: 90 }, 5, { is_limit: 1, max_buy: 5, limit_type: 2 })).toBe(false)
    expect([phone.toasts(), writes()]).toEqual([['该商品每人限购5件'], []])
  })

  it('never shows one member the cart of another', async () => {
    const cart = await openCart()
    // Both answers are still out when the member logs out. Neither the refused write, which would
    // put the old quantity back, nor the late list may fill the cart of the guest.
    shop.trouble({ path: 'shop/cart', method: 'PUT', code: 0, late: 30 }, { path: 'shop/cart', method: 'GET', late: 30, times: 1 })
    const written = cart.increase(cart.entryOf(dogFood)!)
    const read = cart.getList()
    useMemberStore().logout()
    await cart.getList()
    await Promise.all([written, read])
    expect([cart.cartList, cart.totalNum, cart.isRepeat]).toEqual([{}, 0, false])
  })

  it('is read again when the member leaves the shop, which may have sold it all', async () => {
    const cart = await openCart()
    const system = useSystemStore()
    system.currRoute = 'addon/shop/pages/order/payment'
    watchCart()
    // Empties the cart on the server alone, so a total of 0 can come only from a new read.
    await cartApi.deleteCart([1, 2])
    system.currRoute = 'app/pages/pay/result'
    await vi.waitFor(() => expect(cart.totalNum).toBe(0))
  })

  it('is read again when the app comes back after a while, not after a glance at another one', async () => {
    const cart = await openCart()
    const comeBack = watchCart()
    // The first return reads the cart. The next one, right after, must not; an hour later it is
    // due again.
    comeBack()
    await vi.waitFor(() => expect(shop.log('shop/cart')).toHaveLength(1))
    await cartApi.deleteCart([1, 2])
    shop.clearLog()
    comeBack()
    expect(shop.log('shop/cart')).toHaveLength(0)
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3_600_000 })
    comeBack()
    await vi.waitFor(() => expect(cart.totalNum).toBe(0))
    vi.useRealTimers()
  })

  it('is read again on the next page when nobody has answered, as after a start without network', async () => {
    const cart = await openCart()
    const system = useSystemStore()
    system.currRoute = 'app/pages/index/index'
    // Set by hand, so the 3 at the end has to come from the server. The first change of page meets
    // the 502, and the second has to try again although nothing else has happened.
    cart.totalNum = 0
    watchCart()
    shop.trouble({ path: 'shop/cart', method: 'GET', text: '', status: 502, times: 1 })
    system.currRoute = 'app/pages/member/index'
    await vi.waitFor(() => expect(shop.log('shop/cart')).toHaveLength(1))
    system.currRoute = 'app/pages/setting/index'
    await vi.waitFor(() => expect(cart.totalNum).toBe(3))
  })

  it('removes rows while a quantity is being written, which stays guarded', async () => {
    const cart = await openCart()
    shop.trouble({ path: 'shop/cart', method: 'PUT', late: 60 })
    const written = cart.increase(cart.entryOf(dogFood)!)
    expect(await cart.delete(1)).toBe(true)
    // The delete ends while the PUT is still out. If it cleared the guard, a second quantity could
    // be written beside the first.
    expect(cart.isRepeat).toBe(true)
    expect(await written).toBe(true)
    // The litter is gone and the dogFood has gone from 1 to 2, so neither of the two changes has
    // undone the other.
    await vi.waitFor(() => expect(cart.totalNum).toBe(2))
  })
})
