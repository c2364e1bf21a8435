/*
 * Puts four kinds of commission list (promotion orders, agent orders, team dividends and card
 * orders) into one common shape. Each object fetches its own replies and maps them to the same
 * earner, sums and lines of facts, so that a caller can treat them alike. No state is kept between
 * calls, and a failed request rejects to the caller. The agent and team lists also carry a switch
 * in `off`, which the caller has to read itself: `rows` and `sums` don't consult it.
 */
import { translate, translateLabel } from '@/locale'
import { type Amount, formatMoney } from '@/utils/money'
import type { ApiResponse, Paged, PageQuery } from '@/utils/request'
import { type AgentOrder, type FenxiaoCardOrder, type FenxiaoOrder, type Person, type Settlement, type TeamDividendOrder, fenxiaoApi } from './api'

/** Who earns commissions, with their level and a line about it. */
interface Earner { person?: Person; level?: string; line?: string }

/** What makes one list of commissions differ from another. */
export interface Commissions<Row extends Partial<FenxiaoOrder>> {
  earner: () => Promise<Earner>
  sums: () => Promise<{ settled?: Amount; pending?: Amount }>
  rows: (query: PageQuery & { is_settlement: Settlement }) => Promise<ApiResponse<Paged<Row>>>
  /** Has a tab with all of them, too. */
  all?: boolean
  /** Where a shop can do without: asks whether it does, and names the message about it. */
  off?: { read: () => Promise<ApiResponse<{ is_open?: Amount } | null>>; text: string }
  /** What a commission is worked out from. */
  facts: (row: Row) => string[]
}

/**
 * An empty result of `formatMoney` becomes 0.00, so the currency sign never stands alone.
 */
const money = (name: string, amount?: Amount) => `${translateLabel(name, ':')}￥${formatMoney(amount) || '0.00'}`

/**
 * A reply without data gives an undefined person and level, and a rate of 0. `rate` goes beyond
 * `Earner`; only the team list uses it.
 */
async function distributor() {
  const { member, fenxiao_level } = (await fenxiaoApi.getFenxiaoInfo()).data ?? {}
  return { person: member, level: fenxiao_level?.level_name, rate: fenxiao_level?.team_rate ?? 0 }
}

/**
 * A type of 0 or none gives an empty array, which vanishes when `facts` spreads it. Type 1 with a
 * rate of 5 ends in "5%"; type 2 shows the row's commission as money.
 */
function orderRate({ calculate_type, calculate_type_name, commission_rate, commission }: FenxiaoOrder) {
  if (!Number(calculate_type)) return []
  return [`${calculate_type_name}:${Number(calculate_type) === 1 ? `${commission_rate}%` : `￥${formatMoney(commission)}`}`]
}

export const orderCommissions: Commissions<FenxiaoOrder> = {
  earner: distributor,
  sums: async () => {
    const { data } = await fenxiaoApi.getFenxiaoStat()
    return { settled: data?.fenxiao_commission, pending: data?.unsettlement }
  },
  // The filter follows the tab: 'all' also lists orders that earned nothing, while 1 and 0 leave
  // them out.
  rows: query => fenxiaoApi.getFenxiaoOrder({ ...query, commission_filter: query.is_settlement === 'all' ? 'all' : 'has' }),
  all: true,
  facts: order => [money('calculationPrice', order.order_goods_money), ...orderRate(order)],
}

export const agentCommissions: Commissions<AgentOrder> = {
  earner: async () => {
    const { member, agent_level } = (await fenxiaoApi.getFenxiaoDetail()).data ?? {}
    // `Number` drops trailing zeros, so "8.50" is shown as 8.5.
    return { person: member, level: agent_level?.name, line: agent_level ? translate('agentDiscount', { discount: Number(agent_level.discount) }) : translate('noAgent') }
  },
  sums: async () => {
    const { data } = await fenxiaoApi.getAgentOrderStat()
    return { settled: data?.agent_commission, pending: data?.unsettlement }
  },
  rows: fenxiaoApi.getAgentOrderList,
  off: { read: fenxiaoApi.getAgentOrderConfig, text: 'agentOff' },
  facts: order => [translate('discount', { discount: Number(order.agent_discount) }), money('calculationPrice', order.order_original_goods_money)],
}

/**
 * A flat rate of 3 beats a commission rate of 5 and gives "3%" with its label; at flat rate 0 the
 * result is "5%", and "--" when both are 0.
 */
function teamRate({ team_flat_rate, commission_rate }: TeamDividendOrder) {
  if (Number(team_flat_rate) > 0) return `${team_flat_rate}%${translate('flatRate')}`
  return Number(commission_rate) ? `${commission_rate}%` : '--'
}

export const teamCommissions: Commissions<TeamDividendOrder> = {
  earner: async () => {
    const { rate, ...earner } = await distributor()
    // Without a level there is no line, rather than one that claims a rate of 0.
    return { ...earner, line: earner.level && translate('teamRate', { rate }) }
  },
  sums: async () => {
    const { data } = await fenxiaoApi.getTeamOrderStat()
    return { settled: data?.team_commission, pending: data?.unsettlement }
  },
  rows: fenxiaoApi.getTeamOrderList,
  off: { read: fenxiaoApi.getTeamOrderConfig, text: 'teamOff' },
  facts: order => [`${translateLabel('dividendRate', ':')}${teamRate(order)}`],
}

export const cardCommissions: Commissions<FenxiaoCardOrder> = {
  earner: distributor,
  sums: async () => {
    const { data } = await fenxiaoApi.getCardOrderStat()
    return { settled: data?.settlement, pending: data?.unsettlement }
  },
  rows: fenxiaoApi.getCardOrderList,
  facts: order => [money('paidAmount', order.order_money)],
}
