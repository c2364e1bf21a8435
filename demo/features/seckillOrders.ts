/*
 * Runs flash-sale orders from quote to refund and plugs them into the shared registries for
 * payment and code checking. Calculating and creating share one price function, so a quote and its
 * order obey the same checks and sums. An order starts at status 0, goes to 1 when paid, to 2
 * through the callback handed to its code claims, and to -1 when closed while unpaid. Pieces are
 * taken at creation and put back on closing, from the sale or from ordinary stock depending on the
 * order's slot.
 */
import { claimsOf, codesOf, tradeOf } from '../activityOrders'
import { barcode } from '../barcode'
import { findSku, stockOf, takeStock } from '../catalogue'
import { formOf, keepRecord, type FormSent } from '../forms'
import { body, fail, member, moment, ok, picture, query, rows, type Api, type Call } from '../kit'
import { tradeKinds } from '../payments'
import { fen, yuan } from '../pricing'
import { readApplication, refundReasons, type Application } from '../refunds'
import { boughtBy, findSale, findSlot, piecesLeft, salePrice, takePieces } from '../seckill'
import {
  allSeckillOrders, findSeckillOrder, makeOrder, moneyOf, moveRefund, orderRecord, orderStates, seckillOrdersOf, type SeckillOrder,
} from '../seckillOrders'
import { addressesOf } from './address'
import { claimKinds } from './verify'

interface Payload {
  sku_id?: number | string
  num?: number | string
  seckill_id?: number | string
  time_id?: number | string
  is_seckill?: number | string
  address_id?: number | string
  member_remark?: string
  form_data?: { order?: FormSent }
}

/** Prices what is asked for, once it can be had like that. */
function price(call: Call, asked: Payload) {
  const found = findSku(asked.sku_id)
  const sale = findSale(asked.seckill_id)
  const num = Number(asked.num)
  // The sale must belong to the goods of this very sku; a mismatched pair is refused like goods
  // that are gone.
  if (!found || !sale || sale.goods !== found.goods.id) throw fail('商品已下架')
  const { goods, sku } = found
  // A missing num becomes NaN, which would slip through every comparison below, so it has to stop
  // here along with fractions and anything under 1.
  if (!Number.isInteger(num) || num < 1) throw fail('购买数量不正确')
  // The flag may arrive as the text '0', which is truthy by itself; going through Number first
  // makes it false.
  const atSale = !!Number(asked.is_seckill)
  if (atSale) {
    // The slot must be running now (status 2) and also be one of this sale's own slots.
    if (sale.closed || findSlot(call, asked.time_id)?.status !== 2 || !sale.slots.includes(Number(asked.time_id))) throw fail('不在秒杀时间内')
    if (sale.outside.includes(sku.id)) throw fail('该规格不参与秒杀')
    if (sale.perOrder && num > sale.perOrder) throw fail(`该商品每单限购${sale.perOrder}${goods.unit}`)
    // Earlier purchases count: with a limit of 5 and 3 already bought, 2 more pass and 3 are
    // refused. A limit of 0 switches the check off, as it does for the limit per order.
    if (sale.perMember && num + boughtBy(call, sale, member(call).member_id) > sale.perMember) throw fail(`该商品每人限购${sale.perMember}${goods.unit}`)
  }
  if (num > (atSale ? piecesLeft(call, sale, sku) : stockOf(call, sku))) throw fail('商品库存不足')
  const addresses = goods.kind === 'real' ? addressesOf(call) : []
  // Falls back to the default address when the asked id isn't found. It can stay undefined, which
  // a quote tolerates but creating real goods does not.
  const address = addresses.find(({ id }) => id === Number(asked.address_id)) ?? addresses.find(({ is_default }) => is_default)
  return { goods, sku, sale, num, atSale, address, each: atSale ? salePrice(sale, sku) : fen(sku.price), delivery: atSale || goods.kind === 'virtual' ? 0 : 800 }
}

/**
 * Shared by the payment callback and by orders that cost nothing; the latter leave the trade
 * number at its default.
 */
function pay(order: SeckillOrder, type_name: string, out_trade_no = '') {
  Object.assign(order, { status: 1, pay: { type_name, pay_time: moment() }, out_trade_no })
}

tradeKinds.seckill = {
  find: (call, id) => {
    const order = allSeckillOrders(call).find(order => order.id === id)
    // Maps order status to trade status: 0 becomes 1, -1 stays -1, and everything else counts as
    // 2. An unknown id gives undefined.
    return order && { ...tradeOf(order, moneyOf(order)), status: order.status === 0 ? 1 : order.status === -1 ? -1 : 2, page: `addon/seckill/pages/order/detail?order_id=${id}` }
  },
  // The id must belong to an existing order, since pay writes straight into what is found.
  paid: (call, id, { type_name, out_trade_no }) => pay(allSeckillOrders(call).find(order => order.id === id)!, type_name, out_trade_no),
}

/**
 * Claims and the bar code route both take their codes from here, so they agree on what is valid.
 */
const codes = (order: SeckillOrder) => codesOf(order, 99)

// Using a code moves the order to status 2, and with that it drops out of this filter.
claimKinds.seckillGoods = call => allSeckillOrders(call)
  .filter(({ status, delivery_type }) => status === 1 && delivery_type === 'verify')
  .flatMap(order => claimsOf(call, order, codes(order), () => { order.status = 2 }))

export default function seckillOrders(api: Api) {
  api.post('seckill/order/calculate', async (call) => {
    const { goods, sku, num, atSale, address, each, delivery } = price(call, await body<Payload>(call))
    // Sums are made in whole fen and formatted last: 2 pieces at 5000 with delivery of 800 make
    // 10800.
    return ok({
      order_money: yuan(each * num + delivery), goods_money: yuan(each * num), delivery_money: yuan(delivery), source: atSale ? 'seckill' : 'shop', sku_id: sku.id,
      is_need_address: goods.kind === 'real' ? 1 : 0, take_info: address ?? [],
      goods_data: { name: goods.name, sku_image: picture(goods.picture), sku_name: sku.values.join(), price: yuan(each), num, form_id: formOf(goods) },
    })
  })

  api.post('seckill/order/create', async (call) => {
    const asked = await body<Payload>(call)
    const { member_id } = member(call)
    // Throws before anything is stored, so a refused order leaves no form record and takes no
    // stock.
    const { goods, sku, sale, num, atSale, address, each, delivery } = price(call, asked)
    if (goods.kind === 'real' && !address) return fail('请选择收货地址')
    // The goods' own form_id is spread last and wins over one that was sent. A refused form throws
    // here, before the order exists.
    const form_record_id = formOf(goods) ? keepRecord(call, member_id, { ...asked.form_data?.order, form_id: formOf(goods) }) : 0
    const all = allSeckillOrders(call)
    // A slot of 0 marks an order at the ordinary price; takeBack reads it to pick the right stock.
    const order = makeOrder({
      id: Math.max(...all.map(({ id }) => id)) + 1, member_id, status: 0, sale, sku: sku.id, num, price: each, delivery, address, slot: atSale ? Number(asked.time_id) : 0,
      member_remark: asked.member_remark ?? '', form_record_id,
    })
    // Nothing to pay means no payment callback will come, so the order is marked paid at once.
    if (!moneyOf(order)) pay(order, '无需付款')
    all.push(order)
    takeBack(call, order, -1)
    return ok({ order_id: order.id, trade_type: 'seckill' })
  })

  /** Puts the pieces of an order back; -1 takes them. */
  function takeBack(call: Call, { sale, sku: id, slot, member_id, num }: SeckillOrder, times = 1) {
    const { sku } = findSku(id)!
    // For 3 pieces, creating passes -1 and takes 3, while closing uses 1 and takes -3, which puts
    // them back.
    if (slot) takePieces(call, sale, sku, member_id, -num * times)
    else takeStock(call, sku, -num * times)
  }

  api.get('seckill/order/status', () => ok(orderStates))

  api.get('seckill/order', (call) => {
    const { status, goods_name = '', ...page } = query(call)
    // The text '0' is truthy, so unpaid orders can be asked for; only a missing or empty status
    // lists all.
    const found = seckillOrdersOf(call).filter(order => (!status || order.status === Number(status)) && findSku(order.sku)!.goods.name.includes(goods_name))
    // Here the money of the goods is that of one piece.
    return ok(rows(found.map(order => ({ ...orderRecord(call, order), goods_money: yuan(order.price) })), page))
  })

  api.get('seckill/order/detail/:id', (call) => {
    const order = seckillOrdersOf(call).find(({ id }) => id === Number(call.req.param('id')))
    return ok(order ? orderRecord(call, order) : [])
  })

  api.post('seckill/order/close', async (call) => {
    const order = findSeckillOrder(call, (await body(call)).id)
    // Only an unpaid order can close, so a second request finds -1 and the pieces aren't put back
    // twice.
    if (order.status !== 0) return fail('订单状态已变化，请刷新后重试')
    order.status = -1
    takeBack(call, order)
    return ok(null, '订单已关闭')
  })

  api.get('seckill/order/getBarCode', (call) => {
    const { order_id, code = '' } = query(call)
    if (!codes(findSeckillOrder(call, order_id)).includes(code)) return fail('核销码不存在')
    return ok({ barcode: barcode(call, code) })
  })

  api.get('seckill/order/verify_record', call => ok(findSeckillOrder(call, query(call).order_id).used))

  // Cancelled refunds have status -1 and stay in the list; only 0 means there never was one.
  api.get('seckill/order/refund', call => ok(rows(seckillOrdersOf(call).filter(({ refund }) => refund.status).map(order => orderRecord(call, order)), query(call))))
  api.get('seckill/refund/reason', () => ok(refundReasons))
  api.get('seckill/refund/log', call => ok(findSeckillOrder(call, query(call).id).refund.log))

  // Builds the handler for both applying and changing; they differ in the refund statuses they may
  // start from and in the text for the log.
  const application = (from: number[], text: string) => async (call: Call) => {
    const { id, ...asked } = await body<Partial<Application> & { id?: unknown }>(call)
    const order = findSeckillOrder(call, id)
    if (order.status < 1) return fail('该订单不能申请退款')
    // The earlier voucher stands unless a new one is sent. Reading comes before moveRefund, so an
    // application that throws leaves the refund where it was.
    const application = readApplication(moneyOf(order), { voucher: order.refund.voucher, ...asked })
    moveRefund(order, from, 1, text)
    // A changed or renewed application keeps its number; only the first one gets a new number,
    // made of the digits of the time and the order id.
    Object.assign(order.refund, application, { refusal: '', no: order.refund.no || `SK${moment().replace(/\D/g, '')}${order.id}` })
    return ok()
  }
  api.post('seckill/refund/apply', application([0, -1], '买家申请仅退款'))
  api.put('seckill/refund/apply', application([3], '买家修改了申请'))

  api.post('seckill/refund/cancel', async (call) => {
    // Status -1 is among those the apply route starts from, so a member can apply again after
    // cancelling.
    moveRefund(findSeckillOrder(call, (await body(call)).id), [1, 3], -1, '买家取消了申请')
    return ok(null, '已取消退款')
  })
}
