import type { PosterProps } from '@/components/sheet/sharePoster'
import type { ServiceSettings } from '@/kits/effects/onlineService'
import type { ActivityEffectsProps } from '@/kits/effects/settings'
import type { SkuOffer, SkuOption, SkuOrder } from '@/kits/sku/offer'
import { defineGoodsStore } from '@/diy/goods/store'
import type { GoodsLoader } from '@/diy/goods/useGoodsLoader'
import type { LoginBackTarget } from '@/routing/loginBack'
import type { Stage } from './stages'

/** The server's record of a goods. Only the activity's own functions look into it. */
export interface Goods {
  /** Id of the SKU that was chosen in the sheet. */
  chosen?: number | string
}

/** What the sheet was opened for. It keeps this, whatever the page loads meanwhile. */
export interface Purpose {
  /** At the activity's price, alone at the regular one, or only to choose the SKU. */
  type: 'buy_now' | 'buy_now_single' | ''
  /** The group that is joined, with the level of its size; without one the purchase opens a group. */
  group?: { id: number | string; level?: number | string }
  /** The size of the group that is opened, where there are several. */
  level?: number | string
}

/** What an activity adds to the sheet: beside the price, and above the specs. It may change the purpose. */
export interface SkuSlots {
  price?: (given: { sku: SkuOption; purpose: Purpose }) => unknown
  rows?: (given: { sku: SkuOption; purpose: Purpose }) => unknown
}

export type Buyer = NonNullable<ActivityEffectsProps['buyers']>[number]

/** A picture that is as wide as the screen; `ratio` is its height by its width. */
export interface WidePicture { image?: string; ratio?: number }

/** A goods as the widgets of its page draw it, with the SKU that is shown. */
export interface GoodsView {
  id: number | string
  name: string
  subTitle?: string
  unit: string
  images: string[]
  /** Of the pictures: height by width. */
  ratio?: number
  video?: string
  /** The page opens with the film instead of the pictures. */
  videoFirst?: boolean
  cover?: string
  /** What the other design has in place of the pictures. */
  banner?: WidePicture
  music?: string
  effect?: string

  /** Absent for a goods without its SKUs. */
  price?: number | string
  oldPrice?: number | string
  /** What the price asks for: "3人团". */
  mark?: string
  /** What makes the price special, where the activity has no word for it: "最高省20元". */
  priceTag?: string
  /** What the way to this price is called, where the activity has several: "发起砍价". */
  buyName?: string
  stock: number
  soldOut: boolean
  /** Values of the shown SKU, joined by ","; empty for a goods of one form. */
  spec: string
  /** Pieces of the shown SKU. */
  sold: number
  /** How often the goods was looked at, who takes part, and how much they have ordered. */
  views: number
  members: number
  orders: number
  /** Portraits of some who take part; left out where the server doesn't name them. */
  people?: (string | undefined)[]
  stages: Stage[]

  /** HTML, as are the notes on the purchase. */
  description?: string
  notes?: string
  /** "随时退" */
  guarantee?: string
  /** Until when the codes of an order can be used. */
  validity?: string

  /** Its page, with all that it takes to come back to this goods. */
  page: LoginBackTarget
  poster: Pick<PosterProps, 'posterId' | 'posterType' | 'posterParam'>
}

/** What the pages, the sheet and the widgets of an activity ask it for. */
export interface Activity {
  /** Also names its pages, requests, settings ("seckillTitle") and stored order ("seckill0rderCreateData"). */
  key: 'seckill' | 'pintuan' | 'friend_help'
  /** `useGoodsLoader` with this activity's `GoodsKind`. */
  useLoader(): GoodsLoader
  view(goods: Goods): GoodsView
  /** The SKUs at the price and within the limits of this purchase. */
  offer(goods: Goods, purpose: Purpose): SkuOffer
  /** Whether a guest could have this, told before they log in for it, where the server tells guests. Otherwise as `buy`. */
  admits?(goods: Goods, purpose: Purpose): Promise<boolean | undefined>
  /** Asks the server, then leads on, as a rule to the checkout. Otherwise the sheet stays open: false when it was refused, nothing when nobody answered. */
  buy(goods: Goods, order: SkuOrder, purpose: Purpose): Promise<boolean | undefined>
  /** Who bought last: for the barrage over the page, or for the portraits of the panel. */
  buyers(goods: Goods, limit: number, place: 'barrage' | 'panel'): Promise<Buyer[]>
  /** The page where members follow what they take part in. */
  mine?: string
  /** How members reach the people behind it. */
  service(): Promise<ServiceSettings>
}

/** The goods of the page on top, whichever activity it belongs to. */
export const useActivityGoodsStore = defineGoodsStore<Goods>('activityGoods')
