/*
 * Takes a refund from the buyer's application through changes, return shipment and cancelling; the
 * shop's side appears only in the seeded data. A refund and its order row point at each other, the
 * refund by order_goods_id and the row by order_refund_no, so applying and cancelling must update
 * both. Changes to an existing refund go through `move`, which checks the current state and writes
 * the log. What is sent out is put together by `record` on each request and isn't stored.
 */
import { body, fail, member, moment, ok, picture, query, rows, worldState, type Api, type Call } from '../kit'
import { findOrder, ordersOf, type OrderGoods } from '../orders'
import { fen, yuan } from '../pricing'

/**
 * The key -1 is a string while the others are numbers, so a status may be either, and comparisons
 * turn both sides into strings first.
 */
const STATES = {
  1: '待商家处理', 2: '待买家退货', 3: '商家拒绝退款', 4: '待商家收货', 5: '商家拒绝收货', 8: '退款完成', '-1': '已取消',
}

interface Application {
  refund_type: number
  /** Empty: all that was paid for the row. */
  apply_money: string
  reason: string
  remark: string
  voucher: string[]
}

interface Shipment { express_company: string, express_number: string, remark: string }

interface Refund extends Application {
  order_refund_no: string
  member_id: number
  order_goods_id: number
  status: keyof typeof STATES
  /**
   * The shop's reason for refusing; it is emptied once the buyer changes the application or the
   * shipment.
   */
  shop_reason: string
  create_time: string
  /**
   * Null until the buyer has sent the goods back.
   */
  delivery: Shipment | null
  refund_log: { type_name: string, main_type_name: string, main_name: string, create_time: string }[]
}

/**
 * Without days the step is dated now, and without byShop it is the buyer's, which is what the
 * routes rely on.
 */
const step = (type_name: string, days = 0, byShop = false) =>
  ({ type_name, main_type_name: byShop ? '商家' : '买家', main_name: byShop ? '蓝榆舍' : '林小满', create_time: moment(days) })

/** The rows that they belong to name them in `orders.ts`. The log's latest step comes first. */
const refunds = worldState((): Refund[] => {
  // `more` is spread last, so it overrides the defaults, such as refund_type 2, a return with
  // refund.
  const refund = (number: number, order_goods_id: number, status: Refund['status'], days: number, more: Partial<Refund> & Pick<Refund, 'reason'>): Refund => ({
    order_refund_no: `20250108000${number}`, member_id: 1, order_goods_id, status, refund_type: 2, apply_money: '', remark: '', voucher: [], shop_reason: '', delivery: null,
    create_time: moment(days), refund_log: [], ...more,
  })
  return [
    refund(1, 951, 2, -2, {
      reason: '尺寸不合适', remark: '家里的狗狗躺进去转不了身，没有用过，吊牌还在。', voucher: [picture('goods/bed.svg')],
      refund_log: [step('商家同意退货，请寄回商品', -1.2, true), step('买家申请退货退款', -2)],
    }),
    refund(2, 351, 1, -0.3, { refund_type: 1, reason: '拍错了/不想要了', refund_log: [step('买家申请仅退款', -0.3)] }),
    refund(3, 1351, 3, -55, {
      refund_type: 1, reason: '质量问题', remark: '用了几天觉得结团不好', shop_reason: '商品已拆封使用，请补充照片说明问题',
      refund_log: [step('商家拒绝退款', -54, true), step('买家申请仅退款', -55)],
    }),
    refund(4, 1451, 5, -71, {
      reason: '收到的商品不对', shop_reason: '包裹里少了一袋，请核对物流信息', delivery: { express_company: '迅达速递', express_number: 'XD2025070906233', remark: '两袋一起寄出' },
      refund_log: [step('商家拒绝收货', -67, true), step('买家已寄回商品', -69), step('商家同意退货，请寄回商品', -70, true), step('买家申请退货退款', -71)],
    }),
    refund(5, 1551, 8, -88, {
      refund_type: 1, reason: '少件/漏发',
      refund_log: [step('退款已原路退回', -87, true), step('商家同意退款', -87.5, true), step('买家申请仅退款', -88)],
    }),
  ]
})

const rowsOf = (call: Call) => ordersOf(call).flatMap(({ order_goods }) => order_goods)

function record(call: Call, refund: Refund) {
  // The row may be missing; then order_goods is undefined and an empty amount becomes 0.00.
  const row = rowsOf(call).find(({ order_goods_id }) => order_goods_id === refund.order_goods_id)
  const apply_money = refund.apply_money || row?.refund_money || '0.00'
  return {
    ...refund,
    apply_money,
    status: String(refund.status),
    status_name: STATES[refund.status],
    refund_type_name: refund.refund_type === 2 ? '退货退款' : '仅退款',
    money: String(refund.status) === '8' ? apply_money : '0.00',
    order_goods: row && { ...row, sku_image: `${row.goods_image_thumb_mid},${row.goods_image_thumb_small}` },
    refund_address: { contact_name: '蓝榆舍售后', mobile: '0571-88001234', full_address: '浙江省杭州市余杭区仓前街道榆荫路66号 售后仓' },
  }
}

const refundsOf = (call: Call) => {
  const { member_id } = member(call)
  // The times are compared as text, which gives the order in time only as long as `moment` writes
  // the year first and pads each part. Sorting works on the filtered copy, so the stored list
  // keeps its order.
  return refunds(call).filter(refund => refund.member_id === member_id).sort((a, b) => b.create_time.localeCompare(a.create_time))
}

/**
 * Searches only the caller's own refunds, so another member's number reads as not found.
 */
function findRefund(call: Call) {
  const refund = refundsOf(call).find(({ order_refund_no }) => order_refund_no === call.req.param('no'))
  if (!refund) throw fail('退款单不存在')
  return refund
}

/**
 * Throws before anything is changed if the refund isn't in one of the `from` states. The new step
 * goes to the front, as the log runs from latest to earliest.
 */
function move(refund: Refund, from: Refund['status'][], to: Refund['status'], text: string) {
  if (!from.some(status => String(status) === String(refund.status))) throw fail('退款状态已变化，请刷新后重试')
  refund.status = to
  refund.refund_log.unshift(step(text))
}

/** What is asked for, once it may be. Pictures that aren't sent stay. */
async function application(call: Call, row: OrderGoods, former?: Application): Promise<Application> {
  // Leaving voucher out keeps the former pictures, while sending an empty list removes them.
  const { refund_type, apply_money, reason, remark = '', voucher = former?.voucher ?? [] } = await body<Application>(call)
  if (!reason) throw fail('请选择退款原因')
  // The negation also catches NaN from a missing amount. Zero is allowed, and the upper limit is
  // compared in fen so that fractions of a yuan can't tip it.
  if (!(Number(apply_money) >= 0) || fen(Number(apply_money)) > fen(Number(row.refund_money))) throw fail('退款金额不能大于可退款总额')
  if (Number(refund_type) === 2 && !canReturn(row)) throw fail('该商品无需退货')
  return { refund_type: Number(refund_type), apply_money: yuan(fen(Number(apply_money))), reason, remark, voucher }
}

/**
 * Only goods that exist physically and have been delivered can be sent back; for the rest a refund
 * without return is the one choice.
 */
const canReturn = ({ goods_type, delivery_status }: OrderGoods) => goods_type === 'real' && delivery_status === 'delivery_finish'

export default function refund(api: Api) {
  api.get('shop/order/refund', call => ok(rows(refundsOf(call).map(refund => record(call, refund)), query(call))))
  api.get('shop/order/refund/:no', call => ok(record(call, findRefund(call))))
  api.get('shop/refund/reason', () => ok(['拍错了/不想要了', '尺寸不合适', '质量问题', '收到的商品不对', '少件/漏发', '其他']))

  api.post('shop/refund/apply', async (call) => {
    const { order_id, order_goods_id } = await body(call)
    const row = findOrder(call, order_id).order_goods.find(row => row.order_goods_id === Number(order_goods_id))
    // A row that isn't in the order fails here too, since undefined is not "1".
    if (row?.status !== '1' || !row.is_enable_refund) return fail('该商品不能申请退款')
    const asked = await application(call, row)
    const order_refund_no = `${moment().replace(/\D/g, '')}${row.order_goods_id}`
    refunds(call).push({
      ...asked, order_refund_no, member_id: member(call).member_id, order_goods_id: row.order_goods_id, status: 1, shop_reason: '', create_time: moment(), delivery: null,
      refund_log: [step('买家申请退款')],
    })
    // Status 2 marks the row as being refunded, which blocks a second application, and the number
    // leads from the row to the refund.
    Object.assign(row, { status: '2', order_refund_no })
    return ok({ order_refund_no })
  })

  api.put('shop/refund/apply/:no', async (call) => {
    const refund = findRefund(call)
    // Checked before `move`, so bad input leaves both state and log untouched. The result holds
    // only the application's own fields, so merging it later can't overwrite the status or the
    // ids.
    const asked = await application(call, rowsOf(call).find(({ order_goods_id }) => order_goods_id === refund.order_goods_id)!, refund)
    // Only a refused refund can be changed, and it goes back to waiting for the shop.
    move(refund, [3], 1, '买家修改了申请')
    Object.assign(refund, asked, { shop_reason: '' })
    return ok()
  })

  api.put('shop/refund/close/:no', (call) => {
    const refund = findRefund(call)
    // Finished and already cancelled refunds can't be cancelled.
    move(refund, [1, 2, 3, 4, 5], '-1', '买家取消了申请')
    const row = rowsOf(call).find(({ order_goods_id }) => order_goods_id === refund.order_goods_id)
    // Puts the row back as it was before applying, so the buyer can apply again; the cancelled
    // refund stays in the list.
    if (row) Object.assign(row, { status: '1', is_enable_refund: 1, order_refund_no: '' })
    return ok(null, '已取消退款')
  })

  // Builds the handler for both shipment routes. The first shipment starts from state 2, a
  // correction after the shop refused the parcel from state 5, and both lead to 4.
  const ship = (text: string, from: Refund['status']) => async (call: Call) => {
    const { delivery } = await body<{ delivery?: Shipment }>(call)
    if (!delivery?.express_company || !delivery.express_number) return fail('请填写物流信息')
    const refund = findRefund(call)
    move(refund, [from], 4, text)
    Object.assign(refund, { delivery, shop_reason: '' })
    return ok(null, '提交成功')
  }
  api.post('shop/refund/delivery/:no', ship('买家已寄回商品', 2))
  api.put('shop/refund/delivery/:no', ship('买家修改了物流信息', 5))
}
