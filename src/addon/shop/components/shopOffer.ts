import type { SkuOffer } from '@/kits/sku/offer'
import { translate } from '@/locale'
import { limitText, quantityLimits } from '../cart'
import type { GoodsDetailReply, ShopGoods } from '../goodsDetail'

export type OfferedGoods = Pick<GoodsDetailReply, 'sku_id' | 'skuList' | 'spec' | 'type'> & { goods: Omit<ShopGoods, 'goods_image' | 'delivery_type_list'> }

/** Without a purpose the sheet only chooses the SKU that the page shows. */
export type SkuPurpose = 'cart' | 'buy_now' | ''

/** The goods as the sheet offers it: at the price of this purchase, within the limits that the cart keeps too. */
export function shopOffer({ goods, skuList, spec = [], sku_id, type }: OfferedGoods, purpose: SkuPurpose = ''): SkuOffer {
  const { unit = '件' } = goods
  const notes = limitNotes(goods, unit)
  // The price of an activity is only had by buying at once: the cart knows nothing of it.
  const usual = purpose === 'cart' && !!type
  return {
    specs: spec,
    first: sku_id,
    cover: goods.goods_cover_thumb_mid,
    unit,
    form_id: goods.form_id,
    skus: skuList.map(sku => ({
      id: sku.sku_id,
      spec: sku.sku_spec_format ?? '',
      image: sku.sku_image,
      price: (usual ? sku.sale_price : sku.show_price) ?? sku.price ?? 0,
      stock: Number(sku.stock) || 0,
      max: quantityLimits(goods, sku.stock).max,
      min: Math.max(1, Number(goods.min_buy) || 1),
      notes: !usual && sku.show_type === 'newcomer_price' ? [...notes, translate('sku.newcomerOnce', { unit })] : notes,
      limitText: (end, num) => limitText(end, goods, sku.stock, num),
    })),
  }
}

function limitNotes({ is_limit, max_buy, min_buy, limit_type }: OfferedGoods['goods'], unit: string): string[] {
  const most = is_limit && Number(max_buy) ? [translate(Number(limit_type) === 1 ? 'sku.perOrder' : 'sku.perMember', { n: Number(max_buy), unit })] : []
  const least = Number(min_buy) > 1 ? [translate('sku.from', { n: Number(min_buy), unit })] : []
  return [...least, ...most]
}
