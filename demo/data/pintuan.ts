/** A goods that is bought in groups. Its SKUs keep the ids that they have in the shop. */
export interface GroupOffer {
  id: number
  goods: number
  /** Of the usual price, for a group of each level: .8 is a fifth off. */
  rates: number[]
  /** Members that a group of each level needs. */
  sizes: number[]
  /** Who opens a group pays one yuan less. */
  leaderDiscount: boolean
  /** Pieces in one order, and for one member in all; 0: as many as there are. */
  perOrder: number
  perMember: number
  /** Members who had bought before this visit. */
  gone: number
  status: 'wait' | 'process' | 'end'
  /** Days from now. */
  ends: number
  /** The design that draws its page, and what falls over the page of the banner. */
  design: 'DIY_PINTUAN_GOODS_DETAIL' | 'DIY_PINTUAN_BANNER_GOODS_DETAIL'
  effect: string
}

type Draft = Pick<GroupOffer, 'goods' | 'rates' | 'sizes'> & Partial<GroupOffer>

const drafts: Draft[] = [
  // Two rows of specs.
  { goods: 18, rates: [0.8], sizes: [3], leaderDiscount: true, perOrder: 2, perMember: 3, gone: 46 },
  { goods: 4, rates: [0.9, 0.8, 0.7], sizes: [2, 3, 5], gone: 118, design: 'DIY_PINTUAN_BANNER_GOODS_DETAIL', effect: 'red_packet' },
  { goods: 20, rates: [0.7], sizes: [5], status: 'wait', ends: 9, gone: 0 },
  { goods: 9, rates: [0.6], sizes: [2], status: 'end', ends: -1, gone: 302 },
  // With codes for the store.
  { goods: 25, rates: [0.75], sizes: [2], perMember: 5, gone: 37 },
  { goods: 13, rates: [0.7], sizes: [2], perOrder: 5, gone: 264 },
  { goods: 3, rates: [0.75], sizes: [3], gone: 530, ends: 0.4 },
  { goods: 17, rates: [0.8], sizes: [2], gone: 71 },
  { goods: 22, rates: [0.6], sizes: [10], gone: 95, design: 'DIY_PINTUAN_BANNER_GOODS_DETAIL', effect: 'firecrackers' },
  { goods: 12, rates: [0.7, 0.6], sizes: [2, 4], gone: 12 },
]

export const groupOffers = drafts.map((draft, index): GroupOffer => ({
  id: index + 1, leaderDiscount: false, perOrder: 0, perMember: 0, gone: 0, status: 'process', ends: 3.2, design: 'DIY_PINTUAN_GOODS_DETAIL', effect: '', ...draft,
}))

/** People who are in groups without an account of their own here. */
export const strangers = ['栗子妈', '阿布的爸爸', '糯米团', '南瓜与狗', '冬瓜不吃瓜', '一只名字特别长的布偶猫和它的铲屎官'].map((nickname, index) => ({
  member_id: 900 + index, nickname, headimg: `upload/people/member-${index % 6 + 1}.svg`,
}))
