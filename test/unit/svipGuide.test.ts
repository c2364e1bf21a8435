/*
 * Follows the price that `useSvipGuide` gives while goods, member and page change, with the demo
 * shop answering the comparisons. `open` sets the composable up on a page and hands out the goods
 * to swap, the `joined` callback and the page's hooks. Most checks count requests to `COMPARE`,
 * since a superfluous one would not show in the price.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { shallowRef } from 'vue'
import { type ComparedGoods, useSvipGuide } from '@/kits/goods/svipGuide'
import { useMemberStore } from '@/stores/member'
import { apiClient, path } from '@/utils/request'
import { openPage } from './support/framework'
import { phone, shop } from './support/phone'

const COMPARE = 'svip_card/goods/price_compare'
/** A bag of dog food costs 128.00, and 115.20 with a card. */
const bags = (num: number): ComparedGoods => ({ mode: 'batch', sku_list: [{ num, sku_id: 102 }] })
const asked = () => shop.log(COMPARE).length
const getCard = () => apiClient.post(path`svip_card/card_secret/activate`, { card_no: 'SV202700016', password: '582046' })

function open(first?: ComparedGoods) {
  const goods = shallowRef(first)
  const joined = vi.fn()
  const { page: price, fire, close } = openPage(() => useSvipGuide(() => goods.value, joined))
  return { goods, joined, price, fire, close }
}

beforeEach(async () => {
  await useMemberStore().setToken('member-1-test')
  // Comes after the login, so that the counts start from zero for each test.
  shop.clearLog()
})

it('compares what is chosen last, however late the answer about the choice before', async () => {
  const { goods, price } = open(bags(1))
  shop.trouble({ path: COMPARE, late: 500, times: 1 })
  await vi.waitFor(() => expect(asked()).toBe(1))
  goods.value = bags(3)
  // Two changes in a row lead to a single request, for the last one: the total below is 2, not 3.
  goods.value = bags(2)
  await vi.waitFor(() => expect(price.value).toEqual('200.40'))
  // Leaves time for the late answer about one bag, which must not replace the price for two.
  await new Promise(resolve => setTimeout(resolve, 400))
  expect([price.value, asked()]).toEqual(['200.40', 2])
  goods.value = undefined
  // No waiting here: without goods the price is gone at once.
  expect(price.value).toBeUndefined()
})

it('asks after a purchase until the card counts, and then has the prices read anew, once', async () => {
  const { joined, price } = open(bags(1))
  await vi.waitFor(() => expect(price.value).toEqual('115.20'))
  phone.storage.set('svipGuideBarReturnTs', Date.now())
  uni.$emit('svipGuideBar:refresh')
  await vi.waitFor(() => expect(asked()).toBe(2))
  // The card isn't active yet, so the price stays, but the stored time of return has been used up.
  expect([price.value, phone.storage.has('svipGuideBarReturnTs')]).toEqual(['115.20', false])
  await getCard()
  // The third request comes without another event. The plain number replaces the 15 seconds that
  // the set-up grants otherwise.
  await vi.waitFor(() => expect(joined).toHaveBeenCalledOnce(), 3000)
  expect([price.value, asked()]).toEqual([undefined, 3])
  uni.$emit('svipGuideBar:refresh')
  await vi.waitFor(() => expect(asked()).toBe(4))
  // The fourth request finds the card still active, and `joined` isn't called a second time.
  expect(joined).toHaveBeenCalledOnce()
})

it('a bar on a covered page waits, and one that is gone asks no more', async () => {
  const { fire, close } = open(bags(1))
  await vi.waitFor(() => expect(asked()).toBe(1))
  fire('onHide')
  uni.$emit('svipGuideBar:refresh')
  fire('onShow')
  uni.$emit('svipGuideBar:refresh')
  close()
  // Long enough for a request that was only put off by `close` to show up in the count.
  await new Promise(resolve => setTimeout(resolve, 400))
  expect(asked()).toBe(1)
})

it('nothing shows when the prices can\'t be compared, nor to somebody else', async () => {
  const { price } = open(bags(1))
  await vi.waitFor(() => expect(price.value).toEqual('115.20'))
  useMemberStore().logout()
  await new Promise(setImmediate)
  expect(price.value).toBeUndefined()
  shop.trouble({ path: COMPARE, status: 500, text: 'busy' })
  await vi.waitFor(() => expect(asked()).toBe(2))
  // The failed comparison stays silent: no price and no toast.
  expect([price.value, phone.toasts()]).toEqual([undefined, []])
})
