import type { Amount } from '@/utils/money'
import { apiClient, path, type PageQuery, type RequestOptions } from '@/utils/request'

// Member cards and cards of points are sold, listed and activated alike: each feature answers below its own key.
export type CardKey = 'svip_card' | 'ai_member_card' | 'ai_point_card'

type Id = number | string

export interface CardBenefit {
  name: string
  /** "200积分" */
  value?: string
  desc?: string
  /** The plan that brings it; empty: all of them. */
  spec_name?: string
}

/** One way to buy a card: for a month, for a year, with so many points. */
export interface CardPlan {
  spec_id: number
  spec_name: string
  price: Amount
  original_price?: Amount
  /** What it brings: days of membership, or points. */
  days?: number
  point?: number
}

export interface Card {
  card_id: number
  card_name: string
  image?: string
  benefits?: CardBenefit[]
  specs: CardPlan[]
}

export interface HeldCard {
  card_id: number
  card_name: string
  spec_name?: string
  expire_time?: string
}

export interface CardSummary {
  /** In force. */
  near_card?: HeldCard | null
  /** The one after it. */
  next_card?: HeldCard | null
  /** The one that ends last. */
  far_card?: HeldCard | null
  /** Codes of what AI cards unlock. */
  ai_functions?: unknown
}

export interface CardChoice {
  card_id: number
  spec_id: number
  /** Who shared the card. */
  invite_member_id?: Id
}

export interface CardOrder {
  id: number
  member_id?: Id | null
  order_no?: string
  card_name?: string
  spec_name?: string
  /** 0 awaits payment, 1 is paid, 2 closed. */
  status: number | string
  order_money: Amount
  pay_money?: Amount
  create_time?: string
  pay_time?: string
  start_time?: string
  expire_time?: string
  /** As they were bought. */
  benefits?: CardBenefit[]
  /** With either of them it is paid through Apple: "pending_verify", "fulfilled", "refunded". */
  iap_state?: string
  iap_phase?: string
}

export interface CardOrderQuery extends PageQuery {
  /** Empty for all. */
  status: string
  /** The first and the last day, or none. */
  create_time: string[]
}

/** What a card is activated with. */
export interface CardSecret {
  card_no: string
  password: string
}

export const getCards = (key: CardKey) => apiClient.getList<Card>(path`${key}/card`)

/** Those that can be bought: without a plan there is nothing to pay for. */
export const getCardsForSale = async (key: CardKey) => ((await getCards(key)).data ?? []).filter(({ specs }) => specs?.length)

/** What the member holds; nobody asks for cards of points, which are used up at once. */
export const getCardSummary = (key: Exclude<CardKey, 'ai_point_card'>, options?: RequestOptions) =>
  apiClient.get<CardSummary>(path`${key}/card/my_summary`, {}, options)

/** Makes the order; the card comes once it is paid. */
export const addCardOrder = (key: CardKey, choice: CardChoice) => apiClient.make<{ order_id: number }>(path`${key}/order`, choice)

export const getCardOrders = (key: CardKey, query: CardOrderQuery) => apiClient.getPage<CardOrder>(path`${key}/order`, query)

export const getCardOrder = (key: CardKey, id: Id, options?: RequestOptions) =>
  apiClient.get<CardOrder>(path`${key}/order/${id}`, {}, options)

/** The card behind a shared link. */
export const decryptShareCode = (key: CardKey, share_code: string) =>
  apiClient.get<CardSecret>(path`${key}/card_secret/decrypt_share_code`, { share_code })

/** Tells whose shared card the member has opened. */
export const bindSharedCard = (key: CardKey, card_no: string) =>
  apiClient.post(path`${key}/card_secret/bind_share`, { card_no }, { silentFailure: true })

export const activateCard = (key: CardKey, secret: CardSecret) => apiClient.post(path`${key}/card_secret/activate`, secret)
