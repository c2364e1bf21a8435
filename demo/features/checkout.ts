import { addressesOf } from './address'
import { addInvoice, type InvoiceEntries } from './invoice'
import { cartOf, checkNumber, dropRows } from '../cart'
import { findSku, oldMembers, priceOf, skuRecord, stockOf, takeStock } from '../catalogue'
import { findCoupon, heldCoupons, heldRecord, statusOf } from '../coupons'
import type { Address } from '../data/addresses'
import { extras } from '../data/extras'
import { kilometres, stores, type Store } from '../data/stores'
import { formOf, formOfOrder, keepRecord, type FormSent } from '../forms'
import { body, fail, member, ok, picture, query, worldState, type Api, type Call } from '../kit'
import { modules } from '../modules'
import { allOrders, DELIVERY_NAMES, makeOrder, metPromotions, orderGoods, setStatus, tradeTime, type OrderGoods } from '../orders'
import { fen, reachPromotions, sum, tryCoupon, yuan, type Line } from '../pricing'

modules.shop_impulse_buy = { colors: null }

interface Payload {
  order_key?: string
  member_remark?: string
  cart_ids?: (string | number)[]
  sku_data?: { sku_id: string | number, num: string | number }[]
  impulse_buy_goods?: { sku_id: string | number, num: string | number, impulse_buy_goods_id: string | number }[]
  discount?: { coupon_id?: string | number }
  invoice?: Partial<InvoiceEntries>
  extend_data?: { activity_type?: string }
  form_data?: { order?: FormSent, goods?: Record<string, FormSent> }
  delivery?: {
    delivery_type?: string
    take_address_id?: string | number
    take_store_id?: string | number
    buyer_ask_delivery_time?: string
    taker_name?: string
    taker_mobile?: string
  }
}

interface PricedLine extends Line {
  /** What a further piece costs, in fen. */
  each: number
  newcomer?: boolean
  extra?: typeof extras[number]
}

const RANGE = 10
const FEES: Record<string, number> = { express: 800, local_delivery: 600 }

/** Order key → what was priced under it. A created order uses its key up. */
const quotes = worldState(() => ({} as Record<string, Payload>))
const quoteCount = worldState(() => ({ number: 0 }))

function linesOf(call: Call, payload: Payload): PricedLine[] {
  const bought = payload.cart_ids
    ? payload.cart_ids.flatMap(id => cartOf(call).find(row => row.id === Number(id)) ?? [])
    : payload.sku_data ?? []
  if (!bought.length) throw fail('请选择要购买的商品')
  const lines = bought.map(({ sku_id, num }): PricedLine => {
    const { goods, sku } = checkNumber(call, sku_id, Number(num))
    if (goods.limit.min > Number(num)) throw fail(`该商品${goods.limit.min}${goods.unit}起购`)
    const first = priceOf(call, goods, sku, payload.extend_data?.activity_type)
    const newcomer = first.kind === 'newcomer_price'
    // Only the first piece has the newcomer's price.
    const each = newcomer ? fen(sku.price) : first.money
    return { goods, sku, num: Number(num), each, money: first.money + each * (Number(num) - 1), newcomer }
  })
  const added = (payload.impulse_buy_goods ?? []).flatMap(({ impulse_buy_goods_id, num }): PricedLine[] => {
    const extra = extras.find(({ id }) => id === Number(impulse_buy_goods_id))
    if (!extra || !Number(num)) return []
    const { goods, sku } = checkNumber(call, extra.skuId, Number(num))
    const cheap = extra.limit ? Math.min(extra.limit, Number(num)) : Number(num)
    return [{ goods, sku, num: Number(num), each: fen(extra.price), money: fen(extra.price) * cheap + fen(sku.price) * (Number(num) - cheap), extra }]
  })
  return [...lines, ...added]
}

const storeRecord = (store: Store, from?: { lat: number, lng: number }) => ({
  store_id: store.id, store_name: store.name, full_address: store.address, store_mobile: store.mobile,
  trade_time: tradeTime(store), time_interval: 60, time_week: store.days, time_is_open: 1,
  trade_time_json: [{ start_time: store.open * 3600, end_time: store.close * 3600 }],
  ...from?.lat ? { distance: Number(kilometres(from, store).toFixed(3)) } : {},
})

const pointOf = (address?: Address) => address?.lat ? { lat: Number(address.lat), lng: Number(address.lng) } : undefined

const near = (from?: { lat: number, lng: number }) =>
  from?.lat ? [...stores].sort((a, b) => kilometres(from, a) - kilometres(from, b)) : stores

function price(call: Call, payload: Payload) {
  const lines = linesOf(call, payload)
  const real = lines.some(({ goods }) => goods.kind === 'real')
  const asked = payload.delivery ?? {}
  const type = real ? asked.delivery_type || 'express' : 'virtual'

  const addresses = addressesOf(call)
  const address = type === 'express' || type === 'local_delivery'
    ? addresses.find(({ id }) => id === Number(asked.take_address_id)) ?? addresses.find(({ is_default }) => is_default)
    : undefined
  const point = pointOf(address)
  const chosen = stores.find(({ id }) => id === Number(asked.take_store_id))
  const store = type === 'local_delivery' ? chosen ?? near(point)[0] : type === 'store' ? chosen : undefined

  const reached = reachPromotions(lines.filter(({ extra }) => !extra))
  const levels = reached.map(({ promotion, level }) => promotion.levels[level]!)
  const goodsMoney = sum(lines.map(line => line.money))
  const promotionMoney = sum(reached.map(({ off }) => off))
  const deliveryMoney = levels.some(({ freeShipping }) => freeShipping) ? 0 : FEES[type] ?? 0
  const held = heldCoupons(call).find(row => row.id === Number(payload.discount?.coupon_id) && row.member_id === member(call).member_id && statusOf(row) === 1)
  const coupon = held && findCoupon(held.coupon_id)
  const couponMoney = Math.min(coupon ? tryCoupon(coupon, lines).off : 0, goodsMoney - promotionMoney)

  let error = ''
  if (type === 'local_delivery' && address && !point) error = '缺少经纬度，请在地图上重新选点'
  if (type === 'local_delivery' && point && kilometres(point, store!) > RANGE) error = '收货地址超出配送范围'

  return {
    lines, type, address, store, error, reached, held: couponMoney ? held : undefined, coupon, real,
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
    const { lines, type, address, store, error, reached, coupon, held, real, gifts, money } = price(call, payload)
    const key = payload.order_key || `order-${++quoteCount(call).number}`
    quotes(call)[key] = payload
    const met = reached.map(({ promotion, level }) => ({ id: promotion.id, level }))
    return ok({
      order_key: key,
      goods_data: Object.fromEntries(lines.map(({ goods, sku, num, each, newcomer, extra }, index) => [`goods_${index}`, {
        ...skuRecord(call, goods, sku),
        num,
        price: yuan(each),
        is_impulse_buy: extra ? 1 : 0,
        is_newcomer: newcomer ? 1 : 0,
        newcomer_price: newcomer ? goods.newcomerPrice!.toFixed(2) : '',
        not_support_delivery: goods.kind === 'real' && !goods.delivery.includes(type) ? 1 : 0,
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
      delivery: {
        delivery_type: type,
        delivery_type_list: real ? Object.fromEntries(['express', 'store', 'local_delivery'].map(key => [key, { key, name: DELIVERY_NAMES[key] }])) : {},
        take_address: address ?? null,
        take_store: store ? storeRecord(store, pointOf(address)) : null,
        take_store_list: near(pointOf(address)).map(row => storeRecord(row, pointOf(address))),
        error,
      },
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
    if (!payload.order_key || !quotes(call)[payload.order_key]) return fail('订单信息已过期，请刷新后重试')
    const { lines, type, address, store, error, reached, held, gifts, money } = price(call, payload)
    const asked = payload.delivery ?? {}
    if (type === 'store' ? !store : type !== 'virtual' && !address) return fail(type === 'store' ? '请选择自提点' : '请选择收货地址')
    if (error) return fail(error)
    if (lines.some(({ goods }) => goods.kind === 'real' && !goods.delivery.includes(type))) return fail('有商品不支持当前所选配送方式')

    const wanted = formOfOrder(lines.map(({ goods }) => goods))
    const orderRecord = wanted ? keepRecord(call, member_id, { ...payload.form_data?.order, form_id: wanted }) : 0
    const goodsRecords = lines.map(({ goods, sku, extra }) => !extra && formOf(goods) ? keepRecord(call, member_id, { ...payload.form_data?.goods?.[sku.id], form_id: formOf(goods) }) : 0)

    const all = allOrders(call)
    const order_id = Math.max(...all.map(order => order.order_id)) + 1
    const met = reached.map(({ promotion, level }) => ({ id: promotion.id, level }))
    const goods: OrderGoods[] = lines.map(({ goods, sku, num, each, money, newcomer, extra }, position) => orderGoods(order_id, position, sku.id, num, {
      price: yuan(extra ? fen(sku.price) : each),
      goods_money: yuan(money),
      manjian_info: extra ? [] : metPromotions(sku.id, met),
      extend: newcomer ? { is_newcomer: 1, newcomer_price: goods.newcomerPrice!.toFixed(2) } : extra ? { is_impulse_buy: 1 } : null,
      impulse_buy_tips: extra?.limit ? `前${extra.limit}件加购价${extra.price.toFixed(2)}元` : '',
      form_record_id: goodsRecords[position],
    }))
    goods.push(...gifts.map(({ skuId, num }, index) => orderGoods(order_id, lines.length + index, skuId, num, { is_gift: true, price: '0.00', goods_money: '0.00' })))

    const order = makeOrder({
      order_id, member_id, status: 1, goods, address, store, delivery_type: type,
      delivery_money: yuan(money.deliveryMoney), coupon_money: yuan(money.couponMoney), manjian_discount_money: yuan(money.promotionMoney),
      member_remark: payload.member_remark ?? '',
      buyer_ask_delivery_time: asked.buyer_ask_delivery_time ?? '',
      held_coupon_id: held?.id ?? 0,
      form_record_id: orderRecord,
      is_can_invoice: 1,
      ...type === 'store' ? { taker_name: asked.taker_name ?? '', taker_mobile: asked.taker_mobile ?? '' } : {},
    })
    if (!money.orderMoney) setStatus(order, 2)
    all.push(order)
    if (payload.invoice?.header_name) addInvoice(call, [order], payload.invoice, 0, 100 + order_id)
    for (const { sku, num } of lines) takeStock(call, sku, num)
    if (held) held.used = true
    if (payload.cart_ids) dropRows(call, payload.cart_ids.map(Number))
    if (!oldMembers(call).includes(member_id)) oldMembers(call).push(member_id)
    delete quotes(call)[payload.order_key]
    return ok({ order_id, trade_type: 'shop' })
  })

  api.get('shop/order_create/coupon', (call) => {
    const payload = quotes(call)[query(call).order_key ?? '']
    if (!payload) return ok([])
    const lines = linesOf(call, payload)
    return ok(heldCoupons(call).filter(row => row.member_id === member(call).member_id && statusOf(row) === 1).map((row) => {
      const coupon = findCoupon(row.coupon_id)!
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
    const from = { lat: Number(latlng?.lat ?? 0), lng: Number(latlng?.lng ?? 0) }
    return ok(near(from).map(store => storeRecord(store, from)))
  })

  api.get('shop_impulse_buy/config', () => ok({
    type: 'text', title: '顺手带一件', title_image: '', sub_title: '加购价，结算时才有', rule: '<p>每件加购商品有限购数量，超过部分按平时的价格计算。</p><p>加购商品不参加满减。</p>',
  }))
  api.get('shop_impulse_buy/list', (call) => {
    const { is_change, order_key } = query(call)
    const payload = quotes(call)[order_key ?? '']
    const bought = payload ? linesOf(call, payload).filter(({ extra }) => !extra).map(({ sku }) => sku.id) : []
    const offered = extras.filter(({ skuId }) => !bought.includes(skuId))
    return ok({ list: (Number(is_change) ? offered.slice(2, 5) : offered.slice(0, 2)).map(extra => extraRecord(call, extra)), is_show_change: 1 })
  })
  api.get('shop_impulse_buy/detail/:id', (call) => {
    const extra = extras.find(({ id }) => id === Number(call.req.param('id')))
    return extra ? ok(extraRecord(call, extra)) : fail('商品不存在')
  })
}
