/*
 * Connects the shop's refunds to the shared refund kit: one feature object lists, shows and
 * cancels them, and two forms apply for a refund or change a refused one. Both forms build their
 * case with `readCase`, but take the goods row and the highest amount from different places: a new
 * refund from its order, a changed one from the refund itself. The server's status may be text or
 * number, so it is turned into text before it is looked up or compared.
 */
import { changesOf, type RefundCase, type RefundFeature, type RefundForm, type RefundGoods, type RefundKind } from '@/kits/refund/refund'
import { translate } from '@/locale'
import { fenOf, formatMoney } from '@/utils/money'
import { goToPage } from '@/routing/navigation'
import type { RequestOptions } from '@/utils/request'
import { shopOrderApi, type ShopOrder, type ShopOrderGoods } from './order'
import { ORDER_LIST } from './orderActions'
import { pointsText } from './orderText'
import { type RefundedRow, shopRefundApi, type ShopRefund } from './refund'

export const REFUNDS = '/addon/shop/pages/refund'

const UNDERWAY = 'i-ri-time-line'
const CLOSED = 'i-ri-close-circle-line'
const icons: Record<string, string> = {
  1: UNDERWAY, 2: UNDERWAY, 4: UNDERWAY, 6: UNDERWAY, 7: UNDERWAY, 8: 'i-ri-checkbox-circle-line', 3: CLOSED, 5: CLOSED, '-1': CLOSED,
}
/** Nothing can be done about these any more. */
const settled = ['6', '7', '8', '-1', '-3']
/** What the shop waits for; only the refund's own page offers it. */
const due: Record<string, string> = { 2: 'send', 3: 'edit', 5: 'correct' }

/**
 * A status found in neither table, such as 1 or 4, can only be cancelled. One that is due offers
 * nothing in the list, not even that: 2 gives `[]` there, but `['cancel', 'send']` on the detail
 * page.
 */
function offersOf(status: string, place: 'list' | 'detail'): string[] {
  if (settled.includes(status)) return []
  if (!due[status]) return ['cancel']
  return place === 'list' ? [] : ['cancel', due[status]]
}

export const refundedGoods = ({ goods_id, goods_name, sku_name, price, num, goods_image_thumb_small, extend }: RefundedRow): RefundGoods =>
  ({ image: goods_image_thumb_small, name: goods_name, sku: sku_name, price, points: pointsText(extend?.point, price), num, page: { url: '/addon/shop/pages/goods/detail', param: { goods_id } } })

const openShipment = (order_refund_no: string, is_edit_delivery?: true) =>
  goToPage({ url: `${REFUNDS}/detail`, param: { order_refund_no, type: 'logistics', is_edit_delivery } })

export const shopRefunds: RefundFeature<ShopRefund> = {
  pages: REFUNDS,
  key: 'order_refund_no',
  list: shopRefundApi.getRefundList,
  read: shopRefundApi.getRefundDetail,
  log: async id => (await shopRefundApi.getRefundDetail(id))?.refund_log ?? [],
  cancel: shopRefundApi.closeRefund,
  show({ order_goods, ...refund }, place) {
    const status = String(refund.status)
    return {
      id: refund.order_refund_no,
      no: refund.order_refund_no,
      state: refund.status_name,
      icon: icons[status],
      kind: refund.refund_type_name,
      money: status === '8' ? refund.money : refund.apply_money,
      reason: refund.reason,
      remark: refund.remark ?? '',
      refusal: refund.shop_reason,
      time: refund.create_time,
      goods: order_goods && refundedGoods(order_goods),
      offers: offersOf(status, place),
    }
  },
  actions: [
    { key: 'send', kind: 'second', text: () => translate('sendBack'), offered: ({ offers }) => offers.includes('send'), run: ({ id }) => openShipment(id) },
    { key: 'correct', kind: 'second', text: () => translate('correctShipment'), offered: ({ offers }) => offers.includes('correct'), run: ({ id }) => openShipment(id, true) },
  ],
}

/** What can be asked for one goods row. Where nobody tells how far it has come, the shop has the last word on its return. */
async function readCase(row: RefundedRow, paid?: number): Promise<RefundCase> {
  const { data: reasons } = await shopRefundApi.getRefundReason()
  const { goods_type, delivery_status, refund_money } = row
  const virtual = goods_type === 'virtual'
  // The row's own `refund_money` goes first, and `paid` steps in only where that yields nothing.
  // An empty `delivery_status` is taken as delivered, so the return can be asked for; virtual
  // goods can't be returned in any state.
  return { goods: refundedGoods(row), most: formatMoney(refund_money) || paid, virtual, returnable: !virtual && (delivery_status || 'delivery_finish') === 'delivery_finish', reasons }
}

/** A row's share of what was paid for the goods of its order, where their sums are known. */
function paidFor(row: ShopOrderGoods, order: ShopOrder): number | undefined {
  // Counted in hundredths. An unknown delivery fee is taken as 0, while any other unknown sum
  // leaves the share unknown.
  const [share, all, paid, delivery = 0] = [row.goods_money, order.goods_money, order.order_money, order.delivery_money].map(fenOf)
  if (share === undefined || all === undefined || paid === undefined) return undefined
  // Delivery is taken off before sharing. With 30.00 of 90.00 in goods, 85.00 paid and 5.00 for
  // delivery: 3000 * 8000 / 9000 = 2666.67, rounded down to 26.66. Rounding down keeps three such
  // rows at 79.98, within the 80.00 paid. Goods worth 0 give 0 instead of a division by zero.
  return all && Math.floor(share * (paid - delivery) / all) / 100
}

/**
 * The label decides only where the type is undefined; whatever isn't recognised as 2 becomes 1.
 */
const kindOf = ({ refund_type, refund_type_name = '' }: ShopRefund): RefundKind =>
  ((refund_type === undefined ? refund_type_name.includes('退货') : Number(refund_type) === 2) ? 2 : 1)

async function findRow(order_id: string, order_goods_id: string, options?: RequestOptions) {
  const { data: order } = await shopOrderApi.getShopOrderDetail(order_id, options)
  // The wanted id is text, so the row's id is made text as well; a number would never be equal
  // under `===`.
  const row = order?.order_goods.find(row => String(row.order_goods_id) === order_goods_id)
  return order && row && { row, order }
}

export const newShopRefund: RefundForm = {
  name: ({ order_goods_id }) => `refund:${order_goods_id}`,
  id: ['order_id', 'order_goods_id'],
  orders: ORDER_LIST,
  read: async ({ order_id, order_goods_id }) => {
    const found = await findRow(order_id!, order_goods_id!)
    return found ? readCase(found.row, paidFor(found.row, found.order)) : null
  },
  send: (entries, _, { order_id, order_goods_id }) => shopRefundApi.applyRefund({ order_id: order_id!, order_goods_id: order_goods_id!, ...entries }),
  isDone: async ({ order_id, order_goods_id }) => {
    // `findRow` gives nothing when the order or the row is missing; the empty object keeps the
    // destructuring from throwing then.
    const { row } = await findRow(order_id!, order_goods_id!, { silentFailure: true }) ?? {}
    // Both must hold: a row with status 1 counts as not applied for, even if it carries a refund
    // number.
    return row?.order_refund_no && String(row.status) !== '1' ? { order_refund_no: row.order_refund_no } : false
  },
}

export const changedShopRefund: RefundForm = {
  name: ({ order_refund_no }) => `refundEdit:${order_refund_no}`,
  id: 'order_refund_no',
  read: async ({ order_refund_no }) => {
    const refund = await shopRefundApi.getRefundDetail(order_refund_no!)
    if (!refund?.order_goods) return null
    const { reason = '', apply_money, remark, voucher, order_goods: row } = refund
    const former = { refund_type: kindOf(refund), reason, apply_money: formatMoney(apply_money), remark: remark ?? '', voucher: voucher ?? [] }
    // The refund's row may lack `refund_money`, so price times number is the fallback: 12.50 for 3
    // pieces is 1250 * 3 / 100 = 37.5. A price that can't be read makes it NaN.
    return { ...await readCase(row, (fenOf(row.price) ?? NaN) * Number(row.num) / 100), former }
  },
  send: (entries, given, { order_refund_no }) => shopRefundApi.editRefund(order_refund_no!, changesOf(entries, given)),
  // Only a refused application can be changed, and is no refused one from then on.
  isDone: async ({ order_refund_no }) => {
    const refund = await shopRefundApi.getRefundDetail(order_refund_no!, { silentFailure: true })
    // A refund that isn't found counts as not done, so the form isn't taken as sent.
    return refund && String(refund.status) !== '3' ? { order_refund_no: refund.order_refund_no } : false
  },
}
