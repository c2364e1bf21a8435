/*
 * Checks what the shop's widgets tell about coupons and discounts: the state of a coupon's button,
 * the texts for its condition and validity, and a price's discount. Most cases feed a record from
 * `coupon` to a pure function. The taking of coupons runs against the simulated shop instead,
 * where a lost answer must not lead to a coupon being taken twice.
 */
import { expect, it } from 'vitest'
import { countReceived, couponApi, type CouponRecord, couponState, createCouponTaking, validityText } from '@/addon/shop/coupon'
import { conditionText } from '@/components/coupon'
import { discount } from '@/kits/goods/discount'
import { useMemberStore } from '@/stores/member'
import { phone, shop } from './support/phone'

/**
 * By default 3 were handed out without a total limit (`sum_count` -1), and a member may hold 2.
 * Each case overrides only what it is about.
 */
const coupon = (rest: Partial<CouponRecord> = {}): CouponRecord =>
  ({ id: 1, title: '', coupon_price: 5, min_condition_money: '0.00', sum_count: -1, receive_count: 3, limit_count: 2, ...rest })

// A coupon is used up when `receive_count` reaches `sum_count`, here 3 of 3. Holding 2 of 2 gives
// `using` only for a logged-in member; a guest still sees `collecting`.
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

// Each call adds one to both counts: 1 of 2 can still be collected, 2 of 2 can't. With `sum_count`
// 4 the fourth piece is the last of all, but the member holds it, so the state is `using` and not
// `collected`.
it('a coupon just taken can be used once it is the member\'s last or the last of all', () => {
  const once = countReceived(coupon())
  expect(once).toMatchObject({ btnType: 'collecting', member_receive_count: 1, receive_count: 4 })
  expect(countReceived(once).btnType).toBe('using')
  expect(countReceived(coupon({ sum_count: 4 })).btnType).toBe('using')
})

it.each([[true, 1, ['done', 'none', 'done']], [false, 2, ['unknown', 'none', 'done']]])('coupons are taken side by side, each once, after a lost answer too (taken: %s)', async (done, sent, ends) => {
  await useMemberStore().setToken('member-2-test')
  const mine = (await couponApi.getCouponList({ page: 1, limit: 10 })).data.data.filter(({ id }) => id === 3 || id === 5)
  const [cats, members] = mine as [CouponRecord, CouponRecord]
  const { run } = createCouponTaking()
  // The first POST is answered with 502, and `done` decides whether the shop had handed out the
  // coupon all the same.
  shop.trouble({ path: 'shop/coupon', method: 'POST', code: 502, done, times: 1 })
  // The second run for the same coupon ends as `none` because the first is still under way, while
  // another coupon isn't held up.
  const outcomes = await Promise.all([run(cats), run(cats), run(members)])
  expect(outcomes.map(({ end }) => end)).toEqual(ends)
  // After `unknown` the coupon may be asked for again, which makes the second POST in that row.
  if (!done) expect((await run(cats)).end).toBe('done')
  const taken = shop.log('shop/coupon').filter(({ method, body }) => method === 'POST' && (body as { coupon_id: number }).coupon_id === cats.id)
  expect([taken.length, phone.asked('showModal')]).toEqual([sent, []])
})

// The sum arrives as text: '0.00' must count as zero, although a non-empty string is truthy.
it('a coupon tells from which sum it counts', () => {
  expect(conditionText(coupon())).toBe('无门槛')
  expect(conditionText(coupon({ min_condition_money: '99.00', coupon_min_price: '99' }))).toBe('满99元可用')
})

// Type 1 counts days from the taking and ignores the end date, which is set here too. Type 2 shows
// that date without its time.
it('a coupon tells how long it holds', () => {
  expect(validityText(coupon({ valid_type: 1, length: 7, valid_end_time: '2025-10-01 00:00:00' }))).toBe('领取之日起7天内有效')
  expect(validityText(coupon({ valid_type: 2, valid_end_time: '2025-10-01 23:59:59' }))).toBe('有效期至 2025-10-01')
})

// The discount is the share of the market price in tenths, to one decimal: 199 / 299 * 10 gives
// 6.7. Without a market price it is 10, which also avoids dividing by zero.
it.each([
  [{ show_price: 200, market_price: 500 }, 4],
  [{ show_price: '199', market_price: '299.00' }, 6.7],
  [{ show_price: 50, market_price: 0, price: 50 }, 10],
  [{ show_price: 0, market_price: 0, price: 0 }, 10],
])('prices %j are a discount of %d', (sku, expected) => {
  expect(discount(sku)).toBe(expected)
})
