import { memberSeed, type DemoMember } from './data/members'
import { pastWithdrawals } from './data/withdrawals'
import { fail, members, moment, worldState, type Call } from './kit'
import { fen, sum, yuan } from './pricing'

/** What a member holds: `balance` can only be spent, `money` can also be withdrawn. */
export type Account = 'balance' | 'money' | 'commission' | 'point'

/** A row of a ledger. */
export interface Movement {
  id: number
  member_id: number
  account_type: Account
  /** Signed: "-5.00". */
  account_data: string
  /** "cash_out" for a withdrawal and for what comes back from it. */
  from_type: string
  from_type_name: string
  create_time: string
}

/**
 * Books a signed amount on a member's account, with the row that the member reads in its ledger:
 * `book(call, 1, 'money', -50, '提现', 'cash_out')`. What the account doesn't hold ends the request with a refusal.
 */
export function book(call: Call, member_id: number, account: Account, amount: number, name: string, type = '') {
  const owner = members(call).find(member => member.member_id === member_id)!
  const left = fen(Number(owner[account])) + fen(amount)
  if (left < 0) throw fail({ balance: '余额不足', money: '可提现余额不足', commission: '佣金不足', point: '积分不足' }[account])
  if (account === 'point') owner.point = left / 100
  else owner[account] = yuan(left)
  movements(call).push(movement(10_000 + movements(call).length, member_id, [account, amount, name, type], moment()))
}

/** Takes what is paid from the balance: first from the part that can only be spent. */
export function spend(call: Call, { member_id, balance, money }: DemoMember, amount: number, name: string) {
  if (fen(Number(balance)) + fen(Number(money)) < fen(amount)) throw fail('余额不足，请选择其他支付方式')
  const first = Math.min(Number(balance), amount)
  if (first) book(call, member_id, 'balance', -first, name)
  if (amount > first) book(call, member_id, 'money', (fen(first) - fen(amount)) / 100, name)
}

/** The rows of a member's accounts, the latest first. */
export const ledgerOf = (call: Call, { member_id }: DemoMember, ...accounts: Account[]) =>
  movements(call).filter(row => row.member_id === member_id && accounts.includes(row.account_type)).reverse()

/** What has come to an account in all, in hundredths. Withdrawals that came back are no income. */
export const earned = (ledger: Movement[]) =>
  sum(ledger.filter(({ from_type }) => from_type !== 'cash_out').map(({ account_data }) => Math.max(0, fen(Number(account_data)))))

/** Whether a record is from the days asked for; both ends count. */
export const isWithin = (days: string[] | undefined, { create_time }: { create_time: string }) => {
  const [from, to] = Array.isArray(days) ? days : []
  return (!from || create_time.slice(0, 10) >= from) && (!to || create_time.slice(0, 10) <= to)
}

type Step = [account: Account, amount: number, name: string, type?: string]

/** What has happened over and over before the demo starts. */
const habits: Record<number, Step[]> = {
  1: [
    ['commission', 42.8, '推广佣金'], ['point', 20, '每日签到'], ['balance', -18.6, '订单支付'], ['commission', -30, '佣金转入余额'], ['money', 30, '佣金转入余额'],
    ['point', 136, '购物返积分'], ['balance', 50, '余额充值'], ['balance', -25.8, '订单支付'], ['point', -120, '积分兑换'],
  ],
  2: [['balance', -65, '订单支付'], ['point', 20, '每日签到']],
}
const ROUNDS = 6

const openings: Record<Account, string> = { balance: '余额充值', money: '邀请奖励', commission: '推广佣金', point: '新人礼包' }

function movement(id: number, member_id: number, [account_type, amount, from_type_name, from_type = '']: Step, create_time: string): Movement {
  return { id, member_id, account_type, account_data: account_type === 'point' ? String(amount) : amount.toFixed(2), from_type, from_type_name, create_time }
}

/** What withdrawals have taken, and what came back of them half a day later. */
const withdrawn = pastWithdrawals.flatMap(({ account, money, status, day }): { step: Step, day: number }[] => [
  { step: [account, -money, '提现', 'cash_out'], day },
  ...status === 'refused' || status === 'cancelled' ? [{ step: [account, money, '提现退回', 'cash_out'] satisfies Step, day: day + 0.5 }] : [],
])

/** Each ledger begins with what it takes to come to the member's holding. */
function pastOf(member: DemoMember): Movement[] {
  const usual = Array.from({ length: ROUNDS }, () => habits[member.member_id] ?? []).flat()
  const others = member.member_id === 1 ? withdrawn : []
  const steps = [...usual, ...others.map(({ step }) => step)]
  const begun = (Object.keys(openings) as Account[]).flatMap((account): Step[] => {
    const first = fen(Number(member[account])) - sum(steps.filter(([of]) => of === account).map(([, amount]) => fen(amount)))
    return first ? [[account, first / 100, openings[account]]] : []
  })
  return [...[...begun, ...usual].map((step, index, { length }) => ({ step, day: (index - length) * 0.83 })), ...others]
    .sort((one, other) => one.day - other.day)
    .map(({ step, day }, index) => movement(member.member_id * 1000 + index, member.member_id, step, moment(day)))
}

const movements = worldState(() => memberSeed.flatMap(pastOf))
