/*
 * Lets a member top up the balance and look through earlier top-ups. Creating an order only
 * records it as unpaid; the entry in `tradeKinds` then describes it to the payment code, and its
 * `paid` marks the order and books the money. All of these work on the list behind `recharges`,
 * which runs from the oldest order to the newest.
 */
import { book, isWithin } from '../accounts'
import { body, fail, member, moment, ok, query, rows, worldState, type Api, type Call } from '../kit'
import { tradeKinds } from '../payments'

/**
 * The status here is the order's own: 1 unpaid, 2 paid, -1 closed. Clients see the numbers in
 * `states` instead.
 */
interface Recharge { order_id: number, member_id: number, money: string, item_name: string, status: 1 | 2 | -1, create_time: string }

const MIN_MONEY = 10
const CUSTOM = '自定义充值'
/** Their amounts are what is paid and what comes to the balance. */
const items = ['小鱼干', '猫薄荷', '一周口粮', '一月口粮', '大袋囤粮', '全年安心'].map((item_name, index) =>
  ({ item_id: index + 1, item_name, money: [50, 100, 200, 300, 500, 1000][index]!.toFixed(2) }))

/** What the records call the states of the payment. */
const states = { '1': { status: 0, name: '待支付' }, '2': { status: 1, name: '已完成' }, '-1': { status: -1, name: '已关闭' } }

/**
 * Each seeded amount must equal that of an item, because the item's name is looked up by it.
 */
const recharges = worldState(() => ([[-11.62, 50, 2], [-8, 300, -1], [-3.32, 50, 2], [-0.1, 100, 1]] as const).map(([days, money, status], index): Recharge =>
  ({ order_id: 701 + index, member_id: 1, money: money.toFixed(2), item_name: items.find(item => Number(item.money) === money)!.item_name, status, create_time: moment(days) })))

/**
 * The order number is CZ, the digits of the creation time and the id padded to four places, so
 * order 701 ends in 0701.
 */
const recordOf = ({ order_id, money, item_name, status, create_time }: Recharge) => ({
  order_id, order_no: `CZ${create_time.replace(/\D/g, '')}${String(order_id).padStart(4, '0')}`, order_money: money, create_time,
  order_status_info: states[status], item: { item_name },
})

/**
 * Gives the stored order itself, so `paid` can change it in place. It doesn't look at the owner;
 * the detail route does that.
 */
const find = (call: Call, id: unknown) => recharges(call).find(({ order_id }) => order_id === Number(id))

tradeKinds.recharge = {
  find: (call, id) => {
    const order = find(call, id)
    // A copy with the payment details added; an unknown id gives undefined.
    return order && { ...order, body: '余额充值', types: ['wechatpay', 'alipay'], page: `addon/recharge/pages/recharge_record_detail?id=${id}` }
  },
  paid: (call, id) => {
    const order = find(call, id)!
    order.status = 2
    book(call, order.member_id, 'balance', Number(order.money), '余额充值')
  },
}

export default function recharge(api: Api) {
  api.get('recharge/config', () => ok({ is_use: 1, min_money: MIN_MONEY, desc: '充值金额可用于支付本店订单，不能提现。\n付款成功后立即到账。' }))
  api.get('recharge/item', () => ok(items))

  api.post('recharge/recharge', async (call) => {
    const { member_id } = member(call)
    const asked = await body(call)
    const item = items.find(({ item_id }) => item_id === Number(asked.item_id))
    // A known item decides the amount, even if money was sent too. Otherwise the sent money counts
    // and the order is named as a custom one.
    const money = Number(item?.money ?? asked.money)
    // Written as a negation so that NaN from missing or unreadable money is refused along with
    // zero and less.
    if (!(money > 0)) return fail('请输入充值金额')
    if (money < MIN_MONEY) return fail(`充值金额不能低于${MIN_MONEY.toFixed(2)}元`)
    // Ids follow the length of the list: four seeded orders end at 704, so the next is 705.
    // Removing orders would make ids repeat.
    const order_id = 701 + recharges(call).length
    recharges(call).push({ order_id, member_id, money: money.toFixed(2), item_name: item?.item_name ?? CUSTOM, status: 1, create_time: moment() })
    return ok({ order_id, trade_type: 'recharge' })
  })

  api.get('recharge/recharge/status', () => ok([states[1], states[2], states[-1]]))

  api.get('recharge/recharge', (call) => {
    const { member_id } = member(call)
    const { order_status = '', create_time, page, page_size } = query<{ order_status?: string, create_time?: string[], page?: string, page_size?: string }>(call)
    // order_status is compared with the payment state, not the order's own status. It arrives as
    // text, so "0" still filters for unpaid orders and only an empty value means all.
    const found = recharges(call).filter(order =>
      order.member_id === member_id && (!order_status || states[order.status].status === Number(order_status)) && isWithin(create_time, order))
    // `filter` has made a new array, so reversing it leaves the stored order alone.
    return ok(rows(found.reverse().map(recordOf), { page, limit: page_size }))
  })

  // Only digits match, which keeps this route apart from the status one. Another member's order
  // gets the same answer as a missing one.
  api.get('recharge/recharge/:id{\\d+}', (call) => {
    const { member_id } = member(call)
    const order = find(call, call.req.param('id'))
    return order?.member_id === member_id ? ok(recordOf(order)) : fail('充值订单不存在')
  })
}
