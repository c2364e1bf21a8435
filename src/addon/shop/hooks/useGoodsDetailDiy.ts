/*
 * Connects the shop's goods page to the shared goods loader by telling it which query keys to
 * pass, how to fetch and reshape the reply, and what to use as title and share card. The newcomer
 * price type is written out for the server and shortened again for links, so both directions have
 * to agree.
 */
import { useGoodsLoader } from '@/diy/goods/useGoodsLoader'
import { resolveImageUrl } from '@/utils/address'
import { loadAhead } from '@/routing/ahead'
import { getToken, type LoadQuery } from '@/routing/currentPage'
import { browseGoods, getGoodsDetail, type GoodsDetailReply } from '../goodsDetail'
import { type ShopGoodsDetailData, useShopGoodsDetailStore } from '../stores/goodsDetail'

const NEWCOMER = 'newcomer_discount'

/** Links write the newcomer price short. */
const typeOf = ({ type }: LoadQuery) => (type === 'nd' ? NEWCOMER : type)

/**
 * Splits the comma text of images, so "a.jpg,,b.jpg" gives two addresses and a missing one gives
 * an empty list. `is_sent` has to look at the reply's own delivery types, because `Object.values`
 * drops the keys and with them "virtual".
 */
const readGoods = ({ goods, ...reply }: GoodsDetailReply): ShopGoodsDetailData => ({
  ...reply,
  goods: {
    ...goods,
    goods_image: (goods.goods_image ?? '').split(',').filter(Boolean).map(resolveImageUrl),
    delivery_type_list: Object.values(goods.delivery_type_list ?? {}),
    is_sent: !('virtual' in (goods.delivery_type_list ?? {})),
  },
})

/** The shop's goods page: one goods and the design that draws it. */
export function useGoodsDetailDiy({ name }: { name: string }) {
  return useGoodsLoader<GoodsDetailReply, ShopGoodsDetailData>({
    name,
    store: useShopGoodsDetailStore(),
    keys: { goods_id: undefined, sku_id: undefined, type: undefined },
    load: query => loadAhead(getGoodsDetail, { ...query, type: typeOf(query) }),
    design: reply => reply.diy_detail_info,
    record: readGoods,
    title: ({ goods }) => goods.goods_name,
    share: ({ goods }) => ({ title: goods.goods_name, desc: goods.sub_title, url: goods.goods_cover_thumb_mid }),
    parameter: ({ goods_id, sku_id, type }) => ({ goods_id, sku_id, type: type === NEWCOMER ? 'nd' : type }),
    hidden: [
      'ShopGoodsDetailBottom', 'ShopGoodsDetailDesc', 'ShopGoodsDetailAttr', 'ShopGoodsDetailEvaluate',
      'ShopGoodsDetailSow', 'ShopGoodsDetailPurchaseService', 'ShopGoodsDetailBasicInfo',
    ],
    loaded: ({ goods }) => {
      // Visits are recorded for signed-in members only, and a failed record is ignored.
      if (getToken()) browseGoods(goods.goods_id).catch(() => {})
    },
  })
}
