/**
 * Holds the coupons that members can receive and the promotions that lower an order's sum. The two
 * lists are tied by numbers: a promotion level may hand out coupons by id and gifts by SKU id, and
 * both lists limit themselves to goods through category ids. Validity is kept in days, not dates.
 */
export interface Coupon {
  id: number
  title: string
  type: 'common' | 'category' | 'goods'
  price: number
  minMoney: number
  /** Categories of the first or second level; empty = the whole shop. */
  categories: number[]
  /** Days from the day of receipt; 0 = until `endsInDays` from today. */
  days: number
  /**
   * Counts only while days is 0. Coupon 1 has days 0 and ends in 45 days for everybody; coupon 2
   * has days 7 and runs from its receipt.
   */
  endsInDays: number
  /** False: handed out by the shop only, nobody can take one. */
  open: boolean
  /** -1 = without an end. */
  total: number
  /**
   * Compare with total only after ruling out -1. Coupon 4 has 500 of 500 taken, coupon 6 has one
   * left with 799 of 800.
   */
  taken: number
  perMember: number
}

export const couponTypes = { common: '通用券', category: '品类券', goods: '商品券' }

export const coupons: Coupon[] = [
  { id: 1, title: '新粮尝鲜券', type: 'common', price: 20, minMoney: 200, categories: [], days: 0, endsInDays: 45, open: true, total: 2000, taken: 1268, perMember: 1 },
  { id: 2, title: '新人见面礼', type: 'common', price: 5, minMoney: 0, categories: [], days: 7, endsInDays: 0, open: true, total: -1, taken: 8730, perMember: 1 },
  { id: 3, title: '猫咪专享券', type: 'category', price: 8, minMoney: 59, categories: [2], days: 30, endsInDays: 0, open: true, total: -1, taken: 3216, perMember: 3 },
  { id: 4, title: '洗护满减券', type: 'category', price: 15, minMoney: 100, categories: [41], days: 0, endsInDays: 20, open: true, total: 500, taken: 500, perMember: 1 },
  { id: 5, title: '会员日券', type: 'common', price: 10, minMoney: 99, categories: [], days: 0, endsInDays: 12, open: true, total: 5000, taken: 2841, perMember: 2 },
  { id: 6, title: '出行装备券', type: 'category', price: 40, minMoney: 300, categories: [13, 33], days: 0, endsInDays: 60, open: true, total: 800, taken: 799, perMember: 1 },
  { id: 7, title: '老友回馈券', type: 'common', price: 60, minMoney: 500, categories: [], days: 0, endsInDays: 30, open: false, total: 100, taken: 64, perMember: 1 },
  { id: 8, title: '换季主粮囤货与洗护保健满减券', type: 'category', price: 128.5, minMoney: 1099, categories: [2, 4], days: 0, endsInDays: 25, open: true, total: 300, taken: 41, perMember: 1 },
]

/**
 * One step of a promotion. Its limit is read in the unit that the promotion's "by" names: 199 is
 * yuan for promotion 1, 3 is pieces for promotion 2. The extras are optional, so a missing one
 * means that the step doesn't give it.
 */
export interface PromotionLevel {
  limit: number
  /** Yuan off the sum, or a rate such as 9 for 9折. */
  off?: number
  rate?: number
  freeShipping?: boolean
  point?: number
  coupons?: { id: number, num: number }[]
  gifts?: { skuId: number, num: number }[]
}

export interface Promotion {
  id: number
  name: string
  by: 'money' | 'pieces'
  categories: number[]
  levels: PromotionLevel[]
}

/**
 * Levels stand with the lowest limit first, and a higher one spells out its benefits again: free
 * shipping is written at both 399 and 699. Keep both habits when adding a step.
 */
export const promotions: Promotion[] = [
  {
    id: 1, name: '满199减30', by: 'money', categories: [1, 2, 3, 4],
    levels: [
      { limit: 199, off: 30 },
      { limit: 399, off: 70, freeShipping: true, point: 100 },
      { limit: 699, off: 130, freeShipping: true, point: 200, coupons: [{ id: 5, num: 1 }], gifts: [{ skuId: 1001, num: 1 }] },
    ],
  },
  { id: 2, name: '玩具3件9折', by: 'pieces', categories: [14, 23], levels: [{ limit: 3, rate: 9 }] },
]
