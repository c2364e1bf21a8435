/*
 * Lists, counts, closes, finishes and deletes a member's orders, and shows where their parcels
 * are. An order moves by its status, kept as text: closing takes it from '1' to '-1', finishing
 * starts from '3', and only '-1' may be deleted. Each of these routes tests the status first, so a
 * repeated request is refused instead of acting twice. The two tracking routes only read.
 */
import { book } from '../accounts'
import { takeStock, findSku } from '../catalogue'
import { heldCoupons } from '../coupons'
import { takePieces } from '../giftcards'
import { fail, member, moment, ok, query, rows, type Api } from '../kit'
import { allOrders, completeOrder, findOrder, ordersOf, setStatus, STATUS_NAMES } from '../orders'

/**
 * Newest first; the logistics route cuts entries off the front for parcels that haven't come so
 * far.
 */
const steps = ['您的快件已签收，签收人：本人。感谢使用', '快件正在派送，派送员：赵师傅，电话 13700003344', '快件已到达【杭州余杭未来科技城营业部】', '快件离开【杭州转运中心】，发往【杭州余杭未来科技城营业部】', '快件已到达【杭州转运中心】', '商家已发货，快递员已揽收']

export default function order(api: Api) {
  api.get('shop/order/status', () => ok(Object.fromEntries([1, 2, 3, 5].map(status => [`status_${status}`, { name: STATUS_NAMES[status as 1], status }]))))

  api.get('shop/order/count', (call) => {
    const orders = ordersOf(call)
    const count = (test: (order: typeof orders[number]) => boolean) => orders.filter(test).length
    return ok({
      1: count(order => order.status === '1'),
      2: count(order => order.status === '2'),
      3: count(order => order.status === '3'),
      5: count(order => order.status === '5' && !order.is_evaluate),
      refund: count(order => order.order_goods.some(row => row.status === '2')),
    })
  })

  api.get('shop/order', (call) => {
    const asked = query(call)
    // A filter that is missing or empty lets everything pass. The search text has to occur in the
    // name of at least one of the goods; without it '' is searched, which every name contains.
    return ok(rows(ordersOf(call).filter(order =>
      (!asked.status || order.status === asked.status)
      && (!asked.activity_type || order.activity_type === asked.activity_type)
      && order.order_goods.some(row => row.goods_name.includes(asked.body ?? ''))), asked))
  })

  // Digits only, so `status`, `count` and `logistics` aren't taken for an id.
  api.get('shop/order/:id{\\d+}', call => ok(findOrder(call, call.req.param('id'))))

  api.put('shop/order/close/:id', (call) => {
    const order = findOrder(call, call.req.param('id'))
    if (order.status !== '1') return fail('订单状态已变化，请刷新后重试')
    // The new status is set along with giving back what the order held: stock, points, gift card
    // pieces and the coupon. As only status '1' gets this far, a second request can't return them
    // twice.
    setStatus(order, -1)
    order.close_type_name = '买家关闭'
    // The amount is negative, which turns taking stock into putting it back; the -1 for the gift
    // card pieces works the same way.
    for (const row of order.order_goods) takeStock(call, findSku(row.sku_id)!.sku, -row.num)
    if (order.point) book(call, order.member_id, 'point', order.point, '兑换订单关闭，积分退回')
    if (order.activity_type === 'giftcard') takePieces(call, order.relate_id, order.order_goods, -1)
    // An order without a coupon finds nothing here and is left alone.
    const coupon = heldCoupons(call).find(({ id }) => id === order.held_coupon_id)
    if (coupon) coupon.used = false
    return ok(null, '订单已关闭')
  })

  api.put('shop/order/finish/:id', (call) => {
    const order = findOrder(call, call.req.param('id'))
    if (order.status !== '3') return fail('订单状态已变化，请刷新后重试')
    completeOrder(order)
    return ok(null, '已确认收货')
  })

  api.delete('shop/order/delete/:id', (call) => {
    const order = findOrder(call, call.req.param('id'))
    if (order.status !== '-1') return fail('只能删除已关闭的订单')
    const all = allOrders(call)
    // `indexOf` looks for the very same object. A copy would give -1, and `splice(-1, 1)` would
    // remove the last order in the list instead.
    all.splice(all.indexOf(order), 1)
    return ok(null, '删除成功')
  })

  api.get('shop/order/logistics', (call) => {
    const { id } = query(call)
    // Searches the member's own orders only, so a parcel of somebody else's is reported as not
    // existing.
    const order = ordersOf(call).find(({ order_delivery }) => order_delivery.some(parcel => parcel.id === Number(id)))
    const parcel = order?.order_delivery.find(parcel => parcel.id === Number(id))
    if (!order || !parcel) return fail('包裹不存在')
    // A parcel may have no number. It then goes out with an empty company name, `success` 0 and no
    // traces.
    const number = parcel.express_number ?? ''
    const company = { XD: '迅达速递', FY: '飞榆速运' }[number.slice(0, 2)] ?? '和通快递'
    // A finished order shows all six steps. Otherwise numbers starting with FY show the last
    // three, up to leaving the transfer centre, and the others five, up to being out for delivery.
    // The times go back with the index: -0.2, -0.6, -1.0 and so on.
    const known = order.status === '5' ? steps : steps.slice(number.startsWith('FY') ? 3 : 1)
    return ok({
      sub_delivery_type: parcel.sub_delivery_type,
      company: { company_name: number ? company : '' },
      express_number: number,
      traces: { success: number ? 1 : 0, list: number ? known.map((remark, index) => ({ remark, datetime: moment(-0.2 - index * 0.4) })) : [] },
    })
  })

  api.get('shop/delivery/track_of_local', (call) => {
    const order = ordersOf(call).find(({ order_no }) => order_no === query(call).trade_no)
    // An order without local delivery is no error; the phone gets null and has no map to draw.
    if (!order?.show_local_delivery_info) return ok(null)
    const shop = { latitude: 30.2846, longitude: 120.0163 }
    const home = { latitude: Number(order.taker_latitude), longitude: Number(order.taker_longitude) }
    const rider = { latitude: 30.2861, longitude: 120.0149 }
    // The map is centred on the rider. The steps of the line add up to 2500 and -3100, so it runs
    // from the shop's 30.2846, 120.0163 to 30.2871, 120.0132.
    return ok({
      center: rider,
      points: [
        { ...shop, icon_path: 'upload/site/icon.svg', callout: { content: '' } },
        { ...home, icon_path: 'upload/people/member-2.svg', callout: { content: '收货地址' } },
        { ...rider, icon_path: 'upload/people/member-4.svg', callout: { content: '骑手正在配送' } },
      ],
      // Latitude and longitude of the start, then steps in millionths of a degree.
      driving: { routes: [{ polyline: [30.2846, 120.0163, 600, -200, 500, -700, 400, -500, 500, -900, 500, -800] }] },
      expected_finish_time: `${moment(0.02).slice(11, 16)} 前送达`,
    })
  })
  api.post('shop/delivery/map_ticket', (call) => {
    member(call)
    return ok({ ticket: 'demo-map-ticket' })
  })
}
