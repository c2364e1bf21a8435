/*
 * Serves the shop where members trade points, with or without money, for goods. The two small
 * lookups join an exchange entry's price map with the catalogue, and the list, detail and quote
 * replies are built from that join. Quoting and ordering share one pricing step, so an order is
 * validated again when it is created. Creating then runs in a fixed order: check the quote, price,
 * check the points, place the order, book the points, take the stock and, if no money is due, mark
 * the order paid.
 */
import { book } from '../accounts'
import { findSku, stockOf, takeStock } from '../catalogue'
import { checkQuote, checkWay, keepQuote, placeOrder, takenOver, wayOf, wayRecord, type OrderRequest } from '../checkout'
import { exchangeGoods, type ExchangeGoods } from '../data/exchange'
import { body, fail, guestOrMember, member, ok, picture, query, rows, type Api, type Call } from '../kit'
import { allOrders, makeOrder, nextOrderId, orderGoods } from '../orders'
import { tradeKinds } from '../payments'
import { fen, sum, yuan } from '../pricing'

interface Payload extends OrderRequest {
  relate_id?: string | number
  sku_data?: { sku_id: string | number, num: string | number }[]
}

const plainColors = { text_color: '', border_color: '', bg_color: '' }

/**
 * Number() lets route and query strings match numeric ids. An id that isn't a number becomes NaN,
 * which equals nothing, so the result is undefined and callers have to handle it.
 */
const find = (id: unknown) => exchangeGoods.find(goods => goods.id === Number(id))
/**
 * prices maps a sku id to a [points, money] pair. Each key must exist in the catalogue: the
 * assertion only silences the compiler, and a missing sku would leave a row without goods or sku.
 */
const skusOf = ({ prices }: ExchangeGoods) => Object.entries(prices).map(([id, [point, money]]) => ({ ...findSku(id)!, point, money }))

/** Pieces that were exchanged in this world, by everybody or by one member. */
const exchangedBy = (call: Call, { id }: ExchangeGoods, memberId?: number) => sum(allOrders(call)
  .filter(order => order.activity_type === 'exchange' && order.relate_id === id && order.status !== '-1' && (!memberId || order.member_id === memberId))
  .flatMap(({ order_goods }) => order_goods.map(({ num }) => num)))

function goodsRow(call: Call, exchange: ExchangeGoods) {
  // The first entry of prices supplies the points and money shown for the whole goods. The cast
  // promises at least one entry; with an empty price map this destructuring throws.
  const [{ goods, point, money }] = skusOf(exchange) as [ReturnType<typeof skusOf>[number]]
  return {
    id: exchange.id,
    names: goods.name,
    sub_title: goods.subTitle,
    goods_cover_thumb_mid: picture(goods.picture),
    goods_brand: { brand_name: goods.brand, color_json: plainColors },
    goods_label: exchange.labels.map(label_name => ({ label_name, style_type: 'diy', icon: '', color_json: plainColors })),
    total_exchange_num: exchange.exchanged + exchangedBy(call, exchange),
    point,
    price: money.toFixed(2),
  }
}

function goodsDetail(call: Call, exchange: ExchangeGoods) {
  // The detail starts from the list row and adds what depends on every sku. Spec names are paired
  // with sku values by position, so the keys of goods.specs must stand in the same order as
  // sku.values. Without a member the count is asked for id -1, because undefined or 0 would make
  // exchangedBy count everybody.
  const skus = skusOf(exchange)
  const { goods } = skus[0]!
  return {
    ...goodsRow(call, exchange),
    unit: goods.unit,
    stock: sum(skus.map(({ sku }) => stockOf(call, sku))),
    goods_image: goods.gallery.map(picture).join(),
    goods_desc: `<p>${goods.subTitle}。</p><p><img src="${picture(goods.picture)}"></p><p>兑换后积分不退换为现金；未付款的订单关闭后，积分原路退回。</p>`,
    limit_num: exchange.perOrder,
    member_limit_num: exchange.perMember,
    member_exchange_num: exchangedBy(call, exchange, guestOrMember(call)?.member_id ?? -1),
    spec: Object.keys(goods.specs).map((spec_name, row) => ({ spec_name, spec_values: [...new Set(skus.map(({ sku }) => sku.values[row]))].join() })),
    sku_list: skus.map(({ sku, point, money }) => ({
      sku_id: sku.id, sku_name: sku.values.join(), sku_spec_format: sku.values.join(), sku_image: picture(goods.picture),
      point, price: money.toFixed(2), stock: stockOf(call, sku),
    })),
  }
}

interface ListQuery { page?: string, limit?: string, names?: string, order?: string, sort?: string }

function pick(call: Call, { names = '', order = '', sort }: ListQuery) {
  const found = exchangeGoods.map(goods => goodsRow(call, goods)).filter(row => row.names.includes(names.trim()))
  // An unknown or empty order finds no key, and the list keeps its stored order. Ordering by price
  // compares points, not the money part.
  const key = ({ total_exchange_num: row => row.total_exchange_num, price: row => row.point } as Record<string, (row: typeof found[number]) => number>)[order]
  // Ascending unless sort is 'desc': totals 3 and 8 then give (3 - 8) * -1 = 5, which puts 8
  // first. filter has already made a new array, so sorting leaves exchangeGoods alone.
  return key ? found.sort((a, b) => (key(a) - key(b)) * (sort === 'desc' ? -1 : 1)) : found
}

/**
 * Validates the request and totals it for both the quote and the order. Problems are thrown, so a
 * caller that gets a result can rely on at least one line, each with a whole number of pieces.
 * Both money totals are in fen; points are plain numbers.
 */
function price(call: Call, { relate_id, sku_data = [], delivery }: Payload) {
  const exchange = find(relate_id)
  if (!exchange || !sku_data.length) throw fail('请选择要兑换的商品')
  const lines = sku_data.map(({ sku_id, num: asked }) => {
    // Searching the skus of this exchange, not the whole catalogue, refuses a sku that exists but
    // isn't offered for points.
    const found = skusOf(exchange).find(({ sku }) => sku.id === Number(sku_id))
    const num = Number(asked)
    if (!found) throw fail('商品已下架')
    // Quantities may arrive as strings. '2' passes, while '', '0', '1.5' and 'abc' all fail here.
    if (!Number.isInteger(num) || num < 1) throw fail('兑换数量不正确')
    if (num > stockOf(call, found.sku)) throw fail('商品库存不足')
    return { ...found, num }
  })
  // Limits apply to the pieces of all lines together, so two skus with 2 pieces each count as 4.
  const pieces = sum(lines.map(({ num }) => num))
  const { perOrder, perMember } = exchange
  // A limit of 0 or none means unlimited, here and in the next check.
  if (perOrder && pieces > perOrder) throw fail(`该商品每次限兑${perOrder}件`)
  // Earlier orders count too, except those with status '-1'. With a limit of 3, 2 pieces already
  // exchanged and 2 asked for, 4 > 3 is refused.
  if (perMember && pieces + exchangedBy(call, exchange, member(call).member_id) > perMember) throw fail(`该商品每人限兑${perMember}件`)

  const way = wayOf(call, delivery, lines[0]!.goods.kind === 'real')
  // Each unit price becomes fen before it is multiplied, so the sum stays in whole numbers: 9.90
  // times 3 is 990 * 3 = 2970.
  const goodsMoney = sum(lines.map(({ money, num }) => fen(money) * num))
  // 600 fen, shown as 6.00, and only for local delivery.
  const deliveryMoney = way.type === 'local_delivery' ? 600 : 0
  return { exchange, lines, way, points: sum(lines.map(({ point, num }) => point * num)), goodsMoney, deliveryMoney }
}

export default function exchange(api: Api) {
  api.get('shop/exchange', (call) => {
    const asked = query<ListQuery>(call)
    return ok(rows(pick(call, asked), asked))
  })

  api.get('shop/exchange/components', (call) => {
    const { num, ids } = query<{ num?: string, ids?: unknown }>(call)
    // Ids that match nothing drop out. If none is left, the reply falls back to the first num
    // goods, or 10 when num is missing, zero or not a number.
    const chosen = (Array.isArray(ids) ? ids : []).flatMap(id => find(id) ?? [])
    return ok((chosen.length ? chosen : exchangeGoods.slice(0, Number(num) || 10)).map(goods => goodsRow(call, goods)))
  })

  // The digits-only pattern keeps this route from catching paths such as components. An unknown id
  // answers with an empty list, not an error.
  api.get('shop/exchange/:id{\\d+}', (call) => {
    const found = find(call.req.param('id'))
    return ok(found ? goodsDetail(call, found) : [])
  })

  // Opening times are seconds since midnight: 32400 for 9:00 and 75600 for 21:00.
  api.get('shop/order_create/local', () => ok({
    time_is_open: 1, time_interval: 60, time_type: 0, time_week: '', delivery_time: [{ start_time: 9 * 3600, end_time: 21 * 3600 }], most_day: 7, advance_day: 0,
  }))

  api.get('shop/exchange_order/calculate', (call) => {
    const payload = query<Payload>(call)
    // Pricing comes before keepQuote, so a request that fails validation leaves no quote behind.
    const { lines, way, points, goodsMoney, deliveryMoney } = price(call, payload)
    // take_store is split off so that it can be sent as null for every way other than 'store'.
    const { take_store, ...delivery } = wayRecord(way)
    return ok({
      order_key: keepQuote(call, payload),
      basic: {
        has_goods_types: [lines[0]!.goods.kind], point_sum: points,
        goods_money: yuan(goodsMoney), delivery_money: yuan(deliveryMoney), discount_money: '0.00', order_money: yuan(goodsMoney + deliveryMoney),
      },
      delivery: { ...delivery, take_store: way.type === 'store' ? take_store : null },
      goods_data: Object.fromEntries(lines.map(({ goods, sku, point, money, num }, index) => [`goods_${index}`, {
        sku_id: sku.id, sku_image: [goods.picture, ...goods.gallery].map(picture).join(), sku_name: sku.values.join(), goods: { goods_name: goods.name },
        not_support_delivery: goods.kind === 'real' && !goods.delivery.includes(way.type) ? 1 : 0,
        exchange_info: { point }, price: money.toFixed(2), num,
      }])),
    })
  })

  api.post('shop/exchange_order/create', async (call) => {
    const payload = await body<Payload>(call)
    const buyer = member(call)
    checkQuote(call, payload)
    // Priced again because stock and the member's earlier exchanges may have changed since the
    // quote.
    const { exchange, lines, way, points, goodsMoney, deliveryMoney } = price(call, payload)
    checkWay(way, lines.map(({ goods }) => goods))
    // This has to stay ahead of everything that changes state: a refused order then books no
    // points and takes no stock.
    if (buyer.point < points) return fail('积分不足')

    const order_id = nextOrderId(call)
    // activity_type and relate_id are what exchangedBy looks for later, so the limits depend on
    // them. The order carries the total points, each goods line the points of one piece.
    placeOrder(call, makeOrder({
      order_id, member_id: buyer.member_id, status: 1, ...takenOver(way, payload),
      activity_type: 'exchange', activity_type_name: '积分兑换', relate_id: exchange.id, point: points, delivery_money: yuan(deliveryMoney),
      goods: lines.map(({ sku, point, money, num }, position) =>
        orderGoods(order_id, position, sku.id, num, { price: money.toFixed(2), goods_money: yuan(fen(money) * num), extend: { point } })),
    }), payload)
    // The amount is negative because points leave the account: two pieces at 500 points book
    // -1000.
    book(call, buyer.member_id, 'point', -points, '积分兑换')
    for (const { sku, num } of lines) takeStock(call, sku, num)
    // With neither goods nor delivery money due there is nothing left to pay, so the order is
    // settled at once. It must already be placed, since it is passed by id. Free goods with a 600
    // fen delivery still wait for payment.
    if (!(goodsMoney + deliveryMoney)) tradeKinds.shop!.paid(call, order_id, { type: 'point', type_name: '积分支付', member_id: buyer.member_id, out_trade_no: '' })
    return ok({ order_id, trade_type: 'shop' })
  })
}
