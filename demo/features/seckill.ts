/*
 * Sets up the flash sale pages and answers their requests. A sale belongs to one goods and runs in
 * one or more time slots; its prices and remaining pieces for each sku come from the shared
 * seckill helpers. `row` builds the short form for lists, and `detail` extends it for the goods
 * page. Both use `firstSku` for the sku to show, and `slotOf` picks the time slot to display.
 */
import { introOf, overPicture, specsOf, stageSize, termsOf } from '../activityGoods'
import { banner, card, heading, margin, memberPage, pageDesign, plain, titleBar } from '../designs'
import { sales, type Sale } from '../data/seckill'
import type { Goods, Sku } from '../data/goods'
import { fail, members, moment, ok, picture, query, rows, type Api, type Call } from '../kit'
import { link } from '../links'
import { modules } from '../modules'
import { sum, yuan } from '../pricing'
import { findSale, findSlot, goodsOf, piecesLeft, salePrice, skuRecord, slotsOf } from '../seckill'
import { serviceRecord } from '../service'

const GOODS_PAGE = '/addon/seckill/pages/goods/detail'
const GOODS_LIST = '/addon/seckill/pages/goods/list'

// Assigned on import, so loading this module is enough for its designs, home entry and poster to
// be found through `modules`.
modules.seckill = {
  colors: ['#C4382B', '#FCEEEC'],
  designs: {
    DIY_SECKILL_INDEX: {
      title: '限时秒杀',
      global: { topStatusBar: titleBar },
      items: [
        plain('ImageAds', { list: [banner('flash-sale', '限时秒杀', '每天四场，先到先得')], rounded: 12 }),
        card('SeckillHot', {
          ...heading('今日必抢'), source: 'all', num: 6, goodsStyle: { value: 'style-2' }, btnStyle: { text: '抢' },
          moreStyle: { isShow: true, way: 'member', link: link('全部秒杀', GOODS_LIST) },
        }),
        card('SeckillSpecialOffer', { titleStyle: { text: '清仓特惠' }, btnStyle: { text: '去看看', link: link('全部秒杀', GOODS_LIST) }, source: 'custom', goodsIds: [9, 13, 22, 4, 5, 12] }),
        card('SeckillGoods', { headStyle: { value: 'style-1' }, goodsStyle: { value: 'style-3' }, num: 8, progress: { title: '抢购中' }, inComing: { title: '即将开抢' }, btnStyle: { text: '去抢购' }, margin: { ...margin, bottom: 10 } }),
      ],
    },
    DIY_SECKILL_MEMBER_INDEX: memberPage('个人中心', [], 'Seckill'),

    DIY_SECKILL_GOODS_DETAIL: {
      title: '商品详情',
      global: { bottomTabBar: { isShow: false } },
      items: [
        { componentName: 'SeckillGoodsDetailBasicInfo', medium: { type: 'square', indicator: true }, saleInfo: ['stock', 'sales'], menuContent: ['index', 'goods_list', 'member'] },
        card('SeckillGoodsDetailPurchaseService', { serviceConfig: ['spec_select', 'instructions', 'guarantee'] }),
        card('SeckillGoodsDetailDesc', { isShow: true, margin: { ...margin, bottom: 10 } }),
        { componentName: 'SeckillGoodsDetailBottom', menuContent: ['index', 'service', 'share'], isShowOriginalBuy: true, originalBuyName: '原价购买', buyName: '立即抢购' },
      ],
    },

    DIY_SECKILL_BANNER_GOODS_DETAIL: {
      title: '商品详情',
      global: { bottomTabBar: { isShow: false } },
      items: [
        { componentName: 'SeckillActivityGoodsDetailBasicInfo', ...overPicture(['visitorsModule', 'seckillModule'], ['poster', 'order', 'member']) },
        card('SeckillActivityGoodsDetailSeckillInfo', { seckillTitle: { text: '限时秒杀' }, seckillInfo: { content: ['views', 'memberNum', 'orderNum'] } }),
        card('SeckillActivityGoodsDetailGoodsInfo', { serviceConfig: ['guarantee', 'instructions'], buyBtn: { isShow: true, text: '马上抢' }, dividerLine: { isShow: true, color: '#EEF0F2' } }),
        card('SeckillActivityGoodsDetailDesc', { isShow: true, margin: { ...margin, bottom: 10 } }),
        { componentName: 'SeckillActivityGoodsDetailBottom', menuContent: ['index', 'service', 'share'], isShowOriginalBuy: true, originalBuyName: '原价购买', buyName: '立即抢购' },
      ],
    },
  },
  home: [{ title: '限时秒杀', url: '/addon/seckill/pages/index', drawing: 'seckill', place: 10 }],
  posters: {
    // Reached through the poster route under the type seckill_goods. Unknown ids don't fail: the
    // first sale and then its first open sku step in, and the link names the pair that was
    // actually used.
    seckill_goods({ sku_id, seckill_id }) {
      const sale = findSale(seckill_id) ?? sales[0]!
      const goods = goodsOf(sale)
      const sku = goods.skus.find(({ id }) => id === Number(sku_id)) ?? firstSku(sale, goods)
      return {
        title: goods.name, note: '限时秒杀，抢完恢复原价', drawing: goods.picture, price: yuan(salePrice(sale, sku)),
        url: `${GOODS_PAGE}?sku_id=${sku.id}&seckill_id=${sale.id}`, from: 'seckill',
      }
    },
  },
}

/**
 * Prefers the goods' usual sku if it is in the sale and not sold out, then the first one that is.
 * If none is left it falls back to the first sku, so a goods needs at least one.
 */
const firstSku = ({ outside, soldOut }: Sale, { skus, shown }: Goods): Sku => {
  const open = skus.filter(({ id }) => !outside.includes(id) && !soldOut.includes(id))
  return open.find(({ id }) => id === shown) ?? open[0] ?? skus[0]!
}

function row(call: Call, sale: Sale) {
  const goods = goodsOf(sale)
  return {
    goods_id: goods.id, seckill_id: sale.id, name: goods.name, sub_title: goods.subTitle, unit: goods.unit,
    goods_cover_thumb_small: picture(goods.picture), discount_status: 'active', defaultSku: skuRecord(call, sale, firstSku(sale, goods)),
  }
}

/** The slot that a goods is shown for: the one that was asked for, else the one that matters most now. */
function slotOf(call: Call, { slots }: Sale, id?: string) {
  // Only slots of this sale are candidates, so asking for a slot that it doesn't run in is the
  // same as asking for none. After that status 2 goes before status 1, then comes the first slot,
  // and a sale without slots gives undefined.
  const mine = slotsOf(call).filter(slot => slots.includes(slot.id))
  return mine.find(slot => slot.id === Number(id)) ?? mine.find(({ status }) => status === 2) ?? mine.find(({ status }) => status === 1) ?? mine[0]
}

/**
 * An empty or unknown sku_id doesn't fail; `firstSku` then chooses what is preselected.
 */
function detail(call: Call, sale: Sale, sku_id: string, time_id?: string) {
  const goods = goodsOf(sale)
  const cover = picture(goods.picture)
  const skus = goods.skus.map(sku => skuRecord(call, sale, sku))
  const asked = goods.skus.find(({ id }) => id === Number(sku_id)) ?? firstSku(sale, goods)
  return {
    ...row(call, sale),
    ...termsOf(goods), desc: introOf(goods), cover, goods_cover: cover, goods_cover_thumb_mid: cover,
    goods_image_thumb_big: goods.gallery.map(picture), goods_video: goods.video ? picture(goods.video) : '',
    image_size: { width: 750, height: 750 }, bg_image_size: stageSize,
    views: 1286 + sale.id * 977, member_num: sale.gone * 3, order_num: sum(skus.map(({ order_num }) => order_num)),
    spec: specsOf(goods), skuList: skus, defaultSku: skuRecord(call, sale, asked),
    seckill: {
      status: sale.closed ? 0 : 1, bg_image: picture('stage/flash-sale.svg'), bg_music_url: 'upload/sounds/rain.mp3', bg_effect_child_type: sale.effect,
      seckill_remark: '<p>秒杀商品数量有限，付款成功才算抢到。</p><p>下单后请在15分钟内付款，逾期订单自动关闭。</p><p>秒杀价不与优惠券、满减同享。</p>',
    },
    seckill_time: slotOf(call, sale, time_id), goods: { poster_id: 1 }, share_keyword: { goods_name: goods.name }, diy_detail_info: pageDesign(call, sale.design),
  }
}

/** Who bought last, the newest first. */
const buyers = (call: Call, limit: number) => members(call).flatMap(({ member_id, nickname, headimg }, place) => [0, 1, 2, 3, 4].map(round => ({
  member_id, create_time: moment(-(place + round * 3 + 1) / 300), member: { nickname, headimg },
}))).sort((a, b) => (a.create_time < b.create_time ? 1 : -1)).slice(0, limit)

export default function seckill(api: Api) {
  api.get('seckill/time', call => ok(slotsOf(call)))

  api.get('seckill/timeGoods/:id', (call) => {
    const slot = findSlot(call, call.req.param('id'))
    // An unknown slot gives an empty page, not an error.
    return ok(rows(slot ? sales.filter(({ slots }) => slots.includes(slot.id)).map(sale => row(call, sale)) : [], query(call)))
  })

  api.get('seckill/getGoods', (call) => {
    const { num, time_id, goods_id, show_time } = query<{ num?: string, time_id?: string | string[], goods_id?: string | string[], show_time?: string }>(call)
    // Each of the two may be missing, a single value or a list. "7" becomes [7], ["7", "8"]
    // becomes [7, 8], and a missing or empty value becomes [], which means no filter.
    const [slots, goods] = [time_id, goods_id].map(ids => [ids ?? []].flat().filter(Boolean).map(Number)) as [number[], number[]]
    // Both filters must hold when both are given; for the slots one in common is enough.
    const chosen = sales.filter(sale => (!slots.length || sale.slots.some(id => slots.includes(id))) && (!goods.length || goods.includes(sale.goods)))
    // A num that is missing, zero or not a number gives ten. show_time counts as soon as it isn't
    // empty, and the slot it adds is the default choice of `slotOf`, not the time_id that was
    // filtered by.
    return ok(chosen.slice(0, Number(num) || 10).map(sale => ({ ...row(call, sale), ...show_time ? { seckill_time: slotOf(call, sale) } : {} })))
  })

  api.get('seckill/statGoods', () => ok({ member_num: 328, headimg: [1, 2, 3, 4, 5, 6].map(person => picture(`people/member-${person}.svg`)) }))

  api.get('seckill/config', call => ok({
    ...serviceRecord(call, '秒杀'),
    title: '{{商品名称}} 限时秒杀', desc: '{{商品名称}}，抢完恢复原价', active_desc: '每天四场，每场商品数量有限，付款成功才算抢到。\n下单后请在15分钟内付款，逾期订单自动关闭。', adv_image: picture('tall/flash-sale.svg'),
  }))
  api.get('seckill/getShareKeyword', () => ok({ goods_name: '商品名称' }))

  api.get('seckill/goods/detail', (call) => {
    const { sku_id = '', seckill_id, time_id } = query(call)
    // The sale's own id decides; the sku is tried only if that finds nothing, and then the first
    // sale whose goods has it is taken.
    const sale = findSale(seckill_id) ?? sales.find(sale => goodsOf(sale).skus.some(({ id }) => id === Number(sku_id)))
    // When no sale is found the answer is still a success, with an empty list in place of the
    // record.
    return ok(sale ? detail(call, sale, sku_id, time_id) : [])
  })

  api.get('seckill/goods/check', (call) => {
    const { goods_id, num } = query(call)
    // Takes the first sale of the goods, so a second sale of the same goods would not be looked
    // at.
    const sale = sales.find(({ goods }) => goods === Number(goods_id))
    if (!sale) return fail('商品已下架')
    // One sku alone must cover the number: with 2 and 3 pieces left, 3 passes and 4 fails,
    // although there are 5 in total. A missing num becomes NaN and fails as well.
    return goodsOf(sale).skus.some(sku => piecesLeft(call, sale, sku) >= Number(num)) ? ok() : fail('商品库存不足')
  })

  // Shared by the two routes below, so both show the same people.
  const buyersOf = (call: Call) => {
    const { seckill_id, limit } = query(call)
    // A sale that is unknown or has sold nothing has no buyers. Otherwise `buyers` makes five
    // purchases for each member, in steps of 1/300 of a day, or 4.8 minutes: the first member
    // bought 4.8 minutes ago and, one round earlier, 19.2 minutes ago.
    return ok({ data: findSale(seckill_id)?.gone ? buyers(call, Number(limit) || 10) : [] })
  }
  api.get('seckill/goods/barrage', buyersOf)
  api.get('seckill/goods/buyer', buyersOf)
}
