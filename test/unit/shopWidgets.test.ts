import { expect, it } from 'vitest'
import { conditionText, countReceived, type CouponRecord, couponState } from '@/addon/shop/coupon'
import { discount } from '@/components/goods/discount'

const coupon = (rest: Partial<CouponRecord> = {}): CouponRecord =>
  ({ id: 1, title: '', coupon_price: 5, min_condition_money: '0.00', sum_count: -1, receive_count: 3, limit_count: 2, ...rest })

it.each([
  ['handed out by the shop only', { receive_type: 2 }, true, 'collected'],
  ['without an end', { receive_count: -1 }, true, 'collecting'],
  ['used up', { sum_count: 3 }, true, 'collected'],
  ['used up, for a guest', { sum_count: 3 }, false, 'collected'],
  ['held as often as allowed', { is_receive: true, member_receive_count: 2 }, true, 'using'],
  ['the same as a guest sees it', { is_receive: true, member_receive_count: 2 }, false, 'collecting'],
  ['held once of two', { is_receive: true, member_receive_count: 1 }, true, 'collecting'],
])('a coupon %s', (_name, rest, loggedIn, state) => {
  expect(couponState(coupon(rest), loggedIn)).toBe(state)
})

it('a coupon just taken can be used once it is the member\'s last or the last of all', () => {
  const once = countReceived(coupon())
  expect(once).toMatchObject({ btnType: 'collecting', member_receive_count: 1, receive_count: 4 })
  expect(countReceived(once).btnType).toBe('using')
  expect(countReceived(coupon({ sum_count: 4 })).btnType).toBe('using')
})

it('a coupon tells from which sum it counts', () => {
  expect(conditionText(coupon())).toBe('无门槛')
  expect(conditionText(coupon({ min_condition_money: '99.00', coupon_min_price: '99' }))).toBe('满99元可用')
})

it.each([
  [{ show_price: 200, market_price: 500 }, 4],
  [{ show_price: '199', market_price: '299.00' }, 6.7],
  [{ show_price: 50, market_price: 0, price: 50 }, 10],
  [{ show_price: 0, market_price: 0, price: 0 }, 10],
])('prices %j are a discount of %d', (sku, expected) => {
  expect(discount(sku)).toBe(expected)
})
