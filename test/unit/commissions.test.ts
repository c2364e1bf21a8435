/*
 * Checks what four commission lists tell about earnings: the facts on a row, an agent's level and
 * discount, and the sums. The facts are worked out from rows passed straight in, while the level
 * and the sums come from the shop and need a member's token first. Amounts, rates and types arrive
 * as numbers or as text, and both have to work.
 */
import { expect, it } from 'vitest'
import { agentCommissions, cardCommissions, orderCommissions, teamCommissions } from '@/addon/shop_fenxiao/commissions'
import { useMemberStore } from '@/stores/member'
import { shop } from './support/phone'

const open = (page: string) => uni.reLaunch({ url: `/addon/shop_fenxiao/pages/${page}` })

const goods = { order_no: '1', order_goods_money: '128', commission: '6.4' }

it.each([
  ['a rate', { ...goods, calculate_type: 1, calculate_type_name: '按比例', commission_rate: 10 }, ['计算价:￥128.00', '按比例:10%']],
  ['a fixed amount', { ...goods, calculate_type: '2', calculate_type_name: '固定佣金', commission_rate: 10 }, ['计算价:￥128.00', '固定佣金:￥6.40']],
  ['nothing', { ...goods, calculate_type: '0', calculate_type_name: '按比例', commission_rate: 10 }, ['计算价:￥128.00']],
])('a commission by %s tells how it was worked out', (_, order, facts) => {
  open('order')
  expect(orderCommissions.facts(order)).toEqual(facts)
})

// A flat rate other than zero goes before the ordinary one. The text '0.00' counts as zero, though
// as a string it is truthy.
it.each([
  [{ team_flat_rate: 0, commission_rate: 5 }, '5%'],
  [{ team_flat_rate: '2', commission_rate: 5 }, '2%(平级分红比率)'],
  [{ team_flat_rate: '0.00' }, '--'],
])('the rate of a dividend: %o is %s', (rates, text) => {
  open('team_dividend')
  expect(teamCommissions.facts({ order_no: '1', ...rates })).toEqual([`分红比率:${text}`])
})

it.each([
  [{ agent_level: { name: '金牌渠道', discount: '8.50' } }, '金牌渠道', '享8.5折优惠'],
  [{ agent_level: null }, undefined, '您还不是渠道代理商'],
])('an agent buys cheaper: %o', async (data, level, line) => {
  open('agent_list')
  useMemberStore().setToken('member-1-x')
  shop.trouble({ path: 'shop_fenxiao/fenxiao/detail', data })
  expect(await agentCommissions.earner()).toMatchObject({ level, line })
})

it.each([['order', orderCommissions], ['agent', agentCommissions], ['team', teamCommissions], ['card', cardCommissions]])('the sums of the %s list are those of its rows', async (_, { rows, sums }) => {
  useMemberStore().setToken('member-1-x')
  // Adds up one page, so all rows of a kind must fit into its 100. `toFixed` also rounds off the
  // errors of adding fractions.
  const total = async (is_settlement: 0 | 1) => {
    const { data } = await rows({ is_settlement, page: 1, limit: 100 })
    return data.data.reduce((sum, { commission }) => sum + Number(commission), 0).toFixed(2)
  }
  expect(await sums()).toEqual({ settled: await total(1), pending: await total(0) })
})
