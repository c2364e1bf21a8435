/*
 * Serves the catalogue and what members do with it: categories, searches, product details,
 * favourites, browsing history, rankings and newcomer prices. Lists of goods go through goodsRow
 * for their shape and mostly through rows for paging, while the detail endpoint adds SKU records
 * and the page design. Favourites and history are per-member lists of goods ids with the latest
 * first, and handlers change them in place because listOf hands out the stored array itself.
 */
import { findGoods, findSku, goodsRow, isNewcomer, newcomerUntil, onSale, shownSku, skuRecord } from '../catalogue'
import { categories } from '../data/categories'
import { coupons } from '../data/coupons'
import type { Goods } from '../data/goods'
import { stores } from '../data/stores'
import { pageDesign } from '../designs'
import { formOf } from '../forms'
import { body, fail, guestOrMember, member, moment, ok, picture, query, rows, worldState, type Api, type Call } from '../kit'
import { isIn } from '../pricing'

export const deliveryTypes: Record<string, string> = { express: '快递配送', store: '门店自提', local_delivery: '同城配送', virtual: '虚拟发货' }

/** Member → goods, the latest first. */
const collected = worldState(() => ({ 1: [18, 2, 4, 20], 2: [1] } as Record<number, number[]>))
const browsed = worldState(() => ({ 1: [1, 3, 4, 5, 7, 2, 18, 11, 20, 23, 10, 16, 24], 2: [8] } as Record<number, number[]>))

/**
 * Creates and stores an empty list for a member who has none. Callers must change the result with
 * splice; assigning a new array would leave the state untouched.
 */
const listOf = (call: Call, lists: typeof collected) => lists(call)[member(call).member_id] ??= []

/**
 * Takes an array or comma-separated text: "1,2," gives [1, 2]. Missing input gives an empty list,
 * and zeros or words are dropped.
 */
const ids = (asked: unknown): number[] => (Array.isArray(asked) ? asked : String(asked ?? '').split(',')).map(Number).filter(Boolean)

/**
 * Sorts a copy, because onSale is shared by all the endpoints and its order is the default one.
 */
const byRank = (list: Goods[]) => [...list].sort((a, b) => b.sold - a.sold)

const description = (goods: Goods) => `
  <p>${goods.subTitle}。</p>
  ${goods.gallery.slice(0, 2).map(name => `<p><img src="${picture(name)}"></p>`).join('')}
  <p>收到商品后请先核对外包装，如有破损请拍照联系客服，我们会为您补发或退款。</p>`

/**
 * Each pick is a function, so a ranking is worked out on request. The last one is a fixed choice
 * shown in the order written, and its ids must exist.
 */
const ranks = [
  { rank_id: 1, name: '热卖榜', goods_source: 'auto', pick: () => byRank(onSale) },
  { rank_id: 2, name: '狗狗榜', goods_source: 'auto', pick: () => byRank(onSale.filter(goods => isIn(goods, [1]))) },
  { rank_id: 3, name: '猫咪榜', goods_source: 'auto', pick: () => byRank(onSale.filter(goods => isIn(goods, [2]))) },
  { rank_id: 4, name: '店长推荐', goods_source: 'goods', pick: () => [1, 4, 18, 24, 21].map(id => findGoods(id)!) },
]

interface ListQuery { page?: string, limit?: string, goods_category?: string, keyword?: string, coupon_id?: string, order?: string, sort?: string }

/**
 * Applies category, coupon and keyword together, then sorts if asked. A category or coupon that
 * isn't given hands isIn an empty list.
 */
function pick({ goods_category, keyword, coupon_id, order, sort }: ListQuery): Goods[] {
  const couponCategories = coupons.find(coupon => coupon.id === Number(coupon_id))?.categories ?? []
  // An empty keyword matches everything. Otherwise the whole text, inner spaces included, must
  // occur in the joined name, subtitle and brand, whatever its case.
  const words = (keyword ?? '').trim().toLowerCase()
  const found = onSale.filter(goods =>
    isIn(goods, ids(goods_category)) && isIn(goods, couponCategories) && `${goods.name}${goods.subTitle}${goods.brand}`.toLowerCase().includes(words))
  // Price means that of the SKU on show. For create_time the id serves as age, so a higher id
  // counts as newer.
  const keys: Record<string, (goods: Goods) => number> = { price: goods => shownSku(goods).price, sale_num: goods => goods.sold, create_time: goods => goods.id }
  const key = keys[order ?? '']
  // Descending unless sort is asc: for prices 20 and 35, (20 - 35) * -1 is 15, which puts 35
  // first. An unknown order keeps the catalogue's own. Sorting in place is fine because filter
  // made a new array.
  return key ? found.sort((a, b) => (key(a) - key(b)) * (sort === 'asc' ? 1 : -1)) : found
}

/**
 * Worked out once on load; goods without a newcomer price never enter it.
 */
const newcomerGoods = onSale.filter(goods => goods.newcomerPrice)

export default function goodsFeature(api: Api) {
  api.get('shop/goods/category/config', () => ok({ page_title: '商品分类', search: { control: 1, title: '搜索商品' }, level: 2, template: 'style-1' }))

  api.get('shop/goods/category/tree', () => ok(categories.map(({ id, name, picture: image, children }) => ({
    category_id: id, category_name: name, image: picture(image), level: 1,
    child_list: children.map(child => ({ category_id: child.id, category_name: child.name, image: picture(child.picture), level: 2, pid: id })),
  }))))

  api.get('shop/goods/pages', (call) => {
    const asked = query<ListQuery>(call)
    return ok(rows(pick(asked).map(goods => goodsRow(call, goods)), asked))
  })

  api.get('shop/goods/components', (call) => {
    const { num, goods_ids } = query<{ num?: string, goods_ids?: unknown }>(call)
    // Goods keep the order in which their ids were asked for, and those not on sale drop out. If
    // none are left, the first num goods are shown, or ten.
    const chosen = ids(goods_ids).flatMap(id => onSale.find(goods => goods.id === id) ?? [])
    return ok((chosen.length ? chosen : onSale.slice(0, Number(num) || 10)).map(goods => goodsRow(call, goods)))
  })

  api.get('shop/goods/detail', (call) => {
    const { goods_id, sku_id, type = '' } = query(call)
    // A SKU id takes precedence over goods_id, and its SKU becomes the current one; otherwise the
    // SKU on show is used. Goods that are unknown or off sale give an empty list.
    const named = findSku(sku_id)
    const goods = named?.goods ?? findGoods(goods_id)
    if (!goods?.onSale) return ok([])
    // Guests may read the page as well; for them is_collect is 0.
    const current = guestOrMember(call)
    // Removes goodsSku from the row, since the SKU's own fields stand at the top level of the
    // answer.
    const { goodsSku: _, ...row } = goodsRow(call, goods)
    return ok({
      ...skuRecord(call, goods, named?.sku ?? shownSku(goods), type),
      type,
      goods: {
        ...row,
        goods_image: goods.gallery.map(picture).join(),
        goods_video: goods.video ? picture(goods.video) : '',
        goods_desc: description(goods),
        attr_format: Object.entries(goods.facts).map(([attr_value_name, value]) => ({ attr_value_name, attr_child_value_name: value })),
        delivery_type_list: Object.fromEntries(goods.delivery.map(key => [key, deliveryTypes[key]])),
        service: goods.kind === 'real'
          ? [{ service_name: '七天无理由', desc: '签收后七天内，不影响再次销售可退' }, { service_name: '48小时发货', desc: '付款后48小时内发出，节假日顺延' }, { service_name: '破损包退', desc: '收到破损商品，拍照即可退款' }]
          : [{ service_name: '随时退', desc: '未核销可随时申请退款' }],
        form_id: formOf(goods),
        poster_id: 1,
        is_collect: current && collected(call)[current.member_id]?.includes(goods.id) ? 1 : 0,
        member_buy_num: 0,
        stores: goods.delivery.includes('store') ? stores.length : 0,
      },
      spec: Object.entries(goods.specs).map(([spec_name, values]) => ({ spec_name, spec_values: values.join() })),
      skuList: goods.skus.map(sku => skuRecord(call, goods, sku, type)),
      diy_detail_info: pageDesign(call, 'DIY_SHOP_GOODS_DETAIL'),
    })
  })

  api.get('shop/goods/collect', (call) => {
    const list = listOf(call, collected)
    return ok(rows(list.map(id => goodsRow(call, findGoods(id)!)), query(call)))
  })
  api.put('shop/goods/collect', async (call) => {
    const list = listOf(call, collected)
    const { goods_ids, goods_id, is_collect } = await body<{ goods_ids?: unknown, goods_id?: unknown, is_collect?: unknown }>(call)
    const chosen = ids(goods_ids ?? goods_id)
    // One unknown id refuses the whole request, so the list is never changed in part.
    if (!chosen.length || chosen.some(id => !findGoods(id))) return fail('商品不存在')
    // Without a wish of its own a request turns the mark round.
    const add = is_collect === undefined ? !list.includes(chosen[0]!) : Number(is_collect) === 1
    // The chosen ids are taken out first in both cases, so adding one again moves it to the front
    // without a duplicate. From [18, 2, 4, 20], adding 4 gives [4, 18, 2, 20] and removing it
    // gives [18, 2, 20].
    const others = list.filter(id => !chosen.includes(id))
    list.splice(0, list.length, ...add ? chosen : [], ...others)
    return ok(null, add ? '收藏成功' : '已取消收藏')
  })

  api.get('shop/goods/browse', (call) => {
    const list = listOf(call, browsed)
    // The time is derived from the position: entries 0 to 3 get the current step, 4 to 7 one step
    // back, and so on. No real visiting time is stored.
    return ok(rows(list.map((id, index) => ({ ...goodsRow(call, findGoods(id)!), browse_time: moment(-Math.floor(index / 4)) })), query(call)))
  })
  api.post('shop/goods/browse', async (call) => {
    const list = listOf(call, browsed)
    const goods = findGoods((await body(call)).goods_id)
    if (!goods) return fail('商品不存在')
    // A repeated visit moves the goods to the front: viewing 4 turns [1, 3, 4] into [4, 1, 3].
    list.splice(0, list.length, goods.id, ...list.filter(id => id !== goods.id))
    return ok()
  })
  api.delete('shop/goods/browse', (call) => {
    const list = listOf(call, browsed)
    const chosen = ids(query<{ goods_ids?: unknown }>(call).goods_ids)
    // Without ids nothing passes the filter, so the whole history is cleared; with ids just those
    // are removed.
    list.splice(0, list.length, ...list.filter(id => chosen.length && !chosen.includes(id)))
    return ok(null, '删除成功')
  })

  api.get('shop/rank/getRankConfig', () => ok({
    rank_images: picture('tall/membership.svg'), rank_name: '每日更新', rank_remark: '榜单按近30天的销量排出，每天零点更新。',
    select_color: '#FFFFFF', no_color: '#56616D', select_bg_color_start: '#2F6DB5', select_bg_color_end: '#2F6DB5',
  }))
  // Leaves out pick, which is a function and not data for the client.
  api.get('shop/rank', () => ok(ranks.map(({ pick: _, ...rank }) => rank)))
  api.get('shop/rank/goods', (call) => {
    // A missing or unknown rank_id falls back to the first ranking.
    const rank = ranks.find(({ rank_id }) => rank_id === Number(query(call).rank_id)) ?? ranks[0]!
    // Ranks are numbered before paging, so with ten to a page the second page starts at 11.
    return ok(rows(rank.pick().map((goods, index) => ({ ...goodsRow(call, goods), rank_num: index + 1 })), query(call)))
  })

  // Takes the call first and returns the mapper, so it can be passed straight to map.
  const newcomerRow = (call: Call) => (goods: Goods) => {
    const row = goodsRow(call, goods)
    return { ...row, sku_id: goods.shown, sku_image: row.goods_cover, newcomer_price: goods.newcomerPrice, goods: { goods_name: goods.name, goods_cover: row.goods_cover } }
  }
  // In seconds, not milliseconds. A member who is no newcomer gets a moment one day in the past,
  // so the offer reads as expired.
  const validity = (call: Call) => isNewcomer(call) ? newcomerUntil(call) : Math.floor(Date.now() / 1000) - 86400

  api.get('shop/newcomer/config', () => ok({
    active_status: 'active', active_desc: '首次下单的会员可享新人价。\n每件商品限购一件享新人价，其余按原价计算。\n新人价不与优惠券同享。',
    banner_list: [{ imageUrl: picture('tall/new-season.svg'), toLink: {} }],
  }))
  api.get('shop/newcomer/goods', call => ok({ ...rows(newcomerGoods.map(newcomerRow(call)), query(call)), validity_time: validity(call) }))
  api.get('shop/newcomer/goods/components', (call) => {
    const { limit, sku_ids } = query<{ limit?: string, sku_ids?: unknown }>(call)
    const chosen = ids(sku_ids)
    // Goods match if any of their SKUs is named, and limit doesn't apply to them. Without ids the
    // first limit goods are shown, or ten.
    const list = chosen.length ? newcomerGoods.filter(goods => goods.skus.some(sku => chosen.includes(sku.id))) : newcomerGoods.slice(0, Number(limit) || 10)
    return ok({ validity_time: validity(call), goods_list: list.map(newcomerRow(call)) })
  })
}
