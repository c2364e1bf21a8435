/** A goods in the flash sale. Its SKUs keep the ids that they have in the shop. */
export interface Sale {
  /** Number of the activity that sells it. */
  id: number
  goods: number
  /** Of the usual price: .5 is half. */
  rate: number
  /** Slots in which it is sold, by their id. */
  slots: number[]
  /** Pieces of each SKU for the sale, and how many of them had gone before this visit. */
  pieces: number
  gone: number
  /** SKUs of which all have gone, and those that take no part. */
  soldOut: number[]
  outside: number[]
  /** Pieces in one order, and for one member in all; 0: as many as there are. */
  perOrder: number
  perMember: number
  /** The design that draws its page, and what falls over the page of the banner. */
  design: 'DIY_SECKILL_GOODS_DETAIL' | 'DIY_SECKILL_BANNER_GOODS_DETAIL'
  effect: string
  /** The activity itself hasn't been opened yet. */
  closed: boolean
}

type Draft = Pick<Sale, 'goods' | 'rate' | 'slots'> & Partial<Sale>

export const OVER = 1
export const ON = 2
export const SOON = 3
export const LATER = 4

const drafts: Draft[] = [
  // Two rows of specs: one SKU is gone, one isn't in the sale.
  { goods: 18, rate: 0.5, slots: [ON], pieces: 40, gone: 29, soldOut: [1804], outside: [1805], perOrder: 2, perMember: 3 },
  { goods: 10, rate: 0.6, slots: [ON, LATER], pieces: 300, gone: 118, perOrder: 5, design: 'DIY_SECKILL_BANNER_GOODS_DETAIL', effect: 'red_packet' },
  // Costs nothing to pay.
  { goods: 16, rate: 0, slots: [ON], pieces: 60, gone: 44, perOrder: 1, perMember: 1 },
  // With codes for the store.
  { goods: 25, rate: 0.7, slots: [ON], pieces: 100, gone: 37, perOrder: 3 },
  { goods: 8, rate: 0.5, slots: [SOON], pieces: 80, gone: 0, perOrder: 2, perMember: 2 },
  { goods: 17, rate: 0.6, slots: [SOON], pieces: 50, gone: 0, design: 'DIY_SECKILL_BANNER_GOODS_DETAIL', effect: 'firecrackers' },
  { goods: 9, rate: 0.4, slots: [ON], pieces: 90, gone: 90 },
  { goods: 13, rate: 0.6, slots: [ON, OVER], pieces: 120, gone: 65, perMember: 5 },
  { goods: 3, rate: 0.7, slots: [OVER, LATER], pieces: 200, gone: 176 },
  { goods: 19, rate: 0.6, slots: [ON], pieces: 70, gone: 12 },
  { goods: 22, rate: 0.5, slots: [OVER], pieces: 40, gone: 40 },
  { goods: 4, rate: 0.6, slots: [ON], pieces: 30, gone: 21, perOrder: 1 },
  { goods: 5, rate: 0.5, slots: [ON], pieces: 100, gone: 71 },
  { goods: 12, rate: 0.5, slots: [SOON, ON], pieces: 60, gone: 3 },
  { goods: 14, rate: 0.6, slots: [ON], pieces: 80, gone: 26 },
  { goods: 20, rate: 0.7, slots: [ON], pieces: 20, gone: 8, perOrder: 1 },
  { goods: 21, rate: 0.5, slots: [ON], pieces: 200, gone: 145 },
  { goods: 23, rate: 0.6, slots: [ON], pieces: 60, gone: 18 },
  { goods: 15, rate: 0.5, slots: [LATER], pieces: 60, gone: 0, closed: true },
]

export const sales = drafts.map((draft, index): Sale => ({
  id: index + 1, pieces: 0, gone: 0, soldOut: [], outside: [], perOrder: 0, perMember: 0, design: 'DIY_SECKILL_GOODS_DETAIL', effect: '', closed: false, ...draft,
}))
