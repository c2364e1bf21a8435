import type { RefundCase, RefundFeature, RefundForm, RefundGoods } from '@/kits/refund/refund'
import { translate } from '@/locale'
import { goToPage } from '@/routing/navigation'
import type { RequestOptions } from '@/utils/request'
import { shopOrderApi } from './order'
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
  read: async id => (await shopRefundApi.getRefundDetail(id)).data,
  log: async id => (await shopRefundApi.getRefundDetail(id)).data?.refund_log ?? [],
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

/** What can be asked for one goods row. */
async function readCase(row: RefundedRow): Promise<RefundCase> {
  const { data: reasons } = await shopRefundApi.getRefundReason()
  const virtual = row.goods_type === 'virtual'
  return { goods: refundedGoods(row), most: row.refund_money ?? 0, virtual, returnable: !virtual && row.delivery_status === 'delivery_finish', reasons }
}

const findRow = async (order_id: string, order_goods_id: string, options?: RequestOptions) =>
  (await shopOrderApi.getShopOrderDetail(order_id, options)).data?.order_goods.find(row => String(row.order_goods_id) === order_goods_id)

export const newShopRefund: RefundForm = {
  name: ({ order_goods_id }) => `refund:${order_goods_id}`,
  id: ['order_id', 'order_goods_id'],
  orders: ORDER_LIST,
  read: async ({ order_id, order_goods_id }) => {
    const row = await findRow(order_id!, order_goods_id!)
    return row ? readCase(row) : null
  },
  send: (entries, _, { order_id, order_goods_id }) => shopRefundApi.applyRefund({ order_id: order_id!, order_goods_id: order_goods_id!, ...entries }),
  isDone: async (_entries, _case, { order_id, order_goods_id }) => {
    const row = await findRow(order_id!, order_goods_id!, { silentFailure: true })
    return row?.order_refund_no && String(row.status) !== '1' ? { order_refund_no: row.order_refund_no } : false
  },
}

export const changedShopRefund: RefundForm = {
  name: ({ order_refund_no }) => `refundEdit:${order_refund_no}`,
  id: 'order_refund_no',
  read: async ({ order_refund_no }) => {
    const { data: refund } = await shopRefundApi.getRefundDetail(order_refund_no!)
    if (!refund?.order_goods) return null
    const { refund_type, reason = '', apply_money, remark, voucher } = refund
    const former = { refund_type: Number(refund_type) === 2 ? 2 as const : 1 as const, reason, apply_money: String(apply_money), remark: remark ?? '', voucher: voucher ?? [] }
    return { ...await readCase(refund.order_goods), former }
  },
  send: (entries, _, { order_refund_no }) => shopRefundApi.editRefund(order_refund_no!, entries),
  // Only a refused application can be changed, and is no refused one from then on.
  isDone: async (_entries, _case, { order_refund_no }) => {
    const { data: refund } = await shopRefundApi.getRefundDetail(order_refund_no!, { silentFailure: true })
    return refund && String(refund.status) !== '3' ? { order_refund_no: refund.order_refund_no } : false
  },
}
