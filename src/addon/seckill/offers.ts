/*
 * Turns a flash-sale row into the offer that lists draw, with its sale price, limit, share sold
 * and page. Stages and the starting hour appear only when the row brings its slot along.
 */
import { shareGone, type ActivityOffer } from '@/kits/activity/offer'
import { translate } from '@/locale'
import { getSeckillDetail, SECKILL_GOODS, type SeckillRow } from './api'
import { readSlot, slotStages } from './slots'

/** A goods of a list, for the slot that people look at; without one its page finds the slot that matters. */
export function offerOf({ seckill_id, name, sub_title, unit = '', goods_cover_thumb_small, defaultSku, seckill_time }: SeckillRow, time_id?: number | string): ActivityOffer {
  // `defaultSku` must be there, or this throws. `getSeckillGoods` drops rows without one, but
  // `getSlotGoods` doesn't, so its rows have to be filtered before they get here.
  const { sku_id, price, seckill_price, order_num, sum_stock, sum_num } = defaultSku
  return {
    id: `${seckill_id}-${sku_id}`,
    name,
    note: sub_title,
    image: goods_cover_thumb_small,
    price: seckill_price,
    oldPrice: price,
    priceTag: translate('seckill.common.activity.price'),
    tags: Number(sum_num) ? [translate('seckill.common.limit', { n: Number(sum_num), unit })] : [],
    gone: shareGone(order_num, sum_stock),
    ...(seckill_time && { stages: slotStages(readSlot(seckill_time)), starts: seckill_time.start_time_format }),
    page: { url: SECKILL_GOODS, param: { sku_id, time_id, seckill_id } },
    goods: { load: getSeckillDetail, keys: ['time_id', 'sku_id', 'seckill_id'] },
  }
}
