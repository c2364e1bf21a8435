import type { CardKey } from '@/api/cards'
import type { AgreementKey } from '@/api/site'
import type { ApiResponse } from '@/utils/request'
import type { PaymentPopup } from '../pay/payment'

/** Pays in place of `PayPopup`, and tells on the page how that goes. */
export interface CardPayment extends PaymentPopup {
  readonly busy: boolean
  /** What the member reads about the payment under way; empty without one. */
  readonly text: string
  /** Something is paid and not confirmed yet: until then nothing else can be bought. */
  readonly waits: boolean
  /** Rises when the member's cards may have changed. */
  readonly changes: number
  /** Why a plan at this price can't be bought here; empty when it can. */
  refusal(price: number | string): string
  /** Looks for what was paid before, and goes on looking; the answer ends that. */
  watch(): () => void
  /** The same because the member asks for it. */
  restore(): Promise<void>
}

/** What makes the cards of one feature differ from another's. */
export interface CardFeature {
  /** Names its requests, its trades, its posters and the source of its shared links. */
  key: CardKey
  agreement: AgreementKey
  /** What a plan brings: time as a member, or points. */
  brings: 'days' | 'point'
  /** Names of its pages below `card/`, where they differ. */
  records: 'record' | 'order'
  /** Keys of its messages that have other names: above the plans, and for who has no card. */
  texts: { open: string; none?: string }
  /** Reads the points that the member has, where its cards bring some. */
  points?: () => Promise<ApiResponse<{ total: number } | null>>
  /** The way of paying on this device, where it has one of its own. */
  payment?: () => CardPayment | undefined
  /** A purchase or an activation page opens: what is remembered about the member's cards may soon be wrong. */
  opened?: () => void
  /** The member has got a card. */
  gained?: () => void
}

/** One of its pages: `cardPage(svipCard, 'card/purchase')`. */
export const cardPage = ({ key }: Pick<CardFeature, 'key'>, page: string) => `/addon/${key}/pages/${page}`

export const recordsPage = (feature: CardFeature) => cardPage(feature, `card/${feature.records}`)
export const recordPage = (feature: CardFeature, id: number | string) => `${recordsPage(feature)}_detail?order_id=${id}`

/** The points of all AI cards, in one place. */
export const AI_POINTS = '/addon/ai_member_card/pages/card/point'
