import { getVerifyCode } from '@/api/site'
import { translate } from '@/locale'
import type { NavigationTarget } from '@/routing/navigation'
import type { Amount } from '@/utils/money'
import { apiClient, path, type RequestOptions } from '@/utils/request'
import type { PlacedAddress } from '@/kits/order/address'
import type { DiyLink } from '@/diy/design'
import { contentWay, exchangeCode, recordView, storeUse, wayTo, type ActivityOrders, type OrderRecord, type OrderView, type Way } from '../orders'

/** An order as group buying and bargains have it. */
export interface SoldOrder extends OrderRecord {
  /** "wait_pay", "payment" (paid), "wait_use", "finish", "refund_ing" or "close". */
  status: string
  /** "refund_close": a refund has closed it. */
  close_type?: string
  /** The activity's key; other orders were placed elsewhere, and `detail_page` leads back there. */
  source?: string
  source_name?: string
  detail_page?: string
  /** Where a refund is asked for, or shown once there is one. */
  refund_page?: string
  /** 1: a refund can be asked for. */
  is_enable_refund?: Amount

  /** Read it by `boughtIn`. */
  sku_snapshot?: { goods?: SnapshotGoods | null; sku_name?: string; sku_price?: Amount } | null
  third_cost_list?: { name: string; amount: Amount }[] | null

  delivery_type_config?: { verify_num?: Amount; verified_count?: Amount; custome_link?: DiyLink; custome_pages?: { url: string } }
  /** As the member reads it, and in seconds; 0: for ever. */
  verify_expire_time?: Amount
  verify_expire_timestamp?: Amount
  code_list?: { code: string; expire_time: Amount }[] | null

  pay_time?: string
  pay?: { type_name?: string }
  /** The same, with a single order. */
  pay_info?: { type_name?: string }
}

export interface SnapshotGoods {
  title: string
  sub_title?: string
  cover?: string
  cover_thumb_small?: string
  cover_thumb_big?: string
}

/** What was bought; an order without its goods still has its number, its state and its sum. */
export const boughtIn = ({ sku_snapshot }: Pick<SoldOrder, 'sku_snapshot'>) => ({ ...sku_snapshot, goods: sku_snapshot?.goods ?? { title: '' } as SnapshotGoods })

/** A row of the list has other names for some of it. */
type SoldRow<Order extends SoldOrder> = Omit<Order, 'id' | 'status' | 'status_name'> & { order_id: number; order_status: string; order_status_name?: string }

const fromRow = <Order extends SoldOrder>({ order_id, order_status, order_status_name, ...row }: SoldRow<Order>) =>
  ({ ...row, order_money: row.order_money ?? Number(row.goods_money) * Number(row.num), id: order_id, status: order_status, status_name: order_status_name }) as unknown as Order

interface PricedSoldOrder {
  /** Why it can't be ordered like this. */
  error?: string[] | null
  order_key?: string
  order_money: Amount
  goods_money: Amount
  third_cost_list?: { name: string; amount: Amount }[] | null
  num: Amount
  sku_id: Amount
  address_info?: PlacedAddress
  sku_snapshot: { sku_name?: string; sku_image?: string; goods_money: Amount; goods: SnapshotGoods & { is_need_address?: Amount | boolean; form_id?: Amount } }
}

const icons: Record<string, string> = {
  wait_pay: 'i-ri-wallet-3-line', payment: 'i-ri-checkbox-circle-line', finish: 'i-ri-checkbox-circle-line', refund_ing: 'i-ri-refund-2-line', close: 'i-ri-close-circle-line',
}
const tones: Record<string, OrderView['tone']> = { wait_pay: 'due', finish: 'past', close: 'past' }

export const isPaid = ({ status }: SoldOrder) => status !== 'wait_pay' && status !== 'close'
/** What was paid; before that, what is to be paid. */
export const moneyOf = ({ pay_money, order_money }: Pick<SoldOrder, 'pay_money' | 'order_money'>) => (Number(pay_money) > 0 ? pay_money : order_money ?? pay_money)
const costs = (list?: { name: string; amount: Amount }[] | null) => (list ?? []).map(({ name, amount }) => ({ name, money: amount, always: true }))

function refundWay(order: SoldOrder, isOwn: boolean): Way | undefined {
  const { status, close_type, refund_page, is_enable_refund } = order
  if (status === 'wait_pay' || Number(is_enable_refund) !== 1 || !refund_page || (isOwn && status === 'close')) return undefined
  const text = !isOwn ? 'afterSale' : status === 'refund_ing' || close_type === 'refund_close' ? 'showRefund' : 'askRefund'
  // However the server names it there: the form that asks for a refund finds the order by its number.
  return wayTo(translate(`activityOrder.${text}`), { url: refund_page, param: isOwn ? { order_no: order.order_no } : {} })
}

function useOf(order: SoldOrder, isReleased: boolean): Pick<OrderView, 'hint' | 'validity' | 'codes'> {
  if (!isPaid(order) || !isReleased) return {}
  if (order.delivery_type === 'exchange') return { codes: { kind: 'exchange' } }
  if (order.delivery_type !== 'verify') return {}
  const { verified_count: used, verify_num: total } = order.delivery_type_config ?? {}
  const state = order.status === 'finish' ? 'done' : order.status === 'payment' ? 'paid' : 'other'
  return storeUse({ used, total, end: order.verify_expire_timestamp, date: order.verify_expire_time }, state)
}

interface SoldOrdersOptions<Order extends SoldOrder> {
  key: 'pintuan' | 'friend_help'
  /** The goods' own page. */
  page: (order: Order) => NavigationTarget
  /** How the server calls its codes. */
  codes: string
  /** What names the activity to the server. */
  activity: (order: Order) => Record<string, Amount>
  /** Its codes, links and pages can be used; without it, as soon as it is paid. */
  isReleased?: (order: Order) => boolean
  refusal: (order: Order) => Promise<string | undefined>
  /** What this activity tells in its own way. */
  view?: (order: Order) => Partial<OrderView>
}

/** The orders of group buying and of bargains, which have requests and records of one shape. */
export function soldOrders<Order extends SoldOrder>({ key, page, codes, activity, isReleased = () => true, refusal, view }: SoldOrdersOptions<Order>): ActivityOrders<Order> {
  const orders = path`${key}/order`
  const records = (order: Order) => ({ order_id: order.id, ...activity(order) })
  return {
    key,
    pageKey: 'order_no',
    all: 'all',

    priced(reply) {
      const { error, order_key, sku_id, num, sku_snapshot: { sku_name, sku_image, goods_money, goods }, ...order } = reply as PricedSoldOrder
      return {
        order_key,
        sku_id,
        form_id: goods.form_id,
        goods: { image: sku_image || goods.cover, name: goods.title, sku: sku_name, price: goods_money, num },
        sent: !!Number(goods.is_need_address),
        address: order.address_info,
        lines: [{ name: translate('checkout.goodsMoney'), money: order.goods_money, always: true }, ...costs(order.third_cost_list)],
        money: order.order_money,
        error: error?.[0],
      }
    },

    view(order) {
      const { goods, sku_name, sku_price } = boughtIn(order)
      const { status } = order
      const isOwn = !order.source || order.source === key
      const paid = isPaid(order)
      const config = order.delivery_type_config
      return {
        ...recordView(order),
        id: order.order_no,
        tone: tones[status],
        icon: icons[status],
        unpaid: status === 'wait_pay',
        goods: { image: goods.cover_thumb_small || goods.cover, name: goods.title, sku: sku_name, price: sku_price ?? order.goods_money, num: order.num },
        page: page(order),
        ...useOf(order, isReleased(order)),
        paid: (paid || (status === 'close' && Number(order.pay_money) > 0)) && order.delivery_type !== 'default' ? moneyOf(order) : undefined,
        refund: refundWay(order, isOwn),
        content: paid && isReleased(order) ? contentWay(order.delivery_type, { link: config?.custome_link, page: config?.custome_pages }) : undefined,
        origin: paid && !isOwn && order.detail_page ? wayTo(translate('activityOrder.origin'), { url: order.detail_page }) : undefined,
        payType: (order.pay ?? order.pay_info)?.type_name,
        payTime: order.pay_time,
        source: order.source_name,
        lines: [{ name: translate('checkout.goodsMoney'), money: order.goods_money, always: !Number(order.point) }, ...costs(order.third_cost_list)],
        money: moneyOf(order),
        ...view?.(order),
      }
    },

    tabs: async () => Object.entries((await apiClient.get<Record<string, string>>(path`${orders}/init`)).data ?? {}).map(([status, name]) => ({ status, name })),

    async list(query) {
      const reply = await apiClient.getPage<SoldRow<Order>>(path`${orders}/list`, query)
      return { ...reply, data: { ...reply.data, data: reply.data.data.map(fromRow) } }
    },

    read: (no, options) => readSoldOrder<Order>(key, no, options),

    async codes(order) {
      if (order.delivery_type === 'exchange') return (order.code_list ?? []).map(({ code, expire_time }) => exchangeCode(code, expire_time))
      return (await getVerifyCode(codes, records(order), { need_barcode: 1 })).data
    },
    records,

    close: ({ order_no }) => apiClient.put(path`${orders}/close/${order_no}`),
    refusal,
  }
}

/** One order by its number; null when the server doesn't know it. */
export async function readSoldOrder<Order extends SoldOrder>(key: string, no: string, options?: RequestOptions): Promise<Order | null> {
  const data = (await apiClient.get<{ order_info: Order }>(path`${key}/order/detail/${no}`, {}, options)).data
  const order = data && { ...data.order_info, ...data } as unknown as Order
  return order?.sku_snapshot?.goods ? order : null
}
