/*
 * Keeps a shop goods' detail under the key 'shopGoodsDetail', with `goods_image` and
 * `delivery_type_list` typed as string arrays.
 */
import { defineGoodsStore } from '@/diy/goods/store'
import type { GoodsDetailReply, ShopGoods } from '../goodsDetail'

export interface ShopGoodsDetailData extends Omit<GoodsDetailReply, 'goods'> {
  goods: Omit<ShopGoods, 'goods_image' | 'delivery_type_list'> & { goods_image: string[]; delivery_type_list: string[]; is_sent: boolean }
}

export const useShopGoodsDetailStore = defineGoodsStore<ShopGoodsDetailData>('shopGoodsDetail')
