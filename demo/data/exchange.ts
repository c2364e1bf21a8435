/** A goods of the point mall: some SKUs of one of the shop's goods, for points, or for points and money. */
export interface ExchangeGoods {
  id: number
  /** SKU → points and yuan for one piece. */
  prices: Record<number, [point: number, money: number]>
  /** Pieces exchanged before this visit. */
  exchanged: number
  labels: string[]
  /** Pieces in one exchange, and for one member in all; 0: as many as there are. */
  perOrder: number
  perMember: number
}

type Draft = Pick<ExchangeGoods, 'prices' | 'exchanged'> & Partial<ExchangeGoods>

const drafts: Draft[] = [
  { prices: { 1701: [600, 0] }, exchanged: 186, labels: ['会员爱换'] },
  { prices: { 1201: [360, 6], 1202: [460, 9.9], 1203: [360, 6], 1204: [460, 9.9] }, exchanged: 74 },
  { prices: { 2201: [299, 9.9] }, exchanged: 402 },
  { prices: { 2501: [880, 0], 2502: [1180, 0] }, exchanged: 58, labels: ['到店使用'] },
  // Sold out.
  { prices: { 503: [690, 0] }, exchanged: 960 },
  // 林小满 has had hers.
  { prices: { 1601: [160, 0] }, exchanged: 1533, perMember: 1 },
  { prices: { 1001: [128, 0] }, exchanged: 2210, perOrder: 2, perMember: 5, labels: ['人气好礼'] },
  { prices: { 401: [12800, 39], 402: [12800, 39] }, exchanged: 12 },
  { prices: { 1901: [350, 0], 1902: [590, 0] }, exchanged: 131 },
  { prices: { 2301: [380, 5], 2302: [480, 10] }, exchanged: 88 },
  { prices: { 801: [199, 0], 802: [259, 0] }, exchanged: 640 },
  { prices: { 2401: [460, 0], 2402: [980, 12.5] }, exchanged: 35 },
]

export const exchangeGoods = drafts.map((draft, index): ExchangeGoods => ({ id: index + 1, labels: [], perOrder: 0, perMember: 0, ...draft }))
