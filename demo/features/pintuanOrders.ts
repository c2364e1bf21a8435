import { claimsOf, codesOf, tradeOf } from '../activityOrders'
import { findSku, stockOf, takeStock } from '../catalogue'
import { formOf, keepRecord, type FormSent } from '../forms'
import { body, fail, member, moment, ok, picture, query, rows, type Api, type Call } from '../kit'
import { tradeKinds } from '../payments'
import { boughtBy, findGroup, findOffer, joinGroup, noteBought, openGroup, refusal, stateOf, type GroupAsked } from '../pintuan'
import {
  allPintuanOrders, detailRecord, findPintuanOrder, groupOf, makeOrder, moneyOf, orderNo, orderStates, ownGroupRecord, payBack, pintuanOrdersOf, refundRecord,
  returnPieces, rowRecord, type PintuanOrder,
} from '../pintuanOrders'
import { yuan } from '../pricing'
import { readApplication, refundReasons, step, type Application } from '../refunds'
import { addressesOf } from './address'
import { claimKinds } from './verify'

interface Payload extends GroupAsked {
  sku_data?: { id?: number | string, num?: number | string }
  ladder?: number | string
  is_single_buy?: number | string
  address_id?: number | string
  member_remark?: string
  form_data?: { order?: FormSent }
}

/** The order as it was asked for, and why it can't be had. */
function draft(call: Call, asked: Payload) {
  const { member_id } = member(call)
  const found = findSku(asked.sku_data?.id)
  const offer = findOffer(asked.pintuan_id)
  const num = Number(asked.sku_data?.num)
  if (!found || !offer || offer.goods !== found.goods.id) throw fail('商品已下架')
  const { goods, sku } = found
  if (!Number.isInteger(num) || num < 1) throw fail('购买数量不正确')
  const alone = !!Number(asked.is_single_buy)
  const group = alone || asked.join_type !== 'join_group' ? undefined : findGroup(call, asked.group_id)
  const addresses = goods.kind === 'real' ? addressesOf(call) : []
  const order = makeOrder({
    id: Math.max(...allPintuanOrders(call).map(({ id }) => id)) + 1, member_id, status: 'wait_pay', offer: offer.id, sku: sku.id, num,
    way: alone ? 'alone' : group ? 'join_group' : 'open_group', group: group?.id, level: group?.level ?? (Number(asked.ladder) || 1),
    address: addresses.find(({ id }) => id === Number(asked.address_id)) ?? addresses.find(({ is_default }) => is_default),
    member_remark: asked.member_remark ?? '',
  })
  const faults = [
    !alone && refusal(call, asked),
    !alone && offer.perOrder && num > offer.perOrder && `该商品每单限购${offer.perOrder}${goods.unit}`,
    !alone && offer.perMember && num + boughtBy(call, offer, member_id) > offer.perMember && `该商品每人限购${offer.perMember}${goods.unit}`,
    num > stockOf(call, sku) && '商品库存不足',
  ].filter(Boolean) as string[]
  return { order, goods, sku, faults }
}

/** A paid order opens its group, or takes its place there; without a place left, the money goes back. */
function pay(call: Call, order: PintuanOrder, type_name: string, out_trade_no = '') {
  const offer = findOffer(order.offer)!
  Object.assign(order, { status: order.delivery_type === 'verify' ? 'wait_use' : 'payment', pay: { type_name, pay_time: moment() }, out_trade_no })
  if (order.way === 'open_group') order.group = openGroup(call, offer, order.level, order.member_id).id
  if (order.way !== 'join_group') return
  const group = groupOf(call, order)!
  if (stateOf(group) === 'process') joinGroup(group, order.member_id)
  else payBack(call, order)
}

tradeKinds.pintuan = {
  find: (call, id) => {
    const order = allPintuanOrders(call).find(order => order.id === id)
    const status = order && (order.status === 'wait_pay' ? 1 : order.status === 'close' ? -1 : 2)
    return order && { ...tradeOf(order, moneyOf(order)), status: status!, page: `addon/pintuan/pages/order/detail?order_no=${orderNo(order)}` }
  },
  paid: (call, id, { type_name, out_trade_no }) => pay(call, allPintuanOrders(call).find(order => order.id === id)!, type_name, out_trade_no),
}

const isReady = (call: Call, order: PintuanOrder) => order.way === 'alone' || stateOf(groupOf(call, order)!) === 'success'

claimKinds.pintuanGoods = call => allPintuanOrders(call)
  .filter(order => order.status === 'wait_use' && isReady(call, order))
  .flatMap(order => claimsOf(call, order, codesOf(order, 77), () => { order.status = 'finish' }))

/** A refund by its number, with its order. */
function findRefund(call: Call) {
  const no = call.req.param('no')
  for (const order of pintuanOrdersOf(call)) {
    const refund = order.refunds.find(refund => refund.no === no)
    if (refund) return { order, refund }
  }
  throw fail('退款不存在')
}

export default function pintuanOrders(api: Api) {
  api.post('pintuan/order/calculate', async (call) => {
    const { order, goods, sku, faults } = draft(call, await body<Payload>(call))
    const money = yuan(moneyOf(order))
    return ok({
      error: faults, order_key: `PT-${Date.now()}`, order_money: money, goods_money: money, third_cost_list: [], num: order.num, sku_id: sku.id, address_info: order.address ?? [],
      sku_snapshot: {
        sku_name: sku.values.join(), sku_image: picture(goods.picture), goods_money: yuan(order.price),
        goods: { title: goods.name, cover: picture(goods.picture), is_need_address: goods.kind === 'real' ? 1 : 0, form_id: formOf(goods) },
      },
    })
  })

  api.post('pintuan/order/create', async (call) => {
    const asked = await body<Payload>(call)
    const { order, goods, sku, faults } = draft(call, asked)
    if (faults[0]) return fail(faults[0])
    if (goods.kind === 'real' && !order.address) return fail('请选择收货地址')
    if (formOf(goods)) order.form_record_id = keepRecord(call, order.member_id, { ...asked.form_data?.order, form_id: formOf(goods) })
    allPintuanOrders(call).push(order)
    takeStock(call, sku, order.num)
    if (order.way !== 'alone') noteBought(call, findOffer(order.offer)!, order.member_id, order.num)
    return ok({ order_id: order.id, order_no: orderNo(order), trade_type: 'pintuan' })
  })

  api.get('pintuan/order/init', () => ok(orderStates))

  api.get('pintuan/order/list', (call) => {
    const { status = 'all', goods_name = '', ...page } = query(call)
    const found = pintuanOrdersOf(call).filter(order => (status === 'all' || order.status === status) && findSku(order.sku)!.goods.name.includes(goods_name))
    return ok(rows(found.map(order => rowRecord(call, order)), page))
  })

  api.get('pintuan/order/detail/:no', (call) => {
    const order = pintuanOrdersOf(call).find(order => orderNo(order) === call.req.param('no'))
    return ok(order ? detailRecord(call, order) : [])
  })

  api.put('pintuan/order/close/:no', (call) => {
    const order = findPintuanOrder(call, call.req.param('no'))
    if (order.status !== 'wait_pay') return fail('订单状态已变化，请刷新后重试')
    order.status = 'close'
    returnPieces(call, order)
    return ok(null, '订单已关闭')
  })

  api.get('pintuan/order/verify_record', call => ok(findPintuanOrder(call, query(call).order_id).used))

  api.get('pintuan/group/my_list', (call) => {
    const { group_status, ...page } = query(call)
    const own = pintuanOrdersOf(call).filter(order => order.pay && groupOf(call, order)?.members.includes(order.member_id)).map(order => ownGroupRecord(call, order))
    return ok(rows(own.filter(row => !group_status || row.group_status === group_status), page))
  })

  api.get('pintuan/order/refund/init', () => ok({ reason: refundReasons }))
  api.get('pintuan/order/refund/list', (call) => {
    const refunds = pintuanOrdersOf(call).flatMap(order => order.refunds.map(refund => refundRecord(call, order, refund)))
    return ok(rows(refunds.sort((a, b) => b.create_time.localeCompare(a.create_time)), query(call)))
  })
  api.get('pintuan/order/refund/detail/:no', (call) => {
    const { order, refund } = findRefund(call)
    return ok(refundRecord(call, order, refund))
  })
  api.get('pintuan/order/refund/log/:no', call => ok(findRefund(call).refund.log))
  api.get('pintuan/order/refund/calculate/:id', call => ok({ refund_money: yuan(moneyOf(findPintuanOrder(call, call.req.param('id')))) }))

  api.post('pintuan/order/refund/apply', async (call) => {
    const { order_id, ...asked } = await body<Partial<Application> & { order_id?: unknown }>(call)
    const order = findPintuanOrder(call, order_id)
    if (!['payment', 'wait_use', 'finish'].includes(order.status)) return fail('该订单不能申请退款')
    const application = readApplication(moneyOf(order), asked)
    const no = `PT${moment().replace(/\D/g, '')}${order.id}${order.refunds.length}`
    order.refunds.push({ ...application, no, status: 'refund_wait', refusal: '', create_time: moment(), log: [step('买家申请仅退款')] })
    order.status = 'refund_ing'
    return ok({ order_refund_no: no })
  })

  api.put('pintuan/order/refund/apply/:no', async (call) => {
    const { order, refund } = findRefund(call)
    if (refund.status !== 'refund_refuse') return fail('退款状态已变化，请刷新后重试')
    Object.assign(refund, readApplication(moneyOf(order), await body<Partial<Application>>(call)), { status: 'refund_wait', refusal: '' })
    refund.log.unshift(step('买家修改了申请'))
    return ok({ order_refund_no: refund.no })
  })

  api.post('pintuan/order/refund/close/:no', (call) => {
    const { order, refund } = findRefund(call)
    if (!['refund_wait', 'refund_refuse'].includes(refund.status)) return fail('退款状态已变化，请刷新后重试')
    refund.status = 'refund_close'
    refund.log.unshift(step('买家取消了申请'))
    order.status = order.used.length === order.num ? 'finish' : order.delivery_type === 'verify' ? 'wait_use' : 'payment'
    return ok(null, '已取消退款')
  })
}
