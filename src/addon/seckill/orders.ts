/*
 * Maps seckill orders onto the shared order kit, with `seckillOrders` as the one object that
 * carries the adapter. A reply for an order being priced goes through `priced`; a stored order
 * goes through `view`, which leaves usage, refund link and origin link to the helpers above it.
 * Those helpers branch mainly on the numeric `status` and on whether `source` is this addon's own
 * key. No state is kept between calls.
 */
import { getVerifyCode } from '@/api/site'
import { contentWay, exchangeCode, orderPages, recordView, storeUse, validUntil, wayTo, type ActivityOrders, type OrderView, type Way } from '@/kits/activity/orders'
import { translate } from '@/locale'
import { formatMoney } from '@/utils/money'
import { SECKILL_GOODS } from './api'
import { seckillOrderApi, type PricedSeckillOrder, type SeckillOrder } from './orderApi'

export const SECKILL_REFUNDS = '/addon/seckill/pages/refund'
const key = 'seckill'

/**
 * Looked up by `status` as text. One without an entry, such as 8 here or 1 in `tones`, gives
 * undefined, which `view` passes on.
 */
const icons: Record<string, string> = { 0: 'i-ri-wallet-3-line', 1: 'i-ri-checkbox-circle-line', 2: 'i-ri-checkbox-circle-line', '-1': 'i-ri-close-circle-line' }
const tones: Record<string, OrderView['tone']> = { 0: 'due', 2: 'past', 8: 'past', '-1': 'past' }

export const goodsPage = ({ sku_id, time_id, seckill_id }: SeckillOrder) => ({ url: SECKILL_GOODS, param: { sku_id, time_id, seckill_id } })

/** A refund was asked for, and hasn't been taken back or refused for good. */
export const hasRefund = ({ refund_status }: SeckillOrder) => ![0, -1, 4].includes(Number(refund_status) || 0)

const isOwn = ({ source }: SeckillOrder) => source === key
/**
 * True for 1, 2 and 8 alike; 0, -1 and a missing status, which turns into NaN, fail the
 * comparison.
 */
const isPaid = ({ status }: SeckillOrder) => Number(status) > 0
const isDone = ({ status }: SeckillOrder) => Number(status) === 2

function refundWay(order: SeckillOrder): Way | undefined {
  if (Number(order.is_enable_refund) === 1 || Number(order.status) === 0) return undefined
  if (!isOwn(order)) {
    // An order from another source brings its own refund page, which is linked only with a
    // non-zero `source_order_id` and a refund status other than -1.
    const page = Number(order.refund_status) !== -1 && Number(order.source_order_id) ? order.third_order_refund_page : undefined
    return page ? wayTo(translate('activityOrder.afterSale'), { url: page }) : undefined
  }
  if (!isPaid(order)) return undefined
  // An order with refund status 3 opens `detail`; with 4 or -1 `hasRefund` is false, so the member
  // gets the application page again.
  const [text, page] = hasRefund(order) ? ['showRefund', 'detail'] : ['askRefund', 'apply']
  return wayTo(translate(`activityOrder.${text}`), { url: `${SECKILL_REFUNDS}/${page}`, param: { order_id: order.id } })
}

function originWay(order: SeckillOrder): Way | undefined {
  const origin = order.third_desc
  return origin && isPaid(order) && !isOwn(order) && Number(order.source_order_id) ? wayTo(origin.name, { url: origin.url }) : undefined
}

/** How an order is used, and until when. */
function useOf(order: SeckillOrder): Pick<OrderView, 'hint' | 'validity' | 'codes'> {
  const config = order.delivery_type_config
  const isPaidBack = Number(order.refund_status) === 8
  // Spreading the empty result into `view` adds no keys, so a paid-back order shows neither
  // validity nor codes even though its `status` still counts as paid.
  if (!config || !isPaid(order) || isPaidBack) return {}
  // The validity shows from payment on, the codes only at status 2.
  if (order.delivery_type === 'exchange') return { validity: validUntil(config.code_express_time), codes: isDone(order) ? { kind: 'exchange' } : undefined }
  if (order.delivery_type !== 'verify') return {}
  const { verified_count: used, verify_num: total, verify_expire_time: end, verify_expire_time_format: date } = config
  return storeUse({ used, total, end, date }, isDone(order) ? 'done' : Number(order.status) === 1 ? 'paid' : 'other')
}

export const seckillOrders: ActivityOrders<SeckillOrder> = {
  key,
  pageKey: 'order_id',

  priced(reply) {
    // The goods fields and `source` are taken out first, so `order` below holds just the rest. The
    // cast checks nothing at run time: a reply without `goods_data` throws here.
    const { goods_data: { name, sku_image, sku_name, price, num, form_id }, source, delivery_money, ...order } = reply as PricedSeckillOrder
    // Flags may come as text, hence `Number` before `!!`: "0" on its own would be truthy and mark
    // the order as sent. Postage is 0 for this addon's own orders, whatever `delivery_money` says.
    return {
      sku_id: order.sku_id,
      form_id,
      goods: { image: sku_image, name, sku: sku_name, price, num },
      sent: !!Number(order.is_need_address),
      address: order.take_info,
      lines: [
        { name: translate('checkout.goodsMoney'), money: order.goods_money, always: true },
        { name: translate('activityOrder.postage'), money: source === key ? 0 : delivery_money },
      ],
      money: order.order_money,
    }
  },

  view(order) {
    // Made text once, so that 0 and "0" both match the `unpaid` test and the two tables.
    const status = String(order.status)
    const pay = order.pay
    // `recordView` is spread first, so the fields after it win. The price falls back from SKU to
    // goods to goods total, and a price of 0 is kept. With 59 for the order and 50 for the goods,
    // postage is 9; with 45 for the order it is 0, not -5.
    return {
      ...recordView(order),
      id: String(order.id),
      tone: tones[status],
      icon: icons[status],
      unpaid: status === '0',
      goods: {
        image: order.goods?.goods_cover_thumb_small, name: order.goods_name, sku: order.sku_name, num: order.num,
        price: order.sku?.price ?? order.goods_price ?? order.goods_money,
      },
      page: goodsPage(order),
      ...useOf(order),
      paid: isPaid(order) && order.delivery_type !== 'default' ? order.pay_money : undefined,
      refund: refundWay(order),
      content: isPaid(order) ? contentWay(order.delivery_type, order.delivery_type_config ?? {}) : undefined,
      origin: originWay(order),
      payType: pay?.type_name,
      payTime: pay?.pay_time,
      facts: [{ label: translate('slot'), value: order.time?.name ?? '' }],
      source: order.third_name,
      lines: [
        { name: translate('checkout.goodsMoney'), money: order.goods_money, always: !Number(order.point) },
        // The order doesn't name it: it is what the whole costs beyond the goods.
        { name: translate('activityOrder.postage'), money: formatMoney(Math.max(0, Number(order.order_money) - Number(order.goods_money))) },
      ],
      money: order.order_money,
    }
  },

  // Object keys that are whole numbers come first in ascending order, so a "-1" tab lands after
  // "0", "1" and "2" wherever the server put it. No data means no tabs.
  tabs: async () => Object.entries((await seckillOrderApi.getSeckillOrderStatus()).data ?? {}).map(([status, name]) => ({ status, name })),
  list: seckillOrderApi.getSeckillOrderList,

  async read(id, options) {
    const order = (await seckillOrderApi.getSeckillOrderDetail(id, options)).data
    // An order that has lost its goods counts as not found.
    return order?.goods ? order : null
  },

  async codes({ id, seckill_id, delivery_type, delivery_type_config }) {
    // Exchange codes are already in the order, so they need no request; for other delivery types
    // the server is asked.
    if (delivery_type === 'exchange') {
      return (delivery_type_config?.code_list ?? []).map(({ code, code_expire_time }) => exchangeCode(code, code_expire_time))
    }
    const { data } = await getVerifyCode('seckillGoods', { order_id: id, seckill_id })
    // Each barcode is requested when its function is called, not together with the list.
    return data.map(({ code, qrcode }) => ({
      code, qrcode, barcode: async () => (await seckillOrderApi.getBarCode({ order_id: id, seckill_id, code })).data?.barcode,
    }))
  },

  records: ({ id }) => ({ order_id: id }),
  close: ({ id }) => seckillOrderApi.closeSeckillOrder({ id }),
}

/**
 * Has to stay below `seckillOrders`, which is read as soon as the module loads.
 */
export const SECKILL_ORDERS = `${orderPages(seckillOrders)}/list`
