/*
 * Turns the account names of a design into labelled amounts with their links, read from the member
 * store at each call.
 */
import { translate } from '@/locale'
import { useMemberStore, wholeBalance } from '@/stores/member'
import { formatMoney } from '@/utils/money'
import type { MemberFigure } from './MemberHead.vue'

/** The figures of the member record, in the order in which a designer names them. */
export function memberFigures(accounts: string[]): MemberFigure[] {
  // While this is empty, the values below stay empty too instead of claiming 0; text and link are
  // there all the same.
  const info = useMemberStore().holdings
  const known: Record<string, MemberFigure> = {
    balance: { text: translate('balance'), value: info && formatMoney(wholeBalance(info)), url: '/app/pages/member/balance' },
    point: { text: translate('point'), value: info && (info.point || 0), url: '/app/pages/member/point' },
    commission: { text: translate('commission'), value: info && formatMoney(info.commission ?? 0), url: '/app/pages/member/commission' },
  }
  // A name without an entry drops out, as flatMap flattens the empty list away: ['point', 'other',
  // 'balance'] gives two figures, point first.
  return accounts.flatMap(account => known[account] ?? [])
}
