/*
 * Connects the flash sale to the shared activity pages through one `Activity` object. `useLoader`
 * fetches the goods and reshapes the reply into a `SeckillGoods` record, from which `view` and
 * `offer` derive what is drawn, while `buy` and `buyers` send its ids back to the server. `skuOf`
 * settles which SKU is meant, so the price on the page and the first choice in the sheet agree.
 * The stage depends on both the status of the sale and the hours of its slot.
 */
import { shallowRef } from 'vue'
import { useActivityGoodsStore, type Activity, type Goods } from '@/kits/activity/activity'
import { limitsOf } from '@/kits/activity/limits'
import { toCheckout } from '@/kits/activity/purchase'
import { stageAt, type Stage } from '@/kits/activity/stages'
import type { SkuOption } from '@/kits/sku/offer'
import { useGoodsLoader } from '@/diy/goods/useGoodsLoader'
import { translate } from '@/locale'
import { loadAhead } from '@/routing/ahead'
import { isRefusal } from '@/utils/request'
import {
  checkSeckillGoods, getSeckillBuyers, getSeckillConfig, getSeckillDetail, getShareKeywords, SECKILL_GOODS,
  type SeckillConfig, type SeckillReply, type SeckillSku,
} from './api'
import { readSlot, slotStages, type Slot } from './slots'

/**
 * The three omitted fields come back below in the form that `record` gives them: the slot is read,
 * and the SKUs are a list even when the server sends null.
 */
interface SeckillGoods extends Goods, Omit<SeckillReply, 'seckill_time' | 'skuList' | 'defaultSku'> {
  skuList: SeckillSku[]
  /** Absent when the server left the SKUs out: then the goods is shown as one that is sold out. */
  defaultSku?: SeckillSku
  /**
   * Read from `seckill_time`; without it even a running sale counts as over.
   */
  slot?: Slot
  /** What its page was opened with. */
  query: Record<string, string | undefined>
}

/**
 * Missing, empty and unreadable values all become 0, so amounts can be compared without further
 * checks.
 */
const number = (value: unknown) => Number(value) || 0
/**
 * Height by width: 400 high and 800 wide gives 0.5. Without a size, 0 / 0 is NaN, which turns into
 * undefined.
 */
const ratio = (size?: { width?: number | string; height?: number | string } | null) => number(size?.height) / number(size?.width) || undefined

/**
 * Ids are compared as text, because one may be a number and the other a string. When nothing
 * matches and there is no default either, the empty object lets callers read fields without a
 * check.
 */
const skuOf = ({ chosen, skuList, defaultSku }: SeckillGoods): Partial<SeckillSku> =>
  skuList.find(({ sku_id }) => String(sku_id) === String(chosen)) ?? defaultSku ?? {}

/**
 * Both are needed: a SKU with pieces left that doesn't take part can't be bought in the sale.
 */
const canJoin = ({ is_join, seckill_stock }: SeckillSku) => number(is_join) === 1 && number(seckill_stock) > 0

function stagesOf({ seckill, slot }: SeckillGoods): Stage[] {
  // A missing sale reads as status 0 and is shown as closed. With status 1 the slot decides, and
  // any other status is over whatever the hours say.
  const status = number(seckill?.status)
  if (!status) return [{ state: 'closed' }]
  return status === 1 && slot ? slotStages(slot) : [{ state: 'over' }]
}

interface ShareTexts { config: SeckillConfig; marks: Record<string, string> }

/**
 * `marks` and `share_keyword` share their keys: if `marks` has `a: 'X'`, each "{{X}}" in the text
 * becomes `share_keyword.a`, or nothing when the goods lacks it. Splitting and joining replaces
 * every occurrence and needs no escaping, as a pattern would.
 */
const fillMarks = (text: string | undefined, { marks }: ShareTexts, { share_keyword }: SeckillGoods) =>
  Object.entries(marks).reduce((filled, [key, mark]) => filled.split(`{{${mark}}}`).join(share_keyword?.[key] ?? ''), text ?? '')

/** The flash sale: goods at a lower price in certain hours of the day, as long as there are any. */
export const seckill: Activity = {
  key: 'seckill',

  useLoader() {
    // Stays empty until both requests have succeeded; meanwhile a share has the name of the goods
    // as its title and no description.
    const texts = shallowRef<ShareTexts>()
    async function loadTexts() {
      const [config, marks] = await Promise.all([getSeckillConfig(), getShareKeywords()])
      texts.value = { config: config.data ?? {}, marks: marks.data ?? {} }
    }

    return useGoodsLoader<SeckillReply, SeckillGoods>({
      name: 'DIY_SECKILL_GOODS_DETAIL',
      store: useActivityGoodsStore(),
      keys: { time_id: undefined, sku_id: undefined, seckill_id: undefined },
      async load(query) {
        // The goods doesn't wait for them.
        void loadTexts().catch(() => {})
        const reply = await loadAhead(getSeckillDetail, query)
        const slot = reply.data?.seckill_time
        // A second request is made only when the link named a slot and that slot is over. Without
        // a `time_id` the first reply stands, over or not.
        if (!query.time_id || !slot || stageAt(slotStages(readSlot(slot)))?.state !== 'over') return reply
        // A link outlives its slot, and the goods may be on sale in the next one.
        const next = await getSeckillDetail({ ...query, time_id: '' }, { silentFailure: true }).catch((failure) => {
          // A refusal means that there is nothing newer to show, so the ended slot stays on the
          // page. Other failures are passed on, or they would look like a sale that is over.
          if (isRefusal(failure)) return reply
          throw failure
        })
        return next.data ? next : reply
      },
      design: reply => reply.diy_detail_info,
      // The default falls back to the first SKU, and stays undefined when the list is empty. The
      // query is copied, so later changes to its fields don't reach the record.
      record: ({ seckill_time, skuList, defaultSku, ...reply }, query) => ({ ...reply, skuList: skuList ?? [], defaultSku: defaultSku ?? skuList?.[0], query: { ...query }, slot: seckill_time ? readSlot(seckill_time) : undefined }),
      title: ({ name }) => name,
      share: goods => ({
        title: (texts.value && fillMarks(texts.value.config.title, texts.value, goods)) || goods.name,
        desc: texts.value && fillMarks(texts.value.config.desc, texts.value, goods),
        url: goods.cover,
      }),
      parameter: query => ({ ...query }),
      hidden: ['SeckillGoodsDetailBottom', 'SeckillGoodsDetailDesc', 'SeckillGoodsDetailPurchaseService', 'SeckillGoodsDetailBasicInfo'],
    })
  },

  view(goods: SeckillGoods) {
    // Price, stock and the link follow this one SKU, but `soldOut` asks all of them: a chosen SKU
    // without stock doesn't make the whole goods sold out.
    const sku = skuOf(goods)
    const { seckill_id, slot, seckill: sale, query } = goods
    return {
      id: goods.goods_id,
      name: goods.name,
      subTitle: goods.sub_title,
      unit: goods.unit ?? '',
      images: goods.goods_image_thumb_big ?? [],
      ratio: ratio(goods.image_size),
      video: goods.goods_video,
      videoFirst: !!goods.goods_video,
      cover: goods.goods_cover_thumb_mid,
      banner: { image: sale?.bg_image, ratio: ratio(goods.bg_image_size) },
      music: sale?.bg_music_url,
      effect: sale?.bg_effect_child_type,
      price: sku.seckill_show_price,
      oldPrice: sku.price,
      stock: number(sku.seckill_stock),
      soldOut: !goods.skuList.some(canJoin),
      spec: sku.sku_spec_format ?? '',
      sold: number(sku.order_num),
      views: number(goods.views),
      members: number(goods.member_num),
      orders: number(goods.order_num),
      stages: stagesOf(goods),
      description: goods.desc,
      notes: sale?.seckill_remark,
      guarantee: goods.refund_type_name,
      validity: goods.expire_desc,
      page: { url: SECKILL_GOODS, param: { sku_id: sku.sku_id, time_id: slot?.id, seckill_id } },
      poster: { posterId: goods.goods?.poster_id ?? 0, posterType: 'seckill_goods', posterParam: { sku_id: sku.sku_id, seckill_id, active: query } },
    }
  },

  offer(goods: SeckillGoods, { type }) {
    // Buying outside the sale takes the regular price, shows no old price and drops the limits of
    // the sale. Stock and `onSale` are still those of the sale.
    const alone = type === 'buy_now_single'
    const unit = goods.unit ?? ''
    return {
      specs: goods.spec ?? [],
      first: skuOf(goods).sku_id ?? '',
      cover: goods.goods_cover,
      unit,
      form_id: goods.form_id,
      skus: goods.skuList.map((sku): SkuOption => ({
        id: sku.sku_id,
        spec: sku.sku_spec_format ?? '',
        image: sku.sku_image,
        price: alone ? sku.price : sku.seckill_show_price,
        oldPrice: alone ? undefined : sku.price,
        stock: number(sku.seckill_stock),
        onSale: number(sku.is_join) === 1,
        ...(!alone && limitsOf({ perOrder: sku.once_num, perMember: sku.sum_num, had: sku.member_order_num }, unit)),
        // Tells which bound stopped the buyer: with 3 pieces left, 3 gives the text about stock,
        // while 2 gives the one about the limit. The lower end has no text.
        limitText: (end, num) => (end === 'min' ? '' : translate(num >= number(sku.seckill_stock) ? 'sku.overStock' : 'sku.overLimit')),
      })),
    }
  },

  buy({ goods_id, seckill_id, slot }: SeckillGoods, { sku, num }, { type }) {
    // Only `buy_now` orders at the sale; every other type sends 0, though the ids of the sale and
    // slot still go along.
    const order = { sku_id: sku.id, num, seckill_id, time_id: slot?.id ?? '', is_seckill: type === 'buy_now' ? 1 : 0 }
    return toCheckout('seckill', order, checkSeckillGoods(goods_id, num))
  },

  async buyers({ goods_id, seckill_id, slot }: SeckillGoods, limit, place) {
    return (await getSeckillBuyers(place, { time_id: slot?.id ?? '', goods_id, seckill_id, limit })).data
  },

  service: async () => (await getSeckillConfig()).data ?? {},
}
