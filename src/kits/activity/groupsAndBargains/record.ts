import type { SkuOffer, SkuOption, SpecRow } from '@/kits/sku/offer'
import type { DiyPageInfo } from '@/diy/design'
import { translate } from '@/locale'
import type { Amount } from '@/utils/money'
import type { ApiResponse } from '@/utils/request'
import { shopMoment } from '@/utils/time'
import type { GoodsView } from '../activity'
import { limitsOf } from '../limits'
import type { Stage } from '../stages'

interface Person { headimg?: string }
interface PictureSize { width?: Amount; height?: Amount }

/** A SKU as group buying and bargains have it; their prices differ. */
export interface SoldSku<Prices = unknown> {
  id: number
  /** Of the same SKU in the shop. */
  sku_id: number
  goods_id?: number
  sku_image?: string
  /** Its values, joined by ",". */
  sku_spec_format?: string
  stock: Amount
  price_config: Prices & { original: Amount }
  /** Pieces in one order and for one member, 0: no limit; and how many the member has had. */
  order_limit_buy?: Amount
  member_limit_buy?: Amount
  member_buy_num?: Amount
}

export interface SoldGoods<Sku extends SoldSku = SoldSku> {
  id: number
  title: string
  sub_title?: string
  /** HTML. */
  desc?: string
  cover?: string
  cover_thumb_mid?: string
  cover_thumb_big?: string
  image_thumb_big?: string[] | null
  image_size?: PictureSize | null
  video?: string
  unit?: string
  stock: Amount
  sale_num?: Amount
  view_num?: Amount
  /** How many members take part. */
  member_num?: Amount
  /** Some of them, each under the name that the activity has for them. */
  member_list?: { member?: Person | null; launcher?: Person | null }[] | null
  original_price: Amount
  poster_id?: Amount
  spec_list?: SpecRow[] | null
  sku_list: Sku[]
  default_sku: Sku
}

/** An activity about one goods: the server's "pintuan_info" and "friend_help_info". */
export interface SoldActivity<Sku extends SoldSku = SoldSku> {
  id: number
  status: 'wait' | 'process' | 'end'
  end_time?: string
  type?: string
  form_id?: Amount
  /** HTML: what to know before buying. */
  desc?: string
  refund_type_name?: string
  expire_desc?: string
  banner?: string
  banner_size?: PictureSize | null
  bg_music_url?: string
  bg_effect_child_type?: string
  /** Stands here as well when the goods is to be opened on its film. */
  video?: string
  /** Either here or with the goods. */
  spec_list?: SpecRow[] | null
  unit?: string
  goods: SoldGoods<Sku>
  diy_detail_info?: Partial<DiyPageInfo>
}

export const amount = (value: unknown) => Number(value) || 0
const ratio = (size?: PictureSize | null) => amount(size?.height) / amount(size?.width) || undefined
const unitOf = ({ unit, goods }: SoldActivity) => unit || goods.unit || ''

/** A reply about an activity, `key`. What the server has written into the activity counts as what stands beside it. */
export const withInner = <Reply extends object>({ data, ...reply }: ApiResponse<Reply | null>, key: keyof Reply): ApiResponse<Reply | null> =>
  ({ ...reply, data: data ? { ...data, ...data[key] } : data })

/** Without its SKUs a goods is shown all the same, as one that is sold out. Call it when a goods arrives. */
export function withSkus<Activity extends SoldActivity>(activity: Activity): Activity {
  const { goods } = activity
  const sku_list = (goods.sku_list ?? []).filter(sku => sku?.price_config)
  const default_sku = goods.default_sku?.price_config ? goods.default_sku : sku_list[0] ?? { id: 0, sku_id: 0, stock: 0, price_config: { original: goods.original_price } }
  return { ...activity, goods: { ...goods, sku_list, default_sku } }
}

export const skuOf = <Sku extends SoldSku>({ goods }: SoldActivity<Sku>, id?: Amount): Sku =>
  goods.sku_list.find(sku => String(sku.id) === String(id)) ?? goods.default_sku

/** One that runs without a known end runs on. */
export function stagesOf({ status, end_time }: { status?: string; end_time?: string }): Stage[] {
  if (status === 'wait') return [{ state: 'soon' }]
  return status === 'process' ? [{ state: 'on', until: shopMoment(end_time) }, { state: 'over' }] : [{ state: 'over' }]
}

/** All that the widgets draw of such a goods, but what its activity alone knows. */
export function readView(activity: SoldActivity, sku: SoldSku): Omit<GoodsView, 'price' | 'page' | 'poster'> {
  const { goods } = activity
  return {
    id: activity.id,
    name: goods.title,
    subTitle: goods.sub_title,
    unit: unitOf(activity),
    images: goods.image_thumb_big ?? [],
    ratio: ratio(goods.image_size),
    video: goods.video,
    videoFirst: !!activity.video,
    cover: goods.cover_thumb_mid,
    banner: { image: activity.banner, ratio: ratio(activity.banner_size) },
    music: activity.bg_music_url,
    effect: activity.bg_effect_child_type,
    oldPrice: sku.price_config.original,
    stock: amount(goods.stock),
    soldOut: !goods.sku_list.some(({ stock }) => amount(stock) > 0),
    spec: sku.sku_spec_format ?? '',
    sold: amount(goods.sale_num),
    views: amount(goods.view_num),
    members: amount(goods.member_num),
    orders: amount(goods.sale_num),
    people: goods.member_list?.map(({ member, launcher }) => (member ?? launcher)?.headimg),
    stages: stagesOf(activity),
    description: goods.desc,
    notes: activity.desc,
    guarantee: activity.refund_type_name,
    validity: activity.expire_desc,
  }
}

/** Its SKUs. `priceOf` tells what one piece costs in this purchase; the limits hold unless it is made `alone`. */
export function readOffer<Sku extends SoldSku>(activity: SoldActivity<Sku>, shown: Sku, alone: boolean, priceOf: (sku: Sku) => Amount): SkuOffer {
  const { goods, spec_list, form_id } = activity
  const unit = unitOf(activity)
  return {
    specs: spec_list?.length ? spec_list : goods.spec_list ?? [],
    first: shown.id,
    cover: goods.cover,
    unit,
    form_id,
    usedFirst: true,
    overLimit: 'sku.limited',
    skus: goods.sku_list.map((sku): SkuOption => ({
      id: sku.id,
      spec: sku.sku_spec_format ?? '',
      image: sku.sku_image,
      price: alone ? sku.price_config.original : priceOf(sku),
      oldPrice: alone ? undefined : sku.price_config.original,
      stock: amount(sku.stock),
      ...(!alone && limitsOf({ perOrder: sku.order_limit_buy, perMember: sku.member_limit_buy, had: sku.member_buy_num }, unit)),
      limitText: (end, num) => (end === 'min' ? '' : translate(num >= amount(sku.stock) ? 'sku.overStock' : 'sku.limited')),
    })),
  }
}
