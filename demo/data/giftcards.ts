/** A kind of card that the shop sells. */
export interface Giftcard {
  id: number
  name: string
  category: number
  /** Pictures to choose from; the first stands in the catalogue. */
  covers: string[]
  /** What a card can be worth → what it costs then. The others are exchanged for goods. */
  values?: Record<number, number>
  price?: number
  /** SKU → pieces on the card; with `pieces`, the holder chooses so many among them. */
  goods?: Record<number, number>
  pieces?: number
  /** Everything is taken in one order. */
  atOnce?: boolean
  /** Can't be given to friends. */
  own?: boolean
  /** Days from today until the sale ends. */
  sold?: number
  closed?: boolean
}

export const giftcardCategories = ['储值卡', '猫咪礼物', '狗狗礼物']

export const giftcards: Giftcard[] = [
  { id: 1, name: '蓝榆舍心意储值卡', category: 1, covers: ['card/gift-coral.svg', 'card/gift-blue.svg'], values: { 100: 95, 200: 188 }, sold: 120 },
  { id: 2, name: '毛孩子玩具任选卡', category: 3, covers: ['card/gift-leaf.svg', 'card/gift-coral.svg'], price: 99, goods: { 801: 0, 1001: 0, 1501: 0, 1601: 0, 603: 0 }, pieces: 5 },
  { id: 3, name: '猫咪到家见面礼 一次配齐省心装', category: 2, covers: ['card/gift-blue.svg'], price: 168, goods: { 301: 2, 1701: 1, 1001: 1 }, atOnce: true },
  { id: 4, name: '元旦限时储值卡', category: 1, covers: ['card/gift-blue.svg'], values: { 50: 45 }, sold: -1 },
  { id: 5, name: '夏日洗护兑换卡', category: 3, covers: ['card/gift-leaf.svg'], price: 59, goods: { 2301: 1 }, closed: true },
  { id: 6, name: '狗狗散步装备卡', category: 3, covers: ['card/gift-leaf.svg'], price: 128, goods: { 1101: 1, 1201: 2 } },
  { id: 7, name: '日常储值卡', category: 1, covers: [], values: { 50: 50, 500: 480 }, own: true },
]
