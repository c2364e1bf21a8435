/*
 * Shows members the codes of their pick-ups and services, and lets staff look up and redeem them.
 * Claims are not stored but built on each request from shop orders, the claimKinds of other
 * features, counter cards and past records. Each claim carries a use function that changes its
 * source. Redeeming calls it and then adds a record, and the records in turn tell which service
 * codes are spent.
 */
import { renderSVG } from 'uqr'
import { SERVICE } from '../activityOrders'
import { barcode } from '../barcode'
import { findSku } from '../catalogue'
import { fail, member, members, moment, ok, picture, query, rows, worldState, type Api, type Call } from '../kit'
import { allOrders, completeOrder, findOrder, ordersOf, type Order, type OrderGoods } from '../orders'
import { keepUpload } from '../pictures'

/** Who works in the stores. */
const STAFF = [2]

interface Goods { image: string, name: string, sku_name: string, num: number }

interface Thing {
  code: string
  type_name: string
  member: { nickname: string, mobile: string }
  goods: Goods[]
}

interface Claim extends Thing {
  /** How often the code can still be used. */
  left: number
  /**
   * Compared as text with today's date, so it must start with year, month and day; a falsy value
   * means that the code doesn't expire.
   */
  expire_time: string
  /** Of a service. */
  order_goods_id?: number
  /**
   * Receives the nickname of whoever redeems; the claims built here ignore it.
   */
  use: (verifier: string) => void
}

/** Codes of orders that aren't the shop's, by the type under which the app asks for them. */
export const claimKinds: Record<string, (call: Call) => (Claim & { order_id: number, owner: number })[]> = {}

const PICKUP = '门店自提'

/** The number that is shown, and the QR code of the same: the app's scanner knows it by its 32 digits. */
const shown = (call: Call, code: string) =>
  ({ code, qrcode: keepUpload(call, new File([renderSVG(code.padStart(32, '0'))], 'code.svg', { type: 'image/svg+xml' })) })

const goodsOf = (row: OrderGoods): Goods => ({ image: row.goods_image_thumb_small, name: row.goods_name, sku_name: row.sku_name, num: row.num })

/**
 * The sku must exist in the catalogue, as the result of findSku is used unchecked.
 */
const sample = (skuId: number, num: number): Goods => {
  const { goods, sku } = findSku(skuId)!
  return { image: picture(goods.picture), name: goods.name, sku_name: sku.values.join(), num }
}

const customers = [{ nickname: '林小满', mobile: '13812346207' }, { nickname: '米米', mobile: '' }, { nickname: '爱吃小鱼干的橘座和它的铲屎官', mobile: '13700005566' }]

/**
 * Seeded newest first with ids from 12 down to 1, so the length plus one is the next free id. The
 * first code joins 88, 9012 and 1358 into 8890121358.
 */
const records = worldState(() => [2501, 1802, 401, 2501, 102, 1001, 2501, 1301, 602, 2501, 1101, 302].map((skuId, index) => ({
  id: 12 - index,
  verifier_id: 2,
  create_time: moment(-0.2 - index * 1.3),
  code: `${skuId === 2501 ? 88 : 6207}${9012 - index}1358`,
  type_name: skuId === 2501 ? SERVICE : PICKUP,
  member: customers[index % customers.length]!,
  goods: [sample(skuId, 1), ...index % 4 === 1 ? [sample(1201, 2)] : []],
})))

function claimsOf(call: Call, order: Order): Claim[] {
  const { nickname, mobile } = members(call).find(({ member_id }) => member_id === order.member_id)!
  const common = { member: { nickname, mobile } }
  if (order.delivery_type === 'store' && ['2', '5'].includes(order.status)) {
    // A finished order keeps its claim with nothing left, so its code is reported as used and not
    // as unknown. Order 42 has the code 620700421358.
    const left = order.status === '2' ? 1 : 0
    return [{ ...common, code: `6207${String(order.order_id).padStart(4, '0')}1358`, type_name: PICKUP, goods: order.order_goods.map(goodsOf), left, expire_time: '', use: () => completeOrder(order) }]
  }
  // Each piece of a service has a code of its own.
  return order.order_goods.filter(row => row.is_verify && row.delivery_status === 'delivery_finish').flatMap(row => Array.from({ length: row.num }, (_, index) => {
    // The step per index tells the pieces of one row apart: row 12 gives 88124021 for the first
    // and 88125754 for the second.
    const code = `88${row.order_goods_id}${4021 + index * 1733}`
    return {
      ...common,
      order_goods_id: row.order_goods_id,
      code,
      type_name: SERVICE,
      goods: [{ ...goodsOf(row), num: 1 }],
      left: records(call).some(record => record.code === code) ? 0 : 1,
      expire_time: row.verify_expire_time,
      use() {
        row.verify_count++
        // With num 3 and a count from 0, two uses only count up and the third completes the order.
        if (row.verify_count === row.num) completeOrder(order)
      },
    }
  }))
}

/** Codes that were sold at the counter: one has expired, the other is good for several visits. */
const cards = worldState(() => [
  { code: '8890001358', member: customers[1]!, left: 1, expire_time: moment(-9).slice(0, 10) },
  { code: '8890021358', member: customers[2]!, left: 3, expire_time: moment(60).slice(0, 10) },
])

/**
 * findClaim takes the first match, so the order matters: records come last with nothing left. A
 * card with visits remaining is thus found before the record of its own earlier visit, which would
 * report it as used.
 */
const allClaims = (call: Call): Claim[] => [
  ...allOrders(call).flatMap(order => claimsOf(call, order)),
  ...Object.values(claimKinds).flatMap(claims => claims(call)),
  ...cards(call).map(card => ({ ...card, type_name: SERVICE, goods: [sample(2501, 1)], use: () => void card.left-- })),
  ...records(call).map(record => ({ ...record, left: 0, expire_time: '', use() {} })),
]

const isStaff = (call: Call) => STAFF.includes(member(call).member_id)

function findClaim(call: Call, text: string) {
  // Comes before the lookup, so other members can't learn from the answer whether a code exists.
  if (!isStaff(call)) throw fail('您不是核销员')
  // The QR code pads to 32 digits with leading zeros, which are stripped again here. A code must
  // therefore never start with 0 itself.
  const claim = allClaims(call).find(({ code }) => code === text.replace(/^0+/, ''))
  if (!claim) throw fail('核销码不存在')
  // Only the date is compared, so a code still works on its last day.
  const isOver = claim.expire_time && claim.expire_time < moment().slice(0, 10)
  // A spent code reports 2 even when it has expired as well; 1 is the only status that can be
  // redeemed.
  return { ...claim, status: !claim.left ? 2 : isOver ? 3 : 1 }
}

export default function verify(api: Api) {
  api.get('verify', (call) => {
    const { type = '', need_barcode, data = {} } = query<{ type?: string, need_barcode?: string, data?: { order_id?: string, order_goods_id?: string } }>(call)
    // Stays undefined for a type that isn't registered, and then the shop's own orders are
    // searched. A registered type without matches gives an empty list and does not fall through.
    const others = claimKinds[type]?.(call).filter(({ order_id, owner }) => order_id === Number(data.order_id) && owner === member(call).member_id)
    const claims = others ?? (type === 'shopPickUpOrder'
      ? claimsOf(call, findOrder(call, data.order_id))
      : ordersOf(call).flatMap(order => claimsOf(call, order)).filter(({ order_goods_id }) => order_goods_id === Number(data.order_goods_id)))
    // Spreading a falsy need_barcode adds no field, so bar codes are drawn only on request.
    return ok(claims.filter(({ left }) => left).map(({ code }) => ({ ...shown(call, code), ...need_barcode && { barcode: barcode(call, code) } })))
  })

  api.get('check_verifier', call => ok({ is_verifier: isStaff(call) }))

  api.get('get_verify_by_code', (call) => {
    // The function and the internal row id are taken off before the claim is sent.
    const { use: _use, order_goods_id: _id, ...claim } = findClaim(call, query(call).code ?? '')
    return ok(claim)
  })

  api.get('verify/record', call => ok(rows(records(call).filter(({ verifier_id }) => verifier_id === member(call).member_id), query(call))))

  api.get('verify/record/:id', (call) => {
    // Staff can open only the records they made themselves; another's id fails like an unknown
    // one.
    const record = records(call).find(({ id, verifier_id }) => id === Number(call.req.param('id')) && verifier_id === member(call).member_id)
    return record ? ok(record) : fail('核销记录不存在')
  })

  api.post('verify/:code', (call) => {
    const { code, type_name, member: customer, goods, status, use } = findClaim(call, call.req.param('code'))
    if (status !== 1) return fail(status === 2 ? '该核销码已使用' : '该核销码已过期')
    // Must run before the record is added: if it throws, no redemption is noted.
    use(member(call).nickname)
    const id = records(call).length + 1
    // Added at the front to keep the newest first. For a service code this entry is also what
    // makes it count as used.
    records(call).unshift({ id, verifier_id: member(call).member_id, create_time: moment(), code, type_name, member: customer, goods })
    return ok({ id }, '核销成功')
  })
}
