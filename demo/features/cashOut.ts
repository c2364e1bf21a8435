import { body, fail, member, ok, worldState, type Api, type Call } from '../kit'

interface Payee { id: number, member_id: number, account_type: string, realname: string, bank_name: string, account_no: string, image: string }

const config = {
  is_open: 1, min_money: '10.00', small_money: '20.00', rate: '0.60',
  desc: '提交后1至3个工作日内审核，审核通过后转账到你选择的账户。\n审核前可以取消，金额会立即退回。',
  types: [{ key: 'wechatpay' }, { key: 'alipay' }, { key: 'bank' }, { key: 'wechat_code' }, { key: 'hechuantong', account: '138****6207' }],
}

const payees = worldState((): Payee[] => [
  { id: 1, member_id: 1, account_type: 'alipay', realname: '林小满', bank_name: '', account_no: '13812346207', image: 'upload/pay/code.svg' },
  { id: 2, member_id: 2, account_type: 'bank', realname: '周一航', bank_name: '中国建设银行', account_no: '6217001234567898802', image: '' },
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

const needed: Record<string, (keyof Payee)[]> = { bank: ['realname', 'bank_name', 'account_no'], alipay: ['realname', 'account_no'], wechat_code: ['account_no', 'image'] }

async function readPayee(call: Call) {
  const { account_type = '', realname = '', bank_name = '', account_no = '', image = '' } = await body(call)
  const payee = { account_type, realname, bank_name, account_no, image }
  if (!needed[account_type]?.every(field => payee[field as keyof typeof payee])) throw fail('请填写完整的收款信息')
  return payee
}

export default function cashOut(api: Api) {
  api.get('member/cash_out/config', () => ok(config))

  api.get('member/cashout_account', call => ok(payeesOf(call)))
  api.get('member/cashout_account/firstinfo', call => ok(payeesOf(call).find(({ account_type }) => account_type === call.req.query('account_type')) ?? null))
  api.get('member/cashout_account/:id{\\d+}', call => ok(findPayee(call, call.req.param('id'))))

  api.post('member/cashout_account', async (call) => {
    const all = payees(call)
    const id = Math.max(0, ...all.map(payee => payee.id)) + 1
    all.push({ id, member_id: member(call).member_id, ...await readPayee(call) })
    return ok({ id })
  })

  api.put('member/cashout_account/:id{\\d+}', async (call) => {
    const { id } = Object.assign(findPayee(call, call.req.param('id')), await readPayee(call))
    return ok({ id })
  })

  api.delete('member/cashout_account/:id{\\d+}', (call) => {
    const all = payees(call)
    all.splice(all.indexOf(findPayee(call, call.req.param('id'))), 1)
    return ok()
  })
}
