import type { Amount } from '@/utils/money'
import { apiClient, path, type PageQuery, type RequestOptions } from '@/utils/request'

export const GIFTCARDS = '/addon/shop_giftcard/pages'
export const CATALOGUE = `${GIFTCARDS}/list`

/** What the server sets or leaves empty. */
type Flag = number | string | boolean | null

/** "balance": its value goes to the member's balance. "goods": it is exchanged for goods. */
export type CardKind = 'balance' | 'goods'
/** "all": the listed goods, each in its own number. "diy": so many pieces of the holder's choice. */
export type GoodsScope = 'all' | 'diy'

/** A kind of card as the catalogue lists it. */
export interface GiftcardRow {
  giftcard_id: number
  card_name: string
  card_right_type: CardKind
  /** Pictures, joined by commas; the first is shown. */
  cover?: string
}

export interface GiftcardInfo {
  giftcard_id: number
  card_name: string
  card_right_type: CardKind
  card_right_type_name?: string
  /** 1 on sale, 0 no longer. */
  status: Amount
  /** "date": on sale until `validity_time`. */
  validity_type?: string
  validity_time?: string
  /** The covers to choose from. */
  material_list?: { material_id: Amount; url?: string }[] | null
  /** The values to choose from, and what they cost. */
  balance_json?: { balance: Amount; price: Amount }[] | null
  /** Of a card for goods. */
  card_price?: Amount
  card_goods_type?: GoodsScope
  card_goods_count?: Amount
  goods_sku_list?: {
    sku_id: number
    num?: Amount
    sku?: { sku_image?: string; sku_name?: string; price?: Amount }
    goods?: { goods_name?: string }
  }[] | null
  /** HTML, as is `card_desc`. */
  instruction?: string
  card_desc?: string
}

export interface GiftcardCategory { category_id: number; category_name: string }

/** Which card is bought, and how many. */
export interface GiftcardChoice {
  giftcard_id: Amount
  num: number
  /** The chosen value; empty for cards that are exchanged for goods. */
  balance: Amount
  /** The chosen cover. */
  material_id: Amount
}

export interface PricedGiftcard {
  order_key: string
  goods_data: { card_name: string; card_cover?: string; card_right_type: CardKind; balance?: Amount; card_price: Amount; num: Amount }
  basic: { order_money: Amount }
}

export interface GiftcardOrder {
  order_id: number
  order_no: string
  /** Trade type for paying. */
  order_type: string
  /** 1 to pay, 2 done, -1 closed. */
  status: Amount
  status_name: string
  giftcard_id: number
  card_right_type: CardKind
  card_right_type_name?: string
  body: string
  card_cover?: string
  balance?: Amount
  card_price: Amount
  num: Amount
  order_money: Amount
  create_time: string
  out_trade_no?: string
  pay?: { type_name: string; pay_time: string }
  member_remark?: string
  /** Cards of this order that the buyer still has. */
  have_count?: Amount
}

/** "to_use": as it came, and can be given away. "can_use": can still be used, but no longer given. */
export type CardStatus = 'to_use' | 'can_use' | 'used' | 'invalid'

/** One of the goods that a held card is exchanged for. */
export interface HeldCardGoods {
  sku_id: number
  sku_image?: string
  goods_name: string
  sku_name?: string
  price: Amount
  /** Pieces of this SKU, where the card names them. */
  total_num?: Amount
  use_num?: Amount
  /** 0: sold out. */
  stock?: Amount
  /** 0 or empty: no longer sold. */
  status?: Flag
}

/** A card that a member holds. */
export interface HeldCard {
  card_id: number
  card_no: string
  card_cover?: string
  balance?: Amount
  status: CardStatus
  /** Pieces of the holder's choice, and those already taken. */
  total_num?: Amount
  use_num?: Amount
  giftcard: {
    card_name: string
    card_right_type: CardKind
    card_right_type_name?: string
    card_goods_type?: GoodsScope
    /** "all": whatever is left has to be taken in one order. */
    delivery_way?: string
    is_give?: Flag
    instruction?: string
    card_desc?: string
  }
  cardGoods?: HeldCardGoods[] | null
  /** Who gave it, in the list of received cards. */
  record_info?: { fromMember?: CardPerson }
}

export interface CardPerson { headimg?: string; nickname?: string }

/** An entry of the card bag: one card, or a bag of several that came together. */
export interface BagEntry {
  /** "group": a bag. */
  tag?: string
  card_id?: number
  card_bag_id?: number
  card_cover?: string
  card_right_type: CardKind
  card_right_type_name?: string
  balance?: Amount
  card_no?: string
  /** The state that was asked for; empty: all. */
  status: CardStatus | ''
  total_count: Amount
  to_use_count: Amount
  can_use_count: Amount
  used_count: Amount
  invalid_count: Amount
  is_give?: Flag
}

/** What is sent to prepare a gift; `give_id` 0 begins a new one. */
export interface GiveRequest {
  card_id: Amount
  card_bag_id: Amount
  give_id: Amount
  blessing: string
  blessing_id: Amount
  give_num: Amount
  limit_num: Amount
}

export interface PreparedGive {
  give_id: number
  card_cover?: string
  balance?: Amount
  status: CardStatus
  /** Cards of the bag that can be given. */
  to_use_count?: Amount
  giftcard: {
    card_right_type: CardKind
    card_right_type_name?: string
    blessing_json?: { id: Amount; blessing: string }[] | null
    is_give?: Flag
    poster_id?: Amount
  }
}

/** A gift as the friend sees it who opens its link. */
export interface GiveRecord {
  /** "receive_finish": nothing is left, and `message` says so. */
  give_status: string
  message?: string
  member: CardPerson
  card_info: { card_cover?: string; giftcard: { card_name: string; card_right_type: CardKind } }
  blessing?: string
  give_num: Amount
  /** Cards that one member may take. */
  limit_num: Amount
  total_receive_num: Amount
  total_leave_num: Amount
  /** Cards that this member has taken. */
  receive_num: Amount
  /** "my": this member may open the bag behind it. */
  to_have?: string
  card_bag_id?: number
}

/** A card that the member has given away, and who has it now. */
export interface GivenCard {
  member_card_id: number
  card_info: Pick<HeldCard, 'card_cover' | 'card_no' | 'balance'> & { giftcard: Pick<HeldCard['giftcard'], 'card_name' | 'card_right_type' | 'card_right_type_name'> }
  give?: { blessing?: string }
  giveMember?: CardPerson
}

export interface SkuNumber { sku_id: number; num: number }

export interface GiftcardOrderRequest { order_key?: string; member_remark?: string; giftcard_data: GiftcardChoice }

const root = 'shop_giftcard'

export const giftcardApi = {
  getGiftcardComponents: (query: { num: Amount; giftcard_ids: Amount[] | ''; category_id: Amount; order?: string }) =>
    apiClient.getList<GiftcardRow>(path`${root}/giftcard/components`, query),
  getGiftcardCategories: () => apiClient.get<Record<string, GiftcardCategory>>(path`${root}/category`),
  getGiftcards: (query: PageQuery & { category_id: Amount }) => apiClient.getPage<GiftcardRow>(path`${root}/giftcard`, query),
  getGiftcard: (id: Amount) => apiClient.get<GiftcardInfo>(path`${root}/giftcard/${id}`),
  priceGiftcard: (order: GiftcardOrderRequest) => apiClient.get<PricedGiftcard>(path`${root}/order_create/calculate`, order, { asked: true }),
  createGiftcardOrder: (order: GiftcardOrderRequest) => apiClient.make<{ order_id: number; trade_type: string }>(path`${root}/order_create/create`, order),

  getGiftcardOrderStatus: () => apiClient.get<Record<string, { name: string; status: Amount }>>(path`${root}/order/status`),
  getGiftcardOrders: (query: PageQuery & { status: string }) => apiClient.getPage<GiftcardOrder>(path`${root}/order`, query),
  getGiftcardOrder: (id: Amount) => apiClient.get<GiftcardOrder>(path`${root}/order/${id}`),
  closeGiftcardOrder: (id: Amount) => apiClient.put(path`${root}/order/close/${id}`, {}, { showSuccessMessage: true }),

  /** The word of each state, and its label. */
  getGiftcardCardStatus: () => apiClient.get<Partial<Record<CardStatus, string>>>(path`${root}/card/status`),
  getBagEntries: (query: PageQuery & { status: string }) => apiClient.getPage<BagEntry>(path`${root}/card/bag`, query),
  getHeldCards: (query: PageQuery & { status: string; card_bag_id: Amount; order_id: Amount }) => apiClient.getPage<HeldCard>(path`${root}/card/list`, query),
  getGiftcardCard: (id: Amount, options?: RequestOptions) => apiClient.get<HeldCard>(path`${root}/card/${id}`, {}, options),

  // To prepare a gift binds nobody: the card stays with its holder until a friend takes it.
  giveGiftcard: (give: GiveRequest) => apiClient.post<PreparedGive>(path`${root}/card/give`, give, { write: false }),
  giveGiftcardBatch: (give: GiveRequest) => apiClient.post<PreparedGive>(path`${root}/card/give_batch`, give, { write: false }),
  getGivenCards: (query: PageQuery) => apiClient.getPage<GivenCard>(path`${root}/member_records/give`, query),
  getGivenCard: (id: Amount) => apiClient.get<GivenCard>(path`${root}/member_records/give/${id}`),

  getGive: (id: Amount, options?: RequestOptions) => apiClient.get<GiveRecord>(path`${root}/card/give/${id}`, {}, options),
  receiveGiftcard: (give: { give_id: Amount }) => apiClient.post(path`${root}/card/receive`, give),
  getReceivedCards: (query: PageQuery & { status: string }) => apiClient.getPage<HeldCard>(path`${root}/member_records/receive`, query),

  /** Credits the value of a card to the member's balance. */
  useGiftcardBalance: (card: { card_id: Amount }) => apiClient.post(path`${root}/records/use/balance`, card),
  /** Gives what the shop's checkout opens with. Nothing is taken from the card before there is an order. */
  useGiftcardGoods: (exchange: { card_id: Amount; sku_data: SkuNumber[] }) => apiClient.post<object | null>(path`${root}/records/use/goods`, exchange, { write: false }),

  getGiftcardConfig: () => apiClient.get<{ banner?: string; tips?: string }>(path`${root}/config`),
  activateGiftcard: (card: { card_no: string; card_key: string }) => apiClient.post(path`${root}/card/activate`, card),
}
