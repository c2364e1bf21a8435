/**
 * Holds discount campaigns, each with a hand-set state and its own rate for each goods id.
 */
export interface Discount {
  id: number
  name: string
  state: 'not_active' | 'active' | 'closed'
  /** Goods → the rate of the usual price: 8.5 for 8.5折. */
  rates: Record<number, number>
}

export const discountStates = { not_active: '未开始', active: '进行中', closed: '已结束' }

/**
 * Integer keys are enumerated in rising order, so the written order 18, 19, 2 is lost when rates
 * is looped over.
 */
export const discounts: Discount[] = [
  { id: 1, name: '暖窝周', state: 'active', rates: { 18: 8, 19: 7.5, 2: 8.5, 4: 9, 17: 8.8, 6: 8, 20: 7, 21: 9, 11: 8.5, 24: 8.8, 9: 6, 14: 8 } },
  { id: 2, name: '周末吃货', state: 'not_active', rates: { 1: 8.5, 7: 8.8, 5: 8, 13: 7.5 } },
  { id: 3, name: '开春洗护', state: 'closed', rates: { 23: 8, 22: 7 } },
]
