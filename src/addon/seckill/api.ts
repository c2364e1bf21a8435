import type { Buyer } from '@/kits/activity/activity'
import type { ServiceSettings } from '@/kits/effects/onlineService'
import type { SpecRow } from '@/kits/sku/offer'
import type { DiyPageInfo } from '@/diy/design'
import type { Amount } from '@/utils/money'
import { apiClient, path, type PageQuery, type RequestOptions } from '@/utils/request'
import type { SlotReply } from './slots'

export const SECKILL_GOODS = '/addon/seckill/pages/goods/detail'

export interface SeckillSku {
  sku_id: number
  sku_spec_format?: string
  sku_image?: string
  /** The regular price, and that of the sale on the goods page and in lists. */
  price: Amount
  seckill_show_price: Amount
  seckill_price: Amount
  /** Pieces left for the sale, pieces sold, and pieces put on sale. */
  seckill_stock: Amount
  order_num?: Amount
  sum_stock?: Amount
  /** Pieces for one member and in one order, 0: no limit; and how many the member has had. */
  sum_num?: Amount
  once_num?: Amount
  member_order_num?: Amount
  /** 1: takes part in the sale. */
  is_join?: Amount
}

export interface SeckillReply {
  goods_id: number
  seckill_id: number
  name: string
  sub_title?: string
  unit?: string
  cover?: string
  goods_cover?: string
  goods_cover_thumb_mid?: string
  goods_image_thumb_big?: string[] | null
  goods_video?: string
  image_size?: PictureSize | null
  bg_image_size?: PictureSize | null
  views?: Amount
  member_num?: Amount
  order_num?: Amount
  /** HTML. */
  desc?: string
  refund_type_name?: string
  expire_desc?: string
  form_id?: Amount
  spec?: SpecRow[] | null
  skuList?: SeckillSku[] | null
  defaultSku?: SeckillSku | null
  seckill?: {
    /** 0: not opened yet, 1: running, any other: ended or withdrawn. */
    status: Amount
    bg_image?: string
    bg_music_url?: string
    bg_effect_child_type?: string
    /** HTML. */
    seckill_remark?: string
  } | null
  seckill_time?: SlotReply | null
  goods?: { poster_id?: Amount } | null
  share_keyword?: Record<string, string> | null
  diy_detail_info?: Partial<DiyPageInfo>
}

/** A goods in lists. */
export interface SeckillRow {
  seckill_id: number
  name: string
  sub_title?: string
  unit?: string
  goods_cover_thumb_small?: string
  defaultSku: Pick<SeckillSku, 'sku_id' | 'price' | 'seckill_price' | 'order_num' | 'sum_stock' | 'sum_num'>
  /** Only when it was asked for. */
  seckill_time?: SlotReply | null
}

/** Which goods a widget wants: so many of all, those of slots, or chosen ones. What it doesn't use is the empty text. */
export interface SeckillChoice { num: Amount; time_id: Amount | Amount[]; goods_id: Amount | Amount[] }

interface PictureSize { width?: Amount; height?: Amount }

export interface SeckillConfig extends ServiceSettings {
  /** Texts of a share, with marks such as "{{商品名称}}". */
  title?: string
  desc?: string
  /** The rules, and the picture above the list of goods. */
  active_desc?: string
  adv_image?: string
}

export const getSeckillConfig = () => apiClient.get<SeckillConfig>(path`seckill/config`)

/** The slots of the day. */
export const getSeckillSlots = () => apiClient.getList<SlotReply>(path`seckill/time`)

/** With broken rows, too: the list that leaves them out has to count them. */
export const getSlotGoods = (id: Amount, page: PageQuery) => apiClient.getPage<SeckillRow>(path`seckill/timeGoods/${id}`, { ...page, id })

export async function getSeckillGoods(choice: SeckillChoice & { show_time?: 0 | 1 }) {
  const reply = await apiClient.getList<SeckillRow>(path`seckill/getGoods`, choice)
  // One that comes without its SKU has neither price nor page; the others stand.
  return { ...reply, data: reply.data.filter(({ defaultSku }) => defaultSku) }
}

/** How many members buy these goods, with portraits of some. */
export const getSeckillMembers = (choice: SeckillChoice) =>
  apiClient.get<{ member_num?: Amount; headimg?: string[] | Record<string, string> | null }>(path`seckill/statGoods`, choice)

/** The marks in the texts of a share, by what they stand for. */
export const getShareKeywords = () => apiClient.get<Record<string, string>>(path`seckill/getShareKeyword`)

/** Nothing when it isn't in the sale. */
export const getSeckillDetail = (query: { time_id?: string; sku_id?: string; seckill_id?: string }, options?: RequestOptions) =>
  apiClient.get<SeckillReply>(path`seckill/goods/detail`, query, options)

/** Refused when so many can't be bought. */
export const checkSeckillGoods = (goods_id: number, num: number) => apiClient.get(path`seckill/goods/check`, { goods_id, num }, { asked: true })

export const getSeckillBuyers = (place: 'barrage' | 'panel', query: { time_id: Amount; goods_id: number; seckill_id: number; limit: number }) =>
  apiClient.getList<Buyer>(place === 'panel' ? path`seckill/goods/buyer` : path`seckill/goods/barrage`, query)
