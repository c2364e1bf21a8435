/*
 * Keeps the orders for friends' help and ties each to its launch. `make` checks a wish against its
 * offer and launch and sets the price, and `placed` gives a lone purchase a launch of its own.
 * Loading the module also fills in `launchOrders.find`, through which `stateOf` learns that a
 * launch has been ordered. Payment has a check of its own, because a held price can run out after
 * the order was made.
 */
import { findSku } from './catalogue'
import { findLaunch, findOffer, heldUntil, launchOrders, lowestPrice, openLaunch, priceNow, stateOf } from './friendHelp'
import { ok, worldState, type Api, type Call } from './kit'
import { fen } from './pricing'
import { finishOrder, formerOrder, orderStates, refundStates, refusedRefund, soldOrders, type Asked, type OrderStatus, type SoldOrder } from './soldOrders'

interface BargainOrder extends SoldOrder {
  offer: number
  /** At its price, or noted there as bought alone. */
  launch?: number
  alone: boolean
}

/**
 * The launch numbers below are places in the other seed list: its first launch is 101, so 114 is
 * the fourteenth. A launch put in before them would shift these links.
 */
const orders = worldState((): BargainOrder[] => {
  const list: BargainOrder[] = []
  const add = (status: OrderStatus, days: number, offer: number, sku: number, more: Partial<BargainOrder> = {}) => {
    // An order without a launch counts as bought alone, at the usual price.
    const alone = !more.launch || !!more.alone
    const { sku: priced } = findSku(sku)!
    list.push({ ...finishOrder(formerOrder(3001 + list.length, status, days, sku)), offer, alone, price: alone ? fen(priced.price) : lowestPrice(findOffer(offer)!, priced), ...more })
  }
  add('wait_pay', -0.01, 12, 1602, { launch: 114 })
  add('payment', -0.1, 1, 201, { launch: 118, alone: true, num: 2, member_remark: '放前台就好' })
  add('wait_use', -0.9, 5, 2501, { launch: 117 })
  add('payment', -1.4, 11, 1302, { launch: 116 })
  add('close', -2.1, 13, 1201, { launch: 115 })
  add('refund_ing', -4, 11, 1301, { refunds: [refusedRefund('HL20250108001')] })
  add('payment', -6, 5, 2501, { delivery_type: 'exchange', num: 2 })
  add('payment', -8, 5, 2501, { delivery_type: 'link' })
  add('payment', -9, 5, 2501, { delivery_type: 'page' })
  add('finish', -20, 1, 201)
  return list
})

interface Wish extends Asked { friend_help_id?: unknown, launch_id?: unknown }

const kind = soldOrders<BargainOrder, Wish>({
  key: 'friend_help',
  letters: 'HL',
  name: '好友助力',
  codes: { type: 'friendHelpGoods', prefix: 66 },
  all: orders,

  // Gives undefined when offer, goods, launch, SKU or member don't belong together; otherwise an
  // order with its faults, where `false` or 0 stands for no fault.
  make(call, asked, draft) {
    const { goods, sku } = findSku(draft.sku)!
    const offer = findOffer(asked.friend_help_id)
    if (!offer || offer.goods !== goods.id) return undefined
    const order = { ...finishOrder(draft), offer: offer.id }
    if (Number(asked.is_single_buy)) {
      // A limit of 0 means none; with 2, three pieces are refused.
      const limit = offer.perOrder
      return { order: { ...order, alone: true, price: fen(sku.price) }, faults: [limit && draft.num > limit && `该商品每单限购${limit}${goods.unit}`] }
    }
    const launch = findLaunch(call, asked.launch_id)
    if (!launch || launch.offer !== offer.id || launch.sku !== sku.id || launch.member !== draft.member_id) return undefined
    // A held price (`lock`) can be bought with either type. While friends still help (`process`),
    // only a bargain is refused; the other type sells at the level reached so far.
    const state = stateOf(call, launch)
    return {
      order: { ...order, alone: false, launch: launch.id, price: priceNow(launch) },
      faults: [
        state !== 'lock' && (state !== 'process' || offer.type === 'bargain') && '当前价格已失效，请重新发起',
        draft.num > 1 && '每次只能购买一件',
      ],
    }
  },
  // Only orders without a launch get a new one here, so a purchase from a launch keeps its link.
  placed: (call, order) => { order.launch ??= openLaunch(call, findOffer(order.offer)!, order.sku, order.member_id, true).id },

  record: (_call, { offer, launch, alone }) => ({
    friend_help_id: offer, launch_id: alone ? '' : launch, friend_help_snapshot: { type_name: findOffer(offer)!.type === 'help' ? '助力' : '砍价' },
  }),
})

launchOrders.find = (call, { id: launch }) => {
  // The last order made for the launch counts.
  const order = orders(call).findLast(order => order.launch === launch)
  const refund = order?.refunds.at(-1)
  return order && {
    id: order.id, order_no: kind.orderNo(order), status: order.status, status_name: orderStates[order.status], refund_status_name: refund ? refundStates[refund.status] : '',
  }
}

/** Why an order can't be paid now: its price isn't held any more. */
function refusalOfPayment(call: Call, order: BargainOrder) {
  if (order.status !== 'wait_pay') return '订单状态已变化，请刷新后重试'
  // A lone purchase has a launch too, but no deadline for its price.
  const launch = order.alone ? undefined : findLaunch(call, order.launch)
  return launch && heldUntil(launch) <= Date.now() ? '购买时间已过，请重新发起' : ''
}

export function friendHelpOrderRequests(api: Api) {
  kind.requests(api)
  // The answer is a success either way; an empty `error` means that payment can go on.
  api.post('friend_help/order/pay_check/:no', call => ok({ error: refusalOfPayment(call, kind.findOwn(call, call.req.param('no'))) }))
}
