/*
 * Prepares four fixed lists of commission orders when the module loads: goods, agent, team and
 * card orders. Everything is derived from the index, so the same positions give the same goods and
 * buyers each time, while the dates follow the clock. The routes then show each list, filtered and
 * paged, and a total of its settled and unsettled commission. Member 1 owns all of it; other
 * distributors see empty lists.
 */
import { onSale, shownSku } from '../catalogue'
import { memberCards } from '../data/memberCards'
import { moment, ok, picture, query, rows, type Api, type Call } from '../kit'
import { cardKeys, type CardKey } from '../memberCards'
import { fen, sum, yuan } from '../pricing'
import { distributor } from './referral'

/**
 * The empty name stands for an order without a known buyer: bought turns it into member: null.
 */
const buyers = ['栗子妈', '阿澈', '爱晒太阳的糯米团和她的三只猫', '周一航', '老周家的金毛', '']

/**
 * The least a row needs for filtering and totals. commission is a decimal string, so it must be
 * converted before any sum.
 */
interface Earning { is_settlement: number, commission: string }

/** One goods of an order: the latest first, of which the first `open` aren't settled yet. */
function bought(index: number, open: number) {
  // Steps through the goods by seven and wraps around: index 0 takes position 2, index 1 position
  // 9, as long as the list is that long. An empty onSale would break the assertion.
  const goods = onSale[(index * 7 + 2) % onSale.length]!
  const price = shownSku(goods).price
  // Refunds fall on indexes 5, 13, 21 and so on.
  const refunded = index % 8 === 5
  const nickname = buyers[index % buyers.length]!
  // price and refunded are returned beside the visible row because callers work out commission
  // from them. The order number joins the first twelve digits of the moment with a number that
  // grows by 13, so index 1 ends in 3120.
  return {
    price,
    refunded,
    shown: {
      order_no: `${moment(-index * 2.3 - 0.4).replace(/\D/g, '').slice(0, 12)}${String(3107 + index * 13)}`,
      is_settlement: index < open ? 0 : 1,
      order_goods: {
        goods_image_thumb_mid: picture(goods.picture), goods_name: goods.name, goods_money: price.toFixed(2),
        status: refunded ? 3 : 1, status_name: refunded ? '已退款' : '正常',
      },
      shop_order: { member: nickname ? { nickname } : null },
    },
  }
}

const orders = Array.from({ length: 27 }, (_, index) => {
  const { price, refunded, shown } = bought(index, 6)
  // Some goods earn a fixed amount, some nothing at all.
  const type = index % 9 === 8 ? 0 : index % 4 === 1 ? 2 : 1
  // Refunded goods and type 0 earn 0.00, type 1 earns five percent and type 2 a flat 3.00. A price
  // of 80 with type 1 gives 4.00; index 1 has type 2; index 5 is type 2 as well but refunded, so
  // it earns nothing.
  return {
    ...shown, order_goods_money: price.toFixed(2), calculate_type: type, calculate_type_name: ['', '按比例', '固定佣金'][type], commission_rate: type === 1 ? 5 : 0,
    commission: (refunded || !type ? 0 : type === 1 ? price * 0.05 : 3).toFixed(2), commission_status: refunded ? 2 : 0, commission_status_name: refunded ? '已退回' : '',
  }
})

const agentOrders = Array.from({ length: 8 }, (_, index) => {
  const { price, shown } = bought(index * 3 + 1, 2)
  // is_settlement is set again after the spread, because bought judged it by its own index: row 1
  // went in as 4 and would count as settled. Here the first two rows are open.
  return { ...shown, is_settlement: index < 2 ? 0 : 1, agent_discount: '8.50', order_original_goods_money: price.toFixed(2), commission: (price * 0.05).toFixed(2) }
})

const teamOrders = Array.from({ length: 7 }, (_, index) => {
  const { price, shown } = bought(index * 4, 1)
  const flat = index % 3 === 2 ? 1 : 0
  // Every third row earns the flat rate of 1 percent instead of 3: a price of 200 gives 2.00 on
  // those and 6.00 on the others.
  return { ...shown, is_settlement: index < 2 ? 0 : 1, commission_rate: 3, team_flat_rate: flat, commission: (price * (flat || 3) / 100).toFixed(2) }
})

/**
 * The Record type makes the compiler demand a name for each card key.
 */
const kinds: Record<CardKey, string> = { svip_card: 'SVIP会员卡', ai_member_card: 'AI会员卡', ai_point_card: 'AI积分点卡' }
const cardOrders = Array.from({ length: 9 }, (_, index) => {
  const key = cardKeys[index % 3]!
  // Takes the last card of each kind and alternates between its first two plans, so each of these
  // cards needs at least two.
  const card = memberCards[key].at(-1)!
  const plan = card.plans[index % 2]!
  return {
    card_name: card.name, card_type_name: kinds[key], spec_name: plan.name, member: { nickname: buyers[index % buyers.length] }, order_money: plan.price.toFixed(2),
    commission: (plan.price * 0.1).toFixed(2), is_settlement: index < 2 ? 0 : 1, create_time: moment(-index * 6 - 1),
  }
})

/**
 * Sums in fen to keep float errors out: '4.00' and '3.00' become 400 + 300 = 700 before being
 * formatted.
 */
const total = (list: Earning[], settled: number) => yuan(sum(list.filter(({ is_settlement }) => is_settlement === settled).map(({ commission }) => fen(Number(commission)))))

/** What the orders of 林小满 will still bring. */
export const pendingCommission = total(orders, 0)

export default function fenxiaoOrders(api: Api) {
  // Lists and totals both go through here, so another distributor's totals are zero as well.
  const mine = <T extends Earning>(call: Call, list: T[]) => distributor(call).member_id === 1 ? list : []
  const listed = <T extends Earning>(call: Call, list: T[]) => {
    // The two filters are taken out and the rest of the query goes on to rows. 'has' drops rows
    // whose commission is '0.00', since that converts to 0.
    const { is_settlement = 'all', commission_filter, ...page } = query(call)
    return ok(rows(mine(call, list).filter(row =>
      (is_settlement === 'all' || row.is_settlement === Number(is_settlement)) && (commission_filter !== 'has' || Number(row.commission))), page))
  }
  // settled is the name of the reply field for the settled total, which differs from list to list.
  const serve = (path: string, list: Earning[], settled: string) => {
    api.get(`shop_fenxiao/${path}/stat`, call => ok({ [settled]: total(mine(call, list), 1), unsettlement: total(mine(call, list), 0) }))
  }

  api.get('shop_fenxiao/order/fenxiao', call => listed(call, orders))
  api.get('shop_fenxiao/order/agent', call => listed(call, agentOrders))
  api.get('shop_fenxiao/order/team', call => listed(call, teamOrders))
  api.get('shop_fenxiao/card_order/lists', call => listed(call, cardOrders))
  serve('order/fenxiao', orders, 'fenxiao_commission')
  serve('order/agent', agentOrders, 'agent_commission')
  serve('order/team', teamOrders, 'team_commission')
  serve('card_order', cardOrders, 'settlement')

  api.get('shop_fenxiao/order/agent/config', () => ok({ is_open: 1 }))
  api.get('shop_fenxiao/order/team/config', () => ok({ is_open: 1 }))
}
