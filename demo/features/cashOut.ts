/*
 * Handles withdrawals from a member's money and commission, and the payees they go to. Asking for
 * one books the amount out at once and records it under review; cancelling during review books the
 * same amount back. Payees and withdrawals live in two shared lists, and the lookups narrow them
 * to the calling member first, so somebody else's id counts as not found.
 */
import { book } from '../accounts'
import { pastWithdrawals } from '../data/withdrawals'
import { body, fail, member, moment, ok, query, rows, worldState, type Api, type Call } from '../kit'
import { fen, sum, yuan } from '../pricing'

interface Payee { id: number, member_id: number, account_type: string, realname: string, bank_name: string, account_no: string, image: string }

/**
 * Amounts are in yuan, and rate is a percentage: withdrawing 100.00 costs 10000 * 0.60 / 100 = 60
 * fen.
 */
const config = {
  is_open: 1, min_money: '10.00', small_money: '20.00', rate: '0.60',
  desc: '提交后1至3个工作日内审核，审核通过后转账到你选择的账户。\n审核前可以取消，金额会立即退回。',
  types: [{ key: 'wechatpay' }, { key: 'alipay' }, { key: 'bank' }, { key: 'wechat_code' }, { key: 'hechuantong', account: '138****6207' }],
}

const payees = worldState((): Payee[] => [
  { id: 51, member_id: 1, account_type: 'alipay', realname: '林小满', bank_name: '', account_no: '13812346207', image: 'upload/pay/code.svg' },
  { id: 52, member_id: 2, account_type: 'bank', realname: '周一航', bank_name: '中国建设银行', account_no: '6217001234567898802', image: '' },
])

const payeesOf = (call: Call) => {
  const { member_id } = member(call)
  return payees(call).filter(payee => payee.member_id === member_id)
}

const findPayee = (call: Call, id: unknown) => {
  const found = payeesOf(call).find(payee => payee.id === Number(id))
  if (!found) throw fail('收款账户不存在')
  return found
}

/**
 * Types missing here need no stored payee; withdraw goes by the same table.
 */
const needed: Record<string, (keyof Payee)[]> = { bank: ['realname', 'bank_name', 'account_no'], alipay: ['realname', 'account_no'], wechat_code: ['account_no', 'image'] }

async function readPayee(call: Call) {
  const { account_type = '', realname = '', bank_name = '', account_no = '', image = '' } = await body(call)
  const payee = { account_type, realname, bank_name, account_no, image }
  // An unlisted type makes the chain undefined, so it is refused just like an empty field.
  if (!needed[account_type]?.every(field => payee[field as keyof typeof payee])) throw fail('请填写完整的收款信息')
  return payee
}

const STATUS_NAMES = { review: '待审核', transfer: '待转账', done: '已转账', refused: '已拒绝', cancelled: '已取消' }
const WAY_NAMES: Record<string, string> = { wechatpay: '微信零钱', alipay: '支付宝', bank: '银行卡', wechat_code: '微信收款码', hechuantong: '鹤川通' }

interface Withdrawal {
  id: number
  member_id: number
  account_type: 'money' | 'commission'
  money: string
  type: string
  status: keyof typeof STATUS_NAMES
  create_time: string
  payee?: Payee
  refuse_reason?: string
}

/**
 * Id 0 belongs to no stored payee; this one just supplies account details for past withdrawals.
 */
const aCard: Payee = { id: 0, member_id: 1, account_type: 'bank', realname: '林小满', bank_name: '招商银行', account_no: '6214830212346207', image: '' }

/**
 * Past rows take the ids from 801 up, and withdraw carries on from there.
 */
const withdrawals = worldState((): Withdrawal[] => pastWithdrawals.map(({ account, money, day, ...row }, index) => ({
  id: 801 + index, member_id: 1, account_type: account, money: money.toFixed(2), create_time: moment(day), ...row,
  payee: row.type === 'bank' ? aCard : row.type === 'alipay' ? { ...aCard, bank_name: '', account_no: '13812346207', image: 'upload/pay/code.svg' } : undefined,
})))

const withdrawalsOf = (call: Call) => {
  const { member_id } = member(call)
  return withdrawals(call).filter(row => row.member_id === member_id)
}

const findWithdrawal = (call: Call) => {
  const found = withdrawalsOf(call).find(({ id }) => id === Number(call.req.param('id')))
  if (!found) throw fail('提现记录不存在')
  return found
}

/** What has left an account of the member, and isn't with them yet. */
export const inWithdrawal = (call: Call, account: Withdrawal['account_type']) =>
  yuan(sum(withdrawalsOf(call).filter(({ account_type, status }) => account_type === account && ['review', 'transfer'].includes(status)).map(({ money }) => fen(Number(money)))))

/**
 * Flattens the payee into the record and drops member_id. Audit and transfer fields stay empty
 * until the status has reached that step. A way without a payee takes its account from config, if
 * one is given there.
 */
function withdrawalRecord({ payee, member_id: _, ...row }: Withdrawal) {
  const audited = ['transfer', 'done', 'refused'].includes(row.status)
  const done = row.status === 'done'
  // moment takes days counted from now, so the age of the row is added to the wanted hours: 2 days
  // ago and 26 hours give -2 + 1.08 = -0.92. The stored time names no zone and is read as UTC+8.
  const after = (hours: number) => moment((Date.parse(`${row.create_time.replace(' ', 'T')}+08:00`) - Date.now()) / 86400_000 + hours / 24)
  return {
    ...row,
    cash_out_no: `TX${row.create_time.replace(/\D/g, '')}${String(row.id).padStart(4, '0')}`,
    service_money: yuan(Math.round(fen(Number(row.money)) * Number(config.rate) / 100)),
    status_name: STATUS_NAMES[row.status],
    audit_time: audited ? after(5) : '',
    refuse_reason: row.refuse_reason ?? '',
    realname: payee?.realname ?? '',
    transfer_bank: payee?.bank_name ?? '',
    transfer_account: payee?.account_no ?? config.types.find(({ key }) => key === row.type)?.account ?? '',
    transfer_code: payee?.image ?? '',
    transfer_type_name: WAY_NAMES[row.type] ?? '',
    transfer_no: done ? `ZZ${row.create_time.replace(/\D/g, '')}` : '',
    transfer_time: done ? after(26) : '',
    transfer_voucher: done ? 'upload/pay/receipt.svg' : '',
    transfer_remark: done ? '已转入你的账户，请注意查收' : '',
  }
}

/**
 * The checks come before the booking, so a request they refuse leaves balance and list unchanged.
 */
async function withdraw(call: Call) {
  const { member_id } = member(call)
  const asked = await body<{ account_type?: string, money?: string | number, type?: string, account_id?: number }>(call)
  // Anything other than commission counts as money.
  const account_type = asked.account_type === 'commission' ? 'commission' : 'money'
  const { type = '' } = asked
  const money = Number(asked.money)
  if (!config.types.some(({ key }) => key === type)) throw fail('请选择提现方式')
  const payee = needed[type] ? findPayee(call, asked.account_id) : undefined
  // The id alone could name a payee of another type, such as a bank account for an alipay
  // withdrawal.
  if (payee && payee.account_type !== type) throw fail('收款账户与提现方式不符')
  // Written as a negation so that NaN from a missing or unreadable amount fails too; 9.99 is
  // refused and 10 goes through.
  if (!(money >= Number(config.min_money))) throw fail(`单笔提现不能低于${config.min_money}元`)
  // Booked before the record is added: if book throws, no withdrawal is left in the list.
  book(call, member_id, account_type, -money, '提现', 'cash_out')
  // Rows are added or change status but are not removed, so the length gives a free id.
  const id = 801 + withdrawals(call).length
  // The payee is copied, since a later edit changes the stored one in place and would otherwise
  // rewrite this record.
  withdrawals(call).push({ id, member_id, account_type, money: money.toFixed(2), type, status: 'review', create_time: moment(), payee: payee && { ...payee } })
  return ok({ id })
}

export default function cashOut(api: Api) {
  api.get('member/cash_out/config', () => ok(config))

  api.get('member/cashout_account', call => ok(payeesOf(call)))
  api.get('member/cashout_account/firstinfo', call => ok(payeesOf(call).find(({ account_type }) => account_type === call.req.query('account_type')) ?? null))
  api.get('member/cashout_account/:id{\\d+}', call => ok(payeesOf(call).find(({ id }) => id === Number(call.req.param('id'))) ?? null))

  api.post('member/cashout_account', async (call) => {
    const all = payees(call)
    // Taken from the highest id and not the length, because payees can be deleted. With 51 and 52
    // present the next is 53; an empty list starts at 51.
    const id = Math.max(50, ...all.map(payee => payee.id)) + 1
    all.push({ id, member_id: member(call).member_id, ...await readPayee(call) })
    return ok({ id })
  })

  api.put('member/cashout_account/:id{\\d+}', async (call) => {
    // findPayee comes first, so a wrong id fails before the body is read. readPayee returns
    // neither id nor member_id, so these two survive the assignment.
    const { id } = Object.assign(findPayee(call, call.req.param('id')), await readPayee(call))
    return ok({ id })
  })

  api.delete('member/cashout_account/:id{\\d+}', (call) => {
    const all = payees(call)
    // findPayee throws when there is no match and otherwise returns the stored object itself, so
    // indexOf finds it.
    all.splice(all.indexOf(findPayee(call, call.req.param('id'))), 1)
    return ok()
  })

  api.post('member/cash_out', withdraw)

  api.get('member/cash_out', (call) => {
    const asked = query(call)
    // filter has made a new array, so reverse puts the latest first without touching the stored
    // list.
    return ok(rows(withdrawalsOf(call).filter(({ account_type }) => !asked.account_type || account_type === asked.account_type).reverse().map(withdrawalRecord), asked))
  })

  api.get('member/cash_out/:id{\\d+}', call => ok(withdrawalRecord(findWithdrawal(call))))

  api.put('member/cash_out/:id{\\d+}/cancel', (call) => {
    const found = findWithdrawal(call)
    if (found.status !== 'review') return fail('该提现已处理，不能取消')
    // Once this is set, a second request stops at the test above, so the money goes back once.
    found.status = 'cancelled'
    book(call, found.member_id, found.account_type, Number(found.money), '提现退回', 'cash_out')
    return ok(null, '已取消')
  })
}
