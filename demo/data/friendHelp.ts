/** A goods whose price falls while friends help. Its SKUs keep the ids that they have in the shop. */
export interface HelpOffer {
  id: number
  goods: number
  /** "help": each level has its price. "bargain": every help cuts a piece off, down to the price of the only level. */
  type: 'help' | 'bargain'
  /** Helps that a level takes, and its part of the usual price; the lowest first. */
  levels: [helps: number, rate: number][]
  /** Who begins may help, too. */
  self: boolean
  /** Pieces at the usual price in one order, and at a lowered price for one member in all; 0: as many as there are. */
  perOrder: number
  perMember: number
  /** How many launches of others a member can help; 0: all. */
  helps: number
  /** Members who had begun before this visit. */
  gone: number
  status: 'wait' | 'process' | 'end'
  /** Days from now. */
  ends: number
  /** The design that draws its page, and what falls over the page of the banner. */
  design: 'DIY_FRIEND_HELP_GOODS_DETAIL' | 'DIY_FRIEND_HELP_ACTIVITY_GOODS_DETAIL'
  effect: string
}

type Draft = Pick<HelpOffer, 'goods' | 'type' | 'levels'> & Partial<HelpOffer>

const drafts: Draft[] = [
  { goods: 2, type: 'help', levels: [[1, 0.9], [2, 0.75], [4, 0.5]], perOrder: 2, gone: 46 },
  { goods: 4, type: 'bargain', levels: [[3, 0.6]], gone: 118 },
  { goods: 20, type: 'help', levels: [[2, 0.8], [5, 0.6]], status: 'wait', ends: 9 },
  { goods: 9, type: 'bargain', levels: [[5, 0.4]], status: 'end', ends: -1, gone: 302 },
  // With codes for the store.
  { goods: 25, type: 'help', levels: [[3, 0.6]], gone: 37 },
  { goods: 18, type: 'help', levels: [[2, 0.85], [5, 0.6]], self: true, gone: 64, design: 'DIY_FRIEND_HELP_ACTIVITY_GOODS_DETAIL', effect: 'red_packet' },
  { goods: 10, type: 'bargain', levels: [[8, 0.1]], self: true, gone: 530, design: 'DIY_FRIEND_HELP_ACTIVITY_GOODS_DETAIL', effect: 'firecrackers' },
  { goods: 21, type: 'help', levels: [[2, 0.9], [4, 0.8], [6, 0.7], [8, 0.5]], gone: 71 },
  { goods: 7, type: 'bargain', levels: [[3, 0.5]], gone: 95 },
  { goods: 19, type: 'help', levels: [[1, 0.9], [3, 0.7]], helps: 1, gone: 12, ends: 0.4 },
  { goods: 13, type: 'bargain', levels: [[2, 0.5]], perMember: 1, gone: 264 },
  { goods: 16, type: 'help', levels: [[2, 0.7]], gone: 33 },
  { goods: 12, type: 'bargain', levels: [[2, 0.6]], gone: 21 },
]

export const helpOffers = drafts.map((draft, index): HelpOffer => ({
  id: index + 1, self: false, perOrder: 0, perMember: 0, helps: 0, gone: 0, status: 'process', ends: 3.2, design: 'DIY_FRIEND_HELP_GOODS_DETAIL', effect: '', ...draft,
}))
