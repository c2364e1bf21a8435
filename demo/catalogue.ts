/*
 * Looks up goods and SKUs, works out their stock and price, and shapes them into the records that
 * lists, cards and carts show. The seed data stays unchanged: what orders take is counted apart
 * and subtracted on reading. Prices are computed in fen by one function, which depends on the
 * current member and on how the goods was opened, and are turned into yuan only in the records.
 */
import { coupons, type Promotion, type PromotionLevel } from './data/coupons'
import { discounts } from './data/discounts'
import { allGoods, type Goods, type Sku } from './data/goods'
import { guestOrMember, picture, worldState, type Call } from './kit'
import { hasCard } from './memberCards'
import { fen, promotionsOf, yuan } from './pricing'

/** SKU → pieces that this world's orders took from the stock. */
const taken = worldState(() => ({} as Record<number, number>))

/**
 * A SKU without an entry has had nothing taken. With 10 in the seed and 3 taken this gives 7, and
 * putting 3 back with a negative number gives 10 again.
 */
export const stockOf = (call: Call, sku: Sku) => sku.stock - (taken(call)[sku.id] ?? 0)

/** Takes pieces from the stock; a negative number puts them back. */
export const takeStock = (call: Call, sku: Sku, num: number) => void (taken(call)[sku.id] = (taken(call)[sku.id] ?? 0) + num)

/**
 * Both maps are keyed by number and their lookups convert first, so 302 and "302" find the same
 * SKU. An unknown id gives undefined, which callers with outside input have to handle.
 */
const bySku = new Map(allGoods.flatMap(goods => goods.skus.map(sku => [sku.id, { goods, sku }] as const)))
const byId = new Map(allGoods.map(goods => [goods.id, goods]))

export const findSku = (id: unknown) => bySku.get(Number(id))
export const findGoods = (id: unknown) => byId.get(Number(id))
/**
 * Relies on `shown` being the id of one of the goods' own SKUs.
 */
export const shownSku = (goods: Goods) => goods.skus.find(({ id }) => id === goods.shown)!

/** Goods that the shop's lists show. */
export const onSale = allGoods.filter(goods => goods.onSale && !goods.hidden)

/** Until when newcomers buy at their price; the same for the whole visit. */
const newcomerEnd = worldState(() => ({ seconds: Math.floor(Date.now() / 1000) + 2 * 86400 + 5 * 3600 }))
export const newcomerUntil = (call: Call) => newcomerEnd(call).seconds

/** Members who have ordered before; the others and guests see newcomer prices. */
export const oldMembers = worldState(() => [1, 2])
/**
 * A guest counts as a newcomer, since there is no member to look up.
 */
export const isNewcomer = (call: Call) => {
  const current = guestOrMember(call)
  return !current || !oldMembers(call).includes(current.member_id)
}

/** The price of a discount in fen; 8.5 for 8.5折. */
export const discounted = (sku: Sku, rate: number) => Math.round(fen(sku.price) * rate / 10)

/** What one piece costs with an SVIP card, in fen. */
export const svipMoney = ({ svipRate }: Goods, sku: Sku) => svipRate ? Math.round(discounted(sku, svipRate) / 10) * 10 : fen(sku.price)

/** What one piece costs when the goods is opened as `type`, in fen, and which price that is. */
export function priceOf(call: Call, goods: Goods, sku: Sku, type = ''): { money: number, kind: string } {
  // The order decides which price wins: newcomer, discount, SVIP card, then the plain price. A
  // `type` whose conditions aren't met isn't an error but falls through to the next case, so a
  // member who has ordered before gets the usual price here.
  if (type === 'newcomer_discount' && goods.newcomerPrice && isNewcomer(call)) return { money: fen(goods.newcomerPrice), kind: 'newcomer_price' }
  // Takes the first active discount that has a rate for this goods. Without one, or with another
  // `type`, the result is falsy and the card price is tried.
  const rate = type === 'discount' && discounts.find(({ state, rates }) => state === 'active' && rates[goods.id])?.rates[goods.id]
  if (rate) return { money: discounted(sku, rate), kind: 'discount_price' }
  const current = guestOrMember(call)
  // Needs both a rate on the goods and a member who holds the card. `svipMoney` rounds to fen and
  // then to ten fen: 39.90 at a rate of 9.5 is 3790.5, then 3791, and finally 3790 fen.
  if (goods.svipRate && current && hasCard(call, 'svip_card', current.member_id)) return { money: svipMoney(goods, sku), kind: 'svip_price' }
  return { money: fen(sku.price), kind: 'price' }
}

/**
 * `sale_price` leaves `type` out and `show_price` takes it in, so the two differ only where
 * opening the goods as `type` changes its price. `svip_price` is filled in for whoever looks, with
 * or without a card, as long as the goods has a rate.
 */
export function skuRecord(call: Call, goods: Goods, sku: Sku, type = '') {
  const { money, kind } = priceOf(call, goods, sku, type)
  const image = picture(goods.picture)
  return {
    sku_id: sku.id,
    goods_id: goods.id,
    sku_name: sku.values.join(),
    sku_spec_format: sku.values.join(),
    sku_image: image,
    sku_image_thumb_small: image,
    sku_image_thumb_mid: image,
    price: sku.price.toFixed(2),
    sale_price: yuan(priceOf(call, goods, sku).money),
    market_price: sku.marketPrice.toFixed(2),
    show_price: yuan(money),
    show_type: kind,
    newcomer_price: goods.newcomerPrice?.toFixed(2) ?? '',
    svip_price: goods.svipRate ? yuan(svipMoney(goods, sku)) : '',
    stock: stockOf(call, sku),
  }
}

const labelColors = { text_color: '', border_color: '', bg_color: '' }

/** A goods as rows and cards show it, with the SKU that it opens with. */
export function goodsRow(call: Call, goods: Goods) {
  const image = picture(goods.picture)
  // `stock` adds up what is left of all SKUs, while the stock inside `goodsSku` is that of the
  // shown SKU alone.
  return {
    goods_id: goods.id,
    sku_id: goods.shown,
    goods_name: goods.name,
    sub_title: goods.subTitle,
    goods_cover: image,
    goods_cover_thumb_small: image,
    goods_cover_thumb_mid: image,
    goods_category: goods.category,
    unit: goods.unit,
    sale_num: goods.sold,
    stock: goods.skus.reduce((sum, sku) => sum + stockOf(call, sku), 0),
    status: goods.onSale ? 1 : 0,
    delete_time: 0,
    is_limit: goods.limit.max ? 1 : 0,
    max_buy: goods.limit.max,
    min_buy: goods.limit.min,
    limit_type: goods.limit.per === 'order' ? 1 : 2,
    goods_type: goods.kind,
    goods_brand: { brand_name: goods.brand, color_json: labelColors },
    goods_label_name: goods.labels.map(label_name => ({ label_name, style_type: 'diy', icon: '', color_json: labelColors })),
    goodsSku: { ...skuRecord(call, goods, shownSku(goods)), sku_num: goods.skus.length },
  }
}

/**
 * The SKU of a gift must exist in the catalogue, or reading it fails.
 */
const giftOf = ({ skuId, num }: { skuId: number, num: number }) => {
  const { goods, sku } = findSku(skuId)!
  return { goods_id: goods.id, sku_id: skuId, goods_name: goods.name, sku_name: sku.values.join(), sku_image: picture(goods.picture), num }
}

/**
 * A rate goes before an amount: a level with `rate` 9 becomes type 2 with 9, and one with only
 * `off` 20 becomes type 1 with 20. The flags are 1 or 0, and the lists are empty where a level
 * grants nothing.
 */
export const ruleRecord = (level: PromotionLevel) => ({
  limit: level.limit,
  is_discount: level.off || level.rate ? 1 : 0,
  discount_type: level.rate ? 2 : 1,
  discount_money: level.rate ?? level.off ?? 0,
  is_free_shipping: level.freeShipping ? 1 : 0,
  is_give_point: level.point ? 1 : 0,
  point: level.point ?? 0,
  is_give_balance: 0,
  balance: 0,
  is_give_coupon: level.coupons ? 1 : 0,
  coupon: (level.coupons ?? []).map(({ id, num }) => ({ num, coupon_name: coupons.find(coupon => coupon.id === id)!.title })),
  is_give_goods: level.gifts ? 1 : 0,
  goods: (level.gifts ?? []).map(giftOf),
})

const promotionRecord = ({ id, name, by, levels }: Promotion) => ({
  manjian_id: id, manjian_name: name, is_join: 1, condition_type: by === 'money' ? 'over_n_yuan' : 'over_n_piece', rule_json: levels.map(ruleRecord),
})

export const promotionRecords = (goods: Goods) => promotionsOf(goods).map(promotionRecord)
