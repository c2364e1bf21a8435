/*
 * Covers exchanging points for goods, from how many pieces a member can take to the checkout that
 * prices and sends the order. The checkout tests open a page on the demo shop, with the login and
 * the chosen goods put in the phone's storage beforehand. Troubles set on the paths replace single
 * answers, and the shop's log shows which requests were made and in which order.
 */
import { getActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { offeredDays } from '@/addon/shop/checkout/times'
import type { ExchangeGoods } from '@/addon/shop/exchange'
import { createExchangeCheckout } from '@/addon/shop/pages/point/exchangeCheckout'
import { exchangeFault, exchangeOffer } from '@/addon/shop/pages/point/exchangeOffer'
import { useSkuChoice } from '@/kits/sku/choice'
import { openPage } from './support/framework'
import { phone, shop } from './support/phone'

// The smallest limit wins. With 8 in stock, 3 for one exchange and 3 of the member's 5 used, 5 - 3
// = 2 are left. Having had 6 of 5 gives 0 and not -1. Numbers may come as text.
it.each<[what: string, limits: Partial<ExchangeGoods>, most: number, fault: string]>([
  ['without limits the stock', {}, 8, ''],
  ['no more than one exchange allows', { limit_num: '3' }, 3, ''],
  ['no more than is left of the member\'s own', { limit_num: 3, member_limit_num: 5, member_exchange_num: 3 }, 2, ''],
  ['nothing once they have had theirs', { limit_num: 3, member_limit_num: 5, member_exchange_num: 6 }, 0, '已达每人限购5件'],
  ['nothing that is sold out', { sku_list: [{ sku_id: 1, point: 600, stock: '0' }] }, 0, '已售罄'],
])('a member can take %s', (_, limits, most, fault) => {
  phone.pages = [{ route: 'addon/shop/pages/point/detail', options: {}, $page: { fullPath: '' } }]
  const goods: ExchangeGoods = { id: 1, names: '碗', point: 600, sku_list: [{ sku_id: 1, point: 600, stock: 8 }], ...limits }
  const { max } = useSkuChoice(() => exchangeOffer(goods, 1))
  expect([max.value, exchangeFault(goods)]).toEqual([most, fault])
})

async function openExchange() {
  phone.storage.set('wapToken', 'member-1-test')
  // Has to be stored before the page shows, as the checkout takes its goods from here.
  phone.storage.set('orderCreateData', { relate_id: 1, sku_data: [{ sku_id: 1701, num: 1 }] })
  // The page runs in an app of its own. It is given the active pinia so that it shares the stores
  // of the test.
  const { page } = openPage(createExchangeCheckout, app => app.use(getActivePinia()!))
  await page.checkout.show()
  return page
}

it('the shop\'s delivery times are read before the price on every show, and without them there is none', async () => {
  shop.trouble({ path: 'shop/order_create/local', code: 0, times: 1 })
  const { checkout, delivery } = await openExchange()
  expect([checkout.failed.value, checkout.priced.value]).toEqual([true, undefined])
  await checkout.price()
  await delivery.switchType('local_delivery')
  await checkout.show()
  // The first show makes one local call, which fails, so no price follows. Asking for the price
  // reads local again, then calculate. The switch of the type needs calculate alone, and the
  // second show goes through local and calculate once more.
  expect(shop.log().map(({ path }) => path.split('/').at(-1)).filter(name => ['local', 'calculate'].includes(name!)))
    .toEqual(['local', 'local', 'calculate', 'calculate', 'local', 'calculate'])
  expect(checkout.state.value).toBe('fresh')
})

// Seven days in a row hold each weekday once, so a list of three weekdays gives 3 whatever day the
// test runs. The space in '1, 3,5' must not cost a day, and with time_type 0 the list is ignored.
it.each<[what: string, config: object, days: number | undefined]>([
  ['every day, whatever the list says', { time_is_open: 1, time_type: 0, time_week: '1', most_day: 7, advance_day: 1 }, 7],
  ['on the days of the list', { time_is_open: '1', time_type: '1', time_week: '1, 3,5', most_day: 7, advance_day: 1 }, 3],
  ['without a time', { time_is_open: 0 }, undefined],
])('a local delivery comes %s', async (_, config, days) => {
  // The times are seconds since midnight, so this slot runs from 9:00 to 10:00.
  shop.trouble({ path: 'shop/order_create/local', data: { delivery_time: [{ start_time: 9 * 3600, end_time: 10 * 3600 }], ...config } })
  const { checkout, delivery } = await openExchange()
  await delivery.switchType('local_delivery')
  expect(delivery.rules.value && offeredDays(delivery.rules.value).length).toBe(days)
  await checkout.submit()
  // The order must go out in all three cases, also where no delivery time can be chosen.
  await vi.waitFor(() => expect(shop.log('shop/exchange_order/create')).toHaveLength(1))
})

it('goods are collected at the store that was chosen, also where the price tells of it without its id', async () => {
  const { checkout, delivery } = await openExchange()
  // Set after the page has opened, so its first price is an ordinary one. From now on take_store
  // comes with a name but no store_id.
  shop.trouble({ path: 'shop/exchange_order/calculate', data: {
    basic: { has_goods_types: ['real'], point_sum: 600, order_money: 0 }, goods_data: {},
    delivery: { delivery_type: 'store', delivery_type_list: { store: { key: 'store', name: '门店自提' } }, take_store: { store_name: '良渚店' } },
  } })
  await delivery.switchType('store')
  await delivery.chooseStore({ store_id: 2, store_name: '良渚店' })
  await checkout.price()
  // The answer without an id must not wipe the member's choice, or the order would lack its store.
  expect([delivery.choice.take_store_id, delivery.store.value?.store_id]).toEqual([2, 2])
})
