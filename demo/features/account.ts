import { earned, isWithin, ledgerOf, type Account, type Movement } from '../accounts'
import { member, ok, query, rows, type Api } from '../kit'

interface LedgerQuery { page?: string, limit?: string, trade_type?: string, account_type?: string, create_time?: string[] }

const kinds: Record<string, (row: Movement) => boolean> = {
  income: ({ account_data }) => Number(account_data) > 0,
  disburse: ({ account_data }) => Number(account_data) < 0,
  cash_out: ({ from_type }) => from_type === 'cash_out',
}

export default function account(api: Api) {
  const ledger = (path: string, accountsOf: (asked: LedgerQuery) => Account[]) => api.get(path, (call) => {
    const asked = query<LedgerQuery>(call)
    const { trade_type = '', create_time } = asked
    return ok(rows(ledgerOf(call, member(call), ...accountsOf(asked)).filter(row => (kinds[trade_type]?.(row) ?? true) && isWithin(create_time, row)), asked))
  })

  ledger('member/account/balance_list', ({ account_type }) => account_type === 'balance' || account_type === 'money' ? [account_type] : ['balance', 'money'])
  ledger('member/account/commission', () => ['commission'])
  ledger('member/account/point', () => ['point'])

  api.get('member/account/pointcount', (call) => {
    const { point } = member(call)
    const point_get = earned(ledgerOf(call, member(call), 'point'))
    return ok({ point, point_get, use: point_get - point })
  })
}
