/*
 * Checks the price of a gift card for a chosen value, and its sale state, on variations of one
 * base card.
 */
import { expect, it } from 'vitest'
import type { GiftcardInfo } from '@/addon/shop_giftcard/api'
import { priceOf, saleState } from '@/addon/shop_giftcard/choice'
import { shopDayText } from '@/utils/time'

/**
 * Balances come as text or number, and 200 is offered twice at different prices.
 */
const value: GiftcardInfo = {
  giftcard_id: 1, card_name: '储值卡', card_right_type: 'balance', status: 1, card_price: '0.00',
  balance_json: [{ balance: '100', price: '95.00' }, { balance: 200, price: '188.00' }, { balance: 200, price: '190.00' }],
}

// Values are compared as numbers, so '200.00' matches 200, and the first offer wins with 188.00.
it.each([
  ['the chosen value', value, 100, '95.00'],
  ['the first of two offers of one value', value, '200.00', '188.00'],
  ['a value that is no longer on sale', value, 50, undefined],
  ['a card for goods', { ...value, card_right_type: 'goods' as const, card_price: '50.00', balance_json: [] }, '', '50.00'],
])('a card costs what is asked for %s', (_, card, balance, price) => expect(priceOf(card, balance)).toBe(price))

// Status goes before the date: a card taken off sale is 'gone' even when its last day has passed.
// Without the type 'date', a past validity_time is ignored.
it.each([
  ['on sale without an end', { validity_time: shopDayText(-9) }, 'on'],
  ['on sale until tomorrow', { validity_type: 'date', validity_time: shopDayText(1) }, 'on'],
  ['past its last day', { validity_type: 'date', validity_time: `${shopDayText(-1)} 23:59:59` }, 'over'],
  ['taken off sale', { status: '0', validity_type: 'date', validity_time: shopDayText(-1) }, 'gone'],
  ['in a state of the future', { status: 3 }, undefined],
])('a card %s', (_, card, state) => expect(saleState({ ...value, ...card })).toBe(state))
