import { defineStore } from 'pinia'
import { shallowRef } from 'vue'

/** Widgets ask their page for its sheets by setting these. */
export interface GoodsRequests {
  isOpenSkuBuy: boolean
  /** What the chosen SKU is wanted for. */
  skuBuyType: string
  isOpenSharePoster: boolean
}

export interface GoodsStore<Goods extends object> {
  goodsDetail: Partial<Goods & GoodsRequests>
  /** The page whose goods this is. */
  holder: symbol | undefined
  /** Lays the fields over the goods, or puts them in its place. */
  setGoodsDetail: (patch: Partial<Goods & GoodsRequests>, replace?: boolean) => void
  removeGoodsDetail: () => void
}

/** The goods of the goods page on top; each kind of goods page has a store of its own. */
export const defineGoodsStore = <Goods extends object>(id: string) =>
  defineStore(id, () => {
    const goodsDetail = shallowRef<Partial<Goods & GoodsRequests>>({})
    const holder = shallowRef<symbol>()

    function setGoodsDetail(patch: Partial<Goods & GoodsRequests>, replace = false) {
      goodsDetail.value = replace ? patch : { ...goodsDetail.value, ...patch }
    }

    function removeGoodsDetail() {
      goodsDetail.value = {}
      holder.value = undefined
    }

    return { goodsDetail, holder, setGoodsDetail, removeGoodsDetail }
  })
