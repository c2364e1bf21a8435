/*
 * Prices a selection of goods and turns it into an order. linesOf makes the request into priced
 * lines, and price adds delivery, promotions, coupon and gifts; calculate and create both go
 * through it, so they follow the same rules. calculate keeps its payload under an order_key, from
 * which the coupon and add-on lists rebuild the same lines. create stores the order first and then
 * takes stock, gift card pieces, coupon and cart rows. Sums are done in fen and become yuan in the
 * answers.
 */
import { cartOf, checkNumber, dropRows } from '../cart'
import { findSku, oldMembers, priceOf, skuRecord, stockOf, takeStock } from '../catalogue'
import { checkQuote, checkWay, keepQuote, placeOrder, quoteOf, storeRecords, takenOver, wayOf, wayRecord, type OrderRequest } from '../checkout'
import { findCoupon, heldCoupons, heldRecord, statusOf } from '../coupons'
import { extras } from '../data/extras'
import { checkPieces, takePieces } from '../giftcards'
import { formOf, formOfOrder, keepRecord, type FormSent } from '../forms'
import { body, fail, member, ok, picture, query, type Api, type Call } from '../kit'
import { modules } from '../modules'
import { makeOrder, metPromotions, nextOrderId, orderGoods, setStatus, type OrderGoods } from '../orders'
import { fen, reachPromotions, sum, tryCoupon, yuan, type Line } from '../pricing'

modules.shop_impulse_buy = { colors: null }

/**
 * The same shape comes from a query and from a body, so ids and numbers may be text and are
 * converted where they are used. cart_ids wins over sku_data when both are sent.
 */
interface Payload extends OrderRequest {
  cart_ids?: (string | number)[]
  sku_data?: { sku_id: string | number, num: string | number }[]
  impulse_buy_goods?: { sku_id: string | number, num: string | number, impulse_buy_goods_id: string | number }[]
  discount?: { coupon_id?: string | number }
  extend_data?: { activity_type?: string, relate_id?: string | number }
  form_data?: { order?: FormSent, goods?: Record<string, FormSent> }
}

interface PricedLine extends Line {
  /** What a further piece costs, in fen. */
  each: number
  newcomer?: boolean
  extra?: typeof extras[number]
}

/**
 * In fen, so express costs 8.00 yuan. A way of delivery not listed here costs nothing.
 */
const FEES: Record<string, number> = { express: 800, local_delivery: 600 }

/** The gift card that pays for the goods. */
const cardOf = ({ extend_data: { activity_type, relate_id } = {} }: Payload) => activity_type === 'giftcard' ? Number(relate_id) : 0

/**
 * Gives the bought lines first, then the add-ons. Throws when there is nothing to buy or a line is
 * under the minimum of its goods.
 */
function linesOf(call: Call, payload: Payload): PricedLine[] {
  // Ids that are not in the cart drop out here, and if none is left the next test refuses the
  // request.
  const bought = payload.cart_ids
    ? payload.cart_ids.flatMap(id => cartOf(call).find(row => row.id === Number(id)) ?? [])
    : payload.sku_data ?? []
  if (!bought.length) throw fail('请选择要购买的商品')
  const card = cardOf(payload)
  if (card) checkPieces(call, card, bought)
  const lines = bought.map(({ sku_id, num }): PricedLine => {
    const { goods, sku } = checkNumber(call, sku_id, Number(num))
    // A gift card covers the line in full, so neither the minimum nor the price is looked at.
    if (card) return { goods, sku, num: Number(num), each: 0, money: 0 }
    if (goods.limit.min > Number(num)) throw fail(`该商品${goods.limit.min}${goods.unit}起购`)
    const first = priceOf(call, goods, sku, payload.extend_data?.activity_type)
    const newcomer = first.kind === 'newcomer_price'
    // Only the first piece has the newcomer's price.
    const each = newcomer ? priceOf(call, goods, sku).money : first.money
    // With a first price of 1000, a further price of 3000 and 3 pieces this gives 1000 + 3000 * 2
    // = 7000. Without the newcomer's price the two are equal, and it comes to price times number.
    return { goods, sku, num: Number(num), each, money: first.money + each * (Number(num) - 1), newcomer }
  })
  const added = (payload.impulse_buy_goods ?? []).flatMap(({ impulse_buy_goods_id, num }): PricedLine[] => {
    const extra = extras.find(({ id }) => id === Number(impulse_buy_goods_id))
    // An unknown add-on or a number of 0 is left out without an error.
    if (!extra || !Number(num)) return []
    const { goods, sku } = checkNumber(call, extra.skuId, Number(num))
    // Pieces above the limit cost the usual price: with a limit of 2, an add-on price of 500 fen
    // and a usual price of 800, 3 pieces come to 500 * 2 + 800 = 1800. Without a limit, each piece
    // has the add-on price.
    const cheap = extra.limit ? Math.min(extra.limit, Number(num)) : Number(num)
    return [{ goods, sku, num: Number(num), each: fen(extra.price), money: fen(extra.price) * cheap + priceOf(call, goods, sku).money * (Number(num) - cheap), extra }]
  })
  return [...lines, ...added]
}

function price(call: Call, payload: Payload) {
  const lines = linesOf(call, payload)
  const real = lines.some(({ goods }) => goods.kind === 'real')
  const way = wayOf(call, payload.delivery, real)

  // Add-ons do not count towards promotions, and an order paid with a gift card gets none.
  const reached = cardOf(payload) ? [] : reachPromotions(lines.filter(({ extra }) => !extra))
  const levels = reached.map(({ promotion, level }) => promotion.levels[level]!)
  const goodsMoney = sum(lines.map(line => line.money))
  const promotionMoney = sum(reached.map(({ off }) => off))
  // One reached level with free shipping is enough to drop the fee.
  const deliveryMoney = levels.some(({ freeShipping }) => freeShipping) ? 0 : FEES[way.type] ?? 0
  // The coupon must belong to the member and have status 1; otherwise the order is priced without
  // it and no error is raised.
  const held = heldCoupons(call).find(row => row.id === Number(payload.discount?.coupon_id) && row.member_id === member(call).member_id && statusOf(row) === 1)
  const coupon = held && findCoupon(held.coupon_id)
  // Capped at what the goods still cost, so a coupon cannot eat into the delivery fee: goods of
  // 5000 less a promotion of 1000 leave at most 4000 for it.
  const couponMoney = Math.min(coupon ? tryCoupon(coupon, lines).off : 0, goodsMoney - promotionMoney)

  // A coupon that saves nothing is not passed on as held, so create does not mark it as used.
  return {
    lines, way, reached, held: couponMoney ? held : undefined, coupon,
    gifts: levels.flatMap(({ gifts = [] }) => gifts),
    money: { goodsMoney, deliveryMoney, couponMoney, promotionMoney, orderMoney: goodsMoney + deliveryMoney - couponMoney - promotionMoney },
  }
}

function extraRecord(call: Call, { id, skuId, price: extraPrice, limit }: typeof extras[number]) {
  const { goods, sku } = findSku(skuId)!
  return {
    impulse_buy_goods_id: id, goods_id: goods.id, sku_id: skuId, stock: stockOf(call, sku), impulse_buy_price: extraPrice.toFixed(2), limit_buy: limit,
    member_price: sku.price.toFixed(2),
    goods: {
      goods_name: goods.name, goods_cover: picture(goods.picture), member_discount: '', unit: goods.unit,
      goods_desc: `<p>${goods.subTitle}。</p>`, goods_image_thumb_big: goods.gallery.map(picture),
    },
    sku: { ...skuRecord(call, goods, sku), member_price: sku.price.toFixed(2) },
  }
}

export default function checkout(api: Api) {
  api.get('shop/order_create/calculate', (call) => {
    const payload = query<Payload>(call)
    const { lines, way, reached, coupon, held, gifts, money } = price(call, payload)
    const met = reached.map(({ promotion, level }) => ({ id: promotion.id, level }))
    // The order_key stands for this payload; the coupon and add-on requests send it back in place
    // of the whole selection.
    return ok({
      order_key: keepQuote(call, payload),
      goods_data: Object.fromEntries(lines.map(({ goods, sku, num, each, newcomer, extra }, index) => [`goods_${index}`, {
        ...skuRecord(call, goods, sku),
        num,
        price: yuan(each),
        is_impulse_buy: extra ? 1 : 0,
        is_newcomer: newcomer ? 1 : 0,
        newcomer_price: newcomer ? goods.newcomerPrice!.toFixed(2) : '',
        not_support_delivery: goods.kind === 'real' && !goods.delivery.includes(way.type) ? 1 : 0,
        manjian_info: extra ? [] : metPromotions(sku.id, met),
        goods: { goods_id: goods.id, goods_name: goods.name, unit: goods.unit, delivery_type: goods.delivery, form_id: extra ? '' : formOf(goods) },
      }])),
      basic: {
        has_goods_types: [...new Set(lines.map(({ goods }) => goods.kind))],
        goods_money: yuan(money.goodsMoney),
        delivery_money: yuan(money.deliveryMoney),
        coupon_money: yuan(money.couponMoney),
        manjian_discount_money: yuan(money.promotionMoney),
        order_money: yuan(money.orderMoney),
      },
      delivery: wayRecord(way),
      discount: { coupon: held ? { id: held.id, title: coupon!.title } : null, manjian: met },
      gift_goods: Object.fromEntries(gifts.map(({ skuId, num }) => {
        const { goods, sku } = findSku(skuId)!
        return [`gift_${skuId}`, { sku_id: skuId, sku_image: picture(goods.picture), sku_name: sku.values.join(), num, goods: { goods_name: goods.name } }]
      })),
      config: { local_delivery: { is_local_delivery_store_select: 1 } },
      form_id: formOfOrder(lines.map(({ goods }) => goods)),
    })
  })

  api.post('shop/order_create/create', async (call) => {
    const payload = await body<Payload>(call)
    const { member_id } = member(call)
    checkQuote(call, payload)
    // Worked out anew from the payload, so the amounts stored do not depend on any sum sent by the
    // app.
    const { lines, way, reached, held, gifts, money } = price(call, payload)
    // Comes before the first form record is kept, so if it throws, none has been stored.
    checkWay(way, lines.map(({ goods }) => goods))

    const wanted = formOfOrder(lines.map(({ goods }) => goods))
    // form_id follows the spread, so the form that the goods call for wins over an id sent along.
    // 0 stands for no record.
    const orderRecord = wanted ? keepRecord(call, member_id, { ...payload.form_data?.order, form_id: wanted }) : 0
    // Has one entry for each line, in the same order, since position picks from it below.
    const goodsRecords = lines.map(({ goods, sku, extra }) => !extra && formOf(goods) ? keepRecord(call, member_id, { ...payload.form_data?.goods?.[sku.id], form_id: formOf(goods) }) : 0)

    const order_id = nextOrderId(call)
    const met = reached.map(({ promotion, level }) => ({ id: promotion.id, level }))
    // An add-on shows the ordinary price of its sku, while goods_money holds what is charged for
    // the line.
    const goods: OrderGoods[] = lines.map(({ goods, sku, num, each, money, newcomer, extra }, position) => orderGoods(order_id, position, sku.id, num, {
      price: yuan(extra ? fen(sku.price) : each),
      goods_money: yuan(money),
      manjian_info: extra ? [] : metPromotions(sku.id, met),
      extend: newcomer ? { is_newcomer: 1, newcomer_price: goods.newcomerPrice!.toFixed(2) } : extra ? { is_impulse_buy: 1 } : null,
      impulse_buy_tips: extra?.limit ? `前${extra.limit}件加购价${extra.price.toFixed(2)}元` : '',
      form_record_id: goodsRecords[position],
    }))
    // Gifts continue the positions after the lines: with 2 lines, at 0 and 1, the first gift gets
    // 2.
    goods.push(...gifts.map(({ skuId, num }, index) => orderGoods(order_id, lines.length + index, skuId, num, { is_gift: true, price: '0.00', goods_money: '0.00' })))

    const card = cardOf(payload)
    // The gift card fields come after takenOver, so they win should both set the same name.
    const order = makeOrder({
      order_id, member_id, status: 1, goods, ...takenOver(way, payload),
      ...card ? { activity_type: 'giftcard', activity_type_name: '礼品卡兑换', relate_id: card } : {},
      delivery_money: yuan(money.deliveryMoney), coupon_money: yuan(money.couponMoney), manjian_discount_money: yuan(money.promotionMoney),
      held_coupon_id: held?.id ?? 0,
      form_record_id: orderRecord,
    })
    // Nothing is left to pay, as with a gift card and no delivery fee, so the order goes straight
    // on to 2.
    if (!money.orderMoney) setStatus(order, 2)
    placeOrder(call, order, payload)
    // Comes after placeOrder, so if that throws, stock, gift card, coupon and cart are still as
    // they were.
    for (const { sku, num } of lines) takeStock(call, sku, num)
    if (card) takePieces(call, card, order.order_goods)
    if (held) held.used = true
    // An order made straight from sku_data leaves the cart alone.
    if (payload.cart_ids) dropRows(call, payload.cart_ids.map(Number))
    // Added after pricing, so it cannot change the price of this order, and not a second time for
    // the same member.
    if (!oldMembers(call).includes(member_id)) oldMembers(call).push(member_id)
    return ok({ order_id, trade_type: 'shop' })
  })

  api.get('shop/order_create/coupon', (call) => {
    const payload = quoteOf<Payload>(call, query(call).order_key)
    // An unknown key or a gift card order gets an empty list, not an error.
    if (!payload || cardOf(payload)) return ok([])
    const lines = linesOf(call, payload)
    return ok(heldCoupons(call).filter(row => row.member_id === member(call).member_id && statusOf(row) === 1).map((row) => {
      const coupon = findCoupon(row.coupon_id)!
      // Coupons that do not fit stay in the list, with is_normal 0 and the error passed on.
      const { error } = tryCoupon(coupon, lines)
      const { create_time, expire_time, min_condition_money } = heldRecord(row)
      return {
        id: row.id, title: coupon.title, price: coupon.price.toFixed(2), min_condition_money, is_normal: error ? 0 : 1, error,
        create_time: create_time.slice(0, 10), expire_time: expire_time.slice(0, 10),
      }
    }))
  })

  api.get('shop/order_create/store', (call) => {
    const { latlng } = query<{ latlng?: { lat?: string, lng?: string } }>(call)
    return ok(storeRecords({ lat: Number(latlng?.lat ?? 0), lng: Number(latlng?.lng ?? 0) }))
  })

  api.get('shop_impulse_buy/config', () => ok({
    type: 'text', title: '顺手带一件', title_image: '', sub_title: '加购价，结算时才有', rule: '<p>每件加购商品有限购数量，超过部分按平时的价格计算。</p><p>加购商品不参加满减。</p>',
  }))
  api.get('shop_impulse_buy/list', (call) => {
    const { is_change, order_key } = query(call)
    const payload = quoteOf<Payload>(call, order_key)
    // Chosen add-ons are not counted as bought, so they stay on offer, while a sku bought as an
    // ordinary line is held back. Without a quote nothing is.
    const bought = payload ? linesOf(call, payload).filter(({ extra }) => !extra).map(({ sku }) => sku.id) : []
    const offered = extras.filter(({ skuId }) => !bought.includes(skuId))
    // The first two are shown to begin with; asking for a change gives the third to the fifth.
    return ok({ list: (Number(is_change) ? offered.slice(2, 5) : offered.slice(0, 2)).map(extra => extraRecord(call, extra)), is_show_change: 1 })
  })
  api.get('shop_impulse_buy/detail/:id', (call) => {
    const extra = extras.find(({ id }) => id === Number(call.req.param('id')))
    return extra ? ok(extraRecord(call, extra)) : fail('商品不存在')
  })
}
