import { body, fail, member, members, ok, worldState, type Api } from '../kit'
import { tradeKinds } from '../payments'
import { fen, yuan } from '../pricing'

interface Recharge { order_id: number, member_id: number, money: string, status: 1 | 2 }

const recharges = worldState((): Recharge[] => [])

tradeKinds.recharge = {
  find: (call, id) => {
    const order = recharges(call).find(({ order_id }) => order_id === id)
    return order && { ...order, body: '余额充值', types: ['wechatpay', 'alipay'] }
  },
  paid: (call, id) => {
    const order = recharges(call).find(({ order_id }) => order_id === id)!
    const payee = members(call).find(({ member_id }) => member_id === order.member_id)!
    order.status = 2
    payee.balance = yuan(fen(Number(payee.balance)) + fen(Number(order.money)))
  },
}

export default function recharge(api: Api) {
  api.post('recharge/recharge', async (call) => {
    const { member_id } = member(call)
    const money = Number((await body(call)).money)
    if (!(money > 0)) return fail('请输入充值金额')
    const order_id = recharges(call).length + 1
    recharges(call).push({ order_id, member_id, money: money.toFixed(2), status: 1 })
    return ok({ order_id, trade_type: 'recharge' })
  })
}
