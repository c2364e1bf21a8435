/*
 * Serves the ledgers of a member's accounts, the point totals, the list of point tasks and the
 * daily sign-in. The three ledger routes share one helper and differ only in the accounts they
 * read. Signing in books its points as a movement, so they show up in the point ledger and its
 * totals.
 */
import { book, earned, isWithin, ledgerOf, type Account, type Movement } from '../accounts'
import { fail, member, moment, ok, picture, query, rows, worldState, type Api, type Call } from '../kit'
import { link } from '../links'

const SIGN_IN_POINTS = 20

/** Member → the day of the last sign-in. */
const signIns = worldState((): Record<number, string> => ({}))
/**
 * Compares the date part of the time only, so a new day opens the sign-in again. A member without
 * an entry counts as not signed in.
 */
const isSigned = (call: Call) => signIns(call)[member(call).member_id] === moment().slice(0, 10)

const tasks = [
  { icon: 'nav/newcomer.svg', title: '完善个人资料', desc: '告诉我们你的生日，得50积分', text: '去完善', url: '/app/pages/member/personal' },
  { icon: 'nav/ai.svg', title: '为毛孩子建档', desc: '填好它的资料，得100积分', text: '去建档', url: '/addon/pet_ai/pages/pet/index' },
  { icon: 'nav/coupon.svg', title: '评价买过的商品', desc: '带图评价每次得30积分', text: '去评价', url: '/addon/shop/pages/order/list' },
  { icon: 'nav/help.svg', title: '老友回家', desc: '邀请的好友首次下单，得200积分', text: '', url: '' },
]

interface LedgerQuery { page?: string, limit?: string, trade_type?: string, account_type?: string, create_time?: string[] }

/**
 * A trade type that isn't a key here, the empty one included, filters nothing.
 */
const kinds: Record<string, (row: Movement) => boolean> = {
  income: ({ account_data }) => Number(account_data) > 0,
  disburse: ({ account_data }) => Number(account_data) < 0,
  cash_out: ({ from_type }) => from_type === 'cash_out',
}

export default function account(api: Api) {
  const ledger = (path: string, accountsOf: (asked: LedgerQuery) => Account[]) => api.get(path, (call) => {
    const asked = query<LedgerQuery>(call)
    const { trade_type = '', create_time } = asked
    // Filters run before the list is handed to rows with the query, so pages are cut from matching
    // movements only.
    return ok(rows(ledgerOf(call, member(call), ...accountsOf(asked)).filter(row => (kinds[trade_type]?.(row) ?? true) && isWithin(create_time, row)), asked))
  })

  // Any other account type, or none, shows both accounts together.
  ledger('member/account/balance_list', ({ account_type }) => account_type === 'balance' || account_type === 'money' ? [account_type] : ['balance', 'money'])
  ledger('member/account/commission', () => ['commission'])
  ledger('member/account/point', () => ['point'])

  api.get('member/account/pointcount', (call) => {
    const { point } = member(call)
    // Divided by 100 to match the unit of the balance: a sum of 50000 is 500 points, and with 320
    // left, 180 count as used.
    const point_get = earned(ledgerOf(call, member(call), 'point')) / 100
    return ok({ point, point_get, use: point_get - point })
  })

  api.get('task/point', () => ok(tasks.map(({ icon, title, desc, text, url }) =>
    ({ icon: picture(icon), title, desc, ...link(text, url).url ? { button: { text, wap_redirect: url } } : {} }))))

  api.get('member/sign_in', call => ok({ is_signed: isSigned(call) ? 1 : 0, point: SIGN_IN_POINTS }))

  api.post('member/sign_in', (call) => {
    if (isSigned(call)) return fail('今天已经签到过了')
    const { member_id } = member(call)
    // Nothing is awaited between the check and this mark, so a second request finds the day taken
    // and books no points.
    signIns(call)[member_id] = moment().slice(0, 10)
    book(call, member_id, 'point', SIGN_IN_POINTS, '每日签到')
    return ok({ point: SIGN_IN_POINTS })
  })
}
