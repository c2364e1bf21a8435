/*
 * Registers the gift card shop: its page designs, its payment kind and the endpoints for
 * catalogue, orders and cards. A purchase runs in three steps. The calculate endpoint prices the
 * choice and keeps a quote, create checks that quote and stores an order with status 1, and the
 * payment code calls paid, which sets status 2 and hands out the cards. Orders and cards live in
 * per-call state reached through giftcardOrders and cardsOf, so changes are made on those objects
 * in place.
 */
import { checkQuote, dropQuote, keepQuote, type OrderRequest } from '../checkout'
import { findSku } from '../catalogue'
import { giftcardCategories, giftcards, type Giftcard } from '../data/giftcards'
import { banner, card, leading, memberPage, plain, titleBar } from '../designs'
import {
  addCards, bagEntries, CARD_STATES, cardRecord, cardsOf, findGiftcard, giftcardOrders, giftcardTexts, KIND_NAMES, kindOf, ORDER_STATES, orderRecord, stateOf,
} from '../giftcards'
import { body, fail, member, moment, ok, picture, query, rows, type Api, type Call } from '../kit'
import { link } from '../links'
import { modules } from '../modules'
import { tradeKinds } from '../payments'

const PAGES = '/addon/shop_giftcard/pages'

const ways = [
  ['全部礼品卡', 'list', 'giftcard'], ['我的卡包', 'my_card_list', 'balance'], ['购卡订单', 'order_list', 'order'],
  ['送出的卡', 'give_list', 'share'], ['收到的卡', 'receive_list', 'collect'], ['卡密激活', 'activate', 'verify'],
] as const

const entries = card('GraphicNav', {
  rowCount: 3, imageSize: 24,
  list: leading(...ways.map(([title, page, drawing]) => ({ title, imgUrl: picture(`line/${drawing}.svg`), link: link(title, `${PAGES}/${page}`) }))),
})
/**
 * Gives two components, a heading and its list, so callers spread the result into items. Fields in
 * source come after style and would override it.
 */
const onSale = (title: string, source: object) => [plain('Text', { text: title, textAlign: 'left' }), plain('GiftcardList', { style: 'style-1', ...source })]
const centre = memberPage('我的')

// Runs on import, so loading this module is enough to register the designs, the entries and the
// poster.
modules.shop_giftcard = {
  colors: ['#934B98', '#F7EDF7'],
  designs: {
    DIY_SHOP_GIFTCARD_INDEX: {
      title: '礼品卡',
      global: { topStatusBar: titleBar },
      items: [
        plain('ImageAds', { list: [banner('membership', '礼品卡', '送给爱宠物的人', `${PAGES}/list`)], rounded: 12 }),
        entries,
        ...onSale('热门礼品卡', { source: 'all', num: 6 }),
      ],
    },
    DIY_SHOP_GIFTCARD_MEMBER_INDEX: { ...centre, items: [centre.items[0]!, entries, ...onSale('送给猫咪和狗狗', { source: 'custom', giftcard_ids: [2, 3] })] },
  },
  home: [{ title: '礼品卡', url: `${PAGES}/index`, drawing: 'giftcard', place: 70 }],
  memberCentre: [{ title: '礼品卡', url: `${PAGES}/member`, drawing: 'giftcard', place: 50 }],
  posters: {
    // The poster gets its parameters from the request, and give_id goes into the link so that the
    // friend lands on that one gift.
    shop_giftcard_give: ({ give_id }) => ({ title: '送你一份心意', note: '打开看看里面是什么', drawing: 'banners/membership.svg', url: `${PAGES}/receive_info?give_id=${give_id}`, from: 'giftcard' }),
  },
}

/**
 * The same shape arrives as query text when calculating and as a JSON body when creating, hence
 * number or string. The function price turns each field into a number before using it.
 */
interface Payload extends OrderRequest {
  giftcard_data?: { giftcard_id?: number | string, num?: number | string, balance?: number | string, material_id?: number | string }
}

/** Cover 2 of card 1 is 12. */
const materials = ({ id, covers }: Giftcard) => covers.map((cover, index) => ({ material_id: id * 10 + index + 1, url: picture(cover), cover }))
/**
 * An empty string means the card has no end of sale; detail reports such a card as forever.
 */
const endOf = ({ sold }: Giftcard) => sold ? moment(sold) : ''

/**
 * Several covers become one comma-separated string, so a card with two covers gives "a,b".
 */
const row = (giftcard: Giftcard) => ({
  giftcard_id: giftcard.id, card_name: giftcard.name, card_right_type: kindOf(giftcard), cover: giftcard.covers.map(picture).join(),
})

/** What the catalogue shows. */
const listed = (category: unknown) => giftcards.filter(giftcard => !giftcard.closed && (!Number(category) || giftcard.category === Number(category)))

/**
 * A card with values is sold by face value and lists them in balance_json, while one with a plain
 * price shows it in card_price. Missing fields fall back to empty or zero, so both sorts share one
 * record. When pieces is above zero the buyer picks that many goods, reported as diy.
 */
function detail(giftcard: Giftcard) {
  const { id, name, values = {}, price = 0, goods = {}, pieces = 0, closed } = giftcard
  const kind = kindOf(giftcard)
  return {
    giftcard_id: id, card_name: name, card_right_type: kind, card_right_type_name: KIND_NAMES[kind], status: closed ? 0 : 1,
    validity_type: giftcard.sold ? 'date' : 'forever', validity_time: endOf(giftcard),
    material_list: materials(giftcard).map(({ material_id, url }) => ({ material_id, url })),
    balance_json: Object.entries(values).map(([balance, price]) => ({ balance, price: price.toFixed(2) })),
    card_price: price.toFixed(2), card_goods_type: pieces ? 'diy' : 'all', card_goods_count: pieces,
    goods_sku_list: Object.entries(goods).map(([id, num]) => {
      // Inside this callback goods is the product of the SKU and hides the outer goods, which maps
      // SKU ids to counts. Each id listed on a card must exist in the catalogue.
      const { goods, sku } = findSku(id)!
      return { sku_id: sku.id, num, sku: { sku_image: picture(goods.picture), sku_name: sku.values.join(), price: sku.price.toFixed(2) }, goods: { goods_name: goods.name } }
    }),
    ...giftcardTexts(giftcard),
  }
}

/** What a choice costs, if it can be had. */
function price({ giftcard_data: { giftcard_id, num: asked, balance = '', material_id = '' } = {} }: Payload) {
  // Used by both calculate and create, so a choice is judged by the same rules twice. Failures are
  // thrown here, not returned as in the handlers, because the return value is the priced choice; a
  // caller therefore gets past this call with a valid choice or not at all.
  const giftcard = findGiftcard(giftcard_id)
  const num = Number(asked)
  if (!giftcard || giftcard.closed) throw fail('该卡已下架')
  // Both sides are text, so this comparison needs a moment format that sorts in order of time.
  if (giftcard.sold && endOf(giftcard) < moment()) throw fail('该卡活动已结束')
  // A missing count becomes NaN and fails isInteger, as do 1.5 and other fractions. 1 and 99 are
  // both accepted.
  if (!Number.isInteger(num) || num < 1 || num > 99) throw fail('购买数量不正确')
  // For a card with face values the balance is the key and the result its price: with values {
  // 100: 95 }, a balance of "100" costs 95. No balance turns into key 0, which finds nothing
  // unless the card lists 0, and ends in the next check.
  const each = giftcard.values ? giftcard.values[Number(balance)] : giftcard.price
  if (each === undefined) throw fail('请选择面值')
  // Cover ids carry the card id, so a cover of another card doesn't match: card 1 owns 11, 12 and
  // so on, card 2 starts at 21. A card without covers needs no choice and gets an empty cover.
  const material = materials(giftcard).find(material => material.material_id === Number(material_id))
  if (!material && giftcard.covers.length) throw fail('请选择卡面')
  return { giftcard, num, price: each, balance: Number(balance) || 0, cover: material?.cover ?? '' }
}

/**
 * Matches on the member as well as the id, so another member's order looks the same as one that
 * doesn't exist.
 */
const findOrder = (call: Call, id: unknown) => giftcardOrders(call).find(({ order_id, member_id }) => order_id === Number(id) && member_id === member(call).member_id)

// The key must equal the trade_type that the create endpoint returns, since that is how a payment
// finds its way back to these orders. Ids are compared strictly, so they have to arrive as
// numbers.
tradeKinds.giftcard = {
  find: (call, id) => {
    const order = giftcardOrders(call).find(({ order_id }) => order_id === id)
    if (!order) return undefined
    const { body, order_money, card_cover, card_price } = orderRecord(call, order)
    return {
      member_id: order.member_id, money: order_money, body, status: order.status,
      items: [{ item_image: card_cover, item_name: body, item_sub_name: '', item_price: card_price, item_num: order.num }],
      page: `addon/shop_giftcard/pages/order_detail?order_id=${id}`,
    }
  },
  // Adds num cards on each call, so it must run once per order. The order has to exist; find is
  // the place that answers for a missing one.
  paid(call, id, { type_name, out_trade_no }) {
    const order = giftcardOrders(call).find(({ order_id }) => order_id === id)!
    const { order_id, member_id, num, giftcard, cover, balance } = order
    Object.assign(order, { status: 2, pay: { type_name, pay_time: moment() }, out_trade_no })
    addCards(call, num, { order_id, member_id, giftcard, cover, balance })
  },
}

export default function giftcard(api: Api) {
  // Category ids are positions counted from 1, so the first entry becomes category_1 with id 1.
  // Reordering the data changes the ids that listed compares with each card's category.
  api.get('shop_giftcard/category', () => ok(Object.fromEntries(giftcardCategories.map((category_name, index) => [`category_${index + 1}`, { category_id: index + 1, category_name }]))))

  api.get('shop_giftcard/giftcard/components', (call) => {
    const { num, giftcard_ids, category_id } = query<{ num?: string, giftcard_ids?: unknown, category_id?: string }>(call)
    // Accepts one id, several or none. Ids that aren't numbers are dropped, and if none are left
    // the category and num decide instead. Cards named by id skip the filter in listed and aren't
    // cut to num.
    const ids = [giftcard_ids].flat().map(Number).filter(Boolean)
    return ok((ids.length ? ids.flatMap(id => findGiftcard(id) ?? []) : listed(category_id).slice(0, Number(num) || 10)).map(row))
  })

  api.get('shop_giftcard/giftcard', (call) => {
    const { category_id, ...page } = query(call)
    return ok(rows(listed(category_id).map(row), page))
  })

  api.get('shop_giftcard/giftcard/:id{\\d+}', (call) => {
    const found = findGiftcard(call.req.param('id'))
    return ok(found ? detail(found) : [])
  })

  api.get('shop_giftcard/order_create/calculate', (call) => {
    member(call)
    const payload = query<Payload>(call)
    // Pricing comes before keepQuote, so a choice that fails never receives an order_key.
    const { giftcard, num, price: each, balance, cover } = price(payload)
    return ok({
      order_key: keepQuote(call, payload),
      goods_data: {
        card_name: giftcard.name, card_cover: cover ? picture(cover) : '', card_right_type: kindOf(giftcard), balance: balance ? balance.toFixed(2) : '', card_price: each.toFixed(2), num,
      },
      basic: { order_money: (each * num).toFixed(2) },
    })
  })

  api.post('shop_giftcard/order_create/create', async (call) => {
    const payload = await body<Payload>(call)
    const { member_id } = member(call)
    checkQuote(call, payload)
    // Priced again instead of trusting the quote, so a card closed in the meantime stops here.
    // What remains in chosen is num, price, balance and cover, which the order stores as they are
    // now; the card itself is stored by id. The quote is dropped only after this succeeds.
    const { giftcard, ...chosen } = price(payload)
    dropQuote(call, payload)
    // One above the highest id across all members: after 7 comes 8. The list must hold at least
    // one order, because the maximum of nothing is -Infinity.
    const order_id = Math.max(...giftcardOrders(call).map(({ order_id }) => order_id)) + 1
    giftcardOrders(call).push({
      order_id, member_id, status: 1, giftcard: giftcard.id, ...chosen, create_time: moment(), member_remark: payload.member_remark ?? '', pay: null, out_trade_no: '',
    })
    return ok({ order_id, trade_type: 'giftcard' })
  })

  api.get('shop_giftcard/order/status', () => ok(Object.fromEntries([1, 2, -1].map(status => [`status_${status}`, { name: ORDER_STATES[status], status }]))))

  api.get('shop_giftcard/order', (call) => {
    const { member_id } = member(call)
    const { status, ...page } = query(call)
    // New orders are pushed at the end, so reversing shows the latest first. The filter has
    // already made a new array, which keeps the stored order intact. No status means every status.
    const found = giftcardOrders(call).filter(order => order.member_id === member_id && (!status || order.status === Number(status))).reverse()
    return ok(rows(found.map(order => orderRecord(call, order)), page))
  })

  // The digits pattern keeps words such as status from being taken for an id.
  api.get('shop_giftcard/order/:id{\\d+}', (call) => {
    const order = findOrder(call, call.req.param('id'))
    return ok(order ? orderRecord(call, order) : [])
  })

  api.put('shop_giftcard/order/close/:id', (call) => {
    const order = findOrder(call, call.req.param('id'))
    // Covers two cases at once: no such order for this member, and an order already paid or
    // closed.
    if (order?.status !== 1) return fail('订单状态已变化，请刷新后重试')
    order.status = -1
    return ok(null, '订单已关闭')
  })

  api.get('shop_giftcard/card/status', () => ok(CARD_STATES))
  api.get('shop_giftcard/card/bag', (call) => {
    const { status = '', ...page } = query(call)
    return ok(rows(bagEntries(call, status), page))
  })
  api.get('shop_giftcard/card/list', (call) => {
    const { status, card_bag_id, order_id, ...page } = query(call)
    // Each filter applies only when its parameter is given, and those given must all match. An id
    // of 0 or an empty text counts as not given.
    const found = cardsOf(call).filter(card =>
      (!status || stateOf(card) === status) && (!Number(card_bag_id) || card.bag === Number(card_bag_id)) && (!Number(order_id) || card.order_id === Number(order_id)))
    return ok(rows(found.map(card => cardRecord(call, card)), page))
  })
  api.get('shop_giftcard/card/:id{\\d+}', (call) => {
    const card = cardsOf(call).find(({ card_id }) => card_id === Number(call.req.param('id')))
    return ok(card ? cardRecord(call, card) : [])
  })
}
