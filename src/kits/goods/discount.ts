import type { GoodsSku } from './useShopGoods'

/** 4 for "40 % of the usual price"; a goods without a usual price is compared with its own. */
export function discount({ show_price = 0, market_price, price = 0 }: GoodsSku = {}): number {
  const usual = Number(market_price) || Number(price)
  const ratio = usual ? Math.round((Number(show_price) / usual) * 100) / 100 : 1
  return Math.round(ratio * 100) / 10
}
