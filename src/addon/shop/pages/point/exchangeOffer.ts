import type { SkuOffer } from '@/kits/sku/offer'
import { translate } from '@/locale'
import type { ExchangeGoods } from '../../exchange'

const unitOf = ({ unit }: ExchangeGoods) => unit || '件'

/** Pieces that the member may still have of all that the shop gives them; endless without a limit. */
const ownShare = ({ member_limit_num, member_exchange_num }: ExchangeGoods) =>
  (Number(member_limit_num) ? Math.max(0, Number(member_limit_num) - Number(member_exchange_num ?? 0)) : Infinity)

/** Why nobody can exchange it now; empty when it can be. */
export function exchangeFault(goods: ExchangeGoods): string {
  if (!ownShare(goods)) return translate('limitReached', { limit: Number(goods.member_limit_num) })
  return goods.sku_list.some(({ stock }) => Number(stock) > 0) ? '' : translate('sku.soldOut')
}

export function limitNotes(goods: ExchangeGoods): string[] {
  const { limit_num, member_limit_num, member_exchange_num } = goods
  const unit = unitOf(goods)
  return [
    ...(Number(limit_num) ? [translate('limitTip', { limit: Number(limit_num), unit })] : []),
    ...(Number(member_limit_num) ? [translate('limitPersonTip', { limit: Number(member_limit_num), has: Number(member_exchange_num ?? 0), unit })] : []),
  ]
}

/** The goods as the SKU sheet offers it. `shown` is the SKU that the page shows. */
export function exchangeOffer(goods: ExchangeGoods, shown: number | string): SkuOffer {
  const max = Math.min(Number(goods.limit_num) || Infinity, ownShare(goods))
  const notes = limitNotes(goods)
  return {
    specs: goods.spec ?? [],
    first: shown,
    cover: goods.goods_cover_thumb_mid,
    unit: unitOf(goods),
    skus: goods.sku_list.map(({ sku_id, sku_spec_format = '', sku_image, price = 0, stock }) => ({
      id: sku_id,
      spec: sku_spec_format,
      image: sku_image,
      price,
      stock: Number(stock) || 0,
      max,
      notes,
      limitText: (end, num) => (end === 'min' ? '' : translate(num >= Number(stock) ? 'sku.overStock' : 'sku.overLimit')),
    })),
  }
}
