/*
 * Tells whether a member may close the account, and closes it. Both requests run the same check,
 * so what the page shows and what the deletion allows follow one rule. Closing blanks the member's
 * record in place instead of removing it.
 */
import { fail, member, moment, ok, type Api, type Call } from '../kit'
import { aiPointsOf } from '../memberCards'
import { ordersOf } from '../orders'

/**
 * includes compares strictly, so these have to be text like the status of an order.
 */
const UNFINISHED = ['1', '2', '3']

function check(call: Call) {
  const { balance, money, point } = member(call)
  const { total, paid, gift } = aiPointsOf(call)
  const held = Number(balance) + Number(money)
  const open = ordersOf(call).filter(({ status }) => UNFINISHED.includes(status)).length
  // is_allow needs each row to pass. The ai_point row has a fixed pass, so its total is shown
  // without holding the member back, whereas 0.01 in held does.
  const items = [
    { key: 'balance', is_check: 1, passed: held === 0, value: held.toFixed(2) },
    { key: 'point', is_check: 1, passed: point === 0, value: point },
    { key: 'order', is_check: 1, passed: open === 0, value: open },
    { key: 'ai_point', is_check: 0, passed: true, value: total, paid, gift },
  ]
  return {
    is_open: true,
    is_allow: items.every(({ passed }) => passed),
    desc: '',
    notice: ['注销后账号无法恢复，同一手机号可以重新注册，但不再有原来的数据。', '注销前请保存需要的订单和发票。'],
    items,
    ai_point_policy: { is_show: 1, refund_contact: '400-820-6207', rule_url: '' },
    asset_rules: [
      { type: 'pet_profile', title: '宠物档案', handle: '永久删除' },
      { type: 'order', title: '订单记录', handle: '按法律要求保存三年，之后删除' },
      { type: 'coupon', title: '优惠券', handle: '立即失效' },
      { type: 'member_benefit', title: '会员权益', handle: '立即终止' },
    ],
  }
}

export default function cancel(api: Api) {
  api.get('member/cancel/check', call => ok(check(call)))

  api.delete('member/cancel', (call) => {
    const current = member(call)
    // Checked again here, since an order or money may have come in after the page was shown.
    if (!check(call).is_allow) return fail('当前不满足注销条件')
    // Others still see what this member wrote, but not who that was.
    Object.assign(current, { username: '', password: '', mobile: '', wx_openid: '', nickname: '已注销用户', headimg: 'upload/people/member-6.svg', end_time: moment() })
    return ok(null, '账号已注销')
  })
}
