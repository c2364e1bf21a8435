/*
 * Lets members give balance, commission, points and coupons to each other and exchange their own
 * holdings. Each transfer passes through giverOf and recipientOf, and amounts through amountOf,
 * before anything is booked. Balance and commission move at once with a percentage held back,
 * whereas points wait in pointTransfers until a separate fee is paid through the trade registry.
 */
import { book, type Account } from '../accounts'
import { heldCoupons, statusOf } from '../coupons'
import { fail, member, members, ok, query, worldState, type Api, type Call, type DemoMember } from '../kit'
import { modules } from '../modules'
import { tradeKinds } from '../payments'
import { checkSms } from '../sms'

modules.xk_transfer = {
  memberCentre: [{ title: '我的资产', url: '/addon/xk_transfer/pages/index/index', drawing: 'balance', place: 45 }],
}

/**
 * Sent to the app as it stands and also read by the code below, so a changed switch, fee or rate
 * affects both what is shown and what is booked.
 */
const config = {
  is_sms: 0, is_password: 1,
  balance_text: '余额', point_text: '积分', commission_text: '佣金', coupon_text: '优惠券',
  is_transfer_balance: 1, is_transfer_point: 1, is_transfer_coupon: 1, is_transfer_commission: 1,
  is_point_balance: 1, is_balance_point: 1, is_commission_balance: 1,
  transfer_balance_fee: 1, transfer_commission_fee: 1,
  transfer_point_fee: 1, transfer_point_fee_unit: 2, transfer_point_fee_type: 2,
  point_balance_rate: 0.01, commission_balance_rate: 1,
}

type Kind = 'balance' | 'point' | 'commission'

const names: Record<Kind, string> = { balance: config.balance_text, point: config.point_text, commission: config.commission_text }

/** Point transfers that wait for their fee, or have waited. */
const pointTransfers = worldState((): { from: number, to: number, points: number, paid: boolean }[] => [])

/** The member, when the form proves that it is them. A code that came along must be right, also while the shop asks for none. */
function giverOf(call: Call, looked = false): DemoMember {
  const form = query(call)
  const giver = member(call)
  if (config.is_password && form.password !== giver.password) throw fail('安全密码不正确')
  // The giver's own mobile is spread last, so the code is checked against that number and not
  // against one in the request.
  if (config.is_sms || form.mobile_code) checkSms(call, { ...form, mobile: giver.mobile }, looked)
  return giver
}

function recipientOf(call: Call, giver: DemoMember): DemoMember {
  const account = query(call).to_account
  // Without the test for an account, an empty one could match a member whose mobile or username is
  // empty. The id is compared as text because the account is text.
  const found = members(call).find(({ mobile, member_id, username }) => account && [mobile, String(member_id), username].includes(account))
  if (!found) throw fail('对方账号不存在')
  if (found === giver) throw fail('不能转赠给自己')
  return found
}

function amountOf(call: Call, giver: DemoMember, kind: Kind): number {
  const text = query(call).number ?? ''
  const amount = Number(text)
  // Points must be whole, money may have two decimals: '12.5' passes for balance and fails for
  // points. The pattern also shuts out signs and exponents, and a zero such as '0.00' falls to the
  // last test.
  if (!(kind === 'point' ? /^\d+$/ : /^\d+(\.\d\d?)?$/).test(text) || !amount) throw fail('请填写正确的数量')
  if (amount > Number(giver[kind])) throw fail(`${names[kind]}不足`)
  return amount
}

/**
 * The fee comes out of what arrives, not on top: giving 50 at 1 percent books -50 for the giver
 * and 49.5 for the recipient. Without a percentage, both sides book the same amount.
 */
function hand(call: Call, account: Account, giver: DemoMember, recipient: DemoMember, amount: number, feePercent = 0) {
  book(call, giver.member_id, account, -amount, `转赠给${recipient.nickname}`)
  book(call, recipient.member_id, account, Math.round(amount * (100 - feePercent)) / 100, `${giver.nickname}的转赠`)
}

tradeKinds.xk_transfer = {
  find: (call, id) => {
    // Trade ids are positions counted from 1, so rows must never be removed or reordered.
    const transfer = pointTransfers(call)[id - 1]
    if (!transfer) return undefined
    const { from, points, paid } = transfer
    // Without the points there is nothing left to pay for.
    const canGive = members(call).find(({ member_id }) => member_id === from)!.point >= points
    // Status is 2 once paid, 1 while the fee can be paid, and -1 when the giver's points no longer
    // suffice.
    return { member_id: from, money: config.transfer_point_fee.toFixed(2), body: '积分转赠手续费', status: paid ? 2 : canGive ? 1 : -1 }
  },
  // The points move here and not when the transfer is requested. The id must be one that find
  // knows.
  paid: (call, id) => {
    const transfer = pointTransfers(call)[id - 1]!
    const [giver, recipient] = [transfer.from, transfer.to].map(id => members(call).find(({ member_id }) => member_id === id)!)
    transfer.paid = true
    hand(call, 'point', giver!, recipient!, transfer.points)
  },
}

export default function transfer(api: Api) {
  api.get('xk_transfer/config', call => ok(member(call) && config))

  api.get('xk_transfer/checkmember', (call) => {
    // The giver has to prove who they are before the recipient's name and picture are given out.
    const { headimg, nickname } = recipientOf(call, giverOf(call, true))
    return ok({ headimg, nickname })
  })

  for (const kind of ['balance', 'commission'] as const) {
    api.get(`xk_transfer/transfer_${kind}`, (call) => {
      const giver = giverOf(call)
      // The arguments are evaluated before hand runs, so a wrong recipient or amount throws while
      // both accounts are still untouched.
      hand(call, kind, giver, recipientOf(call, giver), amountOf(call, giver, kind), config[`transfer_${kind}_fee`])
      return ok()
    })
  }

  api.get('xk_transfer/transfer_point', (call) => {
    const giver = giverOf(call)
    const to = recipientOf(call, giver).member_id
    // push returns the new length, which is the position from 1 that the trade registry looks up.
    // The points stay with the giver meanwhile and can still be spent, which is why find compares
    // them again.
    const trade_id = pointTransfers(call).push({ from: giver.member_id, to, points: amountOf(call, giver, 'point'), paid: false })
    return ok({ trade_type: 'xk_transfer', trade_id })
  })

  api.get('xk_transfer/transfer_coupon', (call) => {
    const giver = giverOf(call)
    const recipient = recipientOf(call, giver)
    const coupon = heldCoupons(call).find(({ id }) => id === Number(query(call).my_coupon_id))
    // An unknown coupon has no member_id and fails the first test, so statusOf is never called
    // without a coupon.
    if (coupon?.member_id !== giver.member_id || statusOf(coupon) !== 1) return fail('优惠券不可转赠')
    coupon.member_id = recipient.member_id
    return ok()
  })

  // Each row names the source, the target and the conversion; 250 points at a rate of 0.01 become
  // 2.5 of balance.
  const exchanges: [Kind, Kind, (amount: number) => number][] = [
    ['point', 'balance', points => points * config.point_balance_rate],
    ['commission', 'balance', commission => commission * config.commission_balance_rate],
    ['balance', 'point', balance => Math.floor(balance / config.point_balance_rate)],
  ]
  // Each row yields one route, such as duihuan/point_balance. The amount is checked against the
  // source account before either booking.
  for (const [from, to, convert] of exchanges) {
    api.get(`xk_transfer/duihuan/${from}_${to}`, (call) => {
      const owner = giverOf(call)
      const amount = amountOf(call, owner, from)
      const name = `${names[from]}兑换${names[to]}`
      book(call, owner.member_id, from, -amount, name)
      book(call, owner.member_id, to, convert(amount), name)
      return ok()
    })
  }
}
